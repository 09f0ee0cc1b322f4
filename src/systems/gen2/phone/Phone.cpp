/*
 * Decides whether a call takes place and which script it runs, and returns that as a descriptor,
 * absent when nobody calls. `describe` fills the common fields and `loadCallerScript` adds the
 * contact; the player's calls, special calls and random calls each make their own checks before
 * using them. The queued special call, the timer and the listed numbers live in the save, reached
 * through PhoneState. `endCall` must follow a call, as it restarts the timer and drops a special
 * call whose script did not run.
 */
#include "systems/gen2/phone/Phone.h"

#include "base/Tables.h"
#include "core/gen2/Clock.h"

namespace kirvane::gen2 {

namespace {

constexpr int SPECIAL_CALL_DELAY = 30;

}  // namespace

PhoneContext PhoneContext::of(const Save& save, const Table& mapRecord) {
  const std::string environment = mapRecord.get("environment"_n).text();
  return {.daytime = Clock::daytime(save),
          .mapId = mapRecord.get("id"_n).text(),
          .outside = environment == "TOWN" || environment == "ROUTE",
          .phoneService = !mapRecord.get("phoneService"_n).isFalse()};
}

CallDescriptor Phone::describe(const char* kind, int id, Direction direction, const std::string& label,
                               const std::optional<std::string>& key) const {
  // A key passed in goes before the one found by label; a label without a key leaves `scriptKey`
  // absent.
  return CallDescriptor(Table::make({{"kind"_n, kind},
                                     {"contact"_n, id},
                                     {"direction"_n, direction == Direction::outgoing ? "outgoing" : "incoming"},
                                     {"script"_n, label},
                                     {"scriptKey"_n, orAbsent(key ? key : contacts_.scriptKey(label))}}));
}

CallDescriptor Phone::loadCallerScript(int id, Direction direction) const {
  const PhoneContact row = contacts_.row(id);
  if (id == 0 || row.absent())
    return CallDescriptor(
        with(describe(CallDescriptor::CALL, 0, direction, "WrongNumberScript"), {{"wrongNumber"_n, true}}));
  // When the player dials, the contact is the one called and needs the callee script; when the
  // contact rings, the caller script.
  const bool answers = direction == Direction::outgoing;
  return CallDescriptor(with(describe(CallDescriptor::CALL, id, direction, answers ? row.callee() : row.caller(),
                                      answers ? row.calleeKey() : row.callerKey()),
                             {{"class"_n, orAbsent(row.trainerClass())},
                              {"member"_n, orAbsent(row.member())},
                              {"number"_n, orAbsent(row.number())},
                              {"map"_n, orAbsent(row.map())}}));
}

CallDescriptor Phone::call(int id, const PhoneContext& here) const {
  const PhoneContact row = contacts_.row(id);
  // This is tested before the map, so a contact on the player's own map is still out of area at
  // the wrong hour.
  if (here.linkMode || !here.phoneService || !timeMatches(row.calleeTime(), here.daytime))
    return describe(CallDescriptor::OUT_OF_AREA, id, Direction::outgoing, "PhoneOutOfAreaScript");
  // A contact without a map never counts as being here, since an empty optional equals no string.
  if (row.map() == here.mapId)
    return describe(CallDescriptor::JUST_TALK, id, Direction::outgoing, "PhoneScript_JustTalkToThem");
  return loadCallerScript(id, Direction::outgoing);
}

// It needs no signal, no time of day and no number in the book.
CallDescriptor Phone::checkSpecialCall(const PhoneContext& here) const {
  const int queued = PhoneState(save_).specialCallVar();
  // A queue value of 0 has no entry, so it ends in the absent descriptor below.
  const PhoneContacts::SpecialCall* special = contacts_.specialCall(queued);
  if (!special || (special->outside && !here.outside)) return {};
  // The special fields are laid over the contact's descriptor, so `script` and `scriptKey` replace
  // the contact's usual caller script.
  return CallDescriptor(
      with(loadCallerScript(special->contact, Direction::incoming),
           {{"special"_n, queued},
            {"specialName"_n, special->name},
            {"script"_n, special->script},
            {"scriptKey"_n, orAbsent(special->scriptKey ? special->scriptKey : contacts_.scriptKey(special->script))},
            {"delay"_n, SPECIAL_CALL_DELAY}}));
}

std::vector<int> Phone::availableCallers(const PhoneContext& here) const {
  std::vector<int> callers;
  for (const int id : PhoneState(save_).list()) {
    const PhoneContact row = contacts_.row(id);
    if (id != 0 && timeMatches(row.callerTime(), here.daytime) && row.map() != here.mapId) callers.push_back(id);
  }
  return callers;
}

// The timer goes on to its next delay even when nobody rings after all.
CallDescriptor Phone::tryRandomCall(const PhoneContext& here) {
  // The entrance is tested first, so the timer is not asked there and a call that is due is not
  // used up.
  if (here.standingOnEntrance || !PhoneState(save_).checkReceiveCallTimer(here.clock)) return {};
  if (here.dice.byte() >= 128 || !here.phoneService) return {};
  const std::vector<int> callers = availableCallers(here);
  if (callers.empty()) return {};
  // The two halves of the byte change places before the remainders are taken. A roll of 43 gives
  // 11 * 16 + 2 = 178, then 178 % 32 = 18, and among 5 callers 18 % 5 = 3, the fourth. The list
  // must not be empty, as its size is the divisor.
  const int roll = here.dice.byte(), swapped = roll % 16 * 16 + roll / 16;
  return loadCallerScript(callers[swapped % 32 % callers.size()], Direction::incoming);
}

// A special call whose script never ran would ring for ever.
void Phone::endCall(const CallDescriptor& call, const PhoneContext& here) {
  PhoneState state(save_);
  if (call.special().value_or(0) != 0 && !call.ranScript()) state.clearSpecialCall();
  state.initReceiveDelay(here.clock);
}

}  // namespace kirvane::gen2
