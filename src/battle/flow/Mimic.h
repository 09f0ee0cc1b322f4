#pragma once
#include "base/Result.h"
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// The move that copies one of its target's. The copy stands in the monster's own slot, so every way out of play must
// undo it.
class Mimic {
 public:
  // A slot that was overwritten, and what it held: a row of the battle's `mimicRestores`.
  struct Overwritten : Record {
    using Record::Record;
    static Overwritten of(const Battler& battler, const MoveSlot& entry, const Value& id) {
      return Overwritten(make({{"battler"_n, battler}, {"entry"_n, entry}, {"id"_n, id}}));
    }
    Value battler() const { return get("battler"_n); }
    MoveSlot entry() const { return MoveSlot(get("entry"_n)); }
    std::string id() const { return get("id"_n).text(); }
  };

  explicit Mimic(BattleState& battle) : battle_(battle) {}

  void resolveMimic(const Battler& user, const Battler& target, const Table& move, const Table& moveInst);
  void openCopyList(const Table& mimicry);  // when the queue has come to its row
  Result<void> chooseMimic(int row);
  void applyMimic(const Battler& user, const Battler& target, const Table& moveInst, int slot);

  void restoreMimicked(const Battler& battler);
  void restoreAll();
  bool withoutCopies(const std::function<bool()>& act);                  // which sees each monster's own moves
  bool knowsForGood(const Monster& mon, const std::string& move) const;  // not only as a copy, or beneath one

 private:
  void restoreThose(const std::function<bool(const Value& battler)>& isDue);

  BattleState& battle_;
};

}  // namespace kirvane
