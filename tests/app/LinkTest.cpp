// Games that play together, each a real process. drivers/lib/link.lua tells what their scripts are given.
#include <gtest/gtest.h>

#include <filesystem>
#include <future>

#include "app/Home.h"
#include "host/Environment.h"
#include "host/net/EnetHost.h"
#include "support/TestHost.h"
#include "support/peers/PoorLine.h"
#include "support/peers/RelayPeer.h"

namespace kirvane {
namespace {

// The status by which a shell reports a process ended by signal 9, which is 137.
constexpr int KILLED = 128 + 9;

class Linked : public testing::Test {
 protected:
  explicit Linked(const std::string& lastWord = "") : relay(lastWord) {}

  // All sessions of one player's script.
  ProcessEnd play(Home& home, const std::string& script, Home::Variables variables) {
    // The path is made absolute because the game is started in its home's folder, where a relative
    // one would lead nowhere.
    const std::string drivers = std::filesystem::absolute("tests/app/drivers");
    const std::string pictures = environment("DRIVE_PICTURES").value_or(notes.folder());
    // insert() keeps what is already there, so the caller's values win. The guest relies on this
    // when a line lies between the two: its port is set before and must not be replaced by the
    // host's.
    variables.insert({{"OSTREVAN_DRIVER", drivers + "/link/" + script + ".lua"},
                      {"LUA_PATH", drivers + "/?.lua"},
                      {"DRIVE_PICTURES", pictures},
                      {"LINK_NOTES", notes.folder()},
                      {"OSTREVAN_LINK_PORT", std::to_string(port)},
                      {"OSTREVAN_RELAY_ADDR", relay.address()}});
    // A script may need several runs on the same home, for instance to load what it saved. It
    // prints that another session follows, and the last run is the one that does not; its end is
    // what the caller gets.
    for (int session = 1;; session++) {
      variables["DRIVE_SESSION"] = std::to_string(session);
      const ProcessEnd end = home.run(variables, {"--speed", "200"});
      // A logged warning or error fails the test in any session, even when the process ends with
      // 0.
      for (const char* complaint : {"[error]", "[warn"})
        EXPECT_EQ(end.output.find(complaint), std::string::npos) << end.output;
      if (end.status != 0 && end.status != KILLED) notes.put("failed", "");  // so that nobody waits for this one
      if (end.output.find("another session follows") == std::string::npos) return end;
    }
  }

  void playBoth(const std::string& script, const std::string& way, int guestsStatus = 0,
                const Home::Variables& more = {}) {
    // Only the guest is sent through the line, by its port; the host goes on listening on the real
    // one. Likewise only the guest is told that it will be killed, so a status of KILLED always
    // concerns the guest.
    const auto as = [&](const char* side, Home& home) {
      Home::Variables variables{{"LINK_SIDE", side}, {"LINK_WAY", way}};
      variables.insert(more.begin(), more.end());
      if (line && &home == &guest) variables["OSTREVAN_LINK_PORT"] = std::to_string(line->port());
      if (guestsStatus == KILLED) variables["LINK_KILLED"] = "1";
      return play(home, script, variables);
    };
    // A run blocks until its process has ended, so the guest gets a thread of its own. Both ends
    // are collected before either is judged, and a failure shows the output of the side it belongs
    // to.
    auto guestsRun = std::async(std::launch::async, [&] { return as("guest", guest); });
    const ProcessEnd hostsEnd = as("host", host), guestsEnd = guestsRun.get();
    EXPECT_EQ(hostsEnd.status, 0) << hostsEnd.output;
    EXPECT_EQ(guestsEnd.status, guestsStatus) << guestsEnd.output;
  }

  TempFolder notes;
  Home host, guest;
  RelayPeer relay;
  // Listening on port 0 lets the system pick a free one. Only its number is kept, for the host's
  // process to listen on later.
  int port = EnetHost::listen(EnetHost::EVERY_INTERFACE, 0)->port();
  // While this is empty, the guest connects to the host's port directly. A test that wants a line
  // has to create it before playBoth().
  std::optional<PoorLine> line;  // between the two, when they play directly
};

TEST_F(Linked, TradeOnTheirNetwork) {
  playBoth("trade", "lan");
}

TEST_F(Linked, TradeOverAPoorLine) {
  line.emplace(port, PoorLine::Quality{.mostDelay = 100, .lost = 0.1});
  playBoth("trade", "lan");
}

class TradingOften : public Linked, public testing::WithParamInterface<int> {};

TEST_P(TradingOften, EveryMonsterHasOneOwner) {
  line.emplace(port, PoorLine::Quality{.mostDelay = 100, .lost = 0.1, .doubled = 0.1});
  // The thread reads this flag, so it is declared first and outlives the future, whose destructor
  // waits for the thread.
  std::atomic<bool> isOver = false;
  const auto fate = std::async(std::launch::async, [&] {
    while (!isOver && !std::filesystem::exists(notes.folder() + "/enough")) sleepSeconds(0.005);
    // The scripts leave the note "enough" when the line may break. It is cut first and reported as
    // "dead" afterwards, so whoever reads that note can count on the cut.
    line->cut();
    notes.put("dead", "");
  });
  playBoth("trades", "lan", 0, {{"LINK_TRADES", std::to_string(GetParam())}});
  // Without this, a run that never left "enough" would keep the thread looping and the test
  // waiting for it.
  isOver = true;
}

INSTANTIATE_TEST_SUITE_P(Linked, TradingOften, testing::Values(4));
// The prefix becomes part of the test names, so a filter on Long/ can pick or skip these longer
// runs.
INSTANTIATE_TEST_SUITE_P(Long, TradingOften, testing::Values(14, 15, 16, 17));

TEST_F(Linked, TradeThroughTheRelay) {
  relay.splitsLines = true;
  playBoth("trade", "relay");
}

TEST_F(Linked, BattleOnTheirNetwork) {
  playBoth("battle", "lan");
}

TEST_F(Linked, BattleThroughTheRelay) {
  playBoth("battle", "relay");
}

TEST_F(Linked, OneIsKilledBeforeHisYesToATrade) {
  // The guest is the one killed, here and in the next test. Only LINK_FIRST differs, and with it
  // the side of the yes on which the kill falls.
  playBoth("killed", "lan", KILLED, {{"LINK_FIRST", "host"}});
}

TEST_F(Linked, OneIsKilledAfterHisYesToATrade) {
  playBoth("killed", "lan", KILLED, {{"LINK_FIRST", "guest"}});
}

TEST_F(Linked, OneResetsRightAfterTheLastYesToATrade) {
  line.emplace(port, PoorLine::Quality{.mostDelay = 300});
  playBoth("reset", "lan");
}

TEST_F(Linked, OneLoadsRightAfterTheLastYesToATrade) {
  playBoth("reset", "lan", 0, {{"LINK_LOADS", "1"}});
}

class LinkedUntilOneSaysYes : public Linked {
 protected:
  LinkedUntilOneSaysYes() : Linked("confirm") {}
};

TEST_F(LinkedUntilOneSaysYes, TheRelayNoticesOnlyLongAfterTheOthersYes) {
  const auto relays = std::async(std::launch::async, [this] {
    // The result is not checked: should the note never come, the relay is told to look all the
    // same, and the run itself shows what went wrong.
    eventually([this] { return std::filesystem::exists(notes.folder() + "/waiting"); });
    relay.lookForLost();
  });
  playBoth("killed", "relay", KILLED, {{"LINK_FIRST", "guest"}});
}

TEST_F(Linked, OneIsKilledDuringATurn) {
  playBoth("battle", "relay", KILLED);
}

TEST_F(Linked, ThreeHoldATournament) {
  // Declared before its run, so that the home is still there when the future is waited for.
  Home third;
  // The third player goes through play() directly, since playBoth() knows only two sides. All
  // three must run at once, so this one starts before the others and is collected after them.
  auto thirdsRun = std::async(std::launch::async, [&] { return play(third, "tournament", {{"LINK_SIDE", "third"}}); });
  playBoth("tournament", "relay");
  const ProcessEnd end = thirdsRun.get();
  EXPECT_EQ(end.status, 0) << end.output;
}

TEST_F(Linked, OneHasAModThatChangesAMove) {
  // Only the host gets the mod. The guest's home stays plain, so the two games differ in the power
  // of one move when they link.
  must(host.saves.createFolder("mods/harder"));
  must(host.saves.write("mods/harder/main.lua", "local mod = ... mod.content.moves:patch('BUMP', {power = 90})"));
  must(host.saves.write("mods/harder/manifest.json", R"({"id": "harder", "name": "Harder", "version": "1.0.0",
                                                         "entry": "main.lua", "api": 2, "affects_link": true})"));
  playBoth("modded", "lan");
}

}  // namespace
}  // namespace kirvane
