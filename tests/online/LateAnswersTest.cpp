// A server that answers late, twice, never, or not for now.
#include "ResultsGame.h"

namespace kirvane::online {
namespace {

using testing::HasSubstr;

constexpr auto ALIVE = "{\"type\":\"pong\"}\n";

struct LateAnswers : Results {
  std::string bought(const std::string& outcome) {
    const int price = Data(game.data()).items().table("POTION"_n).get("price"_n).integer();
    const bool isDone = outcome == "applied";
    return "{'type':'shop_state'," + operation() +
           "'operation_type':'shop_purchase','map_id':'M','source_id':'S','item_key':'POTION','item_number':1,"
           "'quantity':1,'unit_price':" +
           std::to_string(price) + ",'money_delta':" + std::to_string(isDone ? -price : 0) +
           ",'money':" + std::to_string(isDone ? 3000 - price : 3000) +
           ",'remaining_amount':" + std::to_string(isDone ? 4 : 3) +
           (isDone ? ",'applied':true}" : ",'applied':false,'reason':'" + outcome + "'}");
  }
  bool walks() {
    sent();
    game.hold(Button::up);
    step();
    game.release(Button::up);
    step();
    return sent().find("\"direction\":\"up\"") != std::string::npos;
  }
};

TEST_F(LateAnswers, WithoutAnyThePlayerReadsOfItWalksOnAndFinallyIsToldThatTheServerIsGone) {
  const std::pair<std::function<bool(Requests&)>, const char*> requests[] = {
      {[](Requests& ask) { return ask.sendFieldItem("POTION", 1, 0, 0); }, "The bag"},
      {[](Requests& ask) { return ask.sendMachineTeach("TM_DIG", 1, 0); }, "The machine link"},
      {[](Requests& ask) { return ask.sendWorldItem("REPEL"); }, "The bag"},
      {[&](Requests& ask) { return ask.discard(game, "POTION", 1) == AWAITED; }, "The bag"},
      {[&](Requests& ask) { return ask.reorder(Party(), 1, 2) == AWAITED; }, "The party"},
      {[](Requests& ask) { return ask.sendVuzedarure(1, 2); }, "The party"},
      {[](Requests& ask) { return ask.sendFieldMove("home", 0, ""); }, "The way"},
      {[&](Requests& ask) { return ask.deposit(game, 2) == AWAITED; }, "The PC"},
      {[&](Requests& ask) { return ask.sell(game, "POTION", 1) == AWAITED; }, "The shop"},
      {[](Requests& ask) { return ask.sendKirvaneRename(AN_ID, 0, ""); }, "The name rater"},
      {[&](Requests& ask) { return ask.buy(game, "POTION", 1) == AWAITED; }, "The shop"}};
  for (const auto& [request, who] : requests) {
    SCOPED_TRACE(who);
    client.fence().welcomed();
    ASSERT_TRUE(request(client.requests()));
    gateway.write(ALIVE);
    pass(4);
    EXPECT_FALSE(walks());
    pass(1);
    EXPECT_EQ(read(), std::string(who) + " hasn't answered. You can go on meanwhile.");
    EXPECT_TRUE(walks());
    EXPECT_EQ(client.requests().discard(game, "VOSK_BALL", 1), Owner::Answer::busy);
  }
  pass(10);
  gateway.write(ALIVE);
  pass(10);
  EXPECT_TRUE(client.isAdmitted());
  pass(5);
  EXPECT_EQ(client.error(), "the server has stopped responding");
}

TEST_F(LateAnswers, AGameThatHardlyMovesStillAsksWhetherTheServerIsThere) {
  pass(9);
  EXPECT_THAT(sent(), testing::Not(HasSubstr("ping")));
  pass(1);
  EXPECT_THAT(sent(), HasSubstr("ping"));
}

TEST_F(LateAnswers, WhatWasPutOffIsAskedForAgainByItselfAndPaidOnce) {
  ASSERT_EQ(client.requests().buy(game, "POTION", 1), AWAITED);
  const std::string request = sent(), done = bought("applied");
  ASSERT_EQ(tell(bought("backend_unavailable")), "");
  EXPECT_THAT(read(), HasSubstr("Please retry"));
  EXPECT_TRUE(walks());
  for (int turn = 0; turn < 2; turn++) {
    pass(5);
    EXPECT_THAT(sent(), HasSubstr(request));
    ASSERT_EQ(tell(bought("backend_unavailable")), "");
    EXPECT_EQ(read(), "");
  }
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "Here you are! Thank you!");
  const int money = save().money();
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "");
  EXPECT_EQ(std::pair(save().money(), count("POTION")), std::pair(money, 4));
}

TEST_F(LateAnswers, WhatTheServerCannotSaveYetHoldsThePlayerOnlyUntilItTakesLong) {
  const std::string notice = "'operation_id':@,'operation_kind':'kirvane_rename',";
  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 0, ""));
  ASSERT_EQ(tell("{'type':'authority_pending'," + notice + "'reason':'backend_unavailable'}"), "");
  EXPECT_EQ(read(), "Synchronizing with the server...");
  pass(4);
  EXPECT_FALSE(walks());
  pass(1);
  EXPECT_EQ(read(), "The server hasn't saved that yet. You can go on meanwhile.");
  for (int turn = 0; turn < 5; turn++) {
    EXPECT_TRUE(walks());
    gateway.write(ALIVE);
    pass(20);
  }
  EXPECT_FALSE(client.requests().sendGameCornerChoice(ANOTHER_ID, 1));
  EXPECT_EQ(read(), "The server is busy. Please talk to them once more.");
  ASSERT_EQ(tell("{'type':'authority_rejected'," + notice + "'reason':'backend_rejected'}"), "");
  EXPECT_THAT(read(), HasSubstr("could not save"));
  EXPECT_EQ(client.requests().discard(game, "POTION", 1), AWAITED);
}

TEST_F(LateAnswers, WhileARequestIsRepeatedARefusalOfAnotherIsTold) {
  constexpr auto REFUSED = "{'type':'request_rejected','reason':'authority_operation_busy'}";
  ASSERT_EQ(client.requests().buy(game, "POTION", 1), AWAITED);
  const std::string later = bought("backend_unavailable");
  ASSERT_EQ(tell(later), "");
  read();
  pass(5);
  ASSERT_EQ(tell(REFUSED), "");
  EXPECT_EQ(read(), "");
  ASSERT_TRUE(client.requests().sendFieldAction("cut", ""));
  ASSERT_EQ(tell(REFUSED), "");
  EXPECT_THAT(read(), HasSubstr("Please try again"));
}

TEST_F(LateAnswers, NoBoxAsksForWhatIsSettled) {
  ASSERT_EQ(client.requests().buy(game, "POTION", 1), AWAITED);
  const std::string done = bought("applied");
  ASSERT_EQ(tell(bought("backend_unavailable")), "");
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "Here you are! Thank you!");

  client.say("one");
  client.say("two");
  EXPECT_EQ(read(), "one");
  client.update(0);
  EXPECT_EQ(read(), "two");
}

TEST_F(LateAnswers, AServerThatFallsSilentIsGoneAfterHalfAMinute) {
  pass(29);
  EXPECT_TRUE(client.isAdmitted());
  pass(1);
  EXPECT_TRUE(client.isFailed());
}

TEST_F(LateAnswers, AGameThatWasStoppedHasNotWaited) {
  now += 100;
  step();
  EXPECT_TRUE(client.isAdmitted());
}

}  // namespace
}  // namespace kirvane::online
