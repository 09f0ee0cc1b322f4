/*
 * Describes the settings of this generation and lays out the rows by which they are changed.
 * Settings defined here are searched first, and a key that isn't among them falls through to the
 * shared catalogue. The row list gets that search as its way to resolve keys, so rows can be named
 * by key alone. Colour mode and custom palette depend on each other: a change to one also writes
 * the other's option, and the colours are applied again from the options table.
 */
#include "ui/gen2/system/OptionCatalogue.h"

#include "audio/Music.h"
#include "base/BoundTo.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/GameSpeed.h"
#include "core/Strings.h"
#include "render/color/GbcPalette.h"
#include "render/color/Palette.h"
#include "render/color/PaletteFace.h"
#include "render/font/Font.h"
#include "save/gen2/OptionsBlock.h"
#include "ui/Screens.h"

namespace kirvane::gen2 {

namespace {

// The hook passes over the value it is given and reads the game's whole options table, so the
// change has to be stored there before the hook runs.
OptionSetting applied(OptionSetting setting, void (*apply)(const Table& options)) {
  setting.apply = [apply](Game& game, const Value&) { apply(game.options()); };
  return setting;
}

void showColors(const Table& options) {
  GbcPalette::applyOptions(options);
}

// A palette of the player's own would hide the mode that is chosen here.
OptionSetting colorMode() {
  OptionSetting::Rungs modes;
  for (const std::string_view id : GbcPalette::MODES) modes.emplace_back(id, GbcPalette::modeLabel(id));
  OptionSetting color = applied(OptionSetting::ladder("color"_n, "COLOR", modes, "gbc"), showColors);
  color.shown = [](const Value& stored) { return Strings::get(std::string(GbcPalette::modeLabel(stored.text()))); };
  // Emptying the palette is the counterpart of setPalette below, which writes the mode when a
  // palette is picked. Without it a custom palette would outlast the change of mode.
  color.settle = [](Table options) { options.set("palette"_n, ""); };
  return color;
}

OptionSetting beyondTheMap() {
  OptionSetting::Rungs fills;
  for (const std::string_view id : OptionsBlock::VOID_FILLS) fills.emplace_back(id, upperCase(id));
  // The first fill in the list is also the default, so the order of VOID_FILLS matters.
  return OptionSetting::ladder("voidFill"_n, "VOID FILL", fills, OptionsBlock::VOID_FILLS[0]);
}

// For the picker that the first generation has too.
Table paletteChoiceOf(Game& game) {
  // Wraps a plain function so that a script can call it. The game is looked up from the first
  // argument at each call instead of being captured, and if it is gone the call returns nothing.
  // The second argument is the id, which the getters ignore.
  const auto accessor = [&](Value (*run)(Table options, const std::string& id)) {
    return boundTo(game.face(), [run](const Values& given) {
      const Game* live = objectOf<Game>(given[0]);
      if (!live) return Values{};
      const Value answer = run(live->options(), given[1].text());
      // Runs after the options were written, as it reads the new palette and mode from them.
      showColors(live->options());
      return Values{answer};
    });
  };
  const auto setPalette = [](Table options, const std::string& id) -> Value {
    // An empty id means no palette of one's own, so the mode falls back to the first in the list.
    // Another id selects the custom mode along with the palette.
    return with(options, {{"palette"_n, id}, {"color"_n, id.empty() ? GbcPalette::MODES[0] : GbcPalette::CUSTOM_MODE}});
  };
  Table modes = Table::make();
  // Pairs of label and id, in that order.
  for (const std::string_view id : GbcPalette::MODES) modes.append(Table::list({GbcPalette::modeLabel(id), id}));
  return Table::make({{"palette"_n, paletteFace()},
                      {"modes"_n, modes},
                      {"get"_n, accessor([](Table options, const std::string&) { return options.get("palette"_n); })},
                      {"set"_n, accessor(setPalette)},
                      {"getMode"_n, accessor([](Table options, const std::string&) { return options.get("color"_n); })},
                      {"setMode"_n, accessor([](Table options, const std::string& id) -> Value {
                         return with(options, {{"color"_n, id}});
                       })}});
}

// A palette without a label, as when none is chosen, is shown as OFF.
std::string paletteLabel(const Table& options) {
  return Palette::label(options.get("palette"_n).text()).value_or(Strings::get("OFF"));
}

}  // namespace

const OptionSetting& settingOf(std::string_view key) {
  using Setting = OptionSetting;
  // For settings whose values are their own labels: the number 3 is stored as a number and shown
  // as its text.
  const auto named = [](Name name, const char* label, std::initializer_list<Value> values, const Value& usual) {
    Setting::Rungs rungs;
    for (const Value& value : values) rungs.emplace_back(value, value.shown());
    return Setting::ladder(name, label, rungs, usual);
  };
  // Built on a thread's first call and kept until the thread ends, so references to these entries
  // can be held meanwhile.
  static thread_local const Setting OWN[] = {
      named("textSpeed"_n, "TEXT SPEED", {"FAST", "MID", "SLOW"}, "MID"),
      Setting::ladder("battleScene"_n, "BATTLE SCENE", {{true, "ON"}, {false, "OFF"}}, true),
      named("battleStyle"_n, "BATTLE STYLE", {"SHIFT", "SET"}, "SHIFT"),
      applied(named("sound"_n, "SOUND", {"MONO", "STEREO"}, "MONO"), Music::applyOptions),
      named("print"_n, "PRINT", {"LIGHTEST", "LIGHTER", "NORMAL", "DARKER", "DARKEST"}, "NORMAL"),
      Setting::ladder("menuAccount"_n, "MENU HINTS", {{false, "OFF"}, {true, "ON"}}, true),
      applied(named("frame"_n, "FRAME", {1, 2, 3, 4, 5, 6, 7, 8}, 1),
              [](const Table& options) { Font::setFrame(options.get("frame"_n)); }),
      colorMode(),
      {"speed"_n, "GAME SPEED", GameSpeed::levelLabel, GameSpeed::cycle},
      beyondTheMap(),
      Setting::ladder("battleBg"_n, "BATTLE BG", {{"white", "WHITE"}, {"black", "BLACK"}}, "white")};
  // "textSpeed" is found here, while "musicVol" is not in the list and is left to Setting::of.
  for (const Setting& setting : OWN)
    if (setting.key.text() == key) return setting;
  return Setting::of(key);
}

// The order of the calls is the order of the rows on the screen.
Table buildOptionRows(const Game& game) {
  OptionRowList list(game, settingOf);
  list.addAll({"textSpeed", "battleScene", "battleStyle", "sound", "print", "menuAccount", "frame", "speed", "musicVol",
               "sfxVol", "musicFilter", "color"});
  // This row has no ladder of values but opens a screen. The picker gets accessors to the live
  // game, so a choice there changes its options and colours at once.
  list.addOpening("palette", "PALETTE", paletteLabel,
                  [](Game& live) { Screens::push(live, "PaletteScreen", {paletteChoiceOf(live)}); });
  list.addAll({"performance"});
  list.addWorldView();
  list.addAll({"battleBg", "videoMode", "screenPos", "fpsCap"});
  list.addModsAndControls();
  list.addTouch();
  // Appended directly, as it stands for no setting: the `cancel` mark tells the screen that this
  // row leaves it.
  list.rows.append(Table::make({{"id"_n, "cancel"}, {"label"_n, Strings::get("CANCEL")}, {"cancel"_n, true}}));
  return list.rows;
}

}  // namespace kirvane::gen2
