// What the server answers in a sentence, and what it says when it has changed nothing.
#include "ResultsGame.h"

namespace kirvane::online {
namespace {

using Answers = Results;

TEST_F(Answers, WhatIsOnlyToldIsShown) {
  client.update(0);  // the map is there
  // Going through text gives a copy that is separate from the running game, so that the comparison
  // at the end has something unchanged to compare with.
  const Table before(json(Json::encode(game.save())));
  const std::pair<const char*, const char*> told[] = {
      {"{'type':'game_corner_offer_state','offer_id':@,'offer_kind':'spin','accepted':false,'reason':'declined'}",
       "Maybe next time!"},
      {"{'type':'story_item_offer_state','offer_id':@,'accepted':false,'reason':'declined',"
       "'map_id':'TESSOCH_STORE_ROOF','object_id':'TESSOCH_STORE_ROOF_obj_2'}",
       "No thank you? Maybe next time!"},
      {"{'type':'story_rejected','reason':'commit_failed'}",
       "The server could not save that action. Move away and try again."},
      {"{'type':'legendary_announcement','legendary_event_id':'e','legendary_key':'ORRERON','species_id':150,"
       "'winner_player_id':2,'winner_name':'BO {PLAYER}'}",
       "BO (PLAYER) caught ORRERON!"},
      {"{'type':'battle_wait'}", ""},
      {"{'type':'field_rejected','reason':'busy'}", ""},
  };
  // An empty answer from tell means that the client found no fault. The braces in the winner's
  // name are shown as parentheses, so a name can't bring a placeholder into the text.
  for (const auto& [message, text] : told) {
    EXPECT_EQ(tell(message), "") << message;
    EXPECT_EQ(read(), text);
    // Damaged copies of the message may open texts of their own, and these are read away before
    // the next row expects its text.
    expectToSurviveDamage(message, [&](const Table& damaged) { handleMessage(client, damaged); });
    while (!read().empty()) client.update(0);
  }
  EXPECT_EQ(Json::encode(game.save()), Json::encode(before));
}

TEST_F(Answers, WhoeverDeclinesTheKeeperKeepsAll) {
  const std::string place = "'map_id':'DAY_CARE','source_id':'DAY_CARE_obj_1'",
                    daycare = "'daycare':" + listed("daycare");
  // The answer below repeats this choice as its selection, 0.
  ASSERT_TRUE(client.requests().sendDaycareChoice(AN_ID, 0));
  const std::string declined =
      "{'type':'daycare_offer_state','offer_id':@,'selection':0,'offer_kind':'deposit','accepted':false,"
      "'applied':false,'reason':'declined','money_delta':0,'money':3000,'levels_grown':0," +
      operation() + place + "," + daycare + ",'party':" + listed("party") + ",'storage':" + listed("storage") + "}";
  // Each pair is a change to the message and the failure it must cause. With a money_delta of 0,
  // 2999 contradicts the 3000 that the player has, so a decline can't take money along.
  expectRefusals(declined, {{"money=2999", "Day Care decline changed canonical state"},
                            {"accepted=true", "Day Care declined offer is invalid"}});
  ASSERT_EQ(tell(declined), "");
  // The decline has settled the request, and the client is free to ask for something else.
  EXPECT_FALSE(client.fence().mutation);
}

TEST_F(Answers, HealthIsSharedBetweenTwo) {
  const ServerMon giver = client.holdings().roster().party[0], taker = client.holdings().roster().party[1];
  // Whole-number division drops the rest: of a maximum of 24 the share is 4.
  const int share = giver.maxHp() / 5;
  ASSERT_TRUE(client.requests().sendVuzedarure(1, 2));
  ASSERT_EQ(tell("{'type':'vuzedarure_state','applied':false,'reason':'invalid_move','source_kirvane_id':11,"
                 "'target_kirvane_id':12," +
                 operation() + "'party':" + listed("party") + "}"),
            "");
  EXPECT_EQ(read(), "That KIRVANE can't use VUZEDARURE.");

  // The refusal has released the first request, otherwise the same one couldn't be sent again.
  ASSERT_TRUE(client.requests().sendVuzedarure(1, 2));
  // Lists changes for one member of the party, each closed by a semicolon so that two lists can be
  // joined. The revision has to go up along with the health.
  const auto state = [](int member, int hp) {
    const std::string path = "party." + std::to_string(member);
    return path + ".gen1.current_hp=" + std::to_string(hp) + ";" + path + ".runtime_revision=2;";
  };
  // The giver loses the whole share, while the taker gains no more than what is missing to its
  // maximum.
  const std::string shared =
      "{'type':'vuzedarure_state','applied':true,'reason':'applied','source_kirvane_id':11,'target_kirvane_id':12," +
      operation() +
      "'party':" + listed("party", state(1, giver.hp - share) + state(2, std::min(taker.maxHp(), taker.hp + share))) +
      "}";
  constexpr auto INVALID = "VUZEDARURE party projection is invalid";
  // The first change gives the giver a health that doesn't match the share, the second leaves the
  // taker at its old revision. Both must be refused before the right answer is taken.
  expectRefusals(shared, {{"party.1.gen1.current_hp=10", INVALID}, {"party.2.runtime_revision=1", INVALID}});
  ASSERT_EQ(tell(shared), "");
  EXPECT_EQ(save().party().at(1).hp(), giver.hp - share);
}

}  // namespace
}  // namespace kirvane::online
