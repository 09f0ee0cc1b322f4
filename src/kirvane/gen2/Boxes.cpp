#include "kirvane/gen2/Boxes.h"

#include "core/Strings.h"
#include "kirvane/gen2/Mail.h"

namespace kirvane::gen2 {

namespace {

bool isBoxNumber(int number) {
  return number >= 1 && number <= Boxes::NUM_BOXES;
}

// A box that does not exist takes nobody either.
bool takesAnother(const Save& save, Boxes::Number number) {
  return isBoxNumber(number.value_or(Boxes::current(save))) && !Boxes::isFull(save, number);
}

Failure noSave() {
  return {Strings::get("No save.")};
}

Failure nobodyThere() {
  return {Strings::get("There is no KIRVANE there.")};
}

Failure boxIsFull() {
  return {Strings::get("The BOX is full.")};
}

void wakeRested(Monster monster) {
  monster.cure();
  monster.hp(monster.isEgg() ? 0 : monster.maxHpOr(monster.hp()));
}

}  // namespace

std::string Boxes::defaultName(int number) {
  return Strings::get("BOX%d", number);
}

std::string Boxes::name(const Save& save, int number) {
  const std::string given = save.table("boxNames"_n).get(number).text();
  return given.empty() ? defaultName(number) : given;
}

bool Boxes::rename(const Save& save, int number, const std::string& name) {
  if (save.absent() || !isBoxNumber(number)) return false;
  save.block("boxNames"_n).set(number, name);
  return true;
}

bool Boxes::setCurrent(Save save, int number) {
  if (save.absent() || !isBoxNumber(number)) return false;
  save.set("currentBox"_n, number);
  return true;
}

Boxes::Box Boxes::box(const Save& save, Number number) {
  const int meant = number.value_or(current(save));
  return Box(isBoxNumber(meant) ? save.block("boxes"_n).ensure(meant) : Table::make());
}

Monster Boxes::enterBox(Monster monster) {
  if (monster.absent()) return monster;
  restorePP(monster);
  wakeRested(monster);
  return monster;
}

int Boxes::depositAnywhere(const Save& save, const Monster& monster) {
  // Once round all boxes is back at the current one.
  const int first = isBoxNumber(current(save)) ? current(save) : 1;
  int number = first;
  for (int tried = 0; tried < NUM_BOXES && isFull(save, number); tried++) number = number % NUM_BOXES + 1;
  box(save, number).append(enterBox(monster));
  return number;
}

Result<void> Boxes::canUsePc(const Save& save) {
  if (save.party().length() == 0) return Failure{Strings::get("You'll need a\nKIRVANE to call\nwith.")};
  return {};
}

Result<void> Boxes::canDeposit(const Save& save, int partyIndex, Number number) {
  if (save.absent()) return noSave();
  const Monster monster = save.party().at(partyIndex);
  if (monster.absent()) return nobodyThere();
  if (!takesAnother(save, number)) return boxIsFull();
  if (!monster.isFainted() && healthyCount(save.party()) <= 1)
    return Failure{Strings::get("You can't deposit\nthe last KIRVANE!")};
  if (Mail::monHoldsMail(monster)) return Failure{Strings::get("Remove MAIL.")};
  return {};
}

Result<Monster> Boxes::deposit(const Save& save, int partyIndex, Number number) {
  if (const auto allowed = canDeposit(save, partyIndex, number); !allowed) return allowed.failure();
  const Monster monster = enterBox(Mail::takeFromParty(save, partyIndex));
  box(save, number).append(monster);
  return monster;
}

Result<void> Boxes::canWithdraw(const Save& save, Number number, int slot) {
  if (save.absent()) return noSave();
  if (box(save, number).at(slot).absent()) return nobodyThere();
  if (save.party().full()) return Failure{Strings::get("You can't take\nany more KIRVANE.")};
  return {};
}

Result<Monster> Boxes::withdraw(const Save& save, Number number, int slot) {
  if (const auto allowed = canWithdraw(save, number, slot); !allowed) return allowed.failure();
  const Monster monster(box(save, number).remove(slot));
  wakeRested(monster);
  save.block("party"_n).append(monster);
  return monster;
}

Result<Monster> Boxes::release(const Save& save, Number number, int slot) {
  if (box(save, number).at(slot).absent()) return nobodyThere();
  return Monster(box(save, number).remove(slot));
}

Result<Monster> Boxes::releaseFromParty(const Save& save, int slot) {
  const Monster monster = Mail::takeFromParty(save, slot);
  if (monster.absent()) return nobodyThere();
  return monster;
}

Result<Monster> Boxes::move(const Save& save, Number from, int slot, Number to) {
  if (from.value_or(current(save)) == to.value_or(current(save))) return Failure{Strings::get("It's already there.")};
  if (box(save, from).at(slot).absent()) return nobodyThere();
  if (!takesAnother(save, to)) return boxIsFull();
  const Monster monster(box(save, from).remove(slot));
  box(save, to).append(monster);
  return monster;
}

}  // namespace kirvane::gen2
