// Every setting, in the order of its rows. A switch takes one line here, and whoever acts on it tells of itself with
// ActsOnSettings.
#include <algorithm>

#include "base/text/Ascii.h"
#include "core/GameSpeed.h"
#include "core/Ladder.h"
#include "core/Strings.h"
#include "kirvane/rules/Ruleset.h"
#include "save/BattleLooks.h"
#include "save/Setting.h"
#include "save/gen2/OptionsBlock.h"

namespace kirvane {

namespace {

// Masks of places: FIRST is 1 + 2 = 3, SECOND is 4 + 8 = 12, BOTH is 15 and GAMES is 1 + 4 = 5.
// SHARED is in none of them, so a row that needs it adds it.
constexpr unsigned FIRST = Setting::GAME_1 | Setting::LAUNCHER_1, SECOND = Setting::GAME_2 | Setting::LAUNCHER_2,
                   BOTH = FIRST | SECOND, GAMES = Setting::GAME_1 | Setting::GAME_2;
// Setting::page keeps only the pointer, which string literals allow, as they live as long as the
// program.
constexpr const char *BATTLE = "group.battle", *AUDIO = "group.audio", *VIDEO = "group.video", *SPEED = "group.speed",
                     *GRAPHICS = "group.graphics", *EXTRAS = "group.extras";

// A value that is none of these counts as the first.
using Words = std::vector<std::pair<Value, std::string>>;  // stored, shown
// Builds both functions from one list, so the label and the next step start from the same place.
// The words must not be empty, since place 0 is read whatever is stored.
SettingSteps among(const Words& words, const Value& whenAbsent = {}) {
  // Captured by value: the functions outlive this call, and with it the list and the default that
  // were passed in by reference.
  const auto place = [=](const Value& stored) {
    // An absent value is not the same as an unknown one. With the first generation's text speeds,
    // absent means 3 and shows MEDIUM at place 1, but a stored 2 is in no pair and shows FAST at
    // place 0.
    const Value& meant = stored.absent() ? whenAbsent : stored;
    const auto found = std::ranges::find_if(words, [&](const auto& word) { return word.first.is(meant); });
    return found == words.end() ? 0 : static_cast<int>(found - words.begin());
  };
  // The second of each pair is looked up in Strings when it is shown, not when the table is built.
  return {[=](const Value& stored) { return Strings::get(words[place(stored)].second); },
          [=](const Value& stored, int direction) {
            // What is returned is the stored half of the pair, so a step also replaces an unknown
            // value with one from the list.
            return words[stepAround(place(stored), direction, static_cast<int>(words.size()))].first;
          }};
}

// They show as they are stored.
SettingSteps named(std::initializer_list<Value> values, const Value& whenAbsent = {}) {
  Words words;
  // The stored value keeps its kind: frame 3 stays a number in the options, and only its label is
  // text.
  for (const Value& value : values) words.emplace_back(value, value.shown());
  return among(words, whenAbsent);
}

SettingSteps inCapitals(std::span<const std::string_view> names) {
  Words words;
  // The name is stored as it stands, and only the label is in capitals.
  for (const std::string_view name : names) words.emplace_back(name, upperCase(name));
  return among(words);
}

SettingSteps onOrOff() {
  // ON comes first, so an absent or unknown value counts as on.
  return among({{true, "ON"}, {false, "OFF"}});
}

SettingSteps volume() {
  // Static, because std::clamp takes it by reference and the lambda below captures nothing.
  static constexpr int LOUDEST = 7;
  // Clamped on reading as well, so a stored 12 shows as 7 and steps down to 6.
  const auto level = [](const Value& stored) { return std::clamp(wholeNumber(stored, LOUDEST), 0, LOUDEST); };
  // The volume stops at its ends: up from 7 stays 7, and down from 0 stays 0, which shows as OFF.
  return {[=](const Value& stored) { return level(stored) ? std::to_string(level(stored)) : "OFF"; },
          [=](const Value& stored, int direction) { return std::clamp(level(stored) + direction, 0, LOUDEST); }};
}

SettingSteps filter() {
  static constexpr int STRONGEST = 3;
  const auto level = [](const Value& stored) { return std::clamp(wholeNumber(stored), 0, STRONGEST); };
  // Levels 0 to 3 make four places, hence the + 1. Level 2 shows as "2X".
  return {[=](const Value& stored) { return level(stored) ? std::to_string(level(stored)) + "X" : "OFF"; },
          [=](const Value& stored, int direction) { return stepAround(level(stored), direction, STRONGEST + 1); }};
}

SettingSteps speed() {
  // GameSpeed supplies both functions, so every row that uses these steps has the same levels and
  // labels.
  return {GameSpeed::levelLabel, GameSpeed::cycle};
}

// Only the wide layout has a HUD that can go to the window's edges.
void settleHud(Table options) {
  BattleLooks looks(options);
  // Runs after steps of the layout as well as of the HUD, so leaving the wide layout also puts the
  // HUD back to standard.
  if (!looks.wide()) looks.useStandardHud();
}
const char* hudLock(const Table& options) {
  // Null means that the row is free. Otherwise this word is shown in place of the stored value,
  // and stepIn leaves that value alone.
  return BattleLooks(options).wide() ? nullptr : "STANDARD";
}
const char* backgroundLock(const Table& options) {
  const BattleLooks looks(options);
  // All three must hold for the lock. As soon as one of them doesn't, the row shows the stored
  // background again and can be stepped.
  return looks.wide() && looks.fills() && looks.extended() ? "AUTO (FILL HUD)" : nullptr;
}

// A palette of the player's own would hide the mode that is chosen.
void clearPalette(Table options) {
  // As a settle function this runs before the actor hears of the step, so the new color mode is
  // never applied with the old palette still in the options.
  options.set("palette"_n, "");
}

}  // namespace

// The key and its row's label, where that stands, what the options of the first and of the second generation begin
// with, the steps, unless whoever acts on it has them, and the page of the first one's options that the row is folded
// into. Two of the second generation's stand elsewhere in the launcher.
std::vector<Setting> settingTable() {
  // An absent value in a generation's column means that its defaults get no entry for the key. The
  // pad's table is shared by both columns, which is fine because defaults() copies it deeply.
  const Value none, pad = Table::make({{"enabled"_n, true}});
  // Shared by the second generation's two background rows, so that its game and its launcher offer
  // the same choices.
  const SettingSteps paper = among({{"white", "WHITE"}, {"black", "BLACK"}});
  // The order matters twice: for the rows, and for applyAll, which runs the actors in it. A key
  // may have several rows, one for each generation or place. Those of one generation need the same
  // default, since defaults() goes through them all and the last one wins: both rows of "speed"
  // begin with GameSpeed::DEFAULT. Stored values may differ between generations, as text speed is
  // 3 in the first and "MID" in the second. A row with empty steps gets them from its actor, if
  // that has any.
  return {
      {"textSpeed"_n, "TEXT SPEED", FIRST, 3, none, among({{1, "FAST"}, {3, "MEDIUM"}, {5, "SLOW"}}, 3), SPEED},
      {"textSpeed"_n, "TEXT SPEED", SECOND, none, "MID", named({"FAST", "MID", "SLOW"}, "MID")},
      {"animations"_n, "BATTLE ANIMATION", FIRST, true, none, onOrOff(), BATTLE},
      {"battleScene"_n, "BATTLE SCENE", SECOND, none, true, onOrOff()},
      {"battleStyle"_n, "BATTLE STYLE", FIRST, "shift", none, among({{"shift", "SHIFT"}, {"set", "SET"}}), BATTLE},
      {"battleStyle"_n, "BATTLE STYLE", SECOND, none, "SHIFT", named({"SHIFT", "SET"})},
      {"battleLayout"_n, "BATTLE LAYOUT", FIRST, "og", none, among({{"og", "OG"}, {"wide", "WIDE"}}), BATTLE, nullptr,
       settleHud},
      {"battleFit"_n, "BATTLE SIZE", FIRST, "fixed", none, among({{"fixed", "FIXED"}, {"fill", "FILL"}}), BATTLE},
      {"battleHud"_n, "BATTLE HUD", FIRST, "standard", none,
       among({{"standard", "STANDARD"}, {"extended", "EXTENDED"}}), BATTLE, hudLock, settleHud},
      {"battleBg"_n, "BATTLE BG", FIRST, "white", none,
       among({{"white", "WHITE"}, {"black", "BLACK"}, {"world", "WORLD"}}), BATTLE, backgroundLock},
      {"uiLayout"_n, "UI LAYOUT", FIRST, "centered", none, among({{"centered", "CENTERED"}, {"dynamic", "DYNAMIC"}}),
       VIDEO},
      {"ruleset"_n, "RULESET", Setting::GAME_1, Ruleset::FAITHFUL, none},
      {"sound"_n, "SOUND", SECOND, none, "MONO", named({"MONO", "STEREO"})},
      {"print"_n, "PRINT", SECOND, none, "NORMAL",
       named({"LIGHTEST", "LIGHTER", "NORMAL", "DARKER", "DARKEST"}, "NORMAL")},
      {"menuAccount"_n, "MENU ACCOUNT", SECOND, none, true, among({{false, "OFF"}, {true, "ON"}}, true)},
      {"frame"_n, "FRAME", SECOND, none, 1, named({1, 2, 3, 4, 5, 6, 7, 8})},
      {"speed"_n, "GAME SPEED", Setting::GAME_2, none, GameSpeed::DEFAULT, speed()},
      {"musicVol"_n, "MUSIC VOL", BOTH, 7, 7, volume(), AUDIO},
      {"sfxVol"_n, "SFX VOL", BOTH, 7, 7, volume(), AUDIO},
      {"bramVol"_n, "BRAMBLIT VOL", Setting::GAME_1, 7, none, volume(), AUDIO},
      {"musicFilter"_n, "MUSIC FILTER", BOTH, 0, 0, filter(), AUDIO},
      {"color"_n, "COLOR", SECOND, none, "gbc", {}, nullptr, nullptr, clearPalette},
      {"palette"_n, "PALETTE", Setting::GAME_2, none, ""},
      {"speed"_n, "GAME SPEED", Setting::LAUNCHER_2, none, GameSpeed::DEFAULT, speed()},
      {"performance"_n, "PERFORMANCE", FIRST | Setting::GAME_2, "auto", "auto"},
      {"colors"_n, "COLORS", FIRST, "gbc", none, {}, GRAPHICS, nullptr, clearPalette},
      {"tilt"_n, "TILT", BOTH, 0, 0, {}, EXTRAS},
      {"uiLetterbox"_n, "UI LETTERBOX", GAMES, none, "auto", {}, GRAPHICS},
      {"shaderfx"_n, "SHADER FX", GAMES, none, none, {}, GRAPHICS},
      {"shaderfx2"_n, "SHADER FX 2", GAMES, none, none, {}, GRAPHICS},
      {"zoom"_n, "ZOOM", BOTH, 0, 0, {}, EXTRAS},
      {"voidFill"_n, "VOID FILL", FIRST, "trees", none, {}, EXTRAS},
      {"voidFill"_n, "VOID FILL", SECOND, none, "fade", inCapitals(gen2::OptionsBlock::VOID_FILLS)},
      {"battleBg"_n, "BATTLE BG", Setting::GAME_2, none, "white", paper},
      {"videoMode"_n, "VIDEO MODE", BOTH | Setting::SHARED, none, "windowed", {}, VIDEO},
      {"orientation"_n, "ORIENTATION", FIRST, none, none, {}, VIDEO},
      {"faithfulRes"_n, "FAITHFUL RATIO", FIRST, none, none, {}, VIDEO},
      {"screenPos"_n, "SCREEN POS", FIRST | Setting::GAME_2 | Setting::SHARED, none, "center", {}, VIDEO},
      {"fpsCap"_n, "MAX FPS", BOTH, 60, 60, {}, VIDEO},
      {"battleBg"_n, "BATTLE BG", Setting::LAUNCHER_2, none, "white", paper},
      {"speedOverworld"_n, "OVERWORLD SPEED", FIRST, GameSpeed::DEFAULT, none, speed(), SPEED},
      {"speedBattle"_n, "BATTLE SPEED", FIRST, GameSpeed::DEFAULT, none, speed(), SPEED},
      {"speedMenu"_n, "MENU SPEED", FIRST, GameSpeed::DEFAULT, none, speed(), SPEED},
      {"mods"_n, "MODS", GAMES, none, none},
      {"controls"_n, "CONTROLS", GAMES, none, none},
      {"dateFormat"_n, "DATE FORMAT", Setting::GAME_1, "device", none,
       among({{"device", "DEVICE"}, {"dmy", "DD-MM-YYYY"}, {"mdy", "MM-DD-YYYY"}, {"ymd", "YYYY-MM-DD"}})},
      {"timeFormat"_n, "TIME FORMAT", Setting::GAME_1, "device", none,
       among({{"device", "DEVICE"}, {"24h", "24 HOUR"}, {"12h", "12 HOUR"}})},
      {"touchControls"_n, "TOUCH PAD", BOTH | Setting::SHARED, pad, pad},
      {"haptics"_n, "VIBRATION", BOTH | Setting::SHARED, "light", "light"},
      {"modProfiles"_n, nullptr, Setting::NOWHERE, Table::make(), none},
  };
}

}  // namespace kirvane
