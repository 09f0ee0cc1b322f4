#include "save/gen2/OptionsBlock.h"

#include <span>

#include "base/Merge.h"
#include "save/ModAnswers.h"
#include "save/Setting.h"

namespace kirvane::gen2 {

namespace {

constexpr Name SHARED_KEYS[] = {
    // The device.
    "touchControls"_n, "haptics"_n, "screenPos"_n, "videoMode"_n,
    // The headset.
    "vrCamera"_n, "vrWorldScale"_n, "vrCameraDistance"_n, "vrCameraPitch"_n, "vrCameraHeight"_n, "vrCameraOffsetX"_n,
    "vrCameraOffsetZ"_n, "vrHeadTracking"_n, "vrPlayerHeight"_n, "vrRenderScale"_n, "vrRenderDistance"_n,
    "vrRefreshRate"_n, "vrShadows"_n, "vrTurnMode"_n, "vrSnapAngle"_n, "vrBattleUI"_n, "vrEnvironment"_n};

void copyKeys(std::span<const Name> keys, const Table& from, Table to) {
  for (const Name& key : keys)
    if (const Value value = from.get(key); !value.absent()) to.set(key, value);
}

}  // namespace

OptionsBlock OptionsBlock::defaultOptions() {
  return OptionsBlock(Setting::defaults(2));
}

// An older block may hold shared keys, which count until the top has its own.
OptionsBlock OptionsBlock::loadOptions(SaveState& state) {
  const Options file = OptionsFile(state).load();
  const OptionsBlock options = defaultOptions();
  Merge::layOver(options, file.table(OPTIONS_KEY));
  copyKeys(SHARED_KEYS, file, options);
  copyKeys(ModAnswers::KEYS, file, options);
  return options;
}

Result<void> OptionsBlock::saveOptions(SaveState& state) const {
  if (absent()) return Failure{"there are no options to write"};
  Options file = OptionsFile(state).load();
  Table block = Merge::shallowCopy(*this);
  copyKeys(SHARED_KEYS, block, file);
  for (const Name& key : SHARED_KEYS) block.set(key, {});
  for (const Name& key : ModAnswers::KEYS) block.set(key, {});
  file.set(OPTIONS_KEY, block);
  if (const auto written = OptionsFile(state).save(file); !written) return written.failure();
  return {};
}

}  // namespace kirvane::gen2
