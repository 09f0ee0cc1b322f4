#pragma once
#include "battle/records/BattleRecord.h"
#include "kirvane/Monster.h"

namespace kirvane {

// A battle's face as far as its menus go. All positions count from 1.
class Cursors : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  // A row of the list from which Mimic copies.
  struct CopyRow : Record {
    using Record::Record;
    static CopyRow of(int slot, std::string_view id) { return CopyRow(make({{"slot"_n, slot}, {"id"_n, id}})); }
    int slot() const { return get("slot"_n).integer(); }
    std::string id() const { return get("id"_n).text(); }
  };

  int menuIndex() const { return get("menuIndex"_n).integer(1); }  // two rows of two
  void menuIndex(int position) { set("menuIndex"_n, position); }
  int moveIndex() const { return get("moveIndex"_n).integer(1); }
  void moveIndex(int slot) { set("moveIndex"_n, slot); }
  int playerMoveListIndex() const { return get("playerMoveListIndex"_n).integer(1); }  // the move last used
  void playerMoveListIndex(int slot) { set("playerMoveListIndex"_n, slot); }
  std::optional<int> moveSwapIndex() const { return optionalInteger("moveSwapIndex"_n); }
  void moveSwapIndex(std::optional<int> slot) { put("moveSwapIndex"_n, slot); }
  void sendOutMonCursors() {
    menuIndex(1);
    moveIndex(1);
    playerMoveListIndex(1);
  }

  int mimicIndex() const { return get("mimicIndex"_n).integer(1); }
  void mimicIndex(int row) { set("mimicIndex"_n, row); }
  Value mimicIndexIfAny() const { return get("mimicIndex"_n); }
  // Both only while the list is open.
  ListOf<CopyRow> mimicMoves() const { return ListOf<CopyRow>(get("mimicMoves"_n)); }
  Table mimicCtx() const { return table("mimicCtx"_n); }
  void copyList(const Table& rows, const Table& mimicry) {
    set("mimicMoves"_n, rows);
    set("mimicCtx"_n, mimicry);
  }
  Function mimicChoice() const { return Function(get("mimicChoice"_n)); }  // picks in the player's place
};

}  // namespace kirvane
