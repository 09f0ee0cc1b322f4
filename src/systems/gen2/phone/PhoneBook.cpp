/*
 * Reads and changes the list of numbers in the save, where 0 marks a free slot. Each change works
 * on a copy and writes the whole list back. Adding takes the first gap, a script's removal leaves
 * one, and the player's deletion closes them.
 */
#include "systems/gen2/phone/PhoneBook.h"

#include <algorithm>

#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

constexpr int PERMANENT_NUMBERS[] = {PhoneContacts::PHONECONTACT_MOM, PhoneContacts::PHONECONTACT_FERRAND};

}  // namespace

bool PhoneBook::hasContact(int id) const {
  return std::ranges::count(PhoneState(save_).list(), id);
}

PhoneBook::Adding PhoneBook::addContact(int id) {
  if (contacts_.row(id).absent()) return Adding::unknown;
  if (hasContact(id)) return Adding::already;
  PhoneState state(save_);
  PhoneState::List ids = state.list();
  // Counts the permanent numbers still missing, other than the one being added. With both missing,
  // an ordinary number may use only the first eight of ten slots, and the mother's own number the
  // first nine.
  const auto kept =
      std::ranges::count_if(PERMANENT_NUMBERS, [&](int other) { return other != id && !hasContact(other); });
  const auto end = ids.end() - kept, open = std::find(ids.begin(), end, 0);
  if (open == end) return Adding::full;
  *open = id;
  state.list(ids);
  return Adding::added;
}

PhoneBook::Answer PhoneBook::askForNumber(int id, bool accepted) {
  if (!accepted) return CONTACT_REFUSED;
  // A script hears CONTACTS_FULL for every failed adding, also when the number is unknown or
  // already listed.
  return addContact(id) == Adding::added ? CONTACT_GOT : CONTACTS_FULL;
}

bool PhoneBook::removeContact(int id) {
  PhoneState state(save_);
  PhoneState::List ids = state.list();
  const auto listed = std::ranges::find(ids, id);
  if (listed == ids.end()) return false;
  *listed = 0;
  state.list(ids);
  return true;
}

bool PhoneBook::deleteContactAt(int slot) {
  if (slot < 1 || slot > PhoneState::CONTACT_LIST_SIZE) return false;
  PhoneState state(save_);
  PhoneState::List ids = state.list(), closed{};
  ids[slot - 1] = 0;
  // `closed` starts as all zeros, so whatever the copied ids do not reach is already free.
  std::ranges::remove_copy(ids, closed.begin(), 0);
  state.list(closed);
  return true;
}

PhoneState::List PhoneBook::contacts() const {
  const PhoneState::List own = PhoneState(save_).list();
  if (!Runtime::wantsHook("phone.contact_list"_n)) return own;
  Table copy = Table::make();
  for (const int id : own) copy.append(id);
  const Table hooked(
      Runtime::call("phone.contact_list"_n, [](const Values& given) { return Values{given[1]}; }, {save_, copy})[0]);
  // A hook's list counts only at full length, and ids without a row become free slots. The saved
  // list is not changed.
  if (hooked.length() != PhoneState::CONTACT_LIST_SIZE) return own;
  PhoneState::List shown = PhoneState::listFrom(hooked);
  std::ranges::replace_if(
      shown, [&](int id) { return contacts_.row(id).absent(); }, 0);
  return shown;
}

}  // namespace kirvane::gen2
