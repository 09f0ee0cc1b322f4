/*
 * Reads one battle animation's script up to its end mark, and gives up after 256 rows without one.
 */
#include "import/stages/AnimationScript.h"

namespace kirvane::stages {

std::optional<std::vector<AnimationRow>> readAnimationScript(const RomExtractor& in, int number) {
  constexpr size_t MOST_ROWS = 256;
  const int firstSpecialEffect = in.manifest().battleAnimations().firstSpecialEffect();
  RomCursor script{in.rom(), in.rom().pointer(in.symbol(tables::ANIMATION_POINTERS), number)};
  for (std::vector<AnimationRow> rows; rows.size() < MOST_ROWS;) {
    AnimationRow row{script.byte()};
    if (row.first == END_OF_LIST) return rows;
    row.sound = script.byte();
    // Special effects have no third byte; reading one would put all later rows out of step.
    if (row.first < firstSpecialEffect) row.subanimation = script.byte();
    rows.push_back(row);
  }
  return std::nullopt;
}

}  // namespace kirvane::stages
