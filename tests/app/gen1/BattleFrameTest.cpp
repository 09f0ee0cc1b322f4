// After a change to what is drawn, tools/refresh-pictures writes the references anew.
#include "app/game/Notice.h"
#include "app/gen1/Frame.h"
#include "battle/flow/BattleMenus.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/PictureTest.h"
#include "battle/picture/WideBattle.h"
#include "battle/picture/ZoneColors.h"
#include "battle/queue/HpDrain.h"
#include "support/Crowding.h"
#include "support/PlainArt.h"
#include "support/RecordingHeadset.h"
#include "support/RenderTest.h"
#include "ui/Screens.h"
#include "ui/field/growth/StatBox.h"
#include "world/OverworldController.h"

namespace kirvane {
namespace {

// A battle as the game's own frame shows it.
class BattleScreen : public PictureTest {
 protected:
  // The members are built before this body runs, so world is complete when it is handed to game.
  BattleScreen() { game.use(world, world.face()); }
  // This body runs before world is destroyed, while the inherited game lives longer. Clearing the
  // stack here keeps a face from staying on it after its world has gone.
  ~BattleScreen() override { game.stack().clear(); }

  // At the commands, with HP in the red and a substitute opposite.
  void tightSpot() {
    // One monster goes and one comes, so calling this again in the same test leaves the party the
    // same size. start() must come before the enemy's substitute and status are set, as they
    // belong to the battle it opens.
    save().party().remove(1);
    give("KINDLET", 12, {"BUMP", "EMBER_PUFF", "SLATE_SCRAPE"}).hp(4);
    wild("PECKIT", 9);
    start();
    enemy().substituteHP(5);
    enemy().mon().status("PSN");
    game.step();
  }

  // Puts the sprites straight into the effect fields, so a picture can hold chosen sprites without
  // an animation being played up to the right frame.
  void showSprites(const AnimSprites& sprites) { effects().fields().lockedBall(LockedBall::of(sprites)); }
  // Water and flowers would move by the clock.
  void standOnTheMap() {
    // Call this before the battle starts, so that the map lies beneath it on the stack.
    game.lua("game.data.tilesets.OVERWORLD.animation = 'TILEANIM_NONE'");
    game.stack().push(world.face(), {"WISKET_TOWN", 5, 6, "up"});
  }
  // Takes out the battle's own face wherever it lies, instead of popping whatever is on top.
  void leaveBattle() { game.stack().remove(battleFace); }
  // The text is the inside of a Lua table, such as "battleLayout = 'wide'". Options it does not
  // name keep the value they had.
  void options(const std::string& fields) {
    for (const auto& [key, value] : record(fields).entries()) game.options().set(key, value);
  }

  // The window may be larger than the battle, in which case the picture also holds what the frame
  // puts around it.
  PixelData shot(Size window) {
    return TestWindow::frame(window, [&] { drawFrame(game, Notice()); });
  }
  // The size is asked for at each call, so a change of layout between two shots changes the
  // picture too: 'wide' gives 304 by 144.
  PixelData shot() { return shot(layout().uiSize()); }

  static constexpr int ORB = 73;
  const PlainArt art;
  OverworldController world{game};
};

// Each mode gets a new battle, but its two pictures come from the same one with nothing stepped in
// between, so they differ by the layout alone.
TEST_F(BattleScreen, OneMomentInEveryColourModeAndBothLayouts) {
  std::vector<PixelData> classic, wide;
  for (const std::string_view mode : PaletteFX::MODES) {
    PaletteFX::setMode(mode);
    // The round before ended in 'wide'. Going back first matters for the buttons as well, because
    // the cursor moves differently in the wide grid.
    options("battleLayout = 'og'");
    tightSpot();
    press("Ad");
    // One sprite names its object palette and the other takes the default, so both ways of
    // colouring a sprite are in the picture.
    showSprites({{100, 60, ORB, 0, false, false, Obp::e4}, {76, 60, ORB}});
    classic.push_back(shot());
    options("battleLayout = 'wide'");
    wide.push_back(shot());
    leaveBattle();
  }
  EXPECT_TRUE(looksLike(gridOf(classic, 4), "battle/modes-classic"));
  EXPECT_TRUE(looksLike(gridOf(wide, 2), "battle/modes-wide"));
}

// Whatever was coloured before the frame goes through its ramp would differ from the grey frame put through it.
TEST_F(BattleScreen, TheModesOfOneRampColourEverythingExactlyOnce) {
  tightSpot();
  showSprites({{100, 60, ORB, 0, false, false, Obp::e4}});
  // "wavy" is written into the option like the others, but it stands for the screen effect that is
  // started in the last round.
  for (const char* arrangement : {"og", "wide", "wavy"}) {
    game.options().set("battleLayout"_n, arrangement);
    // arrangement is a char pointer. Without the std::string the comparison would be between
    // addresses, not letters.
    if (arrangement == std::string("wavy")) effects().applyAnimEffect({0, AnimEffect::wavyScreen});
    // Each round ends in another mode, so the grey picture that the two comparisons start from
    // needs this mode set again.
    PaletteFX::setMode("og");
    const PixelData grays = shot();
    // A wide layout satisfies the check before the pixel is read; otherwise this point must have
    // the shade gray(1).
    EXPECT_TRUE(layout().wideLayout() || grays.at(94, 46) == gray(1));
    PaletteFX::setMode("og_inv");
    EXPECT_TRUE(samePixels(shot(), recolored(grays, PaletteFX::permute(PaletteFX::GRAYS, PaletteFX::INV_MAP))));
    PaletteFX::setMode("ogoxa");
    // With the custom ramp equal to CLASSIC, the expected picture is the grey one put through that
    // same ramp.
    PaletteFX::setCustomRamp(PaletteFX::CLASSIC);
    EXPECT_TRUE(samePixels(shot(), recolored(grays, PaletteFX::CLASSIC))) << arrangement;
    // The ramp belongs to PaletteFX and not to the battle, so it would stay in force for the next
    // round if it were not emptied.
    PaletteFX::setCustomRamp({});
  }
}

TEST_F(BattleScreen, HasRoomForTheLongestNames) {
  // Comes before any monster is given or met, so that the whole battle is set up with the long
  // names.
  lengthenNames(game.data());
  options("battleLayout = 'og'");
  PaletteFX::setMode("og");
  save().party().remove(1);
  // Ten of the widest letter, a level of three digits and four moves crowd the boxes as far as
  // possible.
  give("KINDLUME", 100, {"BUMP", "EMBER_PUFF", "SLATE_SCRAPE", "SLASH"}).nickname("WWWWWWWWWW");
  wild("PECKIT", 100);
  start();
  // The empty string presses nothing and looks at the commands; "A" then goes on to the moves. The
  // helper receives the drawing itself instead of a finished picture.
  for (const char* buttons : {"", "A"}) {
    press(buttons);
    EXPECT_TRUE(lettersKeepApart(game.data(), [&] { return shot(); })) << buttons;
  }
}

TEST_F(BattleScreen, EverySizeHudAndBackgroundAloneUnderAQuestionAndUnderTheBag) {
  constexpr Size WINDOW{368, 224};  // enlarged to fill it, no pixel of the battle ends halfway between two
  standOnTheMap();
  game.lua("game.save.inventory.POTION = 3");
  std::vector<PixelData> pictures;
  // Seven chosen arrangements, not all combinations, give three pictures each, 21 in all. The
  // words are Lua values in the order layout, fit, HUD, background, and are pasted into one
  // assignment.
  for (const char* chosen : {"'og', 'fixed', 'standard', 'world'", "'og', 'fill', 'standard', 'black'",
                             "'wide', 'fixed', 'standard', 'white'", "'wide', 'fixed', 'standard', 'world'",
                             "'wide', 'fixed', 'extended', 'world'", "'wide', 'fixed', 'extended', 'black'",
                             "'wide', 'fill', 'extended', 'black'"}) {
    game.lua(std::string("local o = game.save.options o.battleLayout, o.battleFit, o.battleHud, o.battleBg = ") +
             chosen);
    // The round before popped the stack down to one face, the map, so this battle again starts
    // directly over it.
    tightSpot();
    pictures.push_back(shot(WINDOW));
    battle->course().playQueue();
    // The question needs an action to carry out, but only its look matters here, so the action is
    // empty.
    battle->queue().sayChoice("Use another\nKIRVANE?", action([] {}));
    play();
    pictures.push_back(shot(WINDOW));
    // The question has to be answered before a command can be given. The 20 steps after the
    // command let the bag come up.
    answer(true);
    command("item");
    game.step(20);
    pictures.push_back(shot(WINDOW));
    while (game.stack().count() > 1) game.stack().pop();
  }
  EXPECT_TRUE(looksLike(gridOf(pictures, 3), "battle/arrangements"));
}

TEST_F(BattleScreen, WhatALevelBringsStandsInTheMiddleOfTheWideLayout) {
  options("battleLayout = 'wide'");
  tightSpot();
  const Monster grown = player().mon();
  std::vector<PixelData> pictures;
  // The box is pushed straight onto the battle and popped again after its picture, so that it is
  // not beneath the lesson that follows.
  game.stack().push(Held<StatBox>::make(game, grown));
  pictures.push_back(shot());
  game.stack().pop();

  // Four moves are known before SURF is offered, so the lesson has to ask first ("choice") and
  // then show the moves to pick from ("MoveLearnMenu").
  teach(grown, {"BUMP", "CUT", "FLY", "DIG"});
  Screens::push(game, "MoveLearnMenu", {grown, "SURF"});
  // Looks before it presses, so a screen that is already there gets no button. After 3000 presses
  // it gives up without failing, and the picture of the wrong screen is left to the comparison at
  // the end.
  const auto readTo = [&](const std::string& id) {
    for (int presses = 0; presses < 3000 && topId() != id; presses++) press("A.");
    pictures.push_back(shot());
  };
  readTo("choice");
  readTo("MoveLearnMenu");
  EXPECT_TRUE(looksLike(gridOf(pictures, 3), "battle/lesson-wide"));
}

TEST_F(BattleScreen, AroundAPageOverTheBagIsOnlyPaper) {
  standOnTheMap();
  options("battleLayout = 'wide', battleBg = 'world'");
  tightSpot();
  const Pixel paper = shot().at(150, 60);
  game.lua("game.save.inventory.POTION = 3");
  command("item");
  game.step(20);
  // This shows that the column is not paper to begin with. Otherwise the check under the party
  // page could pass without the page having changed anything.
  EXPECT_NE(shot().at(300, 60), paper);
  press("A");
  game.step(20);
  ASSERT_EQ(topId(), "PartyMenu");
  const PixelData party = shot();
  // Column 300 is near the right edge of the 304 pixels. The assertion stops at the first wrong
  // row, so one fault is not reported for each row of the picture.
  for (int y = 0; y < party.height(); y++) ASSERT_EQ(party.at(300, y), paper) << y;
}

TEST_F(BattleScreen, FromItsOpeningToTheListsOfMoves) {
  give("KINDLET", 12, {"BUMP", "MIMIC"}).status("BRN");
  give("QUIB", 5).hp(0);
  give("NIBBIN", 5);
  std::vector<PixelData> classic, wide;
  // Takes the same moment in both layouts. 'og' comes last on purpose: it stays set, so the
  // buttons pressed afterwards move the cursors as in the classic layout.
  const auto take = [&] {
    for (auto [arrangement, pictures] : {std::pair{"wide", &wide}, {"og", &classic}}) {
      game.options().set("battleLayout"_n, arrangement);
      pictures->push_back(shot());
    }
  };
  // A failed assertion in here leaves only the lambda; the test itself goes on to its next
  // picture.
  const auto until = [&](const std::function<bool()>& holds) { ASSERT_TRUE(game.stepUntil(holds)); };
  wrap("battle.caught_marker_visible", "function() return true end");
  game.stack().push(trainer("OPP_RASCAL").face());
  save().markOwned(enemy().mon().species());  // but only wild ones are marked
  game.step(45);
  take();
  // Waiting for the prompt alone would leave open where the 60-frame count stands. Fixing it at 5
  // gives whatever blinks by that count the same state in each run.
  until([&] { return battle->textWindow().msgPrompt() && battle->course().frame() % 60 == 5; });
  take();
  press("A");
  // Steps go forward only, so the order has to be the one in which the two appear: the enemy
  // first, then the player. Frame 8 catches each of them while still growing.
  for (const Battler& grower : {enemy(), player()}) {
    until([&] { return effects().fields().growIn().isOf(grower) && effects().fields().growIn().frame() == 8; });
    take();
  }
  play();
  player().disabledSlot(2);
  press(".Asd");
  take();
  // The list, its cursor and then the phase are set by hand, so no move has to be used and copied
  // to reach this screen.
  battle->cursors().copyList(record("{slot = 1, id = 'SURF'}, {slot = 2, id = 'FORGOTTENMOVEID'}"), {});
  battle->cursors().mimicIndex(1);
  battle->course().phase(BattlePhase::MIMIC_SELECT);
  take();
  leaveBattle();

  wild("QUIB", 20).makeSafari(record("balls = 7"));
  start();
  // Together with the wrapped hook this gives the mark its place, since this battle, unlike the
  // trainer's, is a wild one.
  save().markOwned("QUIB");
  press(".d");
  take();
  battle->scenery().blackedOut(true);
  take();
  // Eight moments were taken, so each list holds eight pictures.
  EXPECT_TRUE(looksLike(gridOf(classic, 4), "battle/course-classic"));
  EXPECT_TRUE(looksLike(gridOf(wide, 2), "battle/course-wide"));
}

TEST_F(BattleScreen, ShowsWhatHappensToPicturesAndScreenInColourAndFlat) {
  std::vector<PixelData> pictures;
  // Starts from an emptied stack and a new battle, so nothing of the effect before is left in the
  // picture. The effect is applied once with the player's move as the current animation and once
  // with the enemy's.
  const auto both = [&](AnimEffect effect, int frames) {
    game.stack().init();
    presentation();
    for (const bool byPlayer : {true, false}) {
      battle->queueState().animation("BUMP", byPlayer);
      effects().applyAnimEffect({0, effect});
    }
    tick(frames);
    pictures.push_back(shot());
  };
  // The frame counts stop the movements halfway, where they can be seen; 0 takes the picture as
  // soon as the effect is applied.
  for (const auto& [effect, frames] : {std::pair{AnimEffect::slideMonOff, 9},
                                       {AnimEffect::slideMonUp, 7},
                                       {AnimEffect::slideMonDown, 6},
                                       {AnimEffect::squishMonPic, 7},
                                       {AnimEffect::minimizeMon, 0},
                                       {AnimEffect::shakeScreen, 1},
                                       {AnimEffect::shakeEnemyHud, 3},
                                       {AnimEffect::wavyScreen, 3},
                                       {AnimEffect::darkScreenPalette, 0}})
    both(effect, frames);
  // The last round left its battle on the stack with the dark palette. That is undone first, then
  // a faint, a hit and a substitute are shown together on the same battle.
  effects().applyAnimEffect({0, AnimEffect::resetScreenPalette});
  effects().fields().fx().startFaint(enemy());
  effects().applyHitFx(Hit::make(HitType::enemyPlain));
  player().substituteHP(3);
  tick(3);
  pictures.push_back(shot());
  // Without palettes the remaining pictures are flat. This changes the game's data for the rest of
  // the test, so the coloured pictures have to come first.
  game.data().set("palettes"_n, {});
  both(AnimEffect::shakeScreen, 1);
  effects().fields().fx().startCoarseFlash();
  pictures.push_back(shot());
  EXPECT_TRUE(looksLike(gridOf(pictures, 4), "battle/effects"));
}

TEST_F(BattleScreen, IsNotDarkenedByTheCaveBehindItNorColouredByTheMap) {
  tightSpot();
  // The measure for the two points at the end, taken while there is no map under the battle.
  const PixelData alone = shot();
  leaveBattle();
  standOnTheMap();
  world.face().set("dark"_n, true);
  options("battleBg = 'world'");
  tightSpot();
  // Shows that the battle lets what lies beneath it be drawn. If it were opaque, the two
  // comparisons would say nothing about the map.
  EXPECT_FALSE(flag(battleFace, "isOpaque"_n));
  EXPECT_EQ(shot().at(12, 80), alone.at(12, 80));
  EXPECT_EQ(shot().at(2, 40), alone.at(2, 40));
}

TEST_F(BattleScreen, ZonesFollowTheBarAsItIsDrawnAndWhoIsOut) {
  presentation();
  // The zones are worked out anew at each call, so a change to the battle shows in the next
  // answer.
  const auto at = [&](int x, int y) { return ZoneColors::sgbBattlePals(*battle)->zoneColorsAt(x, y); };
  const auto named = [&](const char* name) { return *PaletteFX::pal(game.data(), name); };
  // The HP falls to 1 but the colour stays green, because the bar as drawn has not moved yet. Only
  // when shownPx is lowered to 26 does the zone turn yellow, and x = 7 just beside it stays green.
  enemy().mon().hp(1);
  EXPECT_EQ(at(8, 0), named("GREENBAR"));
  enemy().shownPx(26);
  EXPECT_EQ(at(8, 0), named("YELLOWBAR"));
  EXPECT_EQ(at(7, 0), named("GREENBAR"));
  EXPECT_EQ(at(88, 48), PaletteFX::monPal(game.data(), "PECKIT"));
  // A point left of the screen still gets the colours of the player's side, as a sprite may hang
  // over the edge.
  EXPECT_EQ(at(-8, 32), PaletteFX::monPal(game.data(), "KINDLET"));
  const ShadePalette theirs = at(88, 48);  // which the second object palette turns round
  EXPECT_EQ(ZoneColors::sgbBattlePals(*battle)->animSpriteColors({.obp = Obp::obp1}, 88, 48),
            (AnimPlayer::SpriteColors{theirs[3], theirs[2], theirs[1]}));
  battle->scenery().showPlayerBack(true);
  EXPECT_EQ(at(0, 96), named("ZEZADIR"));
}

TEST_F(BattleScreen, ALineScrollsByBeingDrawnAndOnlyWhileItIsSeen) {
  tightSpot();
  battle->course().playQueue();
  battle->queue().say("one\ntwo\nthree");
  ASSERT_TRUE(game.stepUntil([&] { return battle->textWindow().msgPrompt(); }));
  // Three lines do not fit, so the text waits with 8 pixels to scroll. Two drawings that show it
  // take off 4 together, and the third, with the bottom hidden, takes off nothing: 8 becomes 4.
  EXPECT_EQ(battle->textWindow().scrollPx(), 8);
  shot();
  options("battleLayout = 'wide'");
  shot();
  wrap("battle.bottom_ui_visible", "function() return false end");
  shot();
  EXPECT_EQ(battle->textWindow().scrollPx(), 4);
}

TEST_F(BattleScreen, ModsHideTheHudDrawOverItAndReplaceItsParts) {
  presentation().scenery().introBalls(true);
  const Pixel paper = shot().at(0, 40);
  // Something other than paper must be here first, or finding paper after the HUD is hidden would
  // prove nothing.
  EXPECT_NE(shot().at(100, 76), paper);
  // The replacement reports its position and draws nothing. The overlay hook likewise does not
  // call next. told() hands over what was reported and starts afresh, so each answer belongs to
  // the shot before it.
  game.lua("function battle:drawBallRow(party, x, y, dx) tell('balls', x, y, dx) end");
  wrap("battle.status_hud_visible", "function() return false end");
  wrap("battle.overlay", "function(next, shown) tell('over', shown == battle) end");
  EXPECT_EQ(shot().at(100, 76), paper);
  EXPECT_EQ(told(), "balls 88 80 8, over true");
  // The option is left alone: answering from Lua is enough to widen the picture and to move the
  // balls from 88, 80 to 216, 96.
  game.lua("function battle:isWideBattleLayout() return true end");
  shot();
  EXPECT_EQ(told(), "balls 216 96 8, over true");
  // A blanked screen is paper throughout, and neither the balls nor the overlay are asked for, so
  // nothing is told.
  battle->scenery().blankForAskName(true);
  EXPECT_TRUE(samePixels(shot(), PixelData(304, 144, paper)));
  EXPECT_EQ(told(), "");
  EXPECT_EQ(game.lua("return table.concat({battle.backPlacement(32, 32, 4, 2, 1)}, ' ')").text(), "6 68 1");
}

TEST_F(BattleScreen, AnswersTheFrameFromTheOptionsAsTheyAreNow) {
  presentation();
  // In these rows 'extended' counts only in the wide layout, and there only with 'fill' or a
  // background other than white. 'fill' turns black into white, and values that are not known,
  // like 'huge' and 7, fall back to no fill and white.
  for (const auto& [chosen, answers] : {
           std::pair{"nil, nil, nil, nil", "160 white"},
           {"'og', 'fill', 'extended', 'world'", "160 world fill"},
           {"'wide', 'fill', 'extended', 'black'", "304 white fill extended grid"},
           {"'wide', nil, 'extended', 'world'", "304 world extended overWorld grid"},
           {"'wide', 'fixed', 'extended', 'black'", "304 black extended onBlack grid"},
           {"'wide', 'huge', 'extended', 7", "304 white grid"},
       }) {
    game.lua(std::string("local o = game.save.options o.battleLayout, o.battleFit, o.battleHud, o.battleBg = ") +
             chosen);
    // All answers are joined into one string, so a failure shows them together. Within the
    // joining, uiSize() gives only its first result, the width.
    EXPECT_EQ(
        game.lua(R"(return battle:uiSize() .. ' ' .. battle:bgMode() .. (battle:wantsFillScale() and ' fill' or '')
      .. (battle:extendedHUD() and ' extended' or '') .. (battle:extendedWorldHUD() and ' overWorld' or '')
      .. (battle:extendedBlackHUD() and ' onBlack' or '') .. (battle:moveGridNavigation() and ' grid' or ''))")
            .text(),
        answers);
  }
}

TEST_F(BattleScreen, TheWideLayoutMovesInAGridCutsNamesAndCarriesAnimationsAcross) {
  // The slots stand as 1 2 over 3 4. Left from 1 wraps to 2, but with three moves both down from 2
  // and left from 3 lead to the missing slot 4, so the cursor stays.
  for (const auto& [from, count, direction, to] : {std::tuple{1, 4, Button::left, 2},
                                                   {4, 4, Button::up, 2},
                                                   {4, 4, Button::right, 3},
                                                   {2, 3, Button::down, 2},
                                                   {3, 3, Button::left, 3}})
    EXPECT_EQ(BattleLayout::moveGridIndex(from, count, direction), to);
  // With no moves there is no slot to stand on, and the answer is empty.
  EXPECT_FALSE(BattleLayout::moveGridIndex(1, 0, Button::up));
  options("battleLayout = 'wide'");
  tightSpot();
  press("Ad");
  // In a plain list one press down would lead to 2; in the grid it leads to the slot below, 3.
  EXPECT_EQ(battle->cursors().moveIndex(), 3);

  // 96 pixels hold twelve glyphs of 8. The first name has exactly twelve and stays whole; the
  // second has fourteen and keeps eleven plus a dot. ♂ counts as one glyph although it takes
  // several bytes.
  EXPECT_EQ(WideBattle::fitName("TWELVE GLYPH", 96), "TWELVE GLYPH");
  EXPECT_EQ(WideBattle::fitName("VETERAN♂ BLADE", 96), "VETERAN♂ BL.");
  // From 48 to 160 the shift across grows from 26 to 136 and the shift down shrinks from 8 to 0. A
  // pair on both sides gets one value in between, 78 and 4, so the sprites of one moment move
  // together.
  EXPECT_EQ(WideBattle::animationOffset(AnimSprites{{48}}), (Point{26, 8}));
  EXPECT_EQ(WideBattle::animationOffset(AnimSprites{{160}, {8}}), (Point{78, 4}));
  EXPECT_EQ(WideBattle::animationOffset(AnimSprites{{160}}), (Point{136, 0}));
}

TEST_F(BattleScreen, InAHeadsetIsAPanelAndFourDepths) {
  RecordingHeadset layer;
  options("battleLayout = 'wide'");
  tightSpot();
  showSprites({{100, 60, ORB, 0, false, false, Obp::e4}, {76, 60, ORB}});
  std::vector<PixelData> seen;
  for (const bool standalone : {false, true}) {
    layer.standalone = standalone;
    // The returned picture is not needed; drawing is what fills the surfaces. They are copied out
    // at once, because the next round draws under the same names.
    shot();
    for (const char* name : {"enemy", "attack", "player", "hud"}) seen.push_back(layer.surfaces.at(name));
    // Moves on from the commands, so the second round differs from the first by more than the kind
    // of headset.
    press("A");
  }
  EXPECT_TRUE(looksLike(gridOf(seen, 4), "battle/headset-depths"));
  EXPECT_TRUE(looksLike(layer.surfaces.at("panel"), "battle/headset-panel"));
}

TEST_F(BattleScreen, LetsAHeadsetsPointerMoveItsCursors) {
  tightSpot();
  const auto point = [&](int x, int y) { return battleFace.call("onVRPointer"_n, {x, y})[0].truthy(); };
  // The columns part at x = 112 and the rows at y = 120. The point at y = 103 lies above the
  // commands: it is accepted but moves nothing, so it expects the 4 of the point before it, and
  // the order of the rows matters.
  for (const auto& [x, y, command] : {std::array{112, 120, 4}, {0, 103, 4}, {111, 143, 3}, {112, 119, 2}, {0, 104, 1}})
    EXPECT_TRUE(point(x, y) && battle->cursors().menuIndex() == command) << x << " " << y;
  press("A");
  // Move 3 begins at y = 116 and is the last one known. Below it, at 124, and above the list, at
  // 99, the cursor stays where it was.
  for (const auto& [y, move] : {std::pair{116, 3}, {124, 3}, {99, 3}, {115, 2}})
    EXPECT_TRUE(point(0, y) && battle->cursors().moveIndex() == move) << y;
  press("A");
  // Once the move is chosen there is no cursor left to move, and the pointer is refused.
  EXPECT_FALSE(point(0, 100));
}

}  // namespace
}  // namespace kirvane
