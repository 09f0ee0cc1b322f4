/*
 * Checks how HostShell runs child programs and what happens to the game's events and signals
 * meanwhile, then how it restarts the game and hides a console. Scripts from StandIns play the
 * dialogs, and TempHost sets the system and its callbacks. Events pass through one queue shared by
 * the whole process, so tests empty it before they judge what is in it. One test for random ids
 * stands at the end.
 */
#include "host/system/HostShell.h"

#include <SDL_events.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <csignal>

#include "host/Event.h"
#include "host/SystemEnd.h"
#include "host/system/SecureRandom.h"
#include "support/StandIns.h"
#include "support/TestHost.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

TEST(HostShell, KeepsThePackagesLibrariesFromChildren) {
  StandIns programs;
  programs.add("dialog", "echo \" $LD_PRELOAD|$LD_LIBRARY_PATH \"");
  const TempVariable preload("LD_PRELOAD", "overlay.so"), libraries("LD_LIBRARY_PATH", "/ours");
  // The script prints " |/ours " and the answer comes back trimmed. LD_PRELOAD is withheld in both
  // cases, but LD_LIBRARY_PATH only when APPIMAGE is set, and an empty value is enough for that.
  EXPECT_EQ(*HostShell::askDialog({"dialog"}), "|/ours");
  const TempVariable image("APPIMAGE", "");
  EXPECT_EQ(*HostShell::askDialog({"dialog"}), "|");
}

TEST(HostShell, WhatIsPressedWhileADialogIsOpenIsNotForTheGame) {
  TestWindow::open();
  StandIns programs;
  programs.add("dialog");
  while (nextEvent()) continue;
  // The press and the key are dropped, while the dropped file between them stays in the queue. A
  // dialog that prints nothing gives an empty optional, not a failure.
  pushEvent(event::MousePressed{5, 5});
  pushEvent(event::FileDropped{"a"});
  pushEvent(event::KeyPressed{"return"});
  EXPECT_EQ(*HostShell::askDialog({"dialog"}), std::nullopt);
  EXPECT_TRUE(std::holds_alternative<event::FileDropped>(nextEvent().value()));
  EXPECT_FALSE(nextEvent());
}

TEST(HostShell, NoMoveOfTheMouseWaitsForTheEndOfADialog) {
  TestWindow::open();
  StandIns programs;
  programs.add("dialog", "/bin/sleep 0.1");
  while (nextEvent()) continue;
  // Fills SDL's queue until a push is refused; askDialog has to clear these moves away.
  SDL_Event moved{.type = SDL_MOUSEMOTION};
  while (SDL_PushEvent(&moved) > 0) continue;  // the last one finds no room, nor would a file that is dropped
  EXPECT_EQ(*HostShell::askDialog({"dialog"}), std::nullopt);
  EXPECT_FALSE(nextEvent());
}

// Or a dialog that stands open would keep the process alive for as long.
TEST(HostShell, ADialogLeavesTheAlarmThatFollowsAnEndSignal) {
  TestWindow::open();
  while (nextEvent()) continue;
  static unsigned secondsLeft;
  // alarm returns the seconds left on the alarm it replaces, so the handler reads whether one was
  // pending while the dialog was still open. The variable is static because a signal handler
  // cannot capture.
  const auto before = std::signal(SIGUSR1, [](int) { secondsLeft = alarm(60); });
  StandIns programs;
  // TERM goes to this process first, and the pause gives it time to react before USR1 takes the
  // reading.
  programs.add("dialog", "kill -TERM $PPID; /bin/sleep 0.2; kill -USR1 $PPID; /bin/sleep 0.1");
  EXPECT_EQ(*HostShell::askDialog({"dialog"}), std::nullopt);
  std::signal(SIGUSR1, before);
  EXPECT_GT(secondsLeft, 0u);
  EXPECT_TRUE(std::holds_alternative<event::Quit>(nextEvent().value()) && takeSystemEnd());
}

TEST(HostShell, StartsTheGameASecondTimeOnlyOnADesktop) {
  StandIns programs;
  const TempVariable image("APPIMAGE", programs.add("game"));
  EXPECT_TRUE(HostShell::spawnSelfDetached({"--display-companion=1,$a b"}));
  // The child runs on its own, so its arguments may turn up later. They must arrive as one, with
  // comma, dollar sign and space untouched.
  EXPECT_TRUE(eventually([&] { return !programs.argumentsOf("game").empty(); }));
  EXPECT_THAT(programs.argumentsOf("game"), testing::ElementsAre("--display-companion=1,$a b"));
  const TempHost phone({.system = "Android"});
  EXPECT_FALSE(HostShell::spawnSelfDetached({}));
}

TEST(HostShell, RestartsInEachSystemsOwnWay) {
  while (nextEvent()) continue;  // what earlier tests have left
  // On iOS the callback's true changes nothing. On Android, true means that no event is sent,
  // whereas false or no callback ends in a plain quit.
  const std::tuple<const char*, std::function<bool()>, const char*> cases[] = {
      {"Linux", nullptr, "restart"},
      {"iOS", [] { return true; }, "quit"},
      {"Android", nullptr, "quit"},
      {"Android", [] { return false; }, "quit"},
      {"Android", [] { return true; }, "left to the shell"}};
  for (const auto& [system, restartApp, expected] : cases) {
    const TempHost host({.system = system, .restartApp = restartApp});
    HostShell::restart();
    const auto event = nextEvent();
    EXPECT_STREQ(!event ? "left to the shell" : std::get<event::Quit>(*event).restart ? "restart" : "quit", expected);
  }
}

TEST(HostShell, HidesOneConsoleOnWindowsUnlessOneIsWanted) {
  int consoles = 0;
  // The count stands for the open consoles, so a second call finds the first one and opens no
  // other.
  const TempHost host({.hasConsole = [&] { return consoles > 0; }, .openHiddenConsole = [&] { return ++consoles; }});
  EXPECT_FALSE(HostShell::hideHostConsole());
  nativeHost().system = "Windows";
  {
    const TempVariable wanted("OSTREVAN_CONSOLE", "1");
    EXPECT_FALSE(HostShell::hideHostConsole());
  }
  EXPECT_TRUE(HostShell::hideHostConsole());
  HostShell::hideHostConsole();
  EXPECT_EQ(consoles, 1);
}

TEST(SecureRandom, GivesIdsOfTheirFormThatDiffer) {
  std::set<std::string> ids;
  for (int i = 0; i < 50; i++) ids.insert(*randomUuid());
  EXPECT_EQ(ids.size(), 50u);
  // This is the form of a version 4 UUID: the third group starts with 4 and the fourth with 8, 9,
  // a or b.
  EXPECT_THAT(
      ids, testing::Each(testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}")));
}

}  // namespace
}  // namespace kirvane
