/*
 * Follows a thrown ball from the toss to where the catch ends up, including failed throws,
 * nicknames, full boxes and trainers who block it. Throws are made directly on the battle and then
 * played out, with a listener and wrapped animations telling what happened. The enemy mostly knows
 * only DAWDLE, and its name in the text afterwards shows that the throw cost the turn. Several
 * tests meet a new battle more than once within the same save, so what was caught before still
 * counts.
 */
#include "battle/flow/BattleMenus.h"
#include "battle/flow/Mimic.h"
#include "battle/picture/Presentation.h"
#include "kirvane/Kirvane.h"
#include "support/BattleTest.h"

namespace kirvane {
namespace {

using testing::Not;

class Balls : public BattleTest {
 protected:
  Balls() {
    give("KINDLET", 30, {"DAWDLE"});
    game.events->on("kirvane.caught",
                    game.lua("return function(e) tell(e.species, e.isNew, e.ball, e.destination) end"));
  }
  void meet() {
    wild("PECKIT", 5, {"DAWDLE"});
    start();
  }
  // Wraps the method on the current battle, so it must be called after that battle is made. The
  // last five characters are cut: POOF_ANIM is told as POOF.
  void watchAnimations() {
    game.lua(R"(
      local ours = battle.animNext
      function battle:animNext(id, ...)
        if id:find('_ANIM') then tell(id:sub(1, -6)) end
        return ours(self, id, ...)
      end)");
  }
  std::string toss(const char* ball) {
    // Puts the battle into queue playing first, as the throw is called without going through the
    // menu.
    battle->course().playQueue();
    battle->throwBall(ball);
    return play();
  }
  void fill(int boxes) {
    const Monster filler = Kirvane::make(game.data(), "QUIB", 3);
    while (save().party().add(filler)) continue;
    // Deposits in full boxes' worth, so fill(1) leaves the next free place in box 2. The party was
    // filled just before.
    for (int count = 0; count < boxes * Boxes::CAPACITY; count++) save().boxes().deposit(filler);
  }
};

TEST_F(Balls, AThrowThatFailsShowsHowNearItWasAndSpendsTheTurn) {
  meet();
  watchAnimations();
  // The hook decides both the failure and the number of shakes, which it reads from a global at
  // each throw.
  wrap("catch.rate", "function() return false, shakes end");
  // No shake means the ball does not close on the monster, so the picture is neither hidden nor
  // shown again. Counts beyond the highest line, such as 99, use that line.
  const std::tuple<int, const char*, const char*> cases[] = {
      {0, "GREATTOSS, POOF", "Not even close!"},
      {1, "GREATTOSS, POOF, HIDEPIC, SHAKE, POOF, SHOWPIC", "It's out again!"},
      {2, "GREATTOSS, POOF, HIDEPIC, SHAKE, POOF, SHOWPIC", "so promising!"},
      {99, "GREATTOSS, POOF, HIDEPIC, SHAKE, POOF, SHOWPIC", "By a whisker!"}};
  for (const auto& [shakes, animations, line] : cases) {
    game.globals.set("shakes"_n, shakes);
    EXPECT_THAT(toss("GREAT_BALL"), Says("ARLO throws STOUT BALL!", line, "Enemy PECKIT"));
    EXPECT_EQ(told(), animations);
    EXPECT_FALSE(battle->scenery().enemyHidden());
  }
}

TEST_F(Balls, ACatchGetsItsPageAndItsNameAndJoinsThePartyWithItsOwnMoves) {
  meet();
  const Monster mon = enemy().mon();
  teach(mon, {"MIMIC"});
  // The enemy's MIMIC is overwritten by a copied move before the catch. The last check expects
  // MIMIC back, so the copy must not outlive the battle.
  battle->mimic().applyMimic(enemy(), player(), mon.moves().at(1), 1);
  EXPECT_THAT(toss("DIZOZE_VEVE"), Says("Click! PECKIT is in!", "New VOSKDEX page: PECKIT!"));
  EXPECT_EQ(told(), "PECKIT true DIZOZE_VEVE party");
  EXPECT_FALSE(battle->presentation().effects().fields().lockedBall().absent());
  // The page is a screen of its own and has to be closed before the question about a name comes
  // up.
  ASSERT_EQ(topId(), "DexEntryMenu");
  game.stack().pop();
  play();
  EXPECT_TRUE(battle->scenery().blankForAskName());
  answer(true);
  ASSERT_EQ(topId(), "NamingScreen");
  // Two presses of A enter the letters and S ends the entry.
  press("A.A.S");
  play();

  EXPECT_EQ(result, "caught");
  EXPECT_TRUE(save().party().at(2).is(mon));
  EXPECT_EQ(mon.nickname(), "AA");
  EXPECT_EQ(mon.otId(), 1234);
  EXPECT_EQ(mon.moves().at(1).id(), "MIMIC");
}

TEST_F(Balls, WithAFullPartyItGoesToABoxOrToAModThatClaimsIt) {
  fill(1);
  // Already owned, so no page opens and the event reports the catch as not new.
  save().markOwned("PECKIT");
  meet();
  toss("DIZOZE_VEVE");
  EXPECT_EQ(answer(false), "PECKIT waits in someone's PC!");
  EXPECT_EQ(told(), "PECKIT false DIZOZE_VEVE box");
  EXPECT_TRUE(save().boxes().box(2).at(1).is(enemy().mon()));

  wrap("catch.party_full", "function() return true end");
  meet();
  toss("DIZOZE_VEVE");
  EXPECT_EQ(told() + " " + result, "PECKIT false DIZOZE_VEVE mod caught");
  // The mod took the second catch, so the box still holds just the first.
  EXPECT_EQ(save().boxes().box(2).length(), 1);
}

TEST_F(Balls, NoBallIsSpentOnACatchThatWouldHaveNowhereToGo) {
  fill(Boxes::COUNT);
  // The refusal is about room for a catch. A trainer's monsters cannot be caught, so full boxes do
  // not matter there.
  EXPECT_TRUE(wild("PECKIT", 5).ballRefusal());
  EXPECT_FALSE(trainer("OPP_RASCAL").ballRefusal());

  wild("PECKIT", 5).makeSafari(record("balls = 3"));
  start();
  ASSERT_TRUE(battle->menus().chooseSafari("ball"));
  EXPECT_EQ(play(), "Party and BOXES are all full!");
  // The refused ball stays in the count of 3.
  EXPECT_EQ(battle->variant().safari().balls(), 3);

  // With a hook in place a mod might take the catch, so the throw is allowed even though this hook
  // only passes the call on.
  wrap("catch.party_full", "function(next) return next() end");
  EXPECT_FALSE(battle->ballRefusal());
}

TEST_F(Balls, AModsNicknameIsCutAtAWholeCharacter) {
  save().markOwned("PECKIT");
  wrap("catch.nickname", "function() return name end");
  // The limit is ten bytes. In the second name the first é would take bytes 10 and 11, so it is
  // dropped whole and nine letters remain. An empty or false answer leaves the species' name.
  const std::pair<Value, const char*> cases[] = {
      {"ABCDEFGHIJKL", "ABCDEFGHIJ"}, {"ABCDEFGHIéé", "ABCDEFGHI"}, {"", "PECKIT"}, {false, "PECKIT"}};
  for (const auto& [given, kept] : cases) {
    game.globals.set("name"_n, given);
    meet();
    toss("DIZOZE_VEVE");
    EXPECT_EQ(result, "caught");
    EXPECT_EQ(enemy().mon().displayName(game.data()), kept);
  }
}

TEST_F(Balls, AModMayHaveACatchPayExperienceBeforeItsPage) {
  wrap("battle.catch_exp", "function() return true end");
  meet();
  // The order of the texts is the point: experience is paid after the catch and before the page.
  EXPECT_THAT(toss("DIZOZE_VEVE"), Says("is in!", "KINDLET earned", "VOSKDEX page"));
}

TEST_F(Balls, ATrainerBlocksThemAndSomeMonstersDodge) {
  trainer("OPP_RASCAL");
  start();
  watchAnimations();
  // The blocked ball skips the usual throwing line, yet the enemy still gets its move.
  EXPECT_THAT(toss("DIZOZE_VEVE"), testing::AllOf(Says("swats", "Hands off!", "Enemy NIBBIN"), Not(Says("throws"))));
  EXPECT_EQ(told(), "TOSS, BLOCKBALL");
  game.stack().clear();

  meet();
  battle->variant().noCatch(true);
  EXPECT_THAT(toss("DIZOZE_VEVE"), Says("through it! | This one is not for catching.", "Enemy PECKIT"));
}

}  // namespace
}  // namespace kirvane
