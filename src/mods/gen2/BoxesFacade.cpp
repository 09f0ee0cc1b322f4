// The storage boxes: the first generation's three operations over the second's own.
#include "base/PlainFunction.h"
#include "kirvane/gen2/Boxes.h"
#include "mods/gen2/Facade.h"

namespace kirvane::gen2 {

namespace {

// An absent number becomes an empty optional and not 0, so the operation can tell that no box was
// named.
Boxes::Number boxMeant(const Value& number) {
  return number.absent() ? std::nullopt : Boxes::Number(number.integer());
}

Values boxAnswer(const Result<void>& result) {
  return result ? Values{true} : Values{false, result.message()};
}

Values boxAnswer(const Result<Monster>& result) {
  return result ? Values{true, *result} : Values{false, result.message()};
}

// The operation is a template argument because the unary plus needs a lambda without captures to
// make a function pointer of it.
template <auto operation>
Function onWholeBox() {
  return plainFunction(+[](Save save, Value number) { return operation(save, boxMeant(number)); });
}

template <auto operation>
Function onBoxSlot() {
  return plainFunction(
      +[](Save save, Value number, int slot) { return boxAnswer(operation(save, boxMeant(number), slot)); });
}

Table secondGenerationBoxes() {
  return Table::make({
      {"NUM_BOXES"_n, Boxes::NUM_BOXES},
      {"MONS_PER_BOX"_n, Boxes::MONS_PER_BOX},
      {"PARTY_SIZE"_n, Boxes::PARTY_SIZE},
      {"defaultName"_n, plainFunction(Boxes::defaultName)},
      {"name"_n, plainFunction(Boxes::name)},
      {"rename"_n, plainFunction(Boxes::rename)},
      {"setCurrent"_n, plainFunction(Boxes::setCurrent)},
      {"healthyCount"_n, plainFunction(Boxes::healthyCount)},
      {"restorePP"_n, plainFunction(Boxes::restorePP)},
      {"enterBox"_n, plainFunction(Boxes::enterBox)},
      {"box"_n, onWholeBox<Boxes::box>()},
      {"count"_n, onWholeBox<Boxes::count>()},
      {"isFull"_n, onWholeBox<Boxes::isFull>()},
      {"canWithdraw"_n, onBoxSlot<Boxes::canWithdraw>()},
      {"withdraw"_n, onBoxSlot<Boxes::withdraw>()},
      {"release"_n, onBoxSlot<Boxes::release>()},
      {"canUsePc"_n, plainFunction(+[](Save save) { return boxAnswer(Boxes::canUsePc(save)); })},
      {"releaseFromParty"_n,
       plainFunction(+[](Save save, int slot) { return boxAnswer(Boxes::releaseFromParty(save, slot)); })},
      {"canDeposit"_n, plainFunction(+[](Save save, int slot, Value number) {
         return boxAnswer(Boxes::canDeposit(save, slot, boxMeant(number)));
       })},
      {"move"_n, plainFunction(+[](Save save, Value from, int slot, Value to) {
         return boxAnswer(Boxes::move(save, boxMeant(from), slot, boxMeant(to)));
       })},
  });
}

// Without a save the answer is a fresh table that belongs to nothing, so whatever is put in it
// reaches no save.
Table ensureAllBoxes(Save save) {
  if (save.absent()) return Table::make();
  for (int number = 1; number <= Boxes::NUM_BOXES; number++) Boxes::box(save, number);
  // The current number is forced into 1 to NUM_BOXES, so a stored 0 becomes 1 and later lookups by
  // it name a real box.
  Boxes::setCurrent(save, std::clamp(Boxes::current(save), 1, Boxes::NUM_BOXES));
  return save.table("boxes"_n);
}

// The boxes are ensured before the argument is evaluated, so `current` is read after it has been
// brought into range.
Table activeBox(Save save) {
  return ensureAllBoxes(save).table(Boxes::current(save));
}

// Gives the number of the box that took the monster, or nothing when there is no save, no monster
// or no room in any box.
Value depositRecord(Save save, Monster monster) {
  if (save.absent() || monster.absent()) return {};
  ensureAllBoxes(save);
  for (int tried = 0; tried < Boxes::NUM_BOXES; tried++) {
    // Starts at the current box and wraps round once. Numbers begin at 1, hence the minus and plus
    // one: if there were 14 boxes and 13 were current, it would try 13, 14, 1, 2 and so on up to
    // 12.
    const int number = (Boxes::current(save) - 1 + tried) % Boxes::NUM_BOXES + 1;
    if (!Boxes::isFull(save, number)) return Boxes::box(save, number).append(monster), number;
  }
  return {};
}

}  // namespace

Table buildBoxes(Facade) {
  Table boxes = Table::make({{"COUNT"_n, Boxes::NUM_BOXES},
                             {"CAPACITY"_n, Boxes::MONS_PER_BOX},
                             {"ensure"_n, plainFunction(ensureAllBoxes)},
                             {"active"_n, plainFunction(activeBox)},
                             {"deposit"_n, plainFunction(depositRecord)}});
  // A name that is not among the five above is looked up in the second generation's table, so
  // `COUNT` and `count` are both served, one as a number and the other as a function.
  boxes.meta(Table::make({{"__index"_n, secondGenerationBoxes()}}));
  return boxes;
}

}  // namespace kirvane::gen2
