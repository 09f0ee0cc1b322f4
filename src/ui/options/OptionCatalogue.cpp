#include "ui/options/OptionCatalogue.h"

#include <algorithm>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/GameSpeed.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "display/DisplayOptions.h"
#include "display/Ladder.h"
#include "display/Orientation.h"
#include "display/Performance.h"
#include "display/Pipelines.h"
#include "display/Renderer.h"
#include "display/ShaderFX.h"
#include "display/Tilt.h"
#include "input/touch/Haptics.h"
#include "input/touch/TouchControls.h"
#include "kirvane/rules/Ruleset.h"
#include "render/color/Palette.h"
#include "render/color/PaletteFX.h"
#include "render/tiles/TileRenderer.h"
#include "save/BattleLooks.h"
#include "ui/Screens.h"
#include "ui/options/ShaderFXScreen.h"

namespace kirvane {

namespace {

using Setting = OptionSetting;

Game& gameOf(const Value& face) {
  Game* game = objectOf<Game>(face);
  if (!game) throw Error("an options row needs the game");
  return *game;
}

Table row(const char* id, const char* label, const std::function<std::string(const Table& options)>& shown) {
  Table made = Table::make({{"id"_n, id}, {"label"_n, Strings::get(label)}});
  if (shown)
    made.set("value"_n,
             Function([shown](const Values& given) -> Values { return {shown(gameOf(given[0]).options())}; }));
  return made;
}

Table stepping(Table made, const std::function<bool(Game&, int direction)>& step) {
  made.set("step"_n, Function([step](const Values& given) -> Values {
             return {step(gameOf(given[0]), given[1].number() < 0 ? -1 : 1)};
           }));
  return made;
}

Table opening(Table made, void (*open)(Game&)) {
  made.set("activate"_n, Function([open](const Values& given) { return open(gameOf(given[0])), Values{}; }));
  return made;
}

Table modsRow() {
  Table made = opening(row("mods", "MODS", {}), [](Game& game) { Screens::push(game, "ManagerState"); });
  made.set("value"_n, Function([](const Values& given) -> Values {
             const Table status = gameOf(given[0]).face().table("modStatus"_n);
             return {Strings::get("%d INSTALLED", status.table("available"_n).length())};
           }));
  return made;
}

Table rowOf(const Setting& setting) {
  const auto shown = [setting](const Table& options) { return setting.shownIn(options); };
  return stepping(row(setting.key.text(), setting.label, shown), [setting](Game& game, int direction) {
    const bool moved = setting.stepIn(game.options(), direction);
    if (moved && setting.apply) setting.apply(game, game.options().get(setting.key));
    return moved;
  });
}

// A setting whose class knows its values.
template <class Kind>
Setting cycled(Name key, const char* label, std::string (*shown)(const Value&), void (*apply)(const Value&)) {
  return {key, label, shown, [](const Value& stored, int direction) { return Value(Kind::cycle(stored, direction)); },
          [apply](Game&, const Value& stored) { apply(stored); }};
}

template <class Kind>
std::string translatedLabel(const Value& stored) {
  return Strings::get(Kind::label(stored));
}

// One of a few names; what is none of them counts as the first.
using Choices = std::vector<std::pair<const char*, const char*>>;  // stored, shown
Setting chosen(Name key, const char* label, const Choices& choices) {
  const auto place = [choices](const Value& stored) {
    const auto found = std::ranges::find(choices, stored.text(), &Choices::value_type::first);
    return found == choices.end() ? 0 : static_cast<int>(found - choices.begin());
  };
  return {key, label, [=](const Value& stored) { return Strings::get(choices[place(stored)].second); },
          [=](const Value& stored, int direction) {
            return choices[stepAround(place(stored), direction, static_cast<int>(choices.size()))].first;
          }};
}

Setting textSpeed() {
  static constexpr int FAST = 1, MEDIUM = 3, SLOW = 5;  // steps for each letter
  return {"textSpeed"_n, "TEXT SPEED",
          [](const Value& stored) {
            return Strings::get(stored.is(FAST) ? "FAST" : stored.is(SLOW) ? "SLOW" : "MEDIUM");
          },
          [](const Value& stored, int) { return stored.is(FAST)   ? MEDIUM
                                                : stored.is(SLOW) ? FAST
                                                                  : SLOW; }};
}

Setting volume(Name key, const char* label, void (*apply)(int)) {
  static constexpr int LOUDEST = 7;
  const auto level = [](const Value& stored) { return std::clamp(wholeNumber(stored, LOUDEST), 0, LOUDEST); };
  return {key, label, [=](const Value& stored) { return level(stored) ? std::to_string(level(stored)) : "OFF"; },
          [=](const Value& stored, int direction) { return std::clamp(level(stored) + direction, 0, LOUDEST); },
          [=](Game&, const Value& stored) { apply(stored.integer()); }};
}

// The music's filter and the tilt both go round from 0 to 3.
int levelOfFour(const Value& stored) {
  return std::clamp(wholeNumber(stored), 0, 3);
}
Value nextOfFour(const Value& stored, int direction) {
  return stepAround(levelOfFour(stored), direction, 4);
}

Setting musicFilter() {
  return {"musicFilter"_n, "MUSIC FILTER",
          [](const Value& stored) { return levelOfFour(stored) ? formatText("%dX", levelOfFour(stored)) : "OFF"; },
          nextOfFour, [](Game&, const Value& stored) { Music::setFilterLevel(stored.integer()); }};
}

// A tilted world is ours to draw, so no mod's pipeline may.
void applyTilt(Game& game, const Value& level) {
  Tilt::setLevel(level.integer());
  if (level.integer() == 0) return;
  for (const Pipelines::Entry& pipeline : Pipelines::list())
    if (pipeline.def.get("drawWorld"_n).truthy()) Pipelines::setLevel(pipeline.id, 0);
  Pipelines::syncOptions(game.options());
}

Setting tilt() {
  return {"tilt"_n, "TILT", [](const Value& stored) { return std::string(Tilt::levelLabel(levelOfFour(stored))); },
          nextOfFour, applyTilt};
}

Setting performance() {
  return {"performance"_n, "PERFORMANCE", translatedLabel<Performance>, Performance::cycle,
          [](Game& game, const Value&) { game.applyOptions(); }};
}

Setting voidFill() {
  return {"voidFill"_n, "VOID FILL",
          [](const Value& stored) {
            return std::string(TileRenderer::voidFillLabel(nameOn(TileRenderer::VOID_FILLS, stored)));
          },
          [](const Value& stored, int direction) { return nextOn(TileRenderer::VOID_FILLS, stored, direction); },
          [](Game&, const Value& stored) { TileRenderer::setVoidFill(stored.text()); }};
}

Setting speed(Name key, const char* label) {
  return {key, label, GameSpeed::levelLabel, GameSpeed::cycle};
}

std::string colorsLabel(const Table& options) {
  return Palette::label(options.get("palette"_n).text())
      .value_or(PaletteFX::modeLabel(options.get("colors"_n).text("gbc")));
}

template <size_t SLOT>
Table presetSlotRow(const char* id, const char* label) {
  return opening(row(id, label, [](const Table&) { return ShaderFXScreen::slotLabel(ShaderFX::SLOTS[SLOT]); }),
                 [](Game& game) { Screens::push(game, "ShaderFXScreen", {ShaderFX::SLOTS[SLOT]}); });
}

Table zoomRow() {
  const auto shown = [](const Table& options) { return Zoom::offsetLabel(options.get("zoom"_n)); };
  return stepping(row("zoom", "ZOOM", shown), [](Game& game, int direction) {
    const auto fitScale = game.hasRenderer() ? std::optional(game.renderer().fitScale()) : std::nullopt;
    Zoom::nudgeOptions(game.options(), direction, fitScale);
    return true;
  });
}

Setting battleAnimations() {
  return {"animations"_n, "BATTLE ANIMATION",
          [](const Value& stored) { return Strings::get(stored.isFalse() ? "OFF" : "ON"); },
          [](const Value& stored, int) { return stored.isFalse(); }};
}

// Only the wide layout has a HUD that can go to the window's edges.
void settleHud(Table options) {
  BattleLooks looks(options);
  if (!looks.wide()) looks.useStandardHud();
}

Setting battleLayout() {
  Setting layout = chosen("battleLayout"_n, "BATTLE LAYOUT", {{"og", "OG"}, {"wide", "WIDE"}});
  layout.settle = settleHud;
  return layout;
}

Setting battleHud() {
  Setting hud = chosen("battleHud"_n, "BATTLE HUD", {{"standard", "STANDARD"}, {"extended", "EXTENDED"}});
  hud.lockedAs = [](BattleLooks looks) { return looks.wide() ? nullptr : "STANDARD"; };
  hud.settle = settleHud;
  return hud;
}

Setting battleBg() {
  Setting bg = chosen("battleBg"_n, "BATTLE BG", {{"white", "WHITE"}, {"black", "BLACK"}, {"world", "WORLD"}});
  bg.lockedAs = [](BattleLooks looks) {
    return looks.wide() && looks.fills() && looks.extended() ? "AUTO (FILL HUD)" : nullptr;
  };
  return bg;
}

// What is stored but not offered counts as the first that is.
Setting ruleset(const Table& data) {
  const Table all = Ruleset::allIn(data);
  std::vector<std::string> ids;
  for (const auto& [id, record] : all.entries())
    if (id.kind() == Kind::text && !Ruleset(record).hidden()) ids.push_back(id.text());
  std::ranges::sort(ids);
  const std::string usual = data.table("constants"_n).get("defaultRuleset"_n).text(Ruleset::FAITHFUL);
  const auto place = [=](const Value& stored) {
    const auto found = std::ranges::find(ids, stored.text(usual));
    return found == ids.end() ? 0 : static_cast<int>(found - ids.begin());
  };
  return {"ruleset"_n, "RULESET",
          [=](const Value& stored) {
            const std::string id = ids.empty() ? stored.text("----") : ids[place(stored)];
            const std::string name = Ruleset(all.get(Value(id))).name();
            if (id == Ruleset::FAITHFUL && name == id) return Strings::get("FAITHFUL");
            if (id == Ruleset::MODERN && name == id) return Strings::get("CLEAN");
            return name.empty() ? id : Strings::get(name);
          },
          [=](const Value& stored, int direction) {
            return ids.empty() ? stored : ids[stepAround(place(stored), direction, static_cast<int>(ids.size()))];
          }};
}

void applyToPad(Game& game, const Value&) {
  if (TouchControls* pad = TouchControls::of(game)) pad->applyOptions(game.options());
}

// The block keeps its skin and its layouts.
Setting touchPad() {
  const auto enabled = [](const Value& stored) { return TouchControlsConfig::normalizeConfig(stored).enabled; };
  return {TouchControlsConfig::KEY, "TOUCH PAD",
          [=](const Value& stored) { return Strings::get(enabled(stored) ? "ON" : "OFF"); },
          [=](const Value& stored, int) {
            return with(Table(stored).absent() ? Table::make() : Table(stored), {{"enabled"_n, !enabled(stored)}});
          },
          applyToPad};
}

Setting vibration() {
  return {"haptics"_n, "VIBRATION", [](const Value& stored) { return Strings::get(Haptics::hapticLabel(stored)); },
          Haptics::cycleHaptics,
          [](Game& game, const Value& level) {
            applyToPad(game, level);
            Haptics::buzz(level);
          }};
}

bool hasVoiceClips(const Game& game) {
  return GameVersion::isCorsel() && game.data().table("audio"_n).get("bramCries"_n).truthy();
}

}  // namespace

OptionSetting OptionSetting::ladder(Name key, const char* label, const Rungs& rungs, const Value& whenAbsent) {
  const auto place = [=](const Value& stored) {
    const auto found =
        std::ranges::find_if(rungs, [&](auto& rung) { return rung.first.is(stored.absent() ? whenAbsent : stored); });
    return found == rungs.end() ? 0 : static_cast<int>(found - rungs.begin());
  };
  return {key, label, [=](const Value& stored) { return Strings::get(rungs[place(stored)].second); },
          [=](const Value& stored, int direction) {
            return rungs[stepAround(place(stored), direction, std::ssize(rungs))].first;
          }};
}

std::string OptionSetting::shownIn(const Table& options) const {
  const char* word = lockedAs ? lockedAs(BattleLooks(options)) : nullptr;
  return word ? Strings::get(word) : shown(options.get(key));
}

bool OptionSetting::stepIn(Table options, int direction) const {
  const bool moves = !lockedAs || !lockedAs(BattleLooks(options));
  if (moves) options.set(key, next(options.get(key), direction));
  if (settle) settle(options);
  return moves;
}

const OptionSetting& OptionSetting::of(std::string_view key) {
  static const Setting SETTINGS[] = {
      battleAnimations(),
      chosen("battleStyle"_n, "BATTLE STYLE", {{"shift", "SHIFT"}, {"set", "SET"}}),
      battleLayout(),
      chosen("battleFit"_n, "BATTLE SIZE", {{"fixed", "FIXED"}, {"fill", "FILL"}}),
      battleHud(),
      battleBg(),
      chosen("uiLayout"_n, "UI LAYOUT", {{"centered", "CENTERED"}, {"dynamic", "DYNAMIC"}}),
      volume("musicVol"_n, "MUSIC VOL", Music::setVolumeLevel),
      volume("sfxVol"_n, "SFX VOL", Sound::setVolumeLevel),
      musicFilter(),
      performance(),
      tilt(),
      voidFill(),
      cycled<VideoMode>("videoMode"_n, "VIDEO MODE", VideoMode::modeLabel, VideoMode::apply),
      cycled<Orientation>(
          "orientation"_n, "ORIENTATION",
          [](const Value& stored) { return Strings::get(Orientation::modeLabel(stored)); },
          [](const Value& stored) { Orientation::apply(stored); }),
      cycled<FaithfulRes>("faithfulRes"_n, "FAITHFUL RATIO", FaithfulRes::label,
                          [](const Value& stored) { FaithfulRes::apply(stored); }),
      cycled<ScreenPosition>("screenPos"_n, "SCREEN POS", translatedLabel<ScreenPosition>, ScreenPosition::setMode),
      cycled<FrameCap>("fpsCap"_n, "MAX FPS", FrameCap::label, [](const Value& stored) { FrameCap::apply(stored); }),
      speed("speedOverworld"_n, "OVERWORLD SPEED"),
      speed("speedBattle"_n, "BATTLE SPEED"),
      speed("speedMenu"_n, "MENU SPEED")};
  for (const Setting& setting : SETTINGS)
    if (setting.key.text() == key) return setting;
  throw Error(formatText("there is no setting %s", key));
}

void OptionRowList::add(const OptionSetting& setting) {
  rows.append(rowOf(setting));
}

void OptionRowList::addAll(std::initializer_list<const char*> keys) {
  for (const char* key : keys) add(settings_(key));
}

void OptionRowList::addOpening(const char* id, const char* label, std::string (*shown)(const Table&),
                               void (*open)(Game&)) {
  rows.append(opening(row(id, label, shown), open));
}

void OptionRowList::addWorldView() {
  addAll({"tilt"});
  for (const Table& pipeline : ListOf<Table>(Pipelines::rows(game_))) rows.append(pipeline);
  add(cycled<Letterbox>("uiLetterbox"_n, "UI LETTERBOX", translatedLabel<Letterbox>,
                        [](const Value& stored) { Letterbox::setMode(stored); }));
  rows.append(presetSlotRow<0>("shaderfx", "SHADER FX"));
  rows.append(presetSlotRow<1>("shaderfx2", "SHADER FX 2"));
  rows.append(zoomRow());
  addAll({"voidFill"});
}

void OptionRowList::addModsAndControls() {
  rows.append(modsRow());
  addOpening("controls", "CONTROLS", nullptr, [](Game& game) { Screens::push(game, "BindingsMenu"); });
}

void OptionRowList::addTouch() {
  if (!TouchControls::wantedByDevice()) return;
  add(touchPad());
  add(vibration());
}

Table buildOptionRows(const Game& game) {
  OptionRowList list(game, Setting::of);
  list.add(textSpeed());
  list.addAll({"animations", "battleStyle", "battleLayout", "battleFit", "battleHud", "battleBg", "uiLayout"});
  list.add(ruleset(game.data()));
  list.addAll({"musicVol", "sfxVol"});
  if (hasVoiceClips(game)) list.add(volume("bramVol"_n, "BRAMBLIT VOL", Sound::setBramVolumeLevel));
  list.addAll({"musicFilter", "performance"});
  list.addOpening("colors", "COLORS", colorsLabel, [](Game& live) { Screens::push(live, "PaletteScreen"); });
  list.addWorldView();
  list.addAll({"videoMode"});
  if (Orientation::canTurn()) list.addAll({"orientation"});
  list.addAll({"faithfulRes", "screenPos", "fpsCap", "speedOverworld", "speedBattle", "speedMenu"});
  list.addModsAndControls();
  list.add(chosen("dateFormat"_n, "DATE FORMAT",
                  {{"device", "DEVICE"}, {"dmy", "DD-MM-YYYY"}, {"mdy", "MM-DD-YYYY"}, {"ymd", "YYYY-MM-DD"}}));
  list.add(chosen("timeFormat"_n, "TIME FORMAT", {{"device", "DEVICE"}, {"24h", "24 HOUR"}, {"12h", "12 HOUR"}}));
  list.addTouch();
  return list.rows;
}

}  // namespace kirvane
