// A server that answers late, twice, never, or not for now.
#include "ResultsGame.h"

namespace kirvane::online {
namespace {

using testing::HasSubstr;

struct LateAnswers : Results {
  // Builds the server's answer to buying one potion with 3000 money and 3 potions in the bag. When
  // applied, the price is taken off and the bag holds 4; with another outcome both stay as they
  // were and the outcome is given as the reason.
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
  bool buys() { return client.requests().sendShopPurchase("POTION", 1); }
  bool walks() {
    // Empties what has been sent so far, so that the search below finds only what this press of
    // the button has caused.
    sent();
    game.hold(Button::up);
    step();
    game.release(Button::up);
    step();
    return sent().find("\"direction\":\"up\"") != std::string::npos;
  }
  // In which the server says no more than that it is there.
  void passOnline(int seconds) {
    // The pong each second keeps the connection from counting as silent, which would end it after
    // half a minute and hide what the test is about.
    for (int second = 0; second < seconds; second++) gateway.write("{\"type\":\"pong\"}\n"), pass(1);
  }
};

// After the request: what the server says, and for how long nothing else comes. Then what is read, and whether the
// player may walk, and may ask for the same again.
TEST_F(LateAnswers, ARequestHoldsThePlayerUntilItsAnswerHoweverLate) {
  struct Case {
    std::string says;
    int seconds;
    const char* read;
    bool walks, asksAgain;
  };
  ASSERT_TRUE(buys());
  const std::string later = bought("backend_unavailable"), done = bought("applied"), refused = bought("busy"),
                    notBegun = "{'type':'request_rejected','reason':'authority_operation_busy'}";
  // An answer that puts the purchase off still holds the player but allows the same request again.
  // The last three settle it and free the player for both; silence allows neither.
  const Case cases[] = {
      {"", 40, "", false, false},
      {later, 40, "The shop is unavailable. Please retry this purchase.", false, true},
      {refused, 0, "The shop is busy. Please try again.", true, true},
      {notBegun, 0, "That action can't start while you're moving or busy. Please try again.", true, true},
      {done, 0, "Here you are! Thank you!", true, true}};
  // Kept so that each case can begin with the same purchase pending. The list of answered
  // operations is emptied along with it, since an answer already taken would be passed over.
  const PendingMutation asked = *client.fence().mutation;
  for (const auto& [says, seconds, words, mayWalk, mayAskAgain] : cases) {
    SCOPED_TRACE(says);
    client.fence().mutation = asked;
    client.fence().answered.clear();
    ASSERT_EQ(says.empty() ? "" : tell(says), "");
    EXPECT_EQ(read(), words);
    sent();
    passOnline(seconds);
    EXPECT_THAT(sent(), testing::Not(HasSubstr("shop_purchase"))) << "only the player repeats it";
    EXPECT_EQ(walks(), mayWalk);
    // Another kind of change to the bag follows the same rule as walking: it goes out only when no
    // purchase is pending.
    EXPECT_EQ(client.requests().discard(game, "VOSK_BALL", 1) == AWAITED, mayWalk);
    // The discard above is now pending itself and would block the purchase that is tried next.
    if (mayWalk) client.fence().mutation.reset();
    EXPECT_EQ(buys(), mayAskAgain);
  }
}

// The server names no request in a refusal: it may have been an answer to an offer that went out before.
TEST_F(LateAnswers, WhatWasRefusedMayHaveBeenSomethingElse) {
  ASSERT_TRUE(buys());
  // The answer is made up while the purchase is pending, so that it still belongs to it after the
  // refusal and the discard.
  const std::string done = bought("applied");
  ASSERT_EQ(tell("{'type':'request_rejected','reason':'authority_operation_busy'}"), "");
  read();
  EXPECT_TRUE(walks());
  ASSERT_EQ(client.requests().discard(game, "VOSK_BALL", 1), AWAITED);
  // The refusal has freed the player and a discard is under way, yet the purchase still counts
  // when its answer comes: 3 potions become 4.
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "Here you are! Thank you!");
  EXPECT_EQ(count("POTION"), 4);
}

TEST_F(LateAnswers, ASwapThatWasPutOffIsTheSameFromEitherEnd) {
  ASSERT_EQ(client.requests().reorder(Party(), 1, 2), AWAITED);
  const std::string request = sent();
  client.fence().mutation->retryable = true;
  // Swapping 2 with 1 is the same as 1 with 2. The client has to repeat the message it sent
  // before, word for word, and not start a second operation.
  ASSERT_EQ(client.requests().reorder(Party(), 2, 1), AWAITED);
  EXPECT_EQ(sent(), request);
}

TEST_F(LateAnswers, WhatIsRepeatedIsPaidOnce) {
  ASSERT_TRUE(buys());
  const std::string request = sent(), done = bought("applied");
  ASSERT_EQ(tell(bought("backend_unavailable")), "");
  read();
  ASSERT_TRUE(buys());
  // The repeated request equals the first one, so the server can recognise it as the same
  // purchase.
  EXPECT_EQ(sent(), request);
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "Here you are! Thank you!");
  const int money = save().money();
  // The answer comes a second time. It has to be passed over without a word, and neither money nor
  // potions may change again.
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "");
  EXPECT_EQ(std::pair(save().money(), count("POTION")), std::pair(money, 4));
}

// What the server changes meanwhile for a reason of its own does no harm. A mod's change does.
TEST_F(LateAnswers, AnAnswerIsHeldAgainstWhatTheServerAloneHasMadeOfTheRest) {
  const std::string visit =
      "{'type':'safari_state','active':true,'balls_remaining':30,'steps_remaining':500,'reason':'admitted','money':"
      "2500}";
  for (const bool isServers : {true, false}) {
    ASSERT_TRUE(buys());
    const int before = save().money();
    if (isServers)
      ASSERT_EQ(tell(visit), "");
    else
      save().money(2500);
    read();
    const int price = Data(game.data()).items().table("POTION"_n).get("price"_n).integer();
    EXPECT_EQ(tell(bought("applied"), "money=" + std::to_string((isServers ? 2500 : before) - price) +
                                          ";remaining_amount=" + std::to_string(count("POTION") + 1)),
              isServers ? "" : "local shop projection changed while its operation was pending");
    read();
  }
}

TEST_F(LateAnswers, APutOffRenameLetsOnlyAThroughToWhoeverOfferedIt) {
  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 0, ""));
  client.fence().mutation->retryable = true;
  // Walking stays blocked while the rename is put off, but the A button still goes out, since the
  // player needs it to talk to someone again.
  EXPECT_FALSE(walks());
  game.hold(Button::a);
  step();
  EXPECT_THAT(sent(), HasSubstr("\"action\":true"));
}

TEST_F(LateAnswers, WhatTheServerCannotSaveYetHoldsThePlayerUntilItCan) {
  const std::string notice = "'operation_id':@,'operation_kind':'heal_party',",
                    pending = "{'type':'authority_pending'," + notice + "'reason':'backend_unavailable'}";
  ASSERT_EQ(tell(pending), "");
  EXPECT_EQ(read(), "Synchronizing with the server...");
  passOnline(100);
  EXPECT_EQ(read(), "");
  EXPECT_FALSE(walks());
  // A request of another kind is turned down too, and without a message of its own.
  EXPECT_FALSE(client.requests().ask([] { return outbound::gameCornerChoice(ANOTHER_ID, 1); }));
  EXPECT_EQ(read(), "");
  ASSERT_EQ(tell("{'type':'authority_rejected'," + notice + "'reason':'backend_rejected'}"), "");
  EXPECT_THAT(read(), HasSubstr("could not save"));
  EXPECT_TRUE(walks());
  // This operation has been rejected already. A late notice about it must not hold the player
  // again, for nothing more would come to free him.
  ASSERT_EQ(tell(pending), "");  // it comes late
  EXPECT_EQ(read(), "");
  EXPECT_TRUE(walks());
}

TEST_F(LateAnswers, WhatWasPutOffAndIsAskedForAgainCanHaveToWaitAgain) {
  const std::string pending =
      "{'type':'authority_pending','operation_id':@,'operation_kind':'kirvane_rename','reason':'backend_unavailable'}";
  ASSERT_TRUE(client.requests().sendKirvaneRename(AN_ID, 0, ""));
  for (int times = 0; times < 2; times++) {
    ASSERT_EQ(tell(pending), "");
    EXPECT_EQ(read(), "Synchronizing with the server...");
    // Settling clears the notice, but the rename may be put off once more under the same id, and
    // the player has to be told again.
    client.fence().settleAuthorityPending(AN_ID, "kirvane_rename");
  }
}

TEST_F(LateAnswers, NoBoxAsksForWhatIsSettled) {
  // This box keeps the screen occupied, so both answers come in before either can be shown. The
  // invitation to retry is then out of date and must be dropped.
  client.say("one");
  ASSERT_TRUE(buys());
  const std::string done = bought("applied");
  ASSERT_EQ(tell(bought("backend_unavailable")), "");
  ASSERT_EQ(tell(done), "");
  EXPECT_EQ(read(), "one");
  client.update(0);
  EXPECT_EQ(read(), "Here you are! Thank you!");
}

TEST_F(LateAnswers, AServerThatFallsSilentIsGoneAfterHalfAMinuteButAStoppedGameHasNotWaited) {
  // The clock jumps by 100 seconds within a single step, as when the game was stopped. That gap
  // must not count as silence of the server.
  now += 100;
  step();
  pass(10);
  EXPECT_THAT(sent(), HasSubstr("ping"));
  // Makes 28 seconds of silence since the jump, which is still allowed; the 2 that follow complete
  // the 30.
  pass(18);
  EXPECT_TRUE(client.isAdmitted());
  pass(2);
  EXPECT_EQ(client.error(), "the server has stopped responding");
}

struct ASlowWelcome : OnlineGame {
  ASlowWelcome() : OnlineGame("") {}
};

TEST_F(ASlowWelcome, AServerMayTakeMinutes) {
  // The wait for admission has a limit of its own, far longer than the half minute for silence:
  // 299 seconds pass and 301 are too many.
  pass(299);
  EXPECT_TRUE(client.isActive());
  pass(2);
  EXPECT_TRUE(client.isFailed());
}

}  // namespace
}  // namespace kirvane::online
