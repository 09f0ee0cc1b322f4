#include "core/Strings.h"
#include "display/DisplayOptions.h"
#include "display/Ladder.h"
#include "display/Orientation.h"
#include "display/Zoom.h"
#include "host/system/Platform.h"
#include "input/touch/Haptics.h"
#include "input/touch/TouchControls.h"
#include "launcher/settings/Settings.h"
#include "render/color/PaletteFX.h"
#include "save/gen2/OptionsBlock.h"
#include "ui/gen2/system/OptionCatalogue.h"

namespace kirvane::launcher {

namespace {

// Adds rows that edit the top of the options, or the second generation's block.
class RowList {
 public:
  using Step = std::function<bool(Table block, int direction)>;
  explicit RowList(std::vector<SettingsRow>& rows, bool inBlock = false) : rows_(rows), inBlock_(inBlock) {}

  void add(const char* label, const std::function<std::string(const Table&)>& shown, const Step& step) {
    const auto block = [inBlock = inBlock_](Table options) {
      return inBlock ? options.ensure(gen2::OptionsBlock::OPTIONS_KEY) : options;
    };
    rows_.push_back({.label = Strings::get(label),
                     .value = [=](const Options& options) { return shown(block(options)); },
                     .step =
                         [=](int direction) {
                           return changeOptions([&](Options options) { return step(block(options), direction); });
                         }});
  }
  void add(const OptionSetting& setting, void (*afterwards)(Table block) = nullptr) {
    add(
        setting.label, [=](const Table& block) { return setting.shownIn(block); },
        [=](Table block, int direction) {
          const bool moved = setting.stepIn(block, direction);
          if (moved && afterwards) afterwards(block);
          return moved;
        });
  }
  void share(std::initializer_list<const char*> keys) {
    for (const char* key : keys) add(OptionSetting::of(key));
  }
  void addZoom() {
    add(
        "ZOOM", [](const Table& block) { return Zoom::offsetLabel(block.get("zoom"_n)); },
        [](Table block, int direction) { return Zoom::nudgeOptions(block, direction), true; });
  }

 private:
  std::vector<SettingsRow>& rows_;
  bool inBlock_;
};

// A palette of the player's own would hide the mode that is chosen here.
void clearPalette(Table block) {
  block.set("palette"_n, "");
}

void addCoreRows(RowList top) {
  top.add(OptionSetting::ladder("textSpeed"_n, "TEXT SPEED", {{1, "FAST"}, {3, "MEDIUM"}, {5, "SLOW"}}, 3));
  top.share({"animations", "battleStyle", "battleLayout", "battleFit", "battleHud", "battleBg", "uiLayout", "musicVol",
             "sfxVol", "musicFilter", "performance"});
  const auto mode = [](const Value& stored) { return stored.absent() ? Value("gbc") : stored; };
  top.add({"colors"_n, "COLORS", [=](const Value& stored) { return PaletteFX::modeLabel(mode(stored).text()); },
           [=](const Value& stored, int direction) { return nextOn(PaletteFX::MODES, mode(stored), direction); }},
          clearPalette);
  top.share({"tilt"});
  top.addZoom();
  top.share({"voidFill", "videoMode"});
  if (Platform::detect().mobile)
    top.add(OptionSetting::of("orientation"), [](Table options) { Orientation::applyOptions(options); });
  top.share({"faithfulRes"});
  top.add(OptionSetting::of("screenPos"), [](Table options) { ScreenPosition::applyOptions(options); });
  top.share({"fpsCap", "speedOverworld", "speedBattle", "speedMenu"});
}

void addGen2Rows(RowList block, RowList top) {
  const auto addAll = [&](std::initializer_list<const char*> keys) {
    for (const char* key : keys) block.add(gen2::settingOf(key));
  };
  addAll({"textSpeed", "battleScene", "battleStyle", "sound", "print", "menuAccount", "frame", "musicVol", "sfxVol",
          "musicFilter", "color", "speed", "tilt"});
  block.addZoom();
  addAll({"voidFill"});
  top.share({"videoMode"});
  addAll({"fpsCap", "battleBg"});
}

void addTouchRows(RowList top) {
  if (!TouchControls::wantedByDevice()) return;
  const auto off = [](const Table& options) { return options.table("touchControls"_n).get("enabled"_n).isFalse(); };
  top.add(
      "TOUCH PAD", [=](const Table& options) { return Strings::get(off(options) ? "OFF" : "ON"); },
      [=](Table options, int) {
        const bool wasOff = off(options);
        options.ensure("touchControls"_n).set("enabled"_n, wasOff);
        return true;
      });
  top.add({"haptics"_n, "VIBRATION", [](const Value& stored) { return Strings::get(Haptics::hapticLabel(stored)); },
           Haptics::cycleHaptics},
          [](Table options) { Haptics::buzz(options.get("haptics"_n)); });
}

}  // namespace

std::vector<SettingsRow> optionRows(int generation) {
  std::vector<SettingsRow> rows{{Strings::get("OPTIONS")}};
  if (generation == 2)
    addGen2Rows(RowList(rows, true), RowList(rows));
  else
    addCoreRows(RowList(rows));
  addTouchRows(RowList(rows));
  return rows;
}

}  // namespace kirvane::launcher
