// Whole runs of the game against a game server that this machine plays. drivers/lib/online.lua tells how to play there.
#include <gmock/gmock.h>

#include <future>

#include "app/online/OnlineGame.h"
#include "app/online/Sessions.h"
#include "host/Environment.h"
#include "support/SampleReport.h"
#include "support/TestHost.h"
#include "support/peers/ChatPeer.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::Not;

// Looks without waiting whether the game has ended. It must be given a run launched as async,
// since a deferred one would never become ready.
bool isOver(const std::future<std::string>& run) {
  return run.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

class Online : public OnlineGame {
 protected:
  Online() : OnlineGame("oxa") {}
  // The driver of that name plays against the session's script, while the server changes what the player has.
  std::string play(const std::string& driver, const std::function<void(ServedPlayer&)>& session,
                   const Home::Variables& variables = {}) {
    // The changes begin before the session does, so every script played this way has to bear them
    // from its first message. Tests that need a quiet server call run() with scriptOf()
    // themselves.
    const auto restless = [&](ServedPlayer& player) {
      player.beRestless(1);
      session(player);
    };
    return run(driver, scriptOf(restless), variables);
  }

  static GatewayPeer::Script scriptOf(const std::function<void(ServedPlayer&)>& session) {
    // The session is held by value because the script is called later. The player, in contrast, is
    // made anew inside, so nothing is carried over from one call to the next.
    return [session](GatewayPeer& game) {
      ServedPlayer player(game);
      session(player);
      // After the session's last step the script stays with the game, so the connection does not
      // end merely because the script has run out.
      game.stay();
    };
  }
};

TEST_F(Online, ANewPlayerIsRedirectedAndTakesTheRoadWithAPartner) {
  play("beginning", sessions::beginning);
}

TEST_F(Online, AMonsterIsCaughtAndAPoisonedOneHealed) {
  play("outdoors", sessions::outdoors);
}

TEST_F(Online, ShopStorageMachineGiftAndDayCareAreTheServers) {
  play("counters", sessions::counters);
}

TEST_F(Online, AnswersMayComeLateAndTwice) {
  play("lateness", sessions::lateness);
}

TEST_F(Online, OthersAreFoughtAndWatched) {
  play("company", sessions::company);
}

TEST_F(Online, AGameThatStoodStillInACrowdGoesOn) {
  play("crowd", sessions::crowd);
}

TEST_F(Online, TheChampionIsRecorded) {
  play("championship", sessions::championship);
}

TEST_F(Online, AllThatTheServerAsksIsAnswered) {
  play("prompts", sessions::prompts);
}

TEST_F(Online, MonstersAndItemsAreUsedThroughTheServer) {
  play("belongings", sessions::belongings);
}

TEST_F(Online, TheAvatarNeitherWaitsForTheServerNorRunsAhead) {
  play("latency", sessions::latency);
}

TEST_F(Online, APlayerChats) {
  constexpr int PLAYER = 7, MIRA = 9, BLOCKED = 66;
  ChatPeer chat(PLAYER);
  TempFolder notes;
  // The run has its own thread, while this one plays the others in the chat and sets the pace
  // through notes.
  auto run = std::async(std::launch::async, [&] {
    return play(
        "chat", sessions::presence,
        {{"QUENVIK_CHAT_TOKEN", ChatPeer::TICKET}, {"QUENVIK_CHAT_URL", chat.url()}, {"CHAT_NOTES", notes.folder()}});
  });
  const auto awaitLine = [&](const char* line) {
    // An ended game stops the wait as well, so a crash is reported soon. The check below it then
    // tells whether the line had come.
    EXPECT_TRUE(eventually([&] { return (chat.hasHeard(line) && chat.isPolled()) || isOver(run); }));
    EXPECT_THAT(chat.heard(), testing::Contains(line));
  };
  awaitLine("joined");
  notes.put("joined", "");
  awaitLine("global: hello");
  // The blocked player's message goes in ahead of Mira's. When the driver has Mira's, the unwanted
  // one has had its chance to show up.
  chat.tell(BLOCKED, "GRUB", "buy my shells");
  chat.tell(MIRA, "MIRA", "hello there");
  notes.put("told", "");
  awaitLine("whisper to MIRA: psst");
  // The chat forgets the session only after the whisper has arrived, so nothing before depends on
  // resuming. The game must then resume by itself, and "global: again" proves that talking still
  // works afterwards.
  chat.forgetSession();
  awaitLine("resumed");
  notes.put("resumed", "");
  awaitLine("global: again");
  notes.put("heard", "");
  // Collects the process first, so that "left" can be expected as the very last line.
  run.get();
  EXPECT_EQ(chat.heard().back(), "left");
}

// A player's own mods and offline progress have no part in it.
TEST_F(Online, WhatIsPlayedOfflineStaysAsItIs) {
  must(home.saves.createFolder("mods/own"));
  must(home.saves.write("mods/own/manifest.json",
                        R"({"id": "own", "name": "Own", "version": "1.0.0", "entry": "main.lua"})"));
  must(home.saves.write("mods/own/main.lua", "print('the mod runs')"));
  // The offline run proves that the mod is installed and does print. Without it, the absence of
  // its words in the online run would mean nothing. It also writes the save that has to be there
  // at the end.
  EXPECT_THAT(home.drive("game:startNewGame({intro = false}) game.save.money = 12 assert(game:writeSave())").output,
              HasSubstr("the mod runs"));
  EXPECT_THAT(play("latency", sessions::latency), Not(HasSubstr("the mod runs")));
  // Playing online must not have removed the save that the offline run wrote.
  EXPECT_TRUE(progress().contains("save.lua"));
}

TEST_F(Online, WithoutAServerThePlayerIsToldSo) {
  // No server is started, and the address leads to a port of this machine where the test has none
  // listening. The driver waits for a text box on top of the stack, then for the picture, which is
  // done once capturePath is cleared. It prints each page with its lines joined by "|", hence the
  // bar in the text expected below.
  const ProcessEnd end = home.drive(R"(
      local top repeat coroutine.yield() top = game.stack:top() until top and top.isTextBox
      game.capturePath = os.getenv('DRIVE_PICTURES') and os.getenv('DRIVE_PICTURES') .. '/start-failed.png'
      repeat coroutine.yield() until not game.capturePath
      for _, page in ipairs(top.pages) do print(table.concat(page, '|')) end)",
                                    {{"OSTREVAN_GAME", "oxa"},
                                     {"QUENVIK_GEN1_JOIN_TOKEN", ServedPlayer::TICKET},
                                     {"QUENVIK_GEN1_ADDRESS", "127.0.0.1:1"},
                                     {"DRIVE_PICTURES", environment("DRIVE_PICTURES").value_or(home.folder.folder())}});
  EXPECT_EQ(end.status, 0) << end.output;
  EXPECT_THAT(end.output, HasSubstr("QUENVIK ONLINE|START FAILED."));
  // A failed start is just when an address or a ticket might get into a message, so the output is
  // searched for the ticket.
  expectNoTicketIn(end.output);
}

// How the server may end a session: the player is told, and one report is made.
struct Ending {
  const char* name;
  // Runs after admission; scriptOf() then stays with the game, so an ending that does not hang up
  // leaves the connection to the game.
  std::function<void(ServedPlayer&)> how;
};

class Lost : public Online, public testing::WithParamInterface<Ending> {};

TEST_P(Lost, ThePlayerIsToldAndOneReportIsMade) {
  HttpPeer reports(HttpPeer::Speaks::https);
  reports.answer(DIAGNOSTICS_PATH, acknowledge);
  const auto session = [](ServedPlayer& player) {
    // The party has to be set before admit(), so that the player enters the session with a
    // monster.
    player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}})};
    player.admit();
    GetParam().how(player);
  };
  // Calls run() and not play(), so the server changes nothing by itself and the ending is the only
  // disturbance.
  run("lost", scriptOf(session),
      {{"OSTREVAN_DIAGNOSTICS_URL", reports.url(DIAGNOSTICS_PATH)},
       {"OSTREVAN_TRUST_CERT", reports.certificateFile()}});
  const std::string queue = home.saves.read("diagnostics/client-queue-v1.json").valueOr("");
  // The pattern covers the whole text and allows no line break, so the queue must be a single line
  // that holds the word.
  EXPECT_THAT(queue, testing::ContainsRegex("^[^\n]*created[^\n]*$"));
  // Equal first and last places mean one record. Both would be "not found" in an empty queue, but
  // the line above has excluded that.
  EXPECT_EQ(queue.find("created"), queue.rfind("created")) << queue;
}

// The endings cover a closed connection, a line cut in the middle, one of 600000 digits, an
// unknown message, a ping that gets no answer and an open rejection. Whatever the cause, the test
// asks for the same single report.
const Ending ENDINGS[] = {
    {"HangsUp", [](ServedPlayer& player) { player.game.hangUp(); }},
    {"CutsALine",
     [](ServedPlayer& player) {
       // The line has neither its closing brace nor its end when the connection closes, so the
       // game is left with half a message.
       player.game.write(R"({"type":"snap)");
       player.game.hangUp();
     }},
    {"SaysMoreThanALineHolds",
     [](ServedPlayer& player) {
       player.game.say("pong", {{"nonce", std::string(600000, '1')}});
     }},
    {"SaysWhatNobodyKnows", [](ServedPlayer& player) { player.game.say("party_time"); }},
    {"FallsSilent", [](ServedPlayer& player) { player.game.always("ping", [](const auto&) {}); }},
    {"RejectsTheSession",
     [](ServedPlayer& player) {
       player.game.say("error", {{"code", "kicked"}});
     }},
};
INSTANTIATE_TEST_SUITE_P(Server, Lost, testing::ValuesIn(ENDINGS), [](const auto& test) { return test.param.name; });

class Damaged : public Online, public testing::WithParamInterface<int> {};

TEST_P(Damaged, AMessageDoesNoHarm) {
  const std::pair<const char*, void (*)(ServedPlayer&)> SESSIONS[] = {
      {"beginning", sessions::beginning}, {"outdoors", sessions::outdoors}, {"counters", sessions::counters},
      {"company", sessions::company},     {"prompts", sessions::prompts},   {"belongings", sessions::belongings}};
  // The remainder chooses among the six sessions, while the whole number goes to damage().
  // Parameter 25 gives 25 % 6 = 1, which is "outdoors", as for 1, 7, 13 and 19.
  const auto& [driver, session] = SESSIONS[GetParam() % std::size(SESSIONS)];
  damage(GetParam(), 25, driver, scriptOf(session));
}

// 0 to 59 give each session ten runs, each with a number of its own.
INSTANTIATE_TEST_SUITE_P(Long, Damaged, testing::Range(0, 60));

}  // namespace
}  // namespace kirvane
