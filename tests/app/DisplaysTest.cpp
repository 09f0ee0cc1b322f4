// The real program with shader presets, and with a second screen.
#include <gmock/gmock.h>

#include "app/Home.h"
#include "host/Environment.h"
#include "support/TestHost.h"
#include "support/TestPresets.h"
#include "support/TestWindow.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::Not;

// Runs a session of a script in tests/app/displays, and gives what it has said.
std::string session(Home& home, const std::string& script, int number, Home::Variables variables = {}) {
  const std::string tests = std::filesystem::absolute("tests/app");
  variables.insert({{"OSTREVAN_DRIVER", tests + "/displays/" + script + ".lua"},
                    {"LUA_PATH", tests + "/drivers/?.lua"},
                    {"DRIVE_SESSION", std::to_string(number)},
                    {"DRIVE_PICTURES", environment("KIRVANE_SHOW_PICTURES").value_or(home.folder.folder())}});
  // The presets run at 200 times the speed. The companion script runs at normal speed, as it deals
  // with real processes.
  const ProcessEnd end = home.run(variables, {"--speed", script == "presets" ? "200" : "1", "--silent"});
  EXPECT_EQ(end.status, 0) << end.output;
  return end.output;
}

TEST(Displays, PresetsAreDownloadedChosenAndTunedAndOutlastTheBridge) {
  HttpPeer peer;
  peer.on("/all.zip", {.body = zipOf(testPresets("handheld/"))});
  Home home;
  // Gives the output of one session together with the picture that it left, so that two sessions
  // can be compared pixel by pixel.
  const auto shown = [&](int number) {
    const std::string said = session(home, "presets", number, {{"OSTREVAN_SHADERS_URL", peer.url("/all.zip")}});
    return std::pair(said, *PixelData::decode(*home.folder.read("shown.png")));
  };
  const auto [first, tuned] = shown(1);
  EXPECT_THAT(first, Not(testing::AnyOf(HasSubstr("[warn]"), HasSubstr("[error]"))));
  // The second session is a new process, so the same picture means that the choice and the tuning
  // were stored.
  EXPECT_TRUE(samePixels(shown(2).second, tuned));

  // The program is moved to a folder that has nothing but the assets beside it, so it can't find
  // there what lay beside the original. The stored conversion has to do, and must give the same
  // picture.
  std::filesystem::copy(home.program, home.folder.pathOf("game"));
  std::filesystem::create_directory_symlink(buildFolder() + "/assets", home.folder.pathOf("assets"));
  home.program = home.folder.pathOf("game");
  const auto [third, withoutBridge] = shown(2);
  EXPECT_THAT(third, HasSubstr("lcd3x.slangp runs as it was converted before"));
  EXPECT_TRUE(samePixels(withoutBridge, tuned));

  // The stored conversion is cut off in the middle of a key, so the third session must report it
  // instead of using it.
  must(home.saves.write("shaders/handheld/lcd3x.quenvik-shaderfx.json", R"({"format": 1, "pre)"));
  EXPECT_THAT(session(home, "presets", 3), HasSubstr("artifact JSON is invalid"));
}

TEST(Displays, AModsSecondScreenIsAProcessThatIsReplacedWhenItDiesButNotWhenItIsClosed) {
  Home home;
  // The game starts what it is told that it runs from. This notes each companion's process.
  home.folder.put("start",
                  "#!/bin/sh\necho $$ >>companions\nexec " + buildFolder() + "/tests/clicking-companion \"$@\"\n");
  // A file just written is not executable, and the game has to start this one.
  std::filesystem::permissions(home.folder.pathOf("start"), std::filesystem::perms::owner_all);
  std::filesystem::create_directories(home.saves.folder() + "/mods");
  std::filesystem::copy("tests/app/displays/second-screen", home.saves.folder() + "/mods/second-screen");
  EXPECT_THAT(session(home, "companion", 1, {{"APPIMAGE", home.folder.pathOf("start")}}), HasSubstr("three have run"));

  std::istringstream companions(*home.folder.read("companions"));
  // The script's exec keeps its process id, so the ids noted are those of the companions
  // themselves. An ended process has no command line to read, or an empty one, and both count as
  // gone. It may take a moment, hence the waiting.
  for (std::string id; companions >> id;)
    EXPECT_TRUE(eventually([&] { return readMachineFile("/proc/" + id + "/cmdline").valueOr("").empty(); })) << id;
}

}  // namespace
}  // namespace kirvane
