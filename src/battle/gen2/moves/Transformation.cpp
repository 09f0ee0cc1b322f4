/*
 * Gives a monster the shape of another and gives it back its own. Both directions are one
 * exchange: the monster's fields and a shape table trade contents, so after begin() the table
 * holds what the monster was, and preTransform keeps it. undo() exchanges again and drops the
 * copy, while AsItself does so for the length of a scope and then puts the copy back.
 */
#include "battle/gen2/moves/Transformation.h"

#include "base/Tables.h"
#include "battle/gen2/records/BattleWords.h"
#include "battle/gen2/records/Volatile.h"

namespace kirvane::gen2 {

namespace {

constexpr int COPIED_PP = 5;

template <class Key>
void swapField(Table one, Table other, const Key& key) {
  const Value was = one.get(key);
  one.set(key, other.get(key));
  other.set(key, was);
}

// The stats are written into the record that is there, which others hold too.
void swapShapes(Monster monster, Table shape) {
  for (const Name& field : {"species"_n, "types"_n, "moves"_n, "shiny"_n}) swapField(monster, shape, field);
  for (const char* stat : battleStats::OF_THE_BODY)
    swapField(monster.ensure("stats"_n), shape.ensure("stats"_n), Value(stat));
}

// Returns the copied shape, which the table holds after the exchange, or an absent table if the
// monster was not transformed.
Table takeOwnShape(const Monster& monster) {
  FactSlot kept = Volatile::peek(monster).preTransform();
  const Table shape(kept.raw());
  if (shape.absent()) return {};
  kept.clear();
  swapShapes(monster, shape);
  return shape;
}

}  // namespace

// The monster must be in its own shape, since preTransform keeps one shape and a second begin()
// would replace it.
void Transformation::begin(Monster monster, const Monster& model, const Table& modelsTypes) {
  Table stats = Table::make();
  // A stat that the model lacks is filled from the monster itself, so the exchange does not leave
  // a gap.
  for (const Value stat : battleStats::OF_THE_BODY)
    stats.set(stat, model.stats().get(stat).absent() ? monster.stats().get(stat) : model.stats().get(stat));
  const Table moves = listFrom(recordsOf<MoveEntry>(model.moves()), [](const MoveEntry& entry) {
    return Table::make({{"id"_n, entry.id()}, {"pp"_n, COPIED_PP}, {"maxPp"_n, COPIED_PP}});
  });
  const Table shape = Table::make({{"species"_n, model.get("species"_n)},
                                   {"types"_n, modelsTypes},
                                   {"moves"_n, moves},
                                   {"shiny"_n, model.get("shiny"_n)},
                                   {"stats"_n, stats}});
  swapShapes(monster, shape);
  Volatile::of(monster).transformed() = true;
  Volatile::of(monster).preTransform().put(shape);
}

bool Transformation::undo(const Monster& monster) {
  if (takeOwnShape(monster).absent()) return false;
  Volatile::of(monster).transformed().clear();
  return true;
}

Transformation::AsItself::AsItself(Monster monster)
    : monster_(monster), state_(Volatile::peek(monster)), copy_(takeOwnShape(monster)) {}

// Not when a mod has called it off the field meanwhile.
Transformation::AsItself::~AsItself() {
  // A different state record means the monster's stay on the field has ended, and the copy must
  // not follow it.
  if (copy_.absent() || !Volatile::peek(monster_).is(state_)) return;
  swapShapes(monster_, copy_);
  Volatile::of(monster_).preTransform().put(copy_);
}

}  // namespace kirvane::gen2
