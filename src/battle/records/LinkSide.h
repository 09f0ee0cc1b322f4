#pragma once
#include <array>

#include "battle/records/BattleRecord.h"

namespace kirvane {

// A battle's face as far as it tells which end of a link this is. The guest sees the host's battle mirrored, so a rule
// that takes the two sides one after the other must not begin with "the player".
class LinkSide : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;
  void linkRole(std::string_view role) { set("linkRole"_n, role); }
  bool isMirrored() const { return get("linkRole"_n).is("guest"); }
  // Of each side in turn, whether it is the player's.
  std::array<bool, 2> sidesInOrder() const { return {!isMirrored(), isMirrored()}; }
};

}  // namespace kirvane
