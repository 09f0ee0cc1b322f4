/*
 * Puts a table of options into force across settings, pipelines, shaders, headset, performance,
 * input and touch controls, and writes the options again when the shaders report changed presets.
 */
#include "app/gen1/Gen1Game.h"
#include "display/Performance.h"
#include "display/Pipelines.h"
#include "display/ShaderFX.h"
#include "display/headset/OpenXR.h"
#include "save/OptionsFile.h"
#include "save/Setting.h"

namespace kirvane {

bool Gen1Game::storeOptions() {
  return bool(OptionsFile().save(options()));
}

void Gen1Game::applyOptions(const Table& options) {
  // A mod that answers replaces all of this, the writing at the end included.
  if (byMod("applyOptions"_n, options)) return;
  Setting::applyAll(options, 1);
  Pipelines::applyOptions(options);  // after the tilt, which a world pipeline switches off
  const bool presetsChanged = ShaderFX::applyOptions(options);
  headset().applyOptions(options);
  Performance::enforce(Performance::applyOptions(options));
  input().applyBindings(options.table("bindings"_n));
  touchControls_.applyOptions(options);
  if (presetsChanged) writeOptions();
}

}  // namespace kirvane
