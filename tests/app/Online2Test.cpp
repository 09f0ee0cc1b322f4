// Whole runs of the second generation's game against a game server that this machine plays. drivers/lib/gen2/online.lua
// tells how to play there.
#include <gmock/gmock.h>

#include <future>

#include "app/online/OnlineGame.h"
#include "app/online/gen2/Sessions2.h"
#include "support/Practice.h"
#include "support/SampleReport.h"
#include "support/TestHost.h"
#include "support/peers/ChatPeer.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using Sending = GatewayPeer::Sending;

class Online2 : public OnlineGame {
 protected:
  Online2() : OnlineGame("orvo") {}
  std::string playTo(const std::string& driver, const std::function<void(ServedPlayer2&)>& session,
                     const Home::Variables& variables = {}) {
    return run(driver, scriptOf(session), variables);
  }
  static GatewayPeer::Script scriptOf(const std::function<void(ServedPlayer2&)>& session) {
    // The session is copied into the script, which may be called after the reference given here
    // has ended. Each call builds a player of its own, with the texts of the practice edition.
    return [session](GatewayPeer& game) {
      ServedPlayer2 player(game, practice::cacheFolder() + "/orvo/data/generated/text.lua");
      session(player);
    };
  }
  // The driver of that name plays against the session's script, and leaves.
  void play(const std::string& driver, Sending sending, const std::function<void(ServedPlayer2&)>& session) {
    // This lambda holds references to the arguments, which is fine only because playTo() returns
    // the finished run's output and nothing uses the script later.
    playTo("gen2/" + driver, [&](ServedPlayer2& player) {
      // Set before the session says anything, so that all of its messages go out in this manner.
      player.game.sending = sending;
      session(player);
      // Waiting for this message makes the game's own leaving part of the test; the server does
      // not end the session.
      player.game.hear("session_close");
    });
  }
  // The same, while the server changes the player's profile by itself at random moments.
  void playThroughChanges(const std::string& driver, Sending sending,
                          const std::function<void(ServedPlayer2&)>& session) {
    // A fixed seed, so that the random changes do not differ between runs because of their
    // starting point.
    constexpr int SEED = 1;
    play(driver, sending, [&](ServedPlayer2& player) {
      player.changeAtRandom(SEED);
      session(player);
    });
  }
};

TEST_F(Online2, ANewPlayerTakesTheRoadWithAPartner) {
  playThroughChanges("beginning", Sending::inPieces, sessions2::beginning);
}

TEST_F(Online2, StoryBattlesAndCountersAreTheServers) {
  playThroughChanges("errands", Sending::bunched, sessions2::errands);
}

TEST_F(Online2, AnswersMayComeLateOrWhenThePlayerHasGivenUp) {
  // Uses play() and not playThroughChanges(), as the crowd's test does, so no random changes mix
  // with the script's own timing.
  play("lateness", Sending::whole, sessions2::lateness);
}

TEST_F(Online2, MonstersAndItemsAreUsedThroughTheServer) {
  playThroughChanges("belongings", Sending::inPieces, sessions2::belongings);
}

TEST_F(Online2, AVeteranCutsFishesAndFlies) {
  playThroughChanges("outdoors", Sending::bunched, sessions2::outdoors);
}

TEST_F(Online2, OthersAreFoughtAndWatched) {
  playThroughChanges("company", Sending::whole, sessions2::company);
}

TEST_F(Online2, AGameThatStoodStillInACrowdGoesOn) {
  play("crowd", Sending::whole, sessions2::crowd);
}

TEST_F(Online2, TheChampionIsBroughtHome) {
  playThroughChanges("homecoming", Sending::whole, sessions2::homecoming);
}

TEST_F(Online2, APlayerChats) {
  constexpr int PLAYER = 7, MIRA = 9;
  ChatPeer chat(PLAYER);
  TempFolder notes;
  // The session only admits the player and waits for him to leave. What is tested happens between
  // the game and the chat peer.
  const auto session = [](ServedPlayer2& player) {
    player.beVeteran();
    player.admit();
    player.game.hear("session_close");
  };
  // The game runs beside the test, because the test has to act as the chat's other side while it
  // plays.
  auto run = std::async(std::launch::async, [&] {
    return playTo(
        "gen2/chat", session,
        {{"QUENVIK_CHAT_TOKEN", ChatPeer::TICKET}, {"QUENVIK_CHAT_URL", chat.url()}, {"CHAT_NOTES", notes.folder()}});
  });
  // Waits until the line was heard and the chat is being polled, or until the game has ended. The
  // second case ends the wait early when the game fails, and the check for the line then prints
  // all that was heard.
  const auto awaitLine = [&](const char* line) {
    // Waiting for zero seconds only looks at the state of the run and never blocks.
    const auto isOver = [&] { return run.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
    EXPECT_TRUE(eventually([&] { return (chat.hasHeard(line) && chat.isPolled()) || isOver(); }));
    EXPECT_THAT(chat.heard(), testing::Contains(line));
  };
  awaitLine("joined");
  // The notes lead the driver on step by step: the test first sees a line arrive, then leaves the
  // note for the next step.
  notes.put("joined", "");
  awaitLine("global: hello");
  // Mira's message is put in before the note "told", so it is there by the time the driver learns
  // of it.
  chat.tell(MIRA, "MIRA", "hello there");
  notes.put("told", "");
  awaitLine("whisper to MIRA: psst");
  notes.put("heard", "");
  // The process must have ended before the last line is read, otherwise "left" might not have
  // arrived yet.
  run.get();
  EXPECT_EQ(chat.heard().back(), "left");
}

// How the server may end a session: the player is told, and one report is made.
struct Ending2 {
  // The name becomes the end of the test's name, and the logged text has to appear in the game's
  // output.
  const char *name, *logged;
  // Called after the player was admitted, so each ending strikes a session that is already
  // running.
  std::function<void(ServedPlayer2&)> how;
};

class Lost2 : public Online2, public testing::WithParamInterface<Ending2> {};

TEST_P(Lost2, ThePlayerIsToldAndOneReportIsMade) {
  // The peer speaks HTTPS with its own certificate, which the game is given to trust through its
  // environment.
  HttpPeer reports(HttpPeer::Speaks::https);
  reports.answer(DIAGNOSTICS_PATH, acknowledge);
  const auto session = [](ServedPlayer2& player) {
    player.beVeteran();
    player.admit();
    GetParam().how(player);
    player.game.stay();
  };
  EXPECT_THAT(playTo("lost", session,
                     {{"OSTREVAN_DIAGNOSTICS_URL", reports.url(DIAGNOSTICS_PATH)},
                      {"OSTREVAN_TRUST_CERT", reports.certificateFile()}}),
              HasSubstr(GetParam().logged));
  // A missing file reads as empty here, so the next check fails with a clear message.
  const std::string queue = home.saves.read("diagnostics/client-queue-v1.json").valueOr("");
  EXPECT_THAT(queue, HasSubstr("created"));
  // The first and the last place of the word are the same only if it occurs once. They would also
  // agree if it were absent, which the check before rules out.
  EXPECT_EQ(queue.find("created"), queue.rfind("created")) << queue;
  EXPECT_THAT(queue, HasSubstr(R"("kind":"admitted","zone":")"));
}

// Every ending either changes the served player's state and sends it, or interferes with the
// connection itself. The text beside it is the reason that the game must give, so an ending that
// is noticed for another reason fails.
const Ending2 ENDINGS2[] = {
    {"SaysAWrongField", "player x must be",
     [](ServedPlayer2& player) {
       player.x = -1;
       player.publish();
     }},
    {"SkipsARevision", "revision is not contiguous",
     [](ServedPlayer2& player) {
       player.revision++;
       player.tellProfile();
     }},
    {"ChangesThePartnerUnasked", "changed starter state without a claim",
     [](ServedPlayer2& player) {
       player.starter["species_id"] = 152;
       player.tellProfile();
     }},
    {"ShowsAnUnknownMap", "map is unknown to this cartridge",
     [](ServedPlayer2& player) { player.appear("TOWN_OF_NOBODY", 1, 1, "down"); }},
    {"FallsSilent", "stopped responding",
     [](ServedPlayer2& player) { player.game.always("ping", [](const auto&) {}); }},
    {"CutsALine", "gateway closed",
     [](ServedPlayer2& player) {
       player.game.write(R"({"type":"snap)");
       player.game.hangUp();
     }},
};
// The names replace the running numbers, as in
// Server/Lost2.ThePlayerIsToldAndOneReportIsMade/CutsALine. GoogleTest accepts only letters,
// digits and underscores in them, and no name twice.
INSTANTIATE_TEST_SUITE_P(Server, Lost2, testing::ValuesIn(ENDINGS2), [](const auto& test) { return test.param.name; });

TEST_F(Online2, NobodyIsCalledOutsideThisMachine) {
  // The address belongs to a block reserved for documentation, so not even a game that did call it
  // would reach somebody's server. The session is empty because nobody is expected to connect.
  const std::string output = playTo("lost", [](ServedPlayer2&) {}, {{"QUENVIK_GEN2_ADDRESS", "192.0.2.1:7790"}});
  EXPECT_THAT(output, HasSubstr("must use the local secure gateway")) << output;
}

class Damaged2 : public Online2, public testing::WithParamInterface<int> {};

TEST_P(Damaged2, AMessageDoesNoHarm) {
  struct Session {
    const char* driver;
    void (*script)(ServedPlayer2&);
    // Given to damage() along with the seed. It differs per session, unlike the fixed 25 of the
    // first generation's tests.
    int messages;
  };
  const Session SESSIONS[] = {{"beginning", sessions2::beginning, 33},   {"errands", sessions2::errands, 56},
                              {"belongings", sessions2::belongings, 24}, {"outdoors", sessions2::outdoors, 18},
                              {"company", sessions2::company, 18},       {"homecoming", sessions2::homecoming, 9}};
  // The remainder picks the session and the whole parameter is passed on. For 13 that is 13 % 6 =
  // 1, so "errands" with 56 messages, the same session as for 1 and 7 but with another number.
  const auto& [driver, script, messages] = SESSIONS[GetParam() % std::size(SESSIONS)];
  damage(GetParam(), messages, std::string("gen2/") + driver, scriptOf(script));
}

// The end is exclusive: 0 to 17 give each of the six sessions three runs.
INSTANTIATE_TEST_SUITE_P(Long, Damaged2, testing::Range(0, 18));

}  // namespace
}  // namespace kirvane
