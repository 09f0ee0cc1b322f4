#include "app/gen1/Gen1Game.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "display/DisplayOptions.h"
#include "display/Orientation.h"
#include "display/Performance.h"
#include "display/Pipelines.h"
#include "display/ShaderFX.h"
#include "display/Tilt.h"
#include "display/headset/OpenXR.h"
#include "render/color/PaletteFX.h"
#include "render/tiles/TileRenderer.h"
#include "save/OptionsFile.h"

namespace kirvane {

bool Gen1Game::storeOptions() {
  return bool(OptionsFile().saveLive(Options(options())));
}

void Gen1Game::applyOptions(const Table& options) {
  if (byMod("applyOptions"_n, options)) return;
  Music::applyOptions(options);
  Sound::applyOptions(options);
  PaletteFX::applyOptions(options);
  Tilt::applyOptions(options);
  Letterbox::applyOptions(options);
  Pipelines::applyOptions(options);  // after the tilt, which a world pipeline switches off
  Zoom::applyOptions(options);
  TileRenderer::applyOptions(options);
  const bool presetsChanged = ShaderFX::applyOptions(options);
  VideoMode::applyOptions(options);
  Orientation::applyOptions(options);
  FaithfulRes::applyOptions(options);  // after the video mode: an exact size has the last word on the window
  ScreenPosition::applyOptions(options);
  FrameCap::applyOptions(options);
  headset().applyOptions(options);
  Performance::enforce(Performance::applyOptions(options));
  input().applyBindings(options.table("bindings"_n));
  touchControls_.applyOptions(options);
  if (presetsChanged) writeOptions();
}

}  // namespace kirvane
