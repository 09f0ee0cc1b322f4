/*
 * Projects each item's held effect and parameter into a separate view that can be edited freely,
 * then carries the edits back to the items. The view is built first, copied before anyone edits
 * it, and compared row by row with that copy at the end.
 */
#include "base/Merge.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/ItemEffects.h"

namespace kirvane::gen2 {

namespace {

constexpr Name HELD_EFFECT{"heldEffect"}, HELD_PARAMETER{"heldParameter"};

Table heldRowOf(const Table& item) {
  if (!item.get(HELD_EFFECT).truthy()) return {};
  return Table::make({{HELD_EFFECT, item.get(HELD_EFFECT)}, {HELD_PARAMETER, item.get(HELD_PARAMETER).number()}});
}

bool sameHeldRow(const Table& one, const Table& other) {
  return one.get(HELD_EFFECT).is(other.get(HELD_EFFECT)) && one.get(HELD_PARAMETER).is(other.get(HELD_PARAMETER));
}

}  // namespace

Table ItemEffects::heldItemsFrom(const Table& items) {
  Table view = Table::make();
  for (const auto& [id, item] : items.entries()) view.set(id, heldRowOf(Table(item)));
  return view;
}

Table ItemEffects::heldSnapshot(const Table& view) {
  // The copy is deep because an edit inside a row would otherwise show in the snapshot too, and
  // the comparison would find no change.
  return view.absent() ? Table::make() : Merge::deepCopy(view);
}

// A mod may have reached the same two fields through `items`, which a row that nobody touched must not undo.
int ItemEffects::applyHeldItems(const Table& data, const Table& snapshot) {
  const Table view = Data(data).heldItems();
  if (view.absent()) return 0;
  int changed = 0;
  for (const auto& [id, record] : Data(data).items().entries()) {
    Table item(record);
    const Table now = view.table(id), before = snapshot.table(id);
    // A row that vanished clears both fields, but only while the item still has an effect to lose.
    const bool removed = now.absent() && !before.absent() && item.get(HELD_EFFECT).truthy();
    const bool written = !now.absent() && (before.absent() || !sameHeldRow(now, before));
    if (item.absent() || !(removed || written)) continue;
    item.set(HELD_EFFECT, now.get(HELD_EFFECT));
    item.set(HELD_PARAMETER, removed ? Value() : Value(now.get(HELD_PARAMETER).number()));
    changed++;
  }
  return changed;
}

}  // namespace kirvane::gen2
