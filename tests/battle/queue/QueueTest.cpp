// The queue alone, in a battle without rules.
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "battle/queue/BattleTyping.h"
#include "battle/queue/QueueRunner.h"
#include "support/BattleTest.h"
#include "support/Logged.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

class Queue : public BattleTest {
 protected:
  Queue() { presentation().course().phase(BattlePhase::MESSAGES); }

  // The frames until nothing is queued or running, with A pressed in every one of them.
  int framesOf(const std::string& source, bool pressing = false) {
    // The source fills the queue, then the queue is updated once a frame. The update that finds
    // nothing left is not counted. A row that waits for ever gives 1000, and one test relies on
    // that.
    game.lua(source);
    int frames = 0;
    while (frames < 1000) {
      // Held before the input is read and let go after the update, so that each frame has a new
      // press and not one long hold.
      if (pressing) game.hold(Button::a);
      game.input().step();
      const bool busy = battle->runner().updateQueue();
      if (pressing) game.release(Button::a);
      if (!busy) break;
      frames++;
    }
    return frames;
  }
  std::string shown() { return spelled(battle->typing().visibleText()); }
};

TEST_F(Queue, WhatARowInsertsPlaysRightAfterItInTheOrderOfTheCalls) {
  // 'two' and 'four' go in behind the running row in the order of their calls, and 'three' goes in
  // behind 'two' when that runs, so before 'four'. act() puts 'six' at the very end, behind
  // 'five', which was queued before any row ran.
  framesOf(R"(
    local function step(name, inner) return function() tell(name) if inner then inner() end end end
    battle:act(step('one', function()
      battle:actNext(step('two', function() battle:actNext(step('three')) end))
      battle:actNext(step('four'))
      battle:act(step('six'))
    end))
    battle:act(step('five')))");
  EXPECT_EQ(told(), "one, two, three, four, five, six");
}

TEST_F(Queue, PagesTakeTheCartridgesTime) {
  struct Case {
    const char *rows, *speed;
    bool pressing;
    int frames;
  };
  // Ten letters at speed 3 take 30 frames and at 5 take 50, while 2 is as slow as 3. A pressed A
  // brings out one letter a frame. The third line costs 2 more for the scroll, and sayAuto() adds
  // 1 at the end. The last case has no press to end it and runs into the limit of framesOf().
  for (const Case& each : {
           Case{"battle:sayAuto('0123456789')", "3", false, 30 + 1},
           Case{"battle:sayAuto('0123456789')", "5", false, 50 + 1},
           Case{"battle:sayAuto('0123456789')", "2", false, 30 + 1},
           Case{"battle:sayAuto('0123456789')", "5", true, 10 + 1},
           Case{"battle:sayAuto('01234', 50)", "1", false, 5 + 50 + 1},
           Case{"battle:sayAuto('01\\n23\\n45')", "1", false, 6 + 2 + 1},
           Case{"battle:say('01234')", "1", true, 5 + 4},  // three presses are lost
           Case{"battle:say('')", "1", true, 4},
           Case{"battle:say('01\\v23')", "1", true, 2 + 5 + 10 + 2 + 4},
           Case{"battle:say('')", "1", false, 1000},
       }) {
    // The letter timer is cleared so that no wait is carried over from the case before.
    game.lua(formatText("battle.charTimer, game.save.options.textSpeed = 0, %s", each.speed));
    EXPECT_EQ(framesOf(each.rows, each.pressing), each.frames) << each.rows << " at " << each.speed;
  }
}

TEST_F(Queue, TheWindowHoldsTwoLinesAndAPageThatEndedByItselfStays) {
  // C has no room until A has scrolled out, and \v then holds the page until a press, so D is not
  // seen yet.
  game.lua("battle:say('A\\nB\\nC\\vD')");
  game.step(3);
  EXPECT_EQ(shown(), spelled(literal("{'A', 'B'}")));
  game.step(20);
  EXPECT_EQ(shown(), spelled(literal("{'B', 'C'}")));
  EXPECT_EQ(battle->textWindow().scrollPx(), 8);
  EXPECT_TRUE(battle->textWindow().msgWaiting());

  // The presses take the first message to its end. E needs none to finish, so its line stays in
  // the window although nothing is being typed any more.
  framesOf("battle:sayAuto('E')", true);
  EXPECT_TRUE(battle->textWindow().msgHold());
  EXPECT_EQ(battle->textWindow().shown().length(), 1);
  EXPECT_EQ(shown(), "nil");
}

TEST_F(Queue, ABarDrainsAPixelInTwoFramesAndThePlayersNumberAPointInOne) {
  struct Case {
    const char* side;
    int most, from, to, frames;
  };
  // The bar is 48 pixels, so emptying it takes 96 frames for the bar itself, and the enemy needs
  // 101 in all with 150 HP as with 20. The player's number adds a frame for each point: 150 + 96 +
  // 6 = 252. From 8 to 28 of 48 the bar rises 20 pixels, which gives 20 + 40 + 6. Where nothing
  // changes nothing is added.
  for (const Case& each :
       {Case{"player", 150, 150, 0, 252}, Case{"enemy", 150, 150, 0, 101}, Case{"enemy", 20, 20, 0, 101},
        Case{"enemy", 100, 100, 50, 54}, Case{"player", 48, 8, 28, 20 + 40 + 6}, Case{"player", 30, 30, 30, 0}}) {
    const std::string setUp =
        formatText("b = battle.%s b.mon.stats.hp, b.shownHP, b.shownPx, b.mon.hp = %d, %d, nil, %d battle:drainNext()",
                   each.side, each.most, each.from, each.to);
    EXPECT_EQ(framesOf(setUp), 1 + each.frames) << setUp;
    EXPECT_EQ(game.lua("return b.shownHP").integer(), each.to);
    EXPECT_FALSE(game.lua("return b.drainHold or b.draining or battle.draining").truthy());
  }
}

TEST_F(Queue, EachStrikeDrainsItsOwnShare) {
  // The first drain stops at the 30 it was given, although the real HP is already 10, and clears
  // its floor when done. The second has no floor and goes on to 10.
  framesOf(R"(
    local b = battle.enemy
    b.mon.stats.hp, b.shownHP, b.shownPx, b.mon.hp = 50, 50, 48, 10
    battle:drainNext(b, 30)
    battle:actNext(function() tell(b.shownHP, b.drainFloor) end)
    battle:drainNext(b)
    battle:actNext(function() tell(b.shownHP) end))");
  EXPECT_EQ(told(), "30 nil, 10");
}

TEST_F(Queue, WithAnimationsOffOnlyBallsPlayButEveryHitIsFelt) {
  listen();
  game.options().set("animations"_n, false);
  // The same length as for an animation that cannot be played: only the picture is left out, while
  // the sound and the 18 frames of shaking remain.
  EXPECT_EQ(framesOf("battle:animNext('BUMP', true).hit = {animType = 5, sfx = 'Damage'}"), 1 + 3 + 1 + 18);
  EXPECT_EQ(told(), "Damage");
  // The poof still plays in full. HIDEPIC_ANIM is not shown, but what it does to the scene must
  // happen all the same.
  EXPECT_GT(framesOf("battle:animNext('POOF_ANIM', true) battle:animNext('HIDEPIC_ANIM', true)"), 20);
  EXPECT_THAT(told(), Says("Ball_Poof"));
  EXPECT_TRUE(battle->scenery().enemyHidden());
}

TEST_F(Queue, AHitWaitsForTheEndOfItsAnimation) {
  game.lua("battle:animNext('BUMP', true).hit = {animType = 4, blink = battle.enemy}");
  ASSERT_TRUE(game.stepUntil([&] { return battle->queueState().animPlaying(); }));
  // The hit is only pending while the animation plays. At its end it is used up and its blink
  // holds the queue for 60 frames.
  EXPECT_FALSE(battle->presentation().effects().fields().fx().blinks(enemy()));
  ASSERT_TRUE(game.stepUntil([&] { return !battle->queueState().animPlaying(); }));
  EXPECT_EQ(battle->queueState().waitFrames(), 60);
  EXPECT_TRUE(battle->queueState().pendingHit().absent());
}

TEST_F(Queue, AnAnnouncedAnimationCanBeOvertakenOrWithdrawn) {
  // Sets up a queue with one older row and a hidden player, announces DIG, makes the given change
  // and then adds 'then'. The place of 'then' shows whether the insertion point has moved along
  // with the change.
  const auto rowsAfter = [&](const char* change) {
    return game
        .lua(formatText(R"(
          battle.queue, battle.nextInsert, battle.picFx = {{text = 'later'}}, 0, {[battle.player] = {hidden = true}}
          battle:sayNext('used') battle.moveAnimRow = battle:animNext('DIG', true)
          %s battle:sayNext('then')
          local names = {}
          for i, row in ipairs(battle.queue) do names[i] = row.text or row.anim end
          return table.concat(names, ' ') .. ' ' .. tostring(battle.picFx[battle.player].hidden))",
                        change))
        .text();
  };
  // FIRST goes in just before DIG and the insertion point moves on by one, so 'then' still lands
  // behind DIG. Withdrawing DIG moves it back and also drops the picture's hiding, hence nil.
  EXPECT_EQ(rowsAfter("battle:animBeforeMove('FIRST', true)"), "used FIRST DIG then later true");
  EXPECT_EQ(rowsAfter("battle:cancelMoveAnim()"), "used then later nil");
}

TEST_F(Queue, AJingleSoundsOverTheTypedPageAndThePromptWaitsForItsEnd) {
  listen();
  battle->queue().sayNextWaitSfx("UP!", "Level_Up");
  // Three steps are too few to type the page, and the jingle must not sound before it is complete.
  game.step(3);
  EXPECT_EQ(told(), "");
  game.step(100);
  EXPECT_EQ(told(), "Level_Up");
  EXPECT_FALSE(battle->textWindow().msgPrompt());
  // The 100 steps above moved the battle but not the sound, so the prompt was still held back.
  // Only the end of the jingle lets it appear.
  hear(10);
  game.step();
  EXPECT_TRUE(battle->textWindow().msgPrompt());
}

TEST_F(Queue, AQuestionIsAskedOverItsPageAndHoldsWhatFollows) {
  game.lua("battle:sayChoice('WELL?', function(yes) tell(yes) end) battle:act(function() tell('on') end)");
  ASSERT_TRUE(game.stepUntil([&] { return topId() == "choice"; }));
  // The page stays the current row while the question lies over it, so the row behind it cannot
  // start before the answer.
  EXPECT_FALSE(battle->queueState().current().absent());
  press("B");
  game.step(20);
  EXPECT_EQ(told(), "false, on");
}

TEST_F(Queue, RowsOfAModThatFailOrMakeNoSenseAreGoneThrough) {
  // Each bad row must be dropped without stopping the queue, so that the good one at the end is
  // reached. The failing function leaves one line in the log.
  framesOf(R"(
    battle:act(function() error('broken row') end)
    battle:ui(function() return 7 end)
    for _, row in ipairs({{fn = 3}, {wait = 'x'}, {waitSound = function() return {} end}, {drain = true, battler = 5},
                          {anim = {}}, {hitRow = true}, {mimicSelect = {}}, {}, 12}) do table.insert(battle.queue, row) end
    battle:act(function() tell('through') end))",
           true);
  EXPECT_EQ(told(), "through");
  EXPECT_EQ(timesLogged("broken row"), 1);
}

TEST_F(Queue, ARowOfOursThatFailsIsNotHidden) {
  // Unlike an error in a mod's Lua function, one thrown by a C++ row is not caught by the queue
  // and comes out of step().
  battle->queue().act([] { throw Error("our own"); });
  EXPECT_THROW(game.step(), Error);
}

}  // namespace
}  // namespace kirvane
