/*
 * Reads and writes the second generation's options in a file that has shared keys at its top and a
 * block for the others. Loading lays both over the defaults to make one flat set. Saving reads the
 * file again, carries the changes into that set and splits it along the same list of shared keys.
 */
#include "save/gen2/OptionsBlock.h"

#include "base/Merge.h"
#include "save/OptionsChanges.h"
#include "save/OptionsFile.h"
#include "save/Setting.h"

namespace kirvane::gen2 {

namespace {

constexpr Name HEADSET_KEYS[] = {"vrCamera"_n,       "vrWorldScale"_n,    "vrCameraDistance"_n, "vrCameraPitch"_n,
                                 "vrCameraHeight"_n, "vrCameraOffsetX"_n, "vrCameraOffsetZ"_n,  "vrHeadTracking"_n,
                                 "vrPlayerHeight"_n, "vrRenderScale"_n,   "vrRenderDistance"_n, "vrRefreshRate"_n,
                                 "vrShadows"_n,      "vrTurnMode"_n,      "vrSnapAngle"_n,      "vrBattleUI"_n,
                                 "vrEnvironment"_n};

constexpr Name MOD_KEYS[] = {"mods"_n,        "modsByVersion"_n,     "modsByVersionMigrated"_n,
                             "modsGen2"_n,    "modOptions"_n,        "cartMods"_n,
                             "modProfiles"_n, "modProfilesSeeded"_n, "activeProfile"_n};

// Loading and saving must both use this list. A key missing from it would stay inside the block
// and not be read from the top.
std::vector<Name> sharedKeys() {
  std::vector<Name> keys(std::begin(HEADSET_KEYS), std::end(HEADSET_KEYS));
  keys.insert(keys.end(), std::begin(MOD_KEYS), std::end(MOD_KEYS));
  for (const Setting& setting : Setting::all())
    if (setting.places & Setting::SHARED) keys.push_back(setting.key);
  return keys;
}

// An older block may hold shared keys, which count until the top has its own.
OptionsBlock blockOf(const Options& file) {
  // Each layer covers the one before: defaults, then the block, then the shared keys at the top.
  // If block and top differ on vrShadows, the top wins.
  OptionsBlock options = OptionsBlock::defaultOptions();
  Merge::layOver(options, file.table(OptionsBlock::OPTIONS_KEY));
  for (const Name& key : sharedKeys())
    if (const Value value = file.get(key); !value.absent()) options.set(key, value);
  return options;
}

}  // namespace

OptionsBlock OptionsBlock::defaultOptions() {
  return OptionsBlock(Setting::defaults(2));
}

OptionsBlock OptionsBlock::loadOptions(SaveState& state) {
  const OptionsBlock options = blockOf(OptionsFile(state).load());
  OptionsChanges::settle(options);
  return options;
}

Result<void> OptionsBlock::saveOptions(SaveState& state) const {
  if (absent()) return Failure{"there are no options to write"};
  // Read anew, so that what else the file holds by now is written back with it.
  Options file = OptionsFile(state).load();
  OptionsBlock block = blockOf(file);
  OptionsChanges::carryInto(block, *this);
  for (const Name& key : sharedKeys()) {
    file.set(key, block.get(key));
    // Taken out of the block once the top has it, or the file would hold the value twice.
    block.set(key, {});
  }
  file.set(OPTIONS_KEY, block);
  auto written = OptionsFile(state).save(file);
  // Only after a successful write, so that a failed one does not count the changes as settled.
  if (written) OptionsChanges::settle(*this);
  return written;
}

}  // namespace kirvane::gen2
