/*
 * Turns the list of built-in settings into the rows of an options menu. buildOptionRows walks the
 * settings, leaves out what the generation or the machine doesn't offer, replaces the steps of two
 * of them, and has rowOf make a table from each. A setting named in OPENINGS gets an `activate`
 * that opens a screen; any other gets `value` and `step`, which work on the options. Those
 * functions take the game as their first argument and read its options at each call, so a row
 * stays right when an option changes elsewhere.
 */
#include "ui/options/OptionCatalogue.h"

#include <algorithm>

#include "base/Record.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/Ladder.h"
#include "core/Strings.h"
#include "display/Orientation.h"
#include "display/Pipelines.h"
#include "display/Renderer.h"
#include "display/ShaderFX.h"
#include "display/Zoom.h"
#include "kirvane/rules/Ruleset.h"
#include "render/color/Palette.h"
#include "render/color/PaletteFX.h"
#include "save/Setting.h"
#include "ui/Screens.h"
#include "ui/options/PaletteChoice.h"
#include "ui/options/ShaderFXScreen.h"

namespace kirvane {

namespace {

// Throws for a value that holds no Game, so the row functions can use the reference without a
// check of their own.
Game& gameOf(const Value& face) {
  Game* game = objectOf<Game>(face);
  if (!game) throw Error("an options row needs the game");
  return *game;
}

// The mode is named only when the stored palette has no label; with no mode stored either, it is
// "gbc" that is named.
std::string colorsLabel(const Game& game) {
  const Table options = game.options();
  return Palette::label(options.get("palette"_n).text())
      .value_or(PaletteFX::modeLabel(options.get("colors"_n).text("gbc")));
}

std::string paletteLabel(const Game& game) {
  return Palette::label(game.options().get("palette"_n).text()).value_or(Strings::get("OFF"));
}

std::string modsLabel(const Game& game) {
  return Strings::get("%d INSTALLED", game.face().table("modStatus"_n).table("available"_n).length());
}

// The slot is a template argument because Opening holds plain function pointers, which can't carry
// a captured number.
template <size_t SLOT>
std::string presetLabel(const Game&) {
  return ShaderFXScreen::slotLabel(ShaderFX::SLOTS[SLOT]);
}

template <size_t SLOT>
void choosePreset(Game& game) {
  Screens::push(game, "ShaderFXScreen", {ShaderFX::SLOTS[SLOT]});
}

// Rows that open a screen.
struct Opening {
  const char* key;
  // Null for a row that has no value to show; rowOf then leaves `value` out.
  std::string (*shown)(const Game& game);
  void (*open)(Game& game);
};
// Must outlive the rows, whose functions keep a pointer to their entry here.
const Opening OPENINGS[] = {
    {"colors", colorsLabel, [](Game& game) { Screens::push(game, "PaletteScreen"); }},
    {"palette", paletteLabel,
     [](Game& game) { Screens::push(game, "PaletteScreen", {livePaletteChoice(game, ColorSettings::SECOND)}); }},
    {"shaderfx", presetLabel<0>, choosePreset<0>},
    {"shaderfx2", presetLabel<1>, choosePreset<1>},
    {"mods", modsLabel, [](Game& game) { Screens::push(game, "ManagerState"); }},
    {"controls", nullptr, [](Game& game) { Screens::push(game, "BindingsMenu"); }}};

// It goes one way only, and a delay that isn't offered counts as the middle one.
SettingSteps forwardOnly(const SettingSteps& delays) {
  // Only 1, 3 and 5 are offered: a stored 2 is shown as 3 and also steps on from 3.
  const auto offered = [](const Value& stored) { return stored.is(1) || stored.is(5) ? stored : Value(3); };
  // The direction is dropped and 1 passed on, so Left does the same as Right.
  return {[=](const Value& stored) { return delays.shown(offered(stored)); },
          [=](const Value& stored, int) { return delays.next(offered(stored), 1); }};
}

// What is stored but not offered counts as the first that is.
SettingSteps rulesetsOf(const Table& data) {
  const Table all = Ruleset::allIn(data);
  std::vector<std::string> ids;
  for (const auto& [id, record] : all.entries())
    if (id.kind() == Kind::text && !Ruleset(record).hidden()) ids.push_back(id.text());
  // Sorting gives the steps a fixed order, whatever order the table yields its entries in.
  std::ranges::sort(ids);
  const std::string usual = data.table("constants"_n).get("defaultRuleset"_n).text(Ruleset::FAITHFUL);
  // Counts from 0. With ids a, b and c, a stored b gives 1; an unknown d gives 0, so it is shown
  // as a and steps on from a. Nothing stored means the usual one is looked up.
  const auto place = [=](const Value& stored) {
    const auto found = std::ranges::find(ids, stored.text(usual));
    return found == ids.end() ? 0 : static_cast<int>(found - ids.begin());
  };
  // An empty list has no first id to fall back on, so then the stored id is shown, or dashes, and
  // a step gives back what was stored. A ruleset without a name shows its id.
  return {[=](const Value& stored) {
            const std::string id = ids.empty() ? stored.text("----") : ids[place(stored)];
            const std::string name = Ruleset(all.get(Value(id))).name();
            return name.empty() ? id : Strings::get(name);
          },
          [=](const Value& stored, int direction) {
            return ids.empty() ? stored : ids[stepAround(place(stored), direction, static_cast<int>(ids.size()))];
          }};
}

// The scale that fits comes from the renderer, so without one the nudge gets none. The answer is
// true whatever the nudge did, and the menu writes the options each time.
bool stepZoom(Game& game, int direction) {
  const auto fitScale = game.hasRenderer() ? std::optional(game.renderer().fitScale()) : std::nullopt;
  Zoom::nudgeOptions(game.options(), direction, fitScale);
  return true;
}

bool step(const Setting& setting, Game& game, int direction) {
  return setting.is("zoom") ? stepZoom(game, direction) : setting.stepIn(game.options(), direction, &game);
}

Table rowOf(const Setting& setting) {
  Table row = Table::make({{"id"_n, setting.key.text()}, {"label"_n, Strings::get(setting.label)}});
  const auto opening = std::ranges::find_if(OPENINGS, [&](const Opening& one) { return setting.is(one.key); });
  if (opening == std::end(OPENINGS)) {
    // The setting is captured by value: the parameter refers to the loop's copy in
    // buildOptionRows, which is gone by the time the row is called.
    row.set("value"_n, Function([setting](const Values& given) -> Values {
              return {setting.shownIn(gameOf(given[0]).options())};
            }));
    row.set("step"_n, Function([setting](const Values& given) -> Values {
              // Only the sign of the direction counts: -3 becomes -1, and 0 becomes 1.
              return {step(setting, gameOf(given[0]), given[1].number() < 0 ? -1 : 1)};
            }));
    return row;
  }
  if (opening->shown)
    row.set("value"_n,
            Function([opening](const Values& given) -> Values { return {opening->shown(gameOf(given[0]))}; }));
  row.set("activate"_n, Function([opening](const Values& given) { return opening->open(gameOf(given[0])), Values{}; }));
  return row;
}

bool hasVoiceClips(const Game& game) {
  return GameVersion::isCorsel() && game.data().table("audio"_n).get("bramCries"_n).truthy();
}

}  // namespace

Table buildOptionRows(const Game& game, int generation) {
  Table rows = Table::make();
  // A copy, since its steps may be replaced below for this one list.
  for (Setting setting : Setting::all()) {
    // Any generation but 2 counts as the first game.
    if (!(setting.places & (generation == 2 ? Setting::GAME_2 : Setting::GAME_1)) || !setting.isOffered()) continue;
    if (setting.is("bramVol") && !hasVoiceClips(game)) continue;
    if (setting.is("orientation") && !Orientation::canTurn()) continue;
    if (setting.is("ruleset")) setting.steps = rulesetsOf(game.data());
    if (setting.is("textSpeed") && generation == 1) setting.steps = forwardOnly(setting.steps);
    rows.append(rowOf(setting));
    // These come as finished rows and stand right behind `tilt`, so a menu that leaves out `tilt`
    // has none of them.
    if (setting.is("tilt"))
      for (const Table& pipeline : ListOf<Table>(Pipelines::rows(game))) rows.append(pipeline);
  }
  return rows;
}

}  // namespace kirvane
