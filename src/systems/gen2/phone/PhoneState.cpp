/*
 * Keeps the phone's block of the save in order: the ten contact slots with their mirror, and the
 * countdown to the next call. Both forms of the contacts are written together by the setter of the
 * list, so they agree after each change. The countdown stores its start and the minutes left, and
 * goes on to a shorter wait when it runs out.
 */
#include "systems/gen2/phone/PhoneState.h"

#include <algorithm>
#include <set>

#include "base/Numbers.h"

namespace kirvane::gen2 {

PhoneState::PhoneState(Save save) : Record(save.block("phone"_n)), save_(std::move(save)) {
  for (const auto& [key, usual] :
       {std::pair{"specialCall"_n, 0}, {"timeCycles"_n, 0}, {"delayMins"_n, RECEIVE_CALL_DELAYS[0]}})
    set(key, spelledInteger(get(key), usual));

  // These ids are gathered before the list is written, because that replaces the set. They fill
  // the empty slots in ascending order: with 5, 0, 7 in the first slots and 5 and 9 in the set, 9
  // takes the second. Those that find no slot are dropped from the set too.
  std::set<int> waiting;
  for (const auto& [id, listed] : save_.table("phoneContacts"_n).entries()) waiting.insert(spelledInteger(id));
  List ids = list();
  for (const int id : waiting)
    if (const auto free = std::ranges::find(ids, 0); id > 0 && free != ids.end() && !std::ranges::count(ids, id))
      *free = id;
  list(ids);
}

PhoneState::List PhoneState::listFrom(const Table& slots) {
  List ids;
  for (int slot = 1; int& id : ids) id = spelledInteger(slots.get(slot++));
  return ids;
}

void PhoneState::list(const List& ids) {
  Table slots = ensure("list"_n), mirror = Table::make();
  for (int slot = 1; const int id : ids) {
    slots.set(slot++, id);
    if (id != 0) mirror.set(id, true);
  }
  if (!save_.absent()) save_.set("phoneContacts"_n, mirror);
}

void PhoneState::restartReceiveDelay(int cycles, const ClockStamp& now) {
  set("timeCycles"_n, cycles);
  set("delayMins"_n, RECEIVE_CALL_DELAYS[cycles]);
  set("delayStart"_n, now.writeTo(Table::make(), ClockStamp::Depth::minute));
}

void PhoneState::initReceiveDelay(const ClockStamp& now) {
  restartReceiveDelay(0, now);
}

// Whether a start was stamped must be asked before `ensure` makes its table. An hour or a day gone
// ends any wait; otherwise the minutes are taken off, so 20 with 6 gone leaves 14.
bool PhoneState::checkReceiveCallDelay(const ClockStamp& now) {
  const bool stamped = !table("delayStart"_n).absent();
  const Elapsed gone = elapsedSince(ensure("delayStart"_n), now, ClockStamp::Depth::minute);
  if (!stamped) return false;
  const bool runOut = gone.days != 0 || gone.hours != 0 || gone.minutes >= delayMins();
  set("delayMins"_n, runOut ? 0 : delayMins() - gone.minutes);
  return runOut;
}

bool PhoneState::checkReceiveCallTimer(const ClockStamp& now) {
  if (!checkReceiveCallDelay(now)) return false;
  // The clamp keeps the index within the four delays whatever the save holds: 0 goes to 1, which
  // is 10 minutes, and 3 stays at 3.
  restartReceiveDelay(std::clamp<int>(timeCycles(), -1, RECEIVE_CALL_DELAYS.size() - 2) + 1, now);
  return true;
}

}  // namespace kirvane::gen2
