#pragma once
#include "import/stages/Stages.h"

namespace kirvane::stages {

// A row of a battle animation's script: a special effect, or a subanimation with its tiles and its pace.
struct AnimationRow {
  static constexpr uint8_t SILENT = 0xFF;
  uint8_t first = 0;  // the special effect, where it is one
  uint8_t sound = SILENT;
  std::optional<uint8_t> subanimation;
  int tileSet() const { return first >> 6; }
  int delay() const { return first & 0x3F; }
};

// The moves' scripts are numbered from 0, the others follow. Nothing for a script without an end.
std::optional<std::vector<AnimationRow>> readAnimationScript(const RomExtractor& in, int number);

}  // namespace kirvane::stages
