/*
 * Opens the options menu in a test game, presses buttons on its rows and checks three things: the
 * text a row shows, the value left in the saved options and the number of writes. Most tests go
 * through focus, which builds the menu afresh and moves to a row by its id, so changes to game
 * data, edition or host have to come before that call. Some rows also act on state shared by the
 * whole process, such as the tilt, the frame cap or the sound volume, and the fixture puts that
 * back when a test ends. The later tests cover rows that depend on mods, on the edition and on the
 * platform.
 */
#include "ui/options/OptionsMenu.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "core/GameVersion.h"
#include "display/DisplayOptions.h"
#include "display/Pipelines.h"
#include "display/Tilt.h"
#include "host/sound/Sound.h"
#include "render/tiles/TileRenderer.h"
#include "save/Setting.h"
#include "support/Hearing.h"
#include "support/TestHost.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/options/OptionCatalogue.h"

namespace kirvane {
namespace {

class Settings : public WidgetTest {
 protected:
  // These settings live outside the game object and would otherwise leak into the tests that
  // follow.
  ~Settings() override {
    Pipelines::install({});
    Pipelines::reset();
    Tilt::reset();
    GameVersion::set("oxa");
    Sound::applyOptions({});
    Music::applyOptions({});
    FrameCap::applyOptions({});
    Letterbox::applyOptions({});
    TileRenderer::setVoidFill("trees");
  }

  void open() {
    game.stack().init();
    Screens::push(game, "OptionsMenu", {Table::make({{"onCancel"_n, teller("closed")}})});
  }
  // Gives the page that holds the row, or an absent table when the id is unknown. It opens a new
  // menu each time, so nothing of an earlier page or cursor is left.
  Table focus(const std::string& id) {
    open();
    return objectOf<OptionsMenu>(top())->focusRow(id);
  }
  // "view" holds the rows of the page that is open, "rows" the full list before it is split into
  // groups.
  std::string labels(const Name& list = "view"_n) {
    std::string all;
    for (const OptionRow& row : ListOf<OptionRow>(top().get(list))) all += row.label() + "|";
    return all;
  }
  std::string shown() { return OptionRow(top().table("view"_n).get(top().get("index"_n))).value(game); }
};

TEST_F(Settings, StepFromWhateverIsStoredAndAreWrittenEachTime) {
  struct Case {
    std::string id, stored, buttons, shown;
  };
  for (const Case& c : {
           // The stored values include ones that the row does not offer, of the wrong type or not
           // a number (0/0), and a step still has to land on a valid choice. Volume stops at its
           // end: from 1 the first l gives OFF and the second stays there, yet both are written.
           // The filter goes round instead, from 3 to OFF and from OFF back to 3X.
           Case{"textSpeed", "4", "l", "SLOW"},
           Case{"textSpeed", "5", "A", "FAST"},
           Case{"animations", "0", "r", "OFF"},
           Case{"animations", "false", "l", "ON"},
           Case{"musicVol", "1", "ll", "OFF"},
           Case{"musicVol", "'loud'", "r", "7"},
           Case{"musicFilter", "3", "r", "OFF"},
           Case{"musicFilter", "0/0", "l", "3X"},
           Case{"tilt", "1e300", "l", "35"},
           Case{"voidFill", "{}", "r", "WATER"},
           Case{"dateFormat", "'stardate'", "r", "DD-MM-YYYY"},
           Case{"speedMenu", "nil", "l", "200X"},
           Case{"speedBattle", "1", "r", "2X"},
           Case{"battleStyle", "7", "l", "SET"},
           Case{"ruleset", "nil", "l", "modern_clean"},
           Case{"fpsCap", "160", "r", "30"},
           Case{"uiLetterbox", "false", "rr", "WHITE"},
       }) {
    SCOPED_TRACE(c.id + " from " + c.stored);
    game.lua("game.save.options." + c.id + " = " + c.stored);
    game.optionsWritten = 0;
    focus(c.id);
    press(c.buttons);
    EXPECT_EQ(shown(), c.shown);
    EXPECT_EQ(game.optionsWritten, std::ssize(c.buttons));
  }
  // The steps must have reached the running modules and not just the saved options: tilt 35 is
  // level 2, and a cap of 160 has gone round to 30.
  EXPECT_EQ(formatText("%d %d %s %s", Tilt::level(), FrameCap::current(), Letterbox::mode(), TileRenderer::voidFill()),
            "2 30 white water");
  focus("performance");
  press("r");
  EXPECT_EQ(game.optionsApplied, 1);
}

TEST_F(Settings, EachHasSomethingToShowAndAWayOn) {
  const TempVariable pad("OSTREVAN_TOUCH", "1");
  for (const int generation : {1, 2}) {
    for (const OptionRow& row : ListOf<OptionRow>(buildOptionRows(game, generation))) {
      SCOPED_TRACE(formatText("%s of generation %d", *row.id(), generation));
      // A row either steps through values or activates something; having both or neither would
      // leave a press without a clear meaning.
      EXPECT_NE(row.steps(), row.activates());
      EXPECT_EQ(row.value(game).empty(), row.id() == "controls");
      if (row.steps()) row.step(game, 1);
      // Asked again after a step, because the next value needs a text as well.
      EXPECT_EQ(row.value(game).empty(), row.id() == "controls");
    }
  }
  for (const Setting& setting : Setting::all())
    if (setting.label) EXPECT_LE(std::string(setting.label).size(), 16u) << setting.label << " would be cut";
}

TEST_F(Settings, TheBattlesHudAndBackgroundMoveOnlyWhereTheLayoutLeavesAChoice) {
  struct Case {
    std::string id, shown;
    bool written;
    std::string stored;  // layout, size, HUD and background
  };
  game.lua("game.save.options.battleHud = 'extended'");
  for (const Case& c : {
           // The cases build on each other, so their order matters. Without the wide layout the
           // HUD has no choice: the stored 'extended' turns into 'standard' without a write. Once
           // the layout is wide it can be extended, and going back to OG makes it standard again.
           // With FILL the background shows AUTO and ignores the press, but keeps 'world' in
           // store, so BLACK can follow from there later.
           Case{"battleHud", "STANDARD", false, "nil nil standard nil"},
           Case{"battleLayout", "WIDE", true, "wide nil standard nil"},
           Case{"battleHud", "EXTENDED", true, "wide nil extended nil"},
           Case{"battleBg", "WORLD", true, "wide nil extended world"},
           Case{"battleFit", "FILL", true, "wide fill extended world"},
           Case{"battleBg", "AUTO (FILL HUD)", false, "wide fill extended world"},
           Case{"battleLayout", "OG", true, "og fill standard world"},
           Case{"battleBg", "BLACK", true, "og fill standard black"},
       }) {
    SCOPED_TRACE(c.id + " to " + c.shown);
    game.optionsWritten = 0;
    focus(c.id);
    press("l");
    EXPECT_EQ(shown(), c.shown);
    EXPECT_EQ(game.optionsWritten, c.written);
    const auto stored = [&](const Name& key) { return game.options().get(key).shown(); };
    EXPECT_EQ(formatText("%s %s %s %s", stored("battleLayout"_n), stored("battleFit"_n), stored("battleHud"_n),
                         stored("battleBg"_n)),
              c.stored);
  }
}

TEST_F(Settings, OfferTheRulesetsThatAreNotHiddenInTheOrderOfTheirIds) {
  // With b hidden the order is a, c. The menu starts on the default c, r goes round to a, which
  // shows its id because it has no name, and another r returns to c.
  game.lua(R"(game.data.constants.defaultRuleset = 'c'
              game.data.rulesets = {c = {name = 'THIRD'}, b = {name = 'SECRET', hidden = true}, a = {}})");
  focus("ruleset");
  EXPECT_EQ(shown(), "THIRD");
  press("r");
  EXPECT_EQ(shown(), "a");
  press("r");
  EXPECT_EQ(game.options().get("ruleset"_n).text(), "c");

  // With every ruleset hidden there is nothing to step to, so the row has to stay on the current
  // one.
  game.lua("for _, record in pairs(game.data.rulesets) do record.hidden = true end");
  focus("ruleset");
  press("r");
  EXPECT_EQ(shown(), "THIRD");
}

TEST_F(Settings, TheVolumeOfEffectsIsHeardAtOnce) {
  for (const char* row : {"musicVol", "sfxVol"}) {
    Sound::stop();
    focus(row);
    // Seven steps down are enough to reach OFF. Turning the music down must leave the menu's own
    // sounds audible, while turning the effects down must silence them within the same mix.
    press("lllllllB");
    const SoundData heard = hearing::part(SoundOutput::mix(SoundData::RATE / 10), hearing::FADE, 0.1);
    EXPECT_EQ(hearing::peak(heard) > 0.01, row == std::string("musicVol")) << row;
  }
}

TEST_F(Settings, OnlyTheTopLevelCallsBackAndOnlyAOpensOrCloses) {
  open();
  // l and r on a group's row change nothing, A opens the group and B returns to the top level, all
  // without calling onCancel.
  press("lrAB");
  EXPECT_EQ(told(), "Press_AB");
  press("ulr");
  // One step up from the first row goes round to the end of the list, so the list has to scroll
  // along.
  EXPECT_EQ(top().get("scroll"_n).integer(), top().table("view"_n).length() - 4);
  press("A");
  EXPECT_EQ(told(), "Press_AB, closed @0");
  EXPECT_EQ(game.optionsWritten, 0);
}

TEST_F(Settings, FoldTheRowsOfModsIntoTheirGroups) {
  // The second insert at 1 pushes NOTE down, so VOICE comes first of all rows and therefore also
  // first in its group. NOTE has no id to be grouped by and stays on the top level, while SKY
  // shares the id of a known row and disappears into that row's group.
  wrap("ui.options.rows", R"(function(next, game, rows)
    table.insert(rows, 1, {label = 'NOTE'})
    table.insert(rows, 1, {id = 'bramVol', label = 'VOICE', step = function() return false end})
    table.insert(rows, {id = 'battleBg', label = 'SKY'})
    table.insert(rows, {id = 'mods', label = 'MODS'})
    return rows
  end)");
  open();
  EXPECT_EQ(labels(),
            "SPEED|VIDEO|GRAPHICS|AUDIO|PERFORMANCE|RULESET|BATTLE OPTIONS|EXTRAS|MODS|NOTE|CONTROLS|DATE FORMAT|TIME "
            "FORMAT|");
  focus("bramVol");
  EXPECT_EQ(labels(), "VOICE|MUSIC VOL|SFX VOL|MUSIC FILTER|");
  // The step function returns false, which means that nothing changed, so no write may follow.
  // Back on the top level the group shows how many rows it holds, the mod's included.
  press("rB");
  EXPECT_EQ(shown(), "4 OPTIONS");
  EXPECT_EQ(game.optionsWritten, 0);
  focus("mods");
  press("A");  // a row that does nothing closes the menu
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Settings, KeepTheirRowsWhenAModAnswersNonsense) {
  wrap("ui.options.rows", "function() return 7 end");
  EXPECT_TRUE(focus("nothing").absent());
  EXPECT_EQ(Logger::history().back(), "[error] ui.options.rows returned number; keeping the vanilla rows");
  // There is no such row here, but its id still belongs to a group, so focusRow opens that group
  // instead of giving an absent table.
  const Table page = focus("bramVol");
  EXPECT_TRUE(page.is(top()));
  EXPECT_EQ(labels(), "MUSIC VOL|SFX VOL|MUSIC FILTER|");
}

TEST_F(Settings, OnlyTheThirdEditionWithItsVoiceClipsHasTheirVolume) {
  // Edition and clips are both needed; the first two pairs each have just one of them.
  for (const auto& [edition, clips] : {std::pair{"oxa", "3"}, {"corsel", "nil"}, {"corsel", "3"}}) {
    GameVersion::set(edition);
    game.lua(std::string("game.data.audio.bramCries = ") + clips);
    focus("bramVol");
    press("l");
  }
  EXPECT_EQ(labels(), "MUSIC VOL|SFX VOL|BRAMBLIT VOL|MUSIC FILTER|");
  // One step down from 7. Had the row been there all three times, the value would be 4.
  EXPECT_EQ(game.lua("return game.save.options.bramVol").integer(), 6) << "only the last press found the row";
}

TEST_F(Settings, TheTiltSwitchesOffPipelinesThatDrawTheWorld) {
  // The two pipelines differ in the kind of function they bring: cubes draws the world, grain only
  // works on the finished picture. The functions themselves are never what is checked, so print
  // will do.
  game.lua("game.data.render_pipelines = {cubes = {drawWorld = print}, grain = {present = print}}");
  Pipelines::install(game.data());
  Pipelines::setLevel("cubes", 1);
  Pipelines::setLevel("grain", 1);
  open();
  EXPECT_THAT(labels("rows"_n), testing::HasSubstr("TILT|CUBES|GRAIN|UI LETTERBOX"));
  focus("tilt");
  press("r");
  // Reads both levels as one text: cubes has gone to 0 and grain has kept its 1.
  EXPECT_EQ(game.lua("local kept = game.save.options.pipelines return kept.cubes .. kept.grain").text(), "01");
}

TEST_F(Settings, TurnOnlyAPhonesScreen) {
  open();
  // On the test's own host nothing stands between VIDEO MODE and FAITHFUL; the orientation row is
  // found only after the host says Android.
  EXPECT_THAT(labels("rows"_n), testing::HasSubstr("SHADER FX|SHADER FX 2|ZOOM|VOID FILL|VIDEO MODE|FAITHFUL"));
  int requested = 0;
  const TempHost phone({.system = "Android", .setRequestedOrientation = [&](int way) { return requested = way; }});
  focus("orientation");
  // One step back from the first choice goes round to the last and is passed on to the host at
  // once.
  press("l");
  EXPECT_TRUE(shown() == "REVERSE LANDSCAPE" && requested == 8);
}

}  // namespace
}  // namespace kirvane
