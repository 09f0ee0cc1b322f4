#pragma once
#include "battle/records/BattleRecord.h"
#include "kirvane/Monster.h"

namespace kirvane {

// What one side does in a turn: a move, which is the very slot of its battler, or something special.
class TurnAction : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;
  static constexpr const char *RECHARGE = "recharge", *TRAPPING = "trapping", *BIDE = "bide", *BOUND = "bound",
                              *AI_ITEM = "aiItem", *AI_SWITCH = "aiSwitch";

  static TurnAction ofSpecial(std::string_view special) { return TurnAction(make({{"special"_n, special}})); }
  static TurnAction ofItem(std::string_view item) {
    return TurnAction(make({{"special"_n, AI_ITEM}, {"item"_n, item}}));
  }
  static TurnAction ofSwitch(int index) { return TurnAction(make({{"special"_n, AI_SWITCH}, {"index"_n, index}})); }
  static TurnAction ofStruggle() { return TurnAction(make({{"id"_n, "STRUGGLE"}, {"pp"_n, 1}, {"struggle"_n, true}})); }

  std::string special() const { return get("special"_n).text(); }  // empty for a move
  std::optional<std::string> id() const { return optionalText("id"_n); }
  MoveSlot slot() const { return MoveSlot(*this); }
  std::string item() const { return get("item"_n).text(); }
  int index() const { return get("index"_n).integer(); }  // in the enemy's party
};

}  // namespace kirvane
