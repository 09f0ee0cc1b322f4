/*
 * Plays fights through the battle screen and compares what was said, what the screen shows and
 * what the save holds afterwards. The tests prepare the party, the bag or the foe, open the battle
 * with meet or begin, and feed play short strings of buttons whose meaning depends on where the
 * previous string left the cursors. Monsters are handles on shared records, so a change made
 * through one reaches the fight in progress.
 */
#include "audio/Music.h"
#include "battle/gen2/screen/AtTheBattle.h"
#include "kirvane/gen2/Boxes.h"
#include "support/Crowding.h"
#include "support/Logged.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/CatchTutorial.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;

TEST_F(AtTheBattle, AWildMonsterIsFoughtAndTheBarsFollowTheStory) {
  knowing(member(1), {"BUMP"});
  const Monster wild = knowing(monster("PECKIT", 9), {"BUMP"});
  EXPECT_EQ(meet(wild), "Wild PECKIT appeared! Go! FERNYX! ");
  EXPECT_TRUE(save().seen().get("PECKIT"_n).truthy());
  const PixelData menu = frame();
  play("A");
  EXPECT_TRUE(looksLike(sheetOf({menu, frame()}), "battle/gen2-menus"));

  // The records are at the end of the turn from its first moment on.
  bool sawTheStoryLag = false;
  // The records already hold the whole turn while the bars follow step by step: for a moment the
  // player's record has lost HP, its bar has not, and the foe's bar is still full.
  eachStep = [&] {
    sawTheStoryLag |= member(1).hp() < shown(Camp::player).box.hp && shown(Camp::enemy).box.hp == wild.maxHp();
  };
  EXPECT_EQ(play("A"), "FERNYX used BUMP! PECKIT used BUMP! ");
  EXPECT_TRUE(sawTheStoryLag);
  EXPECT_EQ(shown(Camp::enemy).box.hp, wild.hp());

  // The copy refers to the same monster that is fighting, so its HP falls to 1 in the battle and
  // the next BUMP ends it.
  Monster(wild).hp(1);
  EXPECT_THAT(play("AA"), HasSubstr("Wild PECKIT fainted! FERNYX gained"));
  EXPECT_EQ(outcome, "win");
  EXPECT_EQ(Music::current(), "Music_WildKirvaneVictory");
  EXPECT_TRUE(Volatile::peek(member(1)).absent());
}

TEST_F(AtTheBattle, TheLongestNamesHaveRoom) {
  lengthenNames(game.data());
  Monster hero = knowing(monster("FERNYX", 100), {"SLASH", "BUMP", "GROWL", "CUT"});
  hero.nickname("WWWWWWWWWW");
  save().party().set(1, hero);
  meet(monster("PECKIT", 100));
  for (const char* buttons : {"", "A"}) {
    play(buttons);
    EXPECT_TRUE(hasRoomForItsLetters(game.data(), [&] { game.stack().draw(); })) << buttons;
  }
}

TEST_F(AtTheBattle, ALeaderIsBeatenWithAShiftAndAWinnerLearnsAndEvolves) {
  Monster hero = knowing(monster("FERNYX", 18), {"SLASH", "BUMP", "GROWL", "CUT"});
  // One point short of level 19, so the first gain of experience is enough to raise it.
  hero.experience(Mon::experienceForLevel(Mon::growthOf(game.data(), hero), 19) - 1);
  save().party().set(1, hero);
  TrainerRecord leader = TrainerRecord::of(game.data(), "KESTROW", 1);
  leader.texts("Well flown.", "");
  leader.set("items"_n, {});
  for (Monster each : leader.party()) knowing(each, {"GROWL"}).hp(1), each.item(std::nullopt);
  begin({.trainer = leader});
  EXPECT_THAT(play(""), HasSubstr("wants to battle!"));

  EXPECT_THAT(play("AA"), HasSubstr("grew to level 19!"));
  // Three steps down reach CUT in the fourth slot, which is refused; one step down then picks slot
  // 2, where ABSORB takes the place of BUMP.
  EXPECT_THAT(play("A dddA"), HasSubstr("HM moves can't be forgotten"));
  EXPECT_THAT(play("dA"), HasSubstr("is about to use GUSTREL."));
  EXPECT_EQ(shown(Camp::enemy).balls->balls.front(), BallRow::fainted);
  EXPECT_EQ(hero.moves().idAt(2), "ABSORB");
  EXPECT_EQ(shown(Camp::player).box.level, 19);
  EXPECT_THAT(play("A A"), HasSubstr("is already out."));
  EXPECT_THAT(play("dA"), testing::ContainsRegex("sent out GUSTREL! FERNYX, come back! Go! NIBBIN!"));

  knowing(member(2), {"BUMP"});
  const int money = save().player().money();
  EXPECT_THAT(play("AA"), testing::ContainsRegex("was defeated! Well flown\\..*is evolving!.*evolved into FRONDYX!"));
  EXPECT_EQ(outcome, "win");
  EXPECT_EQ(member(1).species(), "FRONDYX");
  EXPECT_TRUE(save().caught().get("FRONDYX"_n).truthy());
  EXPECT_GT(save().player().money(), money);
}

// It is paid as a fighter and again as the holder of EXP_SHARE. The hook makes a payment exactly
// what is missing to the next level, so level 12 becomes 13 and then 14, and the box must show
// both in turn with their own stats.
TEST_F(AtTheBattle, WhoIsPaidTwiceIsSeenToGrowOneLevelAfterTheOther) {
  Monster hero = knowing(member(1), {"BUMP"});
  hero.item("EXP_SHARE");
  game.hooks->wrap("exp.gain", Function([&](const Values&) {
                     const GrowthCurve curve = Mon::growthOf(game.data(), hero);
                     return Values{Mon::experienceForLevel(curve, hero.level() + 1) - hero.experience()};
                   }));
  std::set<std::pair<int, int>> seen, due;
  eachStep = [&] {
    const StatusBox& box = shown(Camp::player).box;
    if (!screen().newStats) return;
    seen.emplace(box.level, screen().newStats->attack());
    EXPECT_EQ(box.maxHp, screen().newStats->hp());
  };
  Monster wild = knowing(monster("PECKIT"), {"GROWL"});
  wild.hp(1);
  meet(wild);
  play("AA");
  for (const int level : {13, 14})
    due.emplace(level, Mon::stats(hero.speciesIn(game.data()).baseStats(), hero.dvs(), level, hero.statExp()).attack());
  EXPECT_EQ(seen, due);
}

// The list is walked from the top: FERNYX has fainted, the second is an EGG, and PECKIT can go out
// with its 1 HP. B does not leave the list, since somebody must be chosen. When PECKIT falls too,
// the egg does not keep the battle going.
TEST_F(AtTheBattle, OnlyWhoCanFightReplacesTheFallen) {
  knowing(member(1), {"GROWL"}).hp(1);
  member(2).makeEgg(5);
  member(3).hp(1);
  meet(knowing(monster("GUSTREL", 40), {"BUMP"}));
  told();
  EXPECT_THAT(play("AA"), HasSubstr("FERNYX fainted!"));
  EXPECT_THAT(told(), HasSubstr("FERNYX")) << "its cry";
  EXPECT_THAT(play("B A"), HasSubstr("no will"));
  EXPECT_THAT(play("dA"), HasSubstr("An EGG can't"));
  EXPECT_THAT(play("dA"), HasSubstr("Go! PECKIT!"));
  EXPECT_THAT(play("AA"), HasSubstr("no more KIRVANE"));
  EXPECT_EQ(outcome, "lose");
}

// BUMP has 0 PP and is refused; s picks it up and, one row down, s again swaps it with GROWL. None
// of this may use up a turn, so the counter still stands at 0.
TEST_F(AtTheBattle, MovesAreReorderedAndRefusedWithoutATurn) {
  knowing(member(1), {"BUMP", "GROWL"}).moves().at(1).pp(0);
  meet(monster("PECKIT"));
  EXPECT_THAT(play("AA"), HasSubstr("no PP left"));
  play("s d s");
  EXPECT_EQ(member(1).moves().idAt(1), "GROWL");
  EXPECT_EQ(screen().battle().fields().turn().value(), 0);

  member(1).moves().at(1).pp(0);
  EXPECT_THAT(play("B A"), HasSubstr("has no moves left!"));
}

// POTION does nothing at full HP, so the pack stays open and the item is kept. At 3 HP it gives
// 20, the foe answers with GROWL, which does no damage, and the box shows 23.
TEST_F(AtTheBattle, AnItemIsSpentAndCostsTheTurnOnlyWhenItWorks) {
  bag().add("POTION", 1);
  meet(knowing(monster("PECKIT"), {"GROWL"}));
  EXPECT_THAT(play("dA AA A"), HasSubstr("won't have any effect"));
  EXPECT_EQ(topId(), "Gen2PackMenu");
  member(1).hp(3);
  EXPECT_THAT(play("AA A"), HasSubstr("PECKIT used"));
  EXPECT_EQ(shown(Camp::player).box.hp, 23);
  EXPECT_EQ(bag().count("POTION"), 0);

  // What its summary has worked out anew shows beside its bar too.
  StatBlock(member(1).statExp()).put(Stat::hp, 65535);
  play("urA AdA B B");
  EXPECT_EQ(shown(Camp::player).box.maxHp, 44);
}

TEST_F(AtTheBattle, OnlyACureForEverythingEndsConfusion) {
  for (const char* item : {"ANTIDOTE", "FULL_HEAL"}) bag().add(item, 1);
  meet(knowing(monster("PECKIT"), {"GROWL"}));
  Volatile::of(member(1)).confuseCount() = 5;
  EXPECT_THAT(play("dA AA A"), HasSubstr("won't have any effect"));
  EXPECT_THAT(play("d AA A"), HasSubstr("confused no more"));
  EXPECT_FALSE(Volatile::peek(member(1)).confuseCount().present());
  EXPECT_EQ(bag().count("ANTIDOTE"), 1);
  EXPECT_EQ(bag().count("FULL_HEAL"), 0);
}

// One choice covers two turns: the recharge passes without a menu, and it costs no PP beyond the
// one that the blow took.
TEST_F(AtTheBattle, NothingIsChosenInTheRestAfterAGreatBlow) {
  knowing(member(1), {"ALL_OUT"});
  meet(knowing(monster("PECKIT", 60), {"GROWL"}));
  EXPECT_THAT(play("AA"), HasSubstr("must recharge"));
  EXPECT_EQ(face.get("phase"_n).text(), "menu");
  EXPECT_EQ(member(1).moves().at(1).pp(), member(1).moves().at(1).maxPp() - 1);
}

// Three more monsters fill the party of 3, which sends the catch to the box. A byte of 255 makes
// the ball fail and 0 makes it catch. The second throw needs no d or r because the cursors have
// stayed where they were.
TEST_F(AtTheBattle, ABallMissesAndThenCatchesIntoTheBox) {
  for (int more = 0; more < 3; more++) save().party().append(monster("NIBBIN"));
  bag().add("FRIEND_BALL", 2);
  Monster wild = knowing(Mon::make(game.data(), "GUSTREL", 9), {"GROWL"});
  meet(wild);
  byte = 255;
  EXPECT_THAT(play("dA r AA"), HasSubstr("GUSTREL used"));
  byte = 0;
  EXPECT_THAT(play("A AA"), HasSubstr("Gotcha!"));
  EXPECT_THAT(play("B"), HasSubstr("sent to BOX"));
  EXPECT_EQ(outcome, "caught");
  EXPECT_TRUE(save().caught().get("GUSTREL"_n).truthy());  // without a page: the player has no catalogue yet
  EXPECT_TRUE(Boxes::box(save()).at(1).is(wild));
  EXPECT_EQ(wild.otId(), 4711);
  EXPECT_EQ(wild.happiness(), Happiness::FRIEND_BALL);
  EXPECT_EQ(bag().count("FRIEND_BALL"), 0);
}

// Both refusals come before the ball is spent, so it is still in the bag at the end. The trainer's
// battle is cleared away unfinished to make room for the second.
TEST_F(AtTheBattle, NoBallIsThrownAtATrainersMonsterOrWithoutRoom) {
  bag().add("VOSK_BALL", 1);
  begin({.trainer = TrainerRecord::of(game.data(), "KESTROW", 1)});
  EXPECT_THAT(play("dA r AA"), HasSubstr("its own trainer"));
  game.stack().clear();

  while (!save().party().full()) save().party().append(monster("NIBBIN"));
  while (!Boxes::isFull(save())) Boxes::box(save()).append(monster("NIBBIN"));
  meet(monster("PECKIT"));
  EXPECT_THAT(play("dA AA"), HasSubstr("BOX are full"));
  EXPECT_EQ(bag().count("VOSK_BALL"), 1);
}

// The contest already holds a NIBBIN, so the caught MOTHLIT is compared with it, and the party
// stays at 3. In the second battle the last of the 2 balls misses, which ends it as a draw.
TEST_F(AtTheBattle, TheContestCountsItsOwnBallsAndComparesCatches) {
  BugContest contest(save());
  contest.start();
  contest.state().balls(2);
  contest.switchCaught(monster("NIBBIN"));
  save().markVoskdex("MOTHLIT");
  byte = 0;
  meet(monster("MOTHLIT"), record("contest = true"));
  const PixelData menu = frame();
  play("dA");
  EXPECT_TRUE(looksLike(sheetOf({menu, frame()}), "battle/gen2-contest"));
  play("A");
  EXPECT_EQ(contest.caughtMon().species(), "MOTHLIT");
  EXPECT_EQ(save().party().length(), 3);

  byte = 255;
  meet(monster("MOTHLIT"), record("contest = true"));
  play("dA");
  EXPECT_EQ(outcome, "draw");
  EXPECT_EQ(contest.ballsLeft(), 0);
}

// Input comes from the prepared stream and not from play, which would press buttons of its own.
// Hence the loop here, cut off after 3000 steps should the lesson stall.
TEST_F(AtTheBattle, TheLessonPlaysItselfAndLeavesNothing) {
  AutoInput& streams = context.autoInput();
  streams.start(CatchTutorial::BATTLE_STREAM);
  begin({.wild = monster("GUSTREL", 3)}, record("tutorial = true"));
  bool sawThePack = false;
  for (int steps = 0; outcome.empty() && steps < 3000; steps++) {
    streams.step();
    Sound::stop();
    game.step();
    sawThePack |= topId() == "Gen2PackMenu";
  }
  EXPECT_TRUE(sawThePack);
  EXPECT_EQ(outcome, "caught");
  EXPECT_EQ(save().party().length(), 3);
  EXPECT_TRUE(save().seen().empty());
}

TEST_F(AtTheBattle, PicturesFollowFlightDisguiseAndSleep) {
  knowing(member(1), {"FLY", "SCARECROW"});
  Monster wild = knowing(monster("MIMZEL", 40), {"DRESS_UP"});
  wild.status(Status::SLEEP);
  meet(wild);
  bool awakeInTime = false, flown = false;
  // Sampled while the turn runs, since neither can be seen at the next choice: the status has to
  // leave the foe's box while the waking message still stands, and FLY takes the player off the
  // field between its turns.
  eachStep = [&] {
    awakeInTime |= face.get("message"_n).text().ends_with("woke up!") && shown(Camp::enemy).box.status.empty();
    flown |= shown(Camp::player).away;
  };
  play("AA");
  EXPECT_TRUE(awakeInTime && flown);
  EXPECT_FALSE(shown(Camp::player).away);
  EXPECT_EQ(shown(Camp::enemy).species, wild.species());
  play("AdA");
  EXPECT_EQ(shown(Camp::player).guise, ShownSide::substitute);
}

TEST_F(AtTheBattle, WhatAnAnimationHasShrunkStaysSmall) {
  game.lua(R"(local anims = game.data.gen2BattleAnims
    anims.scripts.shrink, anims.moves.SWAY = {{'minimizeopp'}, {'wait', 4}, {'ret'}}, 'shrink')");
  knowing(member(1), {"SWAY"});
  meet(knowing(monster("PECKIT"), {"GROWL"}));
  play("AA");
  EXPECT_EQ(shown(Camp::player).guise, ShownSide::minimized);
  EXPECT_EQ(shown(Camp::enemy).guise, ShownSide::itself);
}

// The screen is popped in mid-battle, so the alarm has to end with the screen and not with the
// result.
TEST_F(AtTheBattle, TheAlarmSoundsInTheRedUntilTheScreenGoes) {
  member(1).hp(2);
  meet(monster("PECKIT"));
  EXPECT_TRUE(Sound::isLooping("Low_Health_Alarm"));
  game.stack().pop();
  EXPECT_FALSE(Sound::isLooping("Low_Health_Alarm"));
}

// A move can be chosen from Lua only on the moves page: the first call returns false with a
// reason, and chooseMenu('fight') opens the page for the later one. Ending a battle that nobody
// has won gives run.
TEST_F(AtTheBattle, ModsChooseSpeakAndEndIt) {
  knowing(member(1), {"GROWL"});
  meet(knowing(monster("PECKIT"), {"GROWL"}));
  game.globals.set("screen"_n, face);
  game.lua(
      "tell(screen:chooseMove(1)) tell(screen:chooseMenu('fight'), screen.phase, screen:catchChance('DIZOZE_VEVE'))");
  EXPECT_THAT(told(), testing::EndsWith("false move menu is not active, true moves 100"));
  game.lua("screen:chooseMove(1)");
  EXPECT_THAT(play(""), HasSubstr("FERNYX used"));
  game.lua("screen:push({kind = 'message', text = 'Hello.'})");
  EXPECT_EQ(play(""), "Hello. ");
  game.lua("screen:finishBattle()");
  play("");
  EXPECT_EQ(outcome, "run");
}

// GROWL jumps back to its own start for ever, and the frameset does nothing but restart. Both have
// to be cut short and logged, and the turn has to reach the menu again.
TEST_F(AtTheBattle, AModsBadAnimationDoesNotStopIt) {
  game.lua(R"(local anims = game.data.gen2BattleAnims
    anims.scripts.endless, anims.moves.GROWL = {{'wait', 1}, {'jump', 'endless'}}, 'endless'
    anims.framesets.BATTLE_ANIM_FRAMESET_BLOW = {{'restart'}})");
  knowing(member(1), {"GROWL"});
  meet(knowing(monster("PECKIT"), {"BUMP"}));
  const LogWatch log;
  play("AA");
  EXPECT_THAT(log.lines(), testing::IsSupersetOf({HasSubstr("GROWL never ends"), HasSubstr("BUMP failed")}));
  EXPECT_EQ(face.get("phase"_n).text(), "menu");
}

// AnimView and the figures are driven by hand, with no battle behind them. A move is stepped to a
// chosen frame, such as 10 for BUMP; then the sides are drawn in the state that the view gives
// them, and the objects after them.
TEST_F(AtTheBattle, TheViewWorksWithoutIt) {
  PerCamp<Figure> figures;
  for (const Camp side : BOTH_CAMPS)
    figures[side] = {side, MonPicture::of(game.data(), member(1), "battle", Figure::viewOf(side))};
  std::vector<PixelData> pictures;
  const std::tuple<const char*, Camp, int> moments[] = {
      {"BUMP", Camp::player, 10}, {"SURF", Camp::enemy, 40}, {"THUNDER", Camp::player, 28}, {"FLASH", Camp::enemy, 36}};
  for (const auto& [move, user, frames] : moments) {
    AnimView view(game.data());
    ASSERT_TRUE(view.start({move, user}));
    for (int step = 0; step < frames; step++) view.step();
    pictures.push_back(TestWindow::draw([&] {
      view.present([&] {
        for (const Camp side : BOTH_CAMPS) figures[side].draw(*view.picState(side));
      });
      view.drawObjects(figures);
    }));
  }
  EXPECT_TRUE(looksLike(sheetOf(pictures), "battle/gen2-animations"));
}

}  // namespace
}  // namespace kirvane::gen2
