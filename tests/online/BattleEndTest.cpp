#include "ResultsGame.h"
#include "online/client/BattleEnd.h"

namespace kirvane::online {
namespace {

// The last state of a battle that the player has won.
struct Won : Results {
  Won() : Won(WELCOME) {}
  explicit Won(std::string_view welcome) : Results(welcome) {
    state.kind = BattleBoundary::Kind::complete;
    state.result = "win";
    state.money = 3100;
    message = "{'party':" + listed("party", "party.1.runtime_revision=2;party.2.runtime_revision=2") +
              ",'voskdex':" + listed("voskdex") + "}";
  }
  std::string settle(std::string_view changes = "") {
    return raised([&] { BattleEnd::read(client, state, changed(message, changes)).apply(client, state); });
  }
  BattleBoundary state;
  std::string message;
};

TEST_F(Won, AFinishedBattleSettlesWhatLasts) {
  state.itemBalance = {"POTION", 1};
  state.defeatedTrainerId = "SCREE_ROAD_obj_2";
  const std::string before = Json::encode(game.save());
  for (const Fault& fault : std::initializer_list<Fault>{
           {"party=null", "terminal PvE battle state omitted its persistent party"},
           {"party.1.runtime_revision=1", "terminal battle Kirvane revision did not advance exactly once"},
           {"voskdex=null", "battle Voskdex projection presence is invalid"},
           {"voskdex.unlocked=false", "battle Voskdex unlock differs from authoritative story"},
           {"location={}", "non-Champion battle state exposed a persistent location"},
           {"blackout={}", "non-loss battle state exposed blackout money"}})
    EXPECT_EQ(settle(fault.changes), fault.failure) << fault.changes;
  EXPECT_EQ(Json::encode(game.save()), before);
  ASSERT_EQ(settle(), "");
  EXPECT_EQ(save().money(), 3100);
  EXPECT_EQ(count("POTION"), 1);
  EXPECT_TRUE(save().defeatedTrainers().get("SCREE_ROAD_obj_2"_n).isTrue());
  EXPECT_EQ(settle(), "terminal battle Kirvane revision did not advance exactly once");
}

TEST_F(Won, ABattleThatGoesOnChangesNothing) {
  state.kind = BattleBoundary::Kind::command;
  state.money.reset();
  EXPECT_EQ(settle(), "battle Voskdex projection presence is invalid");
  EXPECT_EQ(settle("voskdex=null"), "non-terminal battle state exposed a persistent party");
  EXPECT_EQ(settle("voskdex=null;party=null"), "");
  state.pvp = true;
  EXPECT_EQ(settle("voskdex=null"), "PvP battle state exposed a persistent party");

  state.pvp = false;
  state.evolution = EvolutionRecord{11, 1, 4, 5, 9};
  EXPECT_EQ(settle("voskdex=null;party=null"), "");
  state.evolution->level = 8;
  EXPECT_EQ(settle("voskdex=null;party=null"), "evolution choice references a foreign Kirvane");
}

TEST_F(Won, ALossCostsNothingAndHealsEveryone) {
  state.result = "lose";
  constexpr auto INVALID = "authoritative blackout state is invalid";
  const std::string blackout = "blackout={'zone_id':'OXAS_HOUSE','x':3,'y':4,'facing':'down','money_lost':0}";
  EXPECT_EQ(settle(blackout), INVALID);
  state.money = 3000;
  EXPECT_EQ(settle(blackout), "blackout party revision or healed state is invalid");
  EXPECT_EQ(settle(blackout + ";blackout.money_lost=5"), INVALID);
  EXPECT_EQ(settle(blackout + ";blackout.zone_id='NOWHERE'"), INVALID);
}

struct LeagueWon : Won {
  LeagueWon()
      : Won(Json::encode(changed(WELCOME,
                                 "snapshot.zone='CHAMPIONS_ROOM';assignment.zone_id='CHAMPIONS_ROOM';"
                                 "snapshot.players.1.x=4;snapshot.players.1.y=3"))) {}
};

TEST_F(LeagueWon, TheChampionIsTakenToTheHall) {
  const std::string league = "league={'revision':2,'stage':0,'completion_count':1,'awaiting_hall':true}";
  const std::string hall =
      league +
      ";location={'world_id':'w','zone_id':'HALL_OF_FAME','shard_id':'s','x':4,'y':7,'facing':'up','server_tick':200,"
      "'repel_steps':0,'travel_mode':'walk','visited_zones':['HALL_OF_FAME'],'field_story_flags':{}}";
  EXPECT_EQ(settle(league), "Champion battle state omitted its persistent location");
  EXPECT_EQ(settle(hall + ";location.facing='down'"), "Champion battle location is invalid");
  EXPECT_EQ(settle(hall + ";location.visited_zones=[]"), "Champion battle location is invalid");
  EXPECT_EQ(settle(hall + ";league.stage=1"), "non-Champion battle state exposed a persistent location");
  ASSERT_EQ(settle(hall), "");
  EXPECT_EQ(game.where(), "HALL_OF_FAME 4,7 up");
  EXPECT_TRUE(client.holdings().league->awaitingHall);
}

}  // namespace
}  // namespace kirvane::online
