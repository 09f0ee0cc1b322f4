// What the session remembers of what the player has asked for.
#include "Samples.h"
#include "online/gen2/client/Fights.h"
#include "online/gen2/client/HomeRecovery.h"
#include "online/gen2/client/Interactions.h"

namespace kirvane::gen2::wire {
namespace {

// The revisions here match the profile and the answer in the test below: 10 for the profile and 4
// for the story.
Interaction scene() {
  Interaction interaction{.interactionSeq = 1, .kind = Interaction::Kind::storyEvent};
  interaction.story = StoryEvent{.stepRevision = 2, .profileRevision = 10, .storyRevision = 4};
  interaction.story->actions = {{"go"}, {"stay"}};
  return interaction;
}

TEST(Interactions, ASceneIsDecidedOnceAndThenClosed) {
  Profile profile{.revision = 10};
  profile.story.revision = 4;
  Interactions interactions;
  interactions.begin(scene());
  // Nothing can be chosen before the scene has been presented, not even an action that it does
  // offer.
  EXPECT_FALSE(interactions.command("go"));
  interactions.presented();
  // An undecided scene can't be closed, and an action that it doesn't list is turned down without
  // using up the one choice.
  EXPECT_FALSE(interactions.close(1));
  EXPECT_FALSE(interactions.command("dance"));
  const auto asked = interactions.command("go");
  ASSERT_TRUE(asked);
  // While a command awaits its answer, not even the same one goes out again.
  EXPECT_FALSE(interactions.command("go"));

  // Carries the id of the command just sent, since the answer has to be matched with that
  // operation.
  const std::string answer = "{'type':'story_command_state','contract_version':1,'operation_id':'" +
                             asked->operationId +
                             "','interaction_seq':1,'expected_step_revision':2,'action_id':'go','applied':true,"
                             "'reason':'applied','release':true,'profile_revision':10,'story_revision':4}";
  // Busy decides nothing: the choice stays fixed on "go", which may now be repeated under its old
  // id, while "stay" is still refused.
  interactions.takeCommandResult(changed(answer, "applied=false;reason='busy';release=false"), &profile);
  EXPECT_FALSE(interactions.command("stay"));
  EXPECT_EQ(interactions.command("go")->operationId, asked->operationId);
  interactions.takeCommandResult(json(answer), &profile);
  // The second copy must neither raise an error nor open the choice again.
  interactions.takeCommandResult(json(answer), &profile);  // it comes twice
  EXPECT_FALSE(interactions.command("go"));
  EXPECT_TRUE(interactions.close(1));
  // Closing works once, so a second call sends no further request.
  EXPECT_FALSE(interactions.close(1));
}

TEST(Interactions, ACloseThatTheServerWasTooBusyForGoesOutAgain) {
  Interactions interactions;
  interactions.begin({.interactionSeq = 7, .kind = Interaction::Kind::kirvanePc});
  interactions.presented();
  ASSERT_TRUE(interactions.close(7));
  // Nothing has been refused yet, so there is nothing to repeat, however late it is.
  EXPECT_FALSE(interactions.closeAgain(9));
  // The first refusal brings a wait of half a second, from 10 to 10.5. The second, at 11, brings a
  // whole second, so 11.9 is too early and 12 is due.
  interactions.closeRefused(10);
  EXPECT_FALSE(interactions.closeAgain(10.4));
  EXPECT_TRUE(interactions.closeAgain(10.5));
  interactions.closeRefused(11);
  EXPECT_FALSE(interactions.closeAgain(11.9));
  EXPECT_TRUE(interactions.closeAgain(12));
}

struct HomeRecoveryTest : testing::Test {
  std::string answer(const std::string& reason, double time) {
    const std::string message = "{'type':'home_recovery_state','operation_id':'" + operation +
                                "','applied':" + (reason == "applied" ? "true" : "false") + ",'reason':'" + reason +
                                "'}";
    std::string notice;
    // Gives the text of the error if take() throws, and otherwise that of the notice. An empty
    // string therefore means that the message was taken in silence.
    const std::string failure = raised([&] { notice = recovery.take(json(message), time).value_or(Notice()).text; });
    return failure.empty() ? notice : failure;
  }
  // Whether it goes out, and whether under a new id.
  std::string sent(const std::optional<Table>& message) {
    if (!message) return "nothing";
    const std::string id = message->get("operation_id"_n).text();
    // Puts the new id in operation and compares it with the one before, so answer() replies to
    // whatever was sent last. The first message counts as new because operation starts empty.
    return std::exchange(operation, id) == id ? "the same" : "a new one";
  }
  HomeRecovery recovery;
  std::string operation;
};

TEST_F(HomeRecoveryTest, ThePlayerAsksOnceAndAgainWhenToldTo) {
  EXPECT_EQ(sent(recovery.ask(0)), "a new one");
  EXPECT_EQ(sent(recovery.ask(0)), "nothing");
  // This leaves the outcome open, so the next attempt repeats the operation under its id. A
  // rejection, as below, settles it.
  EXPECT_EQ(answer("backend_unavailable", 1), "Teleport is still being checked. Please try again.");
  EXPECT_EQ(sent(recovery.ask(1)), "the same");
  EXPECT_EQ(answer("backend_rejected", 1), "Teleport is not possible now.");
  // The same answer once more is passed over without a notice, since its operation is already
  // settled.
  EXPECT_EQ(answer("backend_rejected", 1), "");
  // An answer under an id that was never sent raises an error instead.
  operation = AN_ID;
  EXPECT_EQ(answer("busy", 1), "unsolicited Gen 2 home recovery state");
}

TEST_F(HomeRecoveryTest, WhatWasPutOffIsForgottenOnceThePlayerGivesItUp) {
  EXPECT_EQ(sent(recovery.ask(0)), "a new one");
  // Has no effect while the answer is still due; only a request that the server has put off can be
  // forgotten.
  recovery.giveUpWhatWasPutOff();
  EXPECT_TRUE(recovery.isPending());
  answer("backend_unavailable", 1);
  recovery.giveUpWhatWasPutOff();
  EXPECT_FALSE(recovery.isPending());
  // A late answer to what was given up is taken quietly, and the next request gets an id of its
  // own.
  EXPECT_EQ(answer("applied", 2), "");
  EXPECT_EQ(sent(recovery.ask(3)), "a new one");
}

TEST_F(HomeRecoveryTest, TheHallIsLeftByItself) {
  EXPECT_EQ(sent(recovery.drive(0, false, true)), "a new one");
  EXPECT_EQ(sent(recovery.drive(0, false, true)), "nothing");
  answer("backend_unavailable", 0);
  recovery.giveUpWhatWasPutOff();  // nothing else leads out
  // The put-off request falls due half a second after its answer and keeps its id, so giving it up
  // has changed nothing here.
  EXPECT_EQ(sent(recovery.drive(0.4, false, true)), "nothing");
  EXPECT_EQ(sent(recovery.drive(0.5, false, true)), "the same");
  double time = 1;
  // Busy settles the operation, so each retry has a new id, and the wait doubles each time. From 1
  // the retries fall at 1.5, 2.5, 4.5 and 8.5, and a tenth of a second earlier nothing goes out.
  for (const double wait : {0.5, 1.0, 2.0, 4.0}) {
    EXPECT_EQ(answer("busy", time), "Teleport is not possible now.");
    EXPECT_EQ(sent(recovery.drive(time += wait - 0.1, false, true)), "nothing");
    EXPECT_EQ(sent(recovery.drive(time += 0.1, false, true)), "a new one");
  }
  // Kept because the fifth busy answer in a row ends the retries with a failure. The copy lets the
  // same request be answered with success as well.
  HomeRecovery patient = recovery;
  EXPECT_EQ(answer("busy", time), "Quenvik Gen 2 home recovery requires a fresh connection.");

  recovery = patient;
  EXPECT_EQ(answer("applied", time), "Returned safely to FERNWICK TOWN!");
  // Success sends nothing more, but the recovery stays pending until drive() is called with its
  // two flags the other way round.
  EXPECT_EQ(sent(recovery.drive(time + 9, false, true)), "nothing");
  EXPECT_TRUE(recovery.isPending());
  EXPECT_EQ(sent(recovery.drive(time + 9, true, false)), "nothing");
  EXPECT_FALSE(recovery.isPending());
}

TEST(Fights, OneChoiceAnswersAFrameAndTheLastIsClosed) {
  Protocol protocol;
  Fights fights;
  const auto take = [&](std::string_view changes) { fights.takeBattle(protocol, changed(BATTLE, changes)); };
  take("");
  // A choice is accepted only after the frame has been shown, and then only once for each
  // revision.
  EXPECT_FALSE(fights.command(protocol, "e1", 1, "a"));
  fights.battleShown();
  EXPECT_TRUE(fights.command(protocol, "e1", 1, "a"));
  EXPECT_FALSE(fights.command(protocol, "e1", 1, "a"));
  // Nothing but the revision differs, and that alone makes it a new frame that has to be shown and
  // can be answered.
  take("revision=2");
  EXPECT_TRUE(fights.battle()->isNews());
  fights.battleShown();
  EXPECT_FALSE(fights.close(protocol, "e1", 2));
  // Choice b is disabled in the sample. Asking for it raises an error, unlike a choice that merely
  // comes too early or twice, which gives false.
  EXPECT_NE(raised([&] { fights.command(protocol, "e1", 2, "b"); }), "");
  take(std::string(WON) + ";revision=3");
  fights.battleShown();
  EXPECT_TRUE(fights.close(protocol, "e1", 3));
  EXPECT_TRUE(fights.battle()->isClosing());
  // The close is still waiting for its answer, so time alone doesn't repeat it. A refusal at 10
  // does, from 10.5 on.
  EXPECT_FALSE(fights.closeAgain(protocol, 9));
  fights.requestRefused(10);
  EXPECT_FALSE(fights.closeAgain(protocol, 10.4));
  EXPECT_TRUE(fights.closeAgain(protocol, 10.5));
  fights.battleEnded(protocol);
  EXPECT_FALSE(fights.battle());
}

TEST(Fights, AChallengeThatIsOvertakenTakesItsPromptAlong) {
  Protocol protocol;
  Fights fights;
  fights.takeChallenge({.challengeId = AN_ID});
  fights.challengeShown();
  // A battle against another player overtakes the open challenge, whose prompt must then be taken
  // away.
  fights.takeBattle(protocol, changed(BATTLE, "encounter_kind='pvp'"));
  // Hands the id over once and forgets it, so the prompt is withdrawn a single time.
  EXPECT_EQ(fights.takeWithdrawn(), AN_ID);
  EXPECT_FALSE(fights.takeWithdrawn());
  EXPECT_FALSE(fights.hasDuel());
  EXPECT_FALSE(fights.respond(AN_ID, true, BattleStyle::legacy));
}

TEST(Fights, AnothersChallengeThatIsWithdrawnLeavesThePlayersOwn) {
  practice::mount("orvo");
  // The player's own challenge has to outlast the other one, whether or not that one was answered
  // before it was cancelled.
  for (const bool isAnswered : {false, true}) {
    Fights fights;
    fights.challenge(8, BattleStyle::legacy);
    fights.takeChallenge({.challengeId = AN_ID});
    if (isAnswered) fights.respond(AN_ID, false, BattleStyle::legacy);
    fights.takeChallengeState(json("{'type':'pvp_challenge_state','status':'cancelled','challenge_id':@}"));
    EXPECT_TRUE(fights.hasDuel());
    // This state names no challenge, unlike the one above, and it ends the player's own.
    fights.takeChallengeState(json("{'type':'pvp_challenge_state','status':'busy'}"));
    EXPECT_FALSE(fights.hasDuel());
  }
}

}  // namespace
}  // namespace kirvane::gen2::wire
