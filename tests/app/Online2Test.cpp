// Whole runs of the second generation's game against a game server that this machine plays. drivers/lib/gen2/online.lua
// tells how to play there.
#include <gmock/gmock.h>

#include "app/online/OnlineGame.h"
#include "app/online/gen2/Sessions2.h"
#include "support/Practice.h"
#include "support/SampleReport.h"

namespace kirvane {
namespace {

using Sending = GatewayPeer::Sending;

class Online2 : public OnlineGame {
 protected:
  Online2() : OnlineGame("orvo") {}
  std::string playTo(const std::string& driver, const std::function<void(ServedPlayer2&)>& session,
                     const Home::Variables& variables = {}) {
    const auto script = [&](GatewayPeer& game) {
      ServedPlayer2 player(game, practice::cacheFolder() + "/orvo/data/generated/text.lua");
      session(player);
    };
    return run(driver, script, variables);
  }
  // The driver of that name plays against the session's script, and leaves.
  void play(const std::string& driver, Sending sending, const std::function<void(ServedPlayer2&)>& session) {
    playTo("gen2/" + driver, [&](ServedPlayer2& player) {
      player.game.sending = sending;
      session(player);
      player.game.hear("session_close");
    });
  }
};

TEST_F(Online2, ANewPlayerTakesTheRoadWithAPartner) {
  play("beginning", Sending::inPieces, sessions2::beginning);
}

TEST_F(Online2, StoryBattlesAndCountersAreTheServers) {
  play("errands", Sending::bunched, sessions2::errands);
}

TEST_F(Online2, MonstersAndItemsAreUsedThroughTheServer) {
  play("belongings", Sending::inPieces, sessions2::belongings);
}

TEST_F(Online2, AVeteranCutsFishesAndFlies) {
  play("outdoors", Sending::bunched, sessions2::outdoors);
}

TEST_F(Online2, OthersAreFoughtAndWatched) {
  play("company", Sending::whole, sessions2::company);
}

TEST_F(Online2, TheChampionIsBroughtHome) {
  play("homecoming", Sending::whole, sessions2::homecoming);
}

// How the server may end a session: the player is told, and one report is made.
struct Ending2 {
  const char* name;
  std::function<void(ServedPlayer2&)> how;
};

class Lost2 : public Online2, public testing::WithParamInterface<Ending2> {};

TEST_P(Lost2, ThePlayerIsToldAndOneReportIsMade) {
  HttpPeer reports(HttpPeer::Speaks::https);
  reports.answer(DIAGNOSTICS_PATH, acknowledge);
  const auto session = [](ServedPlayer2& player) {
    player.beVeteran();
    player.admit();
    GetParam().how(player);
    player.game.stay();
  };
  playTo("lost", session,
         {{"OSTREVAN_DIAGNOSTICS_URL", reports.url(DIAGNOSTICS_PATH)},
          {"OSTREVAN_TRUST_CERT", reports.certificateFile()}});
  const std::string queue = home.saves.read("diagnostics/client-queue-v1.json").valueOr("");
  EXPECT_THAT(queue, testing::HasSubstr("created"));
  EXPECT_EQ(queue.find("created"), queue.rfind("created")) << queue;
}

const Ending2 ENDINGS[] = {
    {"SaysAWrongField",
     [](ServedPlayer2& player) {
       player.x = -1;
       player.publish();
     }},
    {"SkipsARevision",
     [](ServedPlayer2& player) {
       player.revision++;
       player.tellProfile();
     }},
    {"ChangesThePartnerUnasked",
     [](ServedPlayer2& player) {
       player.starter["species_id"] = 152;
       player.tellProfile();
     }},
    {"ShowsAnUnknownMap", [](ServedPlayer2& player) { player.appear("TOWN_OF_NOBODY", 1, 1, "down"); }},
    {"FallsSilent", [](ServedPlayer2& player) { player.game.always("ping", [](const auto&) {}); }},
    {"CutsALine",
     [](ServedPlayer2& player) {
       player.game.write(R"({"type":"snap)");
       player.game.hangUp();
     }},
};
INSTANTIATE_TEST_SUITE_P(Server, Lost2, testing::ValuesIn(ENDINGS), [](const auto& test) { return test.param.name; });

TEST_F(Online2, NobodyIsCalledOutsideThisMachine) {
  const std::string output = playTo("lost", [](ServedPlayer2&) {}, {{"QUENVIK_GEN2_ADDRESS", "192.0.2.1:7790"}});
  EXPECT_THAT(output, testing::HasSubstr("authority failed")) << output;
}

}  // namespace
}  // namespace kirvane
