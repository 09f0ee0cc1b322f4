/*
 * Finds the function for a motion's name by cutting off the prefix and searching the three
 * families in turn.
 */
#include "battle/gen2/anim/Motions.h"

namespace kirvane::gen2 {

Motion motionNamed(std::string_view id) {
  constexpr std::string_view PREFIX = "BATTLE_ANIM_FUNC_";
  if (!id.starts_with(PREFIX)) return nullptr;
  for (const auto family : {motions::flights(), motions::orbits(), motions::inPlace()})
    if (const motions::Row* row = rowWithId(family, id.substr(PREFIX.size()))) return row->run;
  return nullptr;
}

}  // namespace kirvane::gen2
