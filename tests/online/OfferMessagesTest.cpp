/*
 * Plays the server's offers through to the answers that go out: a message is told to the client,
 * buttons work the screens it brings up, and the lines sent are searched. Refusals are tested by
 * changing one sound offer, mostly before that offer is told unchanged. An answer leaves a
 * mutation in the client's fence until the server settles it, so tests that go on to an unrelated
 * offer clear it by hand. Strings that span two members, such as accept and offer_id, rely on the
 * order in which the members are written out.
 */
#include "OnlineGame.h"
#include "kirvane/Save.h"
#include "ui/NamingScreen.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

struct OffersOnline : OnlineGame {
  // Answers what is on the screen: A for yes and the first row, B to turn away; gives what has gone out by then.
  std::string answer(Button button) {
    // A text box is turned with A whichever button was asked for, since only a question takes the
    // choice. The limit of 400 ends the loop if the game never comes to rest.
    for (int presses = 0; presses < 400 && !game.isIdle(); presses++) {
      const bool isQuestion = !objectOf<TextBox>(game.stack().top());
      game.press(isQuestion ? button : Button::a, 2);
      game.step(2);
    }
    return sent();
  }
};

// The index and the number at the end of source_id belong together: 2 with QUIZ_2. Changing one
// alone makes the offer invalid.
constexpr auto QUIZ =
    "{'type':'karsel_quiz_offer','offer_id':@,'map_id':'EMBERHOLM_GYM','machine_index':2,"
    "'source_id':'EMBERHOLM_GYM_QUIZ_2','question_key':'_QuizQuestion2Text'}";

TEST_F(OffersOnline, AQuestionComesOnceAllBeforeItHasBeenReadUnlessItIsWithdrawn) {
  for (const bool isWithdrawn : {false, true}) {
    client.say("First.");
    client.say("Second.");
    ASSERT_EQ(tell(QUIZ), "");
    // Withdrawn by its kind and not by its offer_id, while the two lines before it are still
    // unread.
    if (isWithdrawn) client.offers().withdraw("karsel_quiz");
    for (const char* text : {"First.", "Second."}) {
      const Table top = game.stack().top();
      const auto* box = objectOf<TextBox>(top);
      ASSERT_TRUE(box);
      EXPECT_EQ(box->currentLine(), text);
      while (game.stack().top().is(top)) game.press(Button::a);
      step();
    }
    // Once both lines are read, the question is up, or, if withdrawn, nothing is, and then no
    // answer goes out either.
    EXPECT_EQ(game.isIdle(), isWithdrawn);
    EXPECT_EQ(answer(Button::b).empty(), isWithdrawn);
    // In the first round an answer has gone out and is still awaited. Without this the second
    // would begin with it in flight.
    client.fence().mutation.reset();
  }
}

TEST_F(OffersOnline, TheQuizIsAskedInItsOwnWords) {
  EXPECT_EQ(tell(QUIZ, "machine_index=3"), "Karsel quiz offer is invalid");
  EXPECT_EQ(tell(QUIZ), "");
  EXPECT_THAT(answer(Button::b), testing::HasSubstr("\"answer_yes\":false"));
  EXPECT_EQ(tell("{'type':'karsel_quiz_state','offer_id':@,'machine_index':2,'correct':false,'trainer_started':true}"),
            "Karsel quiz result is invalid");
}

TEST_F(OffersOnline, MonstersAndDrinksAreThoseOfTheStory) {
  constexpr auto FISH =
      "{'type':'story_kirvane_offer','offer_id':@,'action_id':'buy_fish','source_id':'CORRIE_VOSKCENTER_obj_4',"
      "'map_id':'CORRIE_VOSKCENTER','species_id':129,'level':5,'money_cost':500}";
  EXPECT_EQ(tell(FISH, "money_cost=499"), "story Kirvane offer is invalid");
  EXPECT_EQ(tell(FISH, "money_cost=null"), "story Kirvane offer is invalid");
  EXPECT_EQ(tell(FISH, "action_id='else'"), "story Kirvane offer action is unknown");
  // All five members change together, so that the offer is sound in itself and is refused for the
  // account alone: WELCOME says that no starter is required.
  EXPECT_EQ(tell(FISH,
                 "action_id='choose_kindlet';source_id='TOBRINS_LAB_obj_2';map_id='TOBRINS_LAB';species_id=4;"
                 "money_cost=0"),
            "starter Kirvane offer arrived for an initialized account");
  EXPECT_EQ(tell(FISH), "");
  EXPECT_THAT(answer(Button::a), testing::HasSubstr("{\"accept\":true,\"offer_id\":\"" + AN_ID));

  constexpr auto DRINKS =
      "{'type':'story_item_offer','offer_id':@,'map_id':'TESSOCH_STORE_ROOF','object_id':'TESSOCH_STORE_ROOF_obj_2',"
      "'options':[{'selection':1,'action_id':'trade_soda_pop','item_key':'TM_HOT_COALS','consume_item_key':'SODA_POP'}]"
      "}";
  // What is given must match what is taken: this item doesn't go with SODA_POP.
  EXPECT_EQ(tell(DRINKS, "options.1.item_key='TM_BLIZZARD'"), "story item offer option is invalid");
  EXPECT_EQ(tell(DRINKS), "");
  EXPECT_THAT(answer(Button::a), testing::HasSubstr("\"selection\":1"));
  EXPECT_EQ(tell(DRINKS), "");
  client.offers().withdraw("story_item");  // meanwhile
  // Withdrawn between its arrival and the press, the offer sends nothing even when A is pressed.
  EXPECT_EQ(answer(Button::a), "");
}

constexpr auto RATER =
    "{'type':'name_rater_offer','offer_id':@,'map_id':'NAME_RATERS_HOUSE','source_id':'NAME_RATERS_HOUSE_obj_1'}";

TEST_F(OffersOnline, TheNameRatersAnswerIsKnownByItsOffer) {
  EXPECT_EQ(tell(RATER, "map_id='DAY_CARE'"), "Zuri Vadiz offer is invalid");
  EXPECT_EQ(tell(RATER), "");
  const std::string declined = answer(Button::b);
  // To decline is an answer too, sent with 0 for the monster and an empty nickname.
  EXPECT_THAT(declined, testing::HasSubstr("\"kirvane_id\":0,\"nickname\":\"\",\"offer_id\":\"" + AN_ID));
  // With an answer in flight that may be sent again, an offer under another id is refused, while
  // the same offer is taken and gives the very same line as before.
  client.fence().mutation->retryable = true;
  EXPECT_EQ(tell(RATER, "offer_id='" + ANOTHER_ID + "'"), "Zuri Vadiz offer is invalid");
  EXPECT_EQ(tell(RATER), "");
  EXPECT_EQ(answer(Button::b), declined);
}

constexpr auto SLOTS =
    "{'type':'game_corner_offer','offer_id':@,'offer_kind':'spin','map_id':'TESSOCH_GAME_HALL',"
    "'source_id':'TESSOCH_GAME_HALL_slot_4','options':[{'selection':1,'cost':1,'bet':1,'label':'ONE'},"
    "{'selection':2,'cost':2,'bet':2,'label':'TWO'},{'selection':3,'cost':3,'bet':3,'label':'{B}'}]}";

// Whoever presses A twice on a slow line is offered it twice.
TEST_F(OffersOnline, WhatComesTwiceIsAskedOnce) {
  constexpr auto KEEPER =
      "{'type':'daycare_offer','offer_id':@,'offer_kind':'deposit','map_id':'DAY_CARE','source_id':'DAY_CARE_obj_1',"
      "'options':[{'selection':1,'kirvane_id':12,'species_id':1,'level':5}],"
      "'daycare':{'revision':1,'active':false,'steps':0,'levels_grown':0}}";
  for (const char* offer : {QUIZ, SLOTS, RATER, KEEPER}) {
    SCOPED_TRACE(offer);
    EXPECT_EQ(tell(offer), "");
    EXPECT_EQ(tell(offer, "offer_id='" + ANOTHER_ID + "'"), "");
    // The second offer replaces the first: one line goes out, and it bears the later id. HasSubstr
    // heeds case, so the capitals of ANOTHER_ID must come back as they were sent.
    const std::string answered = answer(Button::b);
    EXPECT_THAT(answered, testing::HasSubstr(ANOTHER_ID));
    EXPECT_EQ(std::ranges::count(answered, '\n'), 1);
    client.fence().mutation.reset();
  }
}

TEST_F(OffersOnline, EveryNameThatCanBeSpelledCanBeSent) {
  ASSERT_EQ(tell(RATER), "");
  while (!objectOf<NamingScreen>(game.stack().top())) game.press(Button::a, 2), game.step(2);
  // Three down and two left lead to the key that is sent as <KR>.
  for (const Button way : {Button::down, Button::down, Button::down, Button::left, Button::left}) game.press(way, 2);
  // Of four presses, two <KR> end up in the name.
  for (int times = 0; times < 4; times++) game.press(Button::a, 2);
  game.press(Button::start, 2);
  EXPECT_THAT(sent(), testing::HasSubstr("\"nickname\":\"<KR><KR>\""));
  EXPECT_TRUE(client.isAdmitted());
}

TEST_F(OffersOnline, TheGameHallOffersOnlyWhatItHas) {
  // A sound offer has three rows, each with its own place as its selection and a bet equal to its
  // cost. The faults break one of these at a time, or give a label of 33 characters.
  const std::pair<const char*, const char*> faults[] = {
      {"source_id='TESSOCH_GAME_HALL_obj_4'", "Game Corner offer source is invalid"},
      {"offer_kind='else'", "Game Corner offer kind is unknown"},
      {"options.3=null", "Game Corner offer window is invalid"},
      {"options.1.bet=2", "Game Corner offer option is invalid"},
      {"options.2.selection=3", "Game Corner offer option is invalid"},
      {"options.1.label='123456789012345678901234567890123'", "Game Corner offer option is invalid"}};
  for (const auto& [changes, failure] : faults) EXPECT_EQ(tell(SLOTS, changes), failure) << changes;
  EXPECT_EQ(tell(SLOTS), "");
  EXPECT_THAT(answer(Button::a), testing::HasSubstr("\"selection\":1,\"type\":\"game_corner_choice\""));
  EXPECT_EQ(tell(SLOTS), "");
  EXPECT_THAT(answer(Button::b), testing::HasSubstr("\"selection\":0,\"type\":\"game_corner_choice\""));
}

TEST_F(OffersOnline, CoinsMoneyAndPrizesMustAddUp) {
  // Follows on from WELCOME: 50 coins less 10 make 40, revision 1 becomes 2, and the three
  // monsters known so far are joined by 14.
  const std::string prize =
      "{'type':'game_corner_state','operation_id':@,'operation_type':'redeem_prize','map_id':'TESSOCH_PRIZE_ROOM',"
      "'source_id':'x','applied':true,'coin_delta':-10,'game_corner':{'revision':2,'coins':40},'payout':0,"
      "'delivered':true,'party':[" +
      wireMon("'kirvane_id':11,'party_slot':0,'slot_index':0", 4, 9) + "," +
      wireMon("'kirvane_id':12,'party_slot':1,'slot_index':1", 1, 5) + "," +
      wireMon("'kirvane_id':14,'party_slot':2,'slot_index':2", 7, 8) + "],'storage':[" +
      wireMon("'kirvane_id':13,'slot_index':6", 7, 3) + "]}";
  // A delta of -9 would leave 41 and not 40; with 15 in storage, the known 13 would be gone; and
  // four monsters don't fit a prize that wasn't delivered.
  const std::pair<const char*, const char*> faults[] = {
      {"coin_delta=-9", "Game Corner balance or revision is inconsistent"},
      {"game_corner.revision=3", "Game Corner balance or revision is inconsistent"},
      {"delivered=false", "Game Corner changed the roster count unexpectedly"},
      {"storage.1.kirvane_id=15", "Game Corner removed a stable Kirvane identity"},
      {"party.1.runtime_revision=2", "Game Corner changed an existing runtime revision"},
      {"item_reward={'item_key':'POTION','item_number':1,'amount':2,'remaining_amount':1}",
       "Game Corner item reward is invalid"}};
  // Compared as text after all the faults, to show that a refused message leaves nothing half
  // written in the save.
  const std::string before = Json::encode(game.save());
  for (const auto& [changes, failure] : faults) EXPECT_EQ(tell(prize, changes), failure) << changes;
  EXPECT_EQ(Json::encode(game.save()), before);
  EXPECT_EQ(tell(prize), "");
  EXPECT_EQ(game.read(), "KIRVANE received!");
  EXPECT_EQ(Save(game.save()).party().length(), 3);
  EXPECT_EQ(Save(game.save()).coins(), 40);
  // The operation has the same id as the one just taken, so tellAnew must forget that first. The
  // balance still adds up, 40 + 0 = 40, and revision 2 stays as it is.
  EXPECT_EQ(tellAnew(prize, "applied=false;coin_delta=0;delivered=false;reason='insufficient_coins'"), "");
  EXPECT_EQ(game.read(), "Not enough coins!");
}

TEST_F(OffersOnline, AnErrorInAPromptEndsTheSessionAndNotTheGame) {
  client.play([](Sequence& then) {
    then.ask("?");
    // Were this to come out through play or answer, the test would end there. Instead the client
    // keeps the text and counts as failed.
    throw Error(Value("a prompt's own fault"));
  });
  answer(Button::a);
  EXPECT_TRUE(client.isFailed());
  EXPECT_EQ(client.error(), "a prompt's own fault");
}

TEST_F(OffersOnline, WhoeverHasWonTheLeagueIsCelebratedOnce) {
  EXPECT_FALSE(client.ceremony().present());
  // WELCOME has this false, so the first call presents nothing. Once set, it leads to one
  // ceremony, and the next call presents none.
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
