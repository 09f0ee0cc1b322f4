#include "OnlineGame.h"
#include "save/Save.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

struct OffersOnline : OnlineGame {
  // Answers what is on the screen: A for yes and the first row, B to turn away; gives what has gone out by then.
  std::string answer(Button button) {
    for (int presses = 0; presses < 400 && !game.isIdle(); presses++) {
      const bool isQuestion = !objectOf<TextBox>(game.stack().top());
      game.press(isQuestion ? button : Button::a, 2);
      game.step(2);
    }
    return sent();
  }
};

constexpr auto SLOTS =
    "{'type':'game_corner_offer','offer_id':@,'offer_kind':'spin','map_id':'TESSOCH_GAME_HALL',"
    "'source_id':'TESSOCH_GAME_HALL_slot_4','options':[{'selection':1,'cost':1,'bet':1,'label':'ONE'},"
    "{'selection':2,'cost':2,'bet':2,'label':'TWO'},{'selection':3,'cost':3,'bet':3,'label':'{B}'}]}";

TEST_F(OffersOnline, TheGameHallOffersOnlyWhatItHas) {
  const std::pair<const char*, const char*> faults[] = {
      {"source_id='TESSOCH_GAME_HALL_obj_4'", "Game Corner offer source is invalid"},
      {"offer_kind='else'", "Game Corner offer kind is unknown"},
      {"options.3=null", "Game Corner offer window is invalid"},
      {"options.1.bet=2", "Game Corner offer option is invalid"},
      {"options.2.selection=3", "Game Corner offer option is invalid"},
      {"options.1.label='123456789012345678901234567890123'", "Game Corner offer option is invalid"}};
  for (const auto& [changes, failure] : faults) EXPECT_EQ(tell(SLOTS, changes), failure) << changes;
  EXPECT_EQ(tell(SLOTS), "");
  EXPECT_EQ(tell(SLOTS), "Game Corner offer is invalid");
  EXPECT_THAT(answer(Button::a), testing::HasSubstr("\"selection\":1,\"type\":\"game_corner_choice\""));
  EXPECT_EQ(tell(SLOTS), "");
  EXPECT_THAT(answer(Button::b), testing::HasSubstr("\"selection\":0,\"type\":\"game_corner_choice\""));
}

TEST_F(OffersOnline, CoinsMoneyAndPrizesMustAddUp) {
  const std::string prize =
      "{'type':'game_corner_state','operation_id':@,'operation_type':'redeem_prize','map_id':'TESSOCH_PRIZE_ROOM',"
      "'source_id':'x','applied':true,'coin_delta':-10,'game_corner':{'revision':2,'coins':40},'payout':0,"
      "'delivered':true,'party':[" +
      wireMon("'kirvane_id':11,'party_slot':0,'slot_index':0", 4, 9) + "," +
      wireMon("'kirvane_id':12,'party_slot':1,'slot_index':1", 1, 5) + "," +
      wireMon("'kirvane_id':14,'party_slot':2,'slot_index':2", 7, 8) + "],'storage':[" +
      wireMon("'kirvane_id':13,'slot_index':6", 7, 3) + "]}";
  const std::pair<const char*, const char*> faults[] = {
      {"coin_delta=-9", "Game Corner balance or revision is inconsistent"},
      {"game_corner.revision=3", "Game Corner balance or revision is inconsistent"},
      {"delivered=false", "Game Corner changed the roster count unexpectedly"},
      {"storage.1.kirvane_id=15", "Game Corner removed a stable Kirvane identity"},
      {"party.1.runtime_revision=2", "Game Corner changed an existing runtime revision"},
      {"item_reward={'item_key':'POTION','item_number':1,'amount':2,'remaining_amount':1}",
       "Game Corner item reward is invalid"}};
  const std::string before = Json::encode(game.save());
  for (const auto& [changes, failure] : faults) EXPECT_EQ(tell(prize, changes), failure) << changes;
  EXPECT_EQ(Json::encode(game.save()), before);
  EXPECT_EQ(tell(prize), "");
  EXPECT_EQ(game.read(), "KIRVANE received!");
  EXPECT_EQ(Save(game.save()).party().length(), 3);
  EXPECT_EQ(Save(game.save()).coins(), 40);
  EXPECT_EQ(tell(prize, "applied=false;coin_delta=0;delivered=false;reason='insufficient_coins'"), "");
  EXPECT_EQ(game.read(), "Not enough coins!");
}

TEST_F(OffersOnline, AnErrorInAPromptEndsTheSessionAndNotTheGame) {
  client.play([](Sequence& then) {
    then.ask("?");
    throw Error(Value("a prompt's own fault"));
  });
  answer(Button::a);
  EXPECT_TRUE(client.isFailed());
  EXPECT_EQ(client.error(), "a prompt's own fault");
}

TEST_F(OffersOnline, WhoeverHasWonTheLeagueIsCelebratedOnce) {
  EXPECT_FALSE(client.ceremony().present());
  client.holdings().league->awaitingHall = true;
  EXPECT_TRUE(client.ceremony().present());
  EXPECT_FALSE(client.ceremony().present());
  EXPECT_EQ(game.stepUntil([&] { return game.isIdle(); }, 60000), false);  // the end card waits for a button
  game.press(Button::a);
  game.settle();
  EXPECT_EQ(sent(), "{\"type\":\"league_hall_complete\"}\n");
}

}  // namespace
}  // namespace kirvane::online
