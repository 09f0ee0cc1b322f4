/*
 * Steps a battle by hand or by key presses and compares what is seen and heard in each frame with
 * timelines written out as short strings. The fixture names an animation, applies single effects,
 * and reads back the shades, the screen offset and the state of a battler's picture. Its watch()
 * packs such readings into runs like "on*60 off*2", so that a whole course fits into one
 * expectation. Tests of single effects tick the effects alone, while those of queued rows take
 * present(), which runs the queue as well.
 */
#include "audio/Sound.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/PictureTest.h"
#include "core/GameVersion.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

class ScreenEffects : public PictureTest {
 protected:
  // The animation is named before the reset because the reset goes by it: after begin("DIG", true)
  // a hidden picture of the player stays hidden, after begin("DIG", false) it comes back.
  void begin(const char* animation, bool byPlayer) {
    battle->queueState().animation(animation, byPlayer);
    effects().resetPicFx();
  }
  void apply(AnimEffect effect) { effects().applyAnimEffect({0, effect}); }
  PicFx pictureOf(const Battler& battler) { return effects().fields().picFx(battler); }

  // One digit for each of the four entries of the map that lies over the screen, or "-" where
  // there is none. The unary plus makes each entry an int, as %d needs.
  std::string shades() {
    const auto map = effects().fields().fx().activeBgp();
    return map ? formatText("%d%d%d%d", +(*map)[0], +(*map)[1], +(*map)[2], +(*map)[3]) : "-";
  }
  std::string shake() {
    const Point offset = effects().fields().fx().screenOffset();
    return formatText("%d,%d", static_cast<int>(offset.x), static_cast<int>(offset.y));
  }

  // What is seen in each of so many steps, as "what*steps".
  std::string watch(int count, const std::function<std::string()>& seen, const std::function<void()>& step) {
    // The first reading is taken before any step and the state after the last step is not read, so
    // the runs add up to count. With count 5 and the readings on, on, off, off, off, the second
    // "on" only lengthens the run, the first "off" writes "on*2", and the fifth round writes
    // "off*3" whatever comes next. Setting run to 0 lets the loop's own increment start the new
    // run at 1.
    std::string all, last = seen();
    for (int at = 1, run = 1; at <= count; at++, run++) {
      step();
      const std::string now = at < count ? seen() : "";
      if (now == last && at < count) continue;
      all += formatText("%s%s*%d", all.empty() ? "" : " ", std::exchange(last, now), std::exchange(run, 0));
    }
    return all;
  }
  std::string watch(int count, const std::function<std::string()>& seen) {
    return watch(count, seen, [&] { battle->tickFx(); });
  }
};

// Worked out from data/animations.txt. BUMP steps in for 3 frames, loads 23 tiles in 3, shows three shapes for 5 each
// and steps back for 3. SKYSPLITTER darkens, loads 80 tiles in 11 frames, holds a bolt for 4, flashes, holds two for 4
// and shows five shapes for 5. A bar of 48 HP loses a pixel in 2 frames, and in 3 where the number counts along.
TEST_F(ScreenEffects, APlainTurnKeepsToItsTimeline) {
  give("KINDLET", 30, {"BUMP"});
  wild("COBBIN", 5, {"THUNDERBOLT"});
  // With 48 of 48 HP on both sides a point of HP is a pixel of the bar, so a loss of 3 shows as
  // three single steps.
  for (const Battler& battler : battle->lineup().both()) {
    battler.mon().stats().put(Stat::hp, 48);
    battler.mon().hp(48);
  }
  start();
  game.step();
  luck({});
  // Each hit takes exactly 3 HP whatever the rules would give, which brings both sides from 48 to
  // 45.
  game.lua("function battle.computeDamage() return 3, {crit = false, typeMult = 10} end");
  listen();
  press("AA");

  std::vector<std::string> log;
  // The state at rest, so that only changes reach the log. Blink and sound have no entry because a
  // missing one starts as the empty string, which is their rest.
  std::map<std::string, std::string> before{{"ox", "0"}, {"shake", "0,0"}, {"map", "-"}, {"hp", "48 48"}};
  told();
  // Time counts from the start of the latest animation, as t goes back to 0 in the step that
  // begins one. Before the first animation it is negative, since the loop allows only 1000 steps,
  // so a change that came too early would stand out.
  for (int t = -1000, steps = 0; battle->course().phase() == BattlePhase::MESSAGES; t++) {
    ASSERT_LT(steps++, 1000);
    const bool wasPlaying = battle->queueState().animPlaying();
    game.step();
    if (battle->queueState().animPlaying() && !wasPlaying) t = 0;
    // told() empties its record, so a sound is seen in one step and gone in the next; that return
    // to nothing is not logged. The end of a blink is logged, as "84 blink ".
    for (const auto& [what, now] :
         std::map<std::string, std::string>{{"ox", Value(pictureOf(player()).offset().x).shown()},
                                            {"shake", shake()},
                                            {"map", shades()},
                                            {"hp", formatText("%d %d", *player().shownHP(), *enemy().shownHP())},
                                            {"blink", effects().fields().fx().blinks(enemy()) ? "on" : ""},
                                            {"sound", told()}})
      if (std::exchange(before[what], now) != now && !(what == "sound" && now.empty()))
        log.push_back(formatText("%d %s %s", t, what, now));
    hear(1.0 / 60);
  }

  // For BUMP, 3 frames in and 3 of loading give the sound at 6, three shapes of 5 end at 21 and
  // the step back at 24. The blink then lasts 60 frames, to 84, and the bar follows every 2. For
  // the bolt, 11 frames of loading and 4 of holding lead to the flash at 15, which takes two
  // shades of 2 frames; from 19, twice 4 and five times 5 reach 52.
  std::vector<std::string> expected{"0 ox 8",          "6 sound Hit_Light", "21 ox 0",        "24 blink on",
                                    "24 sound Damage", "84 blink ",         "86 hp 48 47",    "88 hp 48 46",
                                    "90 hp 48 45",     "0 map 3321",        "11 sound Spark", "15 map 3210",
                                    "17 map 0000",     "19 map 3321",       "52 map -",       "52 sound Damage"};
  // Eight swings of 9 frames, 5 out and 4 back, shrink from 8 pixels to 1. The last one starts at
  // 53 + 63 = 116 and is back at 121, and the player's bar moves only after the whole 72 frames.
  for (int swing = 0; swing < 8; swing++) {
    expected.push_back(formatText("%d shake %d,0", 53 + 9 * swing, 8 - swing));
    expected.push_back(formatText("%d shake 0,0", 58 + 9 * swing));
  }
  expected.insert(expected.end(), {"126 hp 47 45", "129 hp 46 45", "132 hp 45 45"});
  EXPECT_THAT(log, testing::ElementsAreArray(expected));
}

// The wait put on the queue matches the length of the shake. For playerAdded two swings of 5 + 4
// frames make 18, and for playerHarmless the sweep 1 2 3 2 1 0 at 2 frames each makes 12 and runs
// twice, which is 24.
TEST_F(ScreenEffects, EachKindOfHitShakesInItsOwnWayAndHoldsTheQueueAsLong) {
  presentation();
  for (const auto& [type, frames, beginning] : {
           std::tuple{HitType::enemyPlain, 48, "0,0*1 0,8*3 0,0*3 0,7*3"},
           {HitType::enemyAdded, 72, "0,0*1 8,0*5 0,0*4 7,0*5"},
           {HitType::enemyHarmless, 48, "0,0*1 1,0*2 2,0*2 3,0*2 4,0*2 5,0*2 6,0*2 5,0*2"},
           {HitType::playerAdded, 18, "0,0*1 2,0*5 0,0*4 1,0*5 0,0*66"},
           {HitType::playerHarmless, 24, "0,0*1 1,0*2 2,0*2 3,0*2 2,0*2 1,0*2 0,0*2 1,0*2"},
           {HitType::playerPlain, 0, "0,0*81"},  // nobody to blink
       }) {
    // Cleared by hand, so that a hit that asks for no wait is not read with the wait of the case
    // before it. The 81 frames watched below outlast the longest shake, so each case starts from a
    // still screen.
    battle->queueState().waitFrames(0);
    effects().applyHitFx(Hit::make(type));
    EXPECT_EQ(battle->queueState().waitFrames(), frames);
    EXPECT_THAT(watch(81, [&] { return shake(); }), testing::StartsWith(beginning));
  }
  // Without a type nothing but the blink of the given battler is left. It holds the queue for 48
  // frames on the player's side, and on the enemy's it is on from the hit itself, before any tick,
  // for 60.
  effects().applyHitFx(Hit::make(HitType::none, player()));
  EXPECT_EQ(battle->queueState().waitFrames(), 48);
  effects().applyHitFx(Hit::make(HitType::none, enemy()));
  EXPECT_EQ(watch(62, [&] { return effects().fields().fx().blinks(enemy()) ? "on" : "off"; }), "on*60 off*2");
}

TEST_F(ScreenEffects, FlashesRunOverTheShadesThatAreHeldAndKeepTheTableTheyBeganWith) {
  presentation();
  apply(AnimEffect::darkenMonPalette);
  apply(AnimEffect::darkScreenFlash);
  // The flash shows two maps for 2 frames each and then gives way to 0133, the darkened shades,
  // not to a bare screen.
  EXPECT_EQ(watch(6, [&] { return shades(); }), "3210*2 0000*2 0133*2");
  apply(AnimEffect::resetScreenPalette);
  // The flash begins under "og" and the mode changes before its first tick, yet it runs through to
  // its end with the shades of "og". The next one begins under "gbc" and shows 0233 where this one
  // had 1233. Two of the 50 readings are bare, so a long flash covers 48 frames.
  PaletteFX::setMode("og");
  apply(AnimEffect::flashScreenLong);
  PaletteFX::setMode("gbc");
  const std::string flash = watch(50, [&] { return shades(); });
  EXPECT_THAT(flash, testing::StartsWith("1233*2 2333*2 3333*2 2333*2 1233*2 0123*2 0012*2 0001*2 0000*2"));
  EXPECT_THAT(flash, testing::EndsWith("0000*1 0001*1 0012*1 0123*1 -*2"));
  apply(AnimEffect::flashScreenLong);
  EXPECT_EQ(watch(4, [&] { return shades(); }), "0233*2 0333*2");

  // The phase counts the ticks since the wave began; the 255th ends the wave instead of raising
  // the phase further.
  apply(AnimEffect::wavyScreen);
  tick(254);
  EXPECT_EQ(effects().fields().fx().wavePhase(), 254);
  tick(1);
  EXPECT_FALSE(effects().fields().fx().wavePhase());
}

TEST_F(ScreenEffects, APictureEndsItsMotionHiddenOrShownUntilTheNextAnimation) {
  presentation();
  struct Case {
    AnimEffect effect;
    bool onPlayer;
    int frames;
    bool hidden;
    double x;
  };
  // The enemy is the attacker here, so an effect with "EnemyMon" in its name moves the player's
  // picture and the others move the enemy's own. That is what onPlayer says.
  for (const Case& c :
       {Case{AnimEffect::slideEnemyMonOff, true, 24, true, 0}, Case{AnimEffect::slideMonHalfOff, false, 19, false, 32},
        Case{AnimEffect::bounceUpAndDown, false, 105, false, 0},
        Case{AnimEffect::shakeBackAndForth, false, 96, true, 0}, Case{AnimEffect::blinkEnemyMon, true, 60, false, 0}}) {
    begin("BUMP", false);
    apply(c.effect);
    // Taken once and read again after the ticks: a PicFx follows the picture it was asked for, it
    // is no snapshot.
    const PicFx picture = pictureOf(battle->lineup().battler(c.onPlayer));
    tick(c.frames - 1);
    EXPECT_NE(picture.motion(), PicMotion::none) << c.frames;
    tick(1);
    EXPECT_EQ(std::tuple(picture.motion(), picture.hidden(), picture.offset().x),
              std::tuple(PicMotion::none, c.hidden, c.x));
    // The next animation undoes both the hiding and the offset, even though the other side plays
    // it.
    begin("BUMP", true);
    EXPECT_EQ(std::pair(picture.hidden(), picture.offset().x), std::pair(false, 0.0));
  }
}

TEST_F(ScreenEffects, WhoHasDugStaysOutOfSightAndWhoHasShrunkStaysSmall) {
  presentation();
  begin("SLIDE_DOWN_ANIM", true);
  apply(AnimEffect::hideMonPic);
  // While the player cannot be hit, the reset for another animation leaves the picture hidden.
  player().invulnerable(true);
  begin("BUMP", false);
  apply(AnimEffect::minimizeMon);
  player().invulnerable(false);
  // The player can be hit again by now, so it is the player's own DIG that keeps the picture
  // hidden. The same DIG by the enemy brings it back. The enemy's small shape outlasts these
  // resets without any such condition.
  begin("DIG", true);
  EXPECT_TRUE(pictureOf(player()).hidden());
  EXPECT_TRUE(pictureOf(enemy()).minimized());
  begin("DIG", false);
  EXPECT_FALSE(pictureOf(player()).hidden());

  // The enemy played the last animation, so it is the enemy that changes: it takes the player's
  // species seen from the front, in the GRAYMON colours, and is full size again.
  apply(AnimEffect::transformMon);
  EXPECT_FALSE(pictureOf(enemy()).minimized());
  const auto shape = BattlePictures::of(enemy().sprite());
  EXPECT_EQ(shape->path, "assets/generated/battle/front/kindlet.png");
  EXPECT_EQ(shape->colors, PaletteFX::pal(game.data(), "GRAYMON"));
}

TEST_F(ScreenEffects, ARowThatMakesNoSenseLeavesTheSoundAndTheHitAndTheBattleGoesOn) {
  presentation();
  listen();
  // One script is broken in its data, as its first step is a string, and the other row asks for an
  // absurd number of shakes. Both are refused with one logged line each.
  game.lua("game.data.battle_anims.moveAnims.FISSURE.seq[1] = 'cracks'");
  for (const char* row : {"anim = 'FISSURE'", "anim = 'SEISMIC_TOSS', shakes = 1e9"}) {
    const LogWatch log;
    battle->queue().append(QueueRow(record(row + std::string(", attackerIsPlayer = true, hit = {animType = 5}"))));
    // Fails as soon as an animation plays, and gives up after 30 steps if the row does not end.
    int count = 0;
    while (present()) ASSERT_FALSE(battle->queueState().animPlaying() || ++count > 30);
    // The 18 is the wait that playerAdded has in the test of the shakes, so the hit is felt in
    // full though nothing was drawn.
    EXPECT_EQ(count, 1 + 3 + 1 + 18);
    EXPECT_EQ(told(), "Rocks");
    EXPECT_THAT(log.lines(), testing::ElementsAre(testing::HasSubstr("cannot play")));
    hear(3);
  }
}

TEST_F(ScreenEffects, TheMovesThatCryHaveTheVoiceOfTheirUser) {
  presentation();
  listen();
  // GROWL and ROAR sound as the cry of whoever uses them, the player's KINDLET or the enemy's
  // PECKIT. SONICBOOM stands for the moves that keep a sound of their own.
  for (const auto& [move, byPlayer, heard] :
       {std::tuple{"GROWL", true, "KINDLET"}, {"ROAR", false, "PECKIT"}, {"SONICBOOM", true, "Hit_Heavy"}}) {
    battle->queue().append(QueueRow::ofAnimation(move, byPlayer));
    while (present()) hear(0.05);
    EXPECT_EQ(told(), heard);
  }
}

TEST_F(ScreenEffects, AMonsterGrowsOutOfItsBallAndShrinksBackUntilAnotherComes) {
  presentation();
  SendOuts& sendOuts = battle->presentation().sendOuts();
  // The size in sevenths of the full picture, rounded. Growing is asked first, then shrinking, and
  // a picture doing neither counts as 7. As long as the send-out flag is up there is no picture,
  // only the ball or its poof.
  const auto size = [&] {
    const auto stage = sendOuts.growInScale(player()), back = sendOuts.shrinkOutScale(player());
    if (battle->scenery().sendingOut()) return std::string(battle->queueState().animPlaying() ? "poof" : "ball");
    return std::to_string(std::lround(7 * stage.value_or(back.value_or(1))));
  };
  battle->scenery().sendingOut(true);
  sendOuts.queueSendOutAnim(true);
  EXPECT_EQ(watch(45, size, [&] { present(); }), "ball*5 poof*23 ball*1 0*3 3*4 5*5 7*4");
  EXPECT_FALSE(sendOuts.growInScale(enemy()));

  while (present()) {
  }
  battle->queue().act([&] { sendOuts.queueRetreatAnim(); });
  // The picture stays at 0 once it has shrunk. The record of the shrinking goes only when a tick
  // finds another battler in the player's place.
  EXPECT_EQ(watch(30, size, [&] { present(); }), "7*2 5*4 3*3 0*21");
  battle->lineup().player(BattleState::makeBattler(game.data(), give("QUIB", 5), true));
  tick(1);
  EXPECT_TRUE(effects().fields().shrinkOut().absent());
}

TEST_F(ScreenEffects, TheFollowerWalksInAndOutWithoutABall) {
  presentation();
  GameVersion::set("corsel");
  battle->lineup().player(BattleState::makeBattler(game.data(), give("BRAMBLIT", 5), true));
  SendOuts& sendOuts = battle->presentation().sendOuts();
  const auto place = [&] {
    return battle->scenery().sendingOut() ? "gone" : Value(effects().fields().picOffset(SlideSlot::playerMon)).shown();
  };
  battle->scenery().sendingOut(true);
  sendOuts.queueSendOutAnim(true);
  listen();
  // Seven steps of 8 pixels bring the follower in from -56 at 2 frames each; on the way out the
  // same steps take 3. The only sound is its cry, with no poof before it.
  EXPECT_EQ(watch(19, place, [&] { present(); }), "gone*1 -56*2 -48*2 -40*2 -32*2 -24*2 -16*2 -8*2 0*4");
  EXPECT_EQ(told(), "BRAMBLIT");
  while (present()) hear(1);
  battle->queue().act([&] { sendOuts.queueRetreatAnim(); });
  EXPECT_EQ(watch(30, place, [&] { present(); }), "0*5 -8*3 -16*3 -24*3 -32*3 -40*3 -48*3 -56*3 -64*2 gone*2");
  // The version is set by a static call and not through this battle, so it is put back by hand.
  GameVersion::set("oxa");
}

TEST_F(ScreenEffects, AGhostFlickersFadesAndIsWhatItReallyIs) {
  give("KINDLET", 10);
  wild("SHADREL", 10).makeUnveiledGhost();
  battle->variant().ghostReveal(0);
  tick(1);
  // The first letter of the name shown, then the fade in twelfths, with no number once there is no
  // fade.
  const auto seen = [&] {
    const auto fade = pictureOf(enemy()).fade();
    return formatText("%s%s", enemy().name().substr(0, 1), fade ? std::to_string(std::lround(*fade * 12)) : "");
  };
  // Four flickers between 12 and 6 take 80 frames, then the ghost fades by fours. The name changes
  // only after the fade has reached 0, so the swap itself is not seen, and the real picture comes
  // up by threes.
  EXPECT_EQ(watch(151, seen),
            "G12*10 G6*10 G12*10 G6*10 G12*10 G6*10 G12*10 G6*10 G8*10 G4*10 G0*10 S3*10 S6*10 S9*10 S12*9 S*2");
  EXPECT_FALSE(battle->variant().scopeReveal() || battle->variant().ghostReveal());
  EXPECT_EQ(BattlePictures::of(enemy().sprite())->path, "assets/generated/battle/front/shadrel.png");
}

TEST_F(ScreenEffects, TheAlarmWaitsForTheBarFollowsItDownAndIsCutByHealing) {
  presentation();
  listen();
  player().mon().stats().put(Stat::hp, 48);
  // Sets the real HP and the HP that the bar shows, out of 48, and tells whether the alarm sounds
  // after one tick.
  const auto sounds = [&](int hp, int shown) {
    player().mon().hp(hp);
    player().shownHP(shown);
    tick(1);
    return Sound::isLooping("Low_Health_Alarm");
  };
  EXPECT_FALSE(sounds(10, 10));
  // The real HP is low enough, but the bar is still on its way from 8 to 5, and an alarm that is
  // off waits for it to arrive.
  EXPECT_FALSE(sounds(5, 8));
  EXPECT_TRUE(sounds(9, 9));
  // Healing stops the alarm at once, though the bar still shows 9.
  EXPECT_FALSE(sounds(20, 9));
  EXPECT_TRUE(sounds(9, 9));
  // An alarm that is already on goes on while the bar runs down to 0, and ends when it gets there.
  EXPECT_TRUE(sounds(0, 4));
  EXPECT_FALSE(sounds(0, 0));

  battle->scenery().showPlayerBack(true);
  EXPECT_FALSE(sounds(3, 3));
  battle->scenery().showPlayerBack(false);
  EXPECT_TRUE(sounds(3, 3));
  game.lua("hush = true");
  // The hook silences only the sound. The battle's own alarm stays on, so it is heard again as
  // soon as the hook lets it through.
  wrap("battle.low_health_alarm", "function(next, alarm) alarm.on = alarm.on and not hush return next(alarm) end");
  EXPECT_FALSE(sounds(3, 3));
  EXPECT_TRUE(effects().fields().alarmOn());
  game.lua("hush = false");
  EXPECT_TRUE(sounds(3, 3));
  battle->presentation().alarm().disable();
  EXPECT_FALSE(sounds(3, 3));
}

}  // namespace
}  // namespace kirvane
