/*
 * Plays the end credits and the Hall of Fame viewer, then sends random buttons to a long list of
 * show screens. A screen is opened with visit, driven by key strings, and judged by endings, by
 * the stack being empty again or by a sheet of pictures. The save and the game's tables are
 * prepared before a visit, since the screens work from them.
 */
#include <random>

#include "save/gen2/HallOfFame.h"
#include "ui/gen2/shows/ShowsTest.h"

namespace kirvane::gen2 {
namespace {

using Gen2Ending = ShowsTest;
using Gen2Shows = ThirdEditionShowsTest;

TEST_F(Gen2Ending, OnlyWhoeverMaySkipTheCreditsCan) {
  for (const bool skippable : {true, false}) {
    endings = 0;
    visit("Gen2Credits", Table::make({{"skippable"_n, skippable}}));
    int frames = 0;
    // "B." is one press and one pause, hence two frames a turn; the cap keeps credits that never
    // end from hanging the test.
    for (; endings == 0 && frames < 10000; frames += 2) press("B.");
    EXPECT_EQ(endings, 1);
    EXPECT_EQ(frames < 400, skippable) << frames;
  }
}

TEST_F(Gen2Ending, TheCreditsLieOnTheirFillTile) {
  const auto corner = [this](const char* tile) {
    game.lua(std::string("game.data.gen2Credits.borderFillTile = ") + tile);
    visit("Gen2Credits");
    game.step(100);
    return frame().at(0, 80);
  };
  EXPECT_NE(corner("9"), corner("5"));  // paper, and the edge of a banner
}

TEST_F(Gen2Ending, TheViewerWalksTheRosterFromTheNewestTeam) {
  HallOfFame::induct(save(), {}, {});
  // The second induction is the newest, so its two monsters are expected before the party that the
  // first one took from the save.
  HallOfFame::induct(save(), Party(Table::list({monster("MOTHLIT"), monster("GLUBBO")})), {});
  game.lua("shown = {}");
  // Notes the species of each sprite that is looked up and hands the path back unchanged, so the
  // viewer draws as usual.
  wrap("kirvane.sprite", "function(next, path, of) shown[#shown + 1] = of.species; return path end");
  for (const auto& [buttons, species] : {std::pair{"AAAAA", "MOTHLIT GLUBBO FERNYX NIBBIN PECKIT"},
                                         {"SS", "MOTHLIT FERNYX"},
                                         {"AB", "MOTHLIT GLUBBO"}}) {
    visit("Gen2HallOfFame");
    for (const char* button = buttons; *button; button++) {
      game.step(10);
      choose({button, 1});
    }
    // Emptying the list in the same chunk lets the next row of buttons start from nothing.
    EXPECT_EQ(game.lua("local all = table.concat(shown, ' '); shown = {}; return all").text(), species);
    EXPECT_EQ(game.stack().count(), 0) << buttons;
  }
}

TEST_F(Gen2Ending, Pictures) {
  member(2).nickname("CRUMBS");
  visit("Gen2HallOfFame", Table::make({{"team"_n, HallOfFame::induct(save(), {}, {}).team}}));
  shootAt({280, 640});
  awaitChoice();
  EXPECT_EQ(endings, 1);
  visit("Gen2HallOfFame");
  shootAt({20});
  game.stack().clear();
  visit("Gen2Credits");
  shootAt({100, 520, 1200, 2100, 4000});
  EXPECT_TRUE(shotsLookLike("ending"));
}

// With all of the cartridge's art, and with none of it.
TEST_F(Gen2Shows, RandomButtonsBreakNothingAndAWayLeadsOut) {
  const std::pair<const char*, const char*> SCREENS[] = {
      {"Gen2CopyrightSplash", ""},
      {"Gen2HarbekPresents", ""},
      {"Gen2BelmireSplash", ""},
      {"Gen2OrvoNuvrinIntro", ""},
      {"Gen2BelmireIntro", ""},
      {"Gen2TitleState", "onContinue = function() game.stack:pop() end"},
      {"Gen2TobrinSpeech", ""},
      {"Gen2InitClock", "weekday = true"},
      {"Gen2Dozirive", ""},
      {"Gen2Dozirive", "fly = {}"},
      {"Gen2MapRadio", "channel = 200"},
      {"Gen2VoskdexMenu", ""},
      {"Gen2TrainerCard", ""},
      {"Gen2HallOfFame", ""},
      {"Gen2Credits", "skippable = true"},
      {"Gen2SlotMachine", ""},
      {"Gen2CardFlip", ""},
      {"Gen2GlyphidPuzzle", "picture = -1"},
      {"Gen2GlyphidPrinter", ""},
      {"Gen2PhotoStudio", "mon = game.save.party[1]"},
      {"Gen2Diploma", ""}};
  for (int flag = 0; flag <= 12; flag++) save().engineFlag(flag, true);
  for (const Monster& one : save().party()) save().markVoskdex(one.species());
  game.lua("game.save.phoneContacts = {[1] = true, [5] = true}");
  HallOfFame::induct(save(), {}, {});
  // A fixed seed and a plain remainder repeat the same presses in each run. The generator is
  // shared by all screens, so a changed list alters what later screens receive.
  std::mt19937 luck(20);
  const auto pressOneOf = [&](std::string_view buttons) {
    press(std::string{buttons[luck() % buttons.size()], '.'});
    hear(0.05);
  };
  for (const bool bare : {false, true}) {
    // The tables are not put back, so the bare pass has to be the second.
    if (bare)
      game.lua(
          "for _, key in ipairs{'MenuGfx', 'Intro', 'Credits', 'Diploma', 'Voskdex', 'Palettes', 'Landmarks'} do "
          "game.data['gen2' .. key] = nil end; game.titleData = {}; game.tobrinSpeechData = {}");
    for (const auto& [id, options] : SCREENS) {
      // Two coins below the limit, so that a prize of more than two would pass it if it were not
      // capped.
      save().player().coins(Save::MAX_COINS - 2);
      visit(id, optionsOf(options));
      for (int turn = 0; turn < 300 && game.stack().count() > 0; turn++) {
        if (turn % 30 == 0) frame();
        pressOneOf(turn % 10 == 9 ? "BS" : "AAuddlrrs.");
      }
      for (int turn = 0; turn < 3000 && game.stack().count() > 0; turn++) pressOneOf("AABBBS");
      // Stops the test here, as a screen that stayed would lie under the next one.
      ASSERT_EQ(game.stack().count(), 0) << id;
      EXPECT_LE(save().player().coins(), Save::MAX_COINS);
    }
  }
}

}  // namespace
}  // namespace kirvane::gen2
