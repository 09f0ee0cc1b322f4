// The ghost, the safari and the catch demo.
#include "battle/flow/BattleMenus.h"
#include "support/BattleTest.h"
#include "support/Lua.h"
#include "support/PlainArt.h"

namespace kirvane {
namespace {

class Variants : public BattleTest {
 protected:
  // Clearing the stack first lets one test call this again and again, each time with a fresh
  // battle and a full count of balls. The speed is written to the current stats before the start,
  // because the tests of fleeing measure their draws against it.
  void safari(int speed, int balls = 30) {
    game.stack().clear();
    game.lua("game.data.kirvane.PECKIT.catchRate = 45");
    wild("PECKIT", 20).makeSafari(record(formatText("balls = %d", balls)));
    enemy().curStats().put(Stat::speed, speed);
    start();
  }
  std::string choose(const char* action, std::vector<int> draws) {
    luck(draws, 255);
    EXPECT_TRUE(battle->menus().chooseSafari(action));
    return play();
  }
  // Presses A only while the window waits for it and otherwise lets a frame pass, until a page
  // with these words is up and waiting. The bound of 3000 steps turns a page that doesn't come
  // into a failure instead of a hang.
  PixelData atItsPage(const char* words) {
    const auto isUp = [&] {
      return battle->queueState().current().text().find(words) != std::string::npos && battle->textWindow().msgPrompt();
    };
    for (int step = 0; step < 3000 && !isUp(); step++) press(battle->textWindow().msgPrompt() ? "A" : ".");
    EXPECT_TRUE(isUp()) << words;
    return frame();
  }
};

TEST_F(Variants, AGhostScaresThePlayerStiffButLetsThemGo) {
  const Monster mon = give("COBBIN", 3);
  wild("SHADREL", 50).makeGhost();
  EXPECT_EQ(battle->battleKind(), "ghost");
  EXPECT_THAT(start(), Says("The GHOST appeared!"));
  EXPECT_THAT(command("fight"), Says("COBBIN is too scared to move! | "));
  EXPECT_EQ(mon.hp(), mon.maxHp());
  luck({}, 255);
  command("run");
  EXPECT_EQ(result, "run");
}

TEST_F(Variants, OnceUnveiledAGhostIsAWildOneLikeAnyOther) {
  give("COBBIN", 3);
  // The monster's own sprite is remembered before the disguise goes on, so that identity can show
  // it gone at first and back once the opening text has played.
  const Value own = wild("SHADREL", 5).enemy().sprite();
  battle->makeUnveiledGhost();
  EXPECT_FALSE(enemy().sprite().is(own));
  EXPECT_THAT(start(), Says("The GHOST appeared!", "The SPIRIT LENS", "A wild SHADREL"));
  EXPECT_TRUE(enemy().sprite().is(own));
  EXPECT_EQ(enemy().name(), "SHADREL");
  EXPECT_EQ(battle->battleKind(), "wild");
}

// At speed 60 a monster flees on a draw below 2 * 60 = 120. Bait quarters that to 30 and a rock
// doubles it to 240. The turn of the throw already uses up one turn of the mood, so a mood of one
// turn leaves the plain 120. Just the low byte of the speed counts: 256 + 60 acts as 60. Each case
// tries the lowest draw that stays and the one below it.
TEST_F(Variants, BaitKeepsAMonsterAndARockDrivesItOff) {
  struct Case {
    const char* action;
    int speed, turns, lowestDrawThatStays;
    const char* mood;
  };
  give("KINDLET", 5);
  for (const Case& each : {Case{"bait", 60, 1, 120, "mouth full"}, Case{"bait", 60, 3, 30, "mouth full"},
                           Case{"rock", 60, 2, 240, "hopping mad"}, Case{"rock", 256 + 60, 1, 120, "hopping mad"}}) {
    safari(each.speed);
    EXPECT_THAT(choose(each.action, {each.turns, each.lowestDrawThatStays}), Says(each.mood));
    EXPECT_EQ(result, "");
    safari(each.speed);
    EXPECT_THAT(choose(each.action, {each.turns, each.lowestDrawThatStays - 1}), Says(each.mood, "bolts for cover!"));
    EXPECT_EQ(result, "run");
  }
  // Twice 128 no longer fits in a byte, so this one bolts even with bait lying before it.
  safari(128);
  EXPECT_THAT(choose("bait", {5}), Says("bolts"));
}

// From 45 the first rock gives 90, but its anger lasts one turn and the rate is back at 45 by the
// end. Three longer ones give 90, 180 and 255, where 360 is capped. Bait then halves to 127 and
// 63, and the end of its own short mood restores nothing.
TEST_F(Variants, RocksDoubleTheCatchRateUntilTheAngerIsOverAndBaitHalvesIt) {
  give("KINDLET", 5);
  safari(1);
  const std::tuple<const char*, int, int> turns[] = {{"rock", 1, 45},  {"rock", 5, 90},  {"rock", 5, 180},
                                                     {"rock", 5, 255}, {"bait", 1, 127}, {"bait", 1, 63}};
  for (const auto& [action, draw, rate] : turns) {
    choose(action, {draw});
    EXPECT_EQ(battle->variant().safariCatchRate(), rate);
  }
  // The wrapper decides the catch without calling next, so no roll is made. It reports the ball
  // and the rate that the safari hands over, which must be the 63 left by the turns before.
  wrap("catch.rate", "function(next, ball, _, _, options) tell(ball, options.rateOverride) return true end");
  EXPECT_THAT(choose("ball", {}), Says("ARLO throws SAFARI BALL!", "is in!"));
  EXPECT_EQ(told(), "SAFARI_BALL 63");
}

TEST_F(Variants, TheLastSafariBallEndsTheGame) {
  give("KINDLET", 5);
  safari(1, 1);
  EXPECT_THAT(choose("ball", {}), Says("PA: You're out of SAFARI BALLs! Game over!"));
  EXPECT_EQ(result, "run");
}

// Runs once with a catch and once with a miss. Both end as a run, and the save is spelled out
// before and after to show that neither the ball nor the monster leaves a trace.
TEST_F(Variants, TheDemoWorksItsMenusByItselfAndNothingOfItIsKept) {
  for (const bool fails : {false, true}) {
    wild("NIBBIN", 5).makeOldManDemo({}, fails);
    const std::string before = spelled(save());
    game.stack().push(battleFace);
    for (int step = 0; step < 1000 && battle->course().phase() != "menu"; step++) press(step % 2 ? "A" : ".");
    // Held for 130 frames, B must neither close the menu nor hurry the demo. The count of frames
    // below starts only after it.
    press(std::string(130, 'B'));
    EXPECT_EQ(battle->course().phase(), "menu");
    game.step(2 + 80);
    EXPECT_TRUE(top().get("hollowIndex"_n).absent());
    game.step(8);
    EXPECT_EQ(top().get("hollowIndex"_n).integer(), 1);
    game.step();
    EXPECT_THAT(play(), Says("OLD MAN used VOSK BALL!", fails ? "By a whisker!" : "NIBBIN is in!"));
    EXPECT_EQ(result, "run");
    EXPECT_EQ(spelled(save()), before);
  }
}

TEST_F(Variants, EachHasALookOfItsOwn) {
  const PlainArt art;
  std::vector<PixelData> pictures;
  give("KINDLET", 12);
  wild("SHADREL", 20).makeGhost();
  start();
  pictures.push_back(frame());

  safari(1);
  pictures.push_back(frame());

  game.stack().clear();
  wild("NIBBIN", 5).makeOldManDemo();
  start();
  game.step(85);
  pictures.push_back(frame());
  pictures.push_back(atItsPage("is in!"));

  game.stack().clear();
  wild("DOZMUND", 40, {"DAWDLE"});
  teach(player().mon(), {"FIREFLIES"});
  start();
  // With 1 HP left the foe falls to the first hit, and its level of 40 against 12 brings the
  // level-up that the last picture shows.
  enemy().mon().hp(1);
  fight();
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "battle/ghost-safari-demo-level"));
}

}  // namespace
}  // namespace kirvane
