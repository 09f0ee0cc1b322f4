/*
 * Turns an incoming call into the table of script rows that plays it. The key and the delay are
 * taken from the call first, then mods are told if one of them listens, and then the rows are
 * appended in the order in which they run. The caller's own script is called in the middle, after
 * the name is shown and before the hang-up.
 */
#include "systems/gen2/phone/PhoneRing.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

// An empty class counts as none: "ANN" alone gives "ANN:", and with the class "LASS" it gives
// "ANN: LASS".
std::string PhoneRing::callerId(const PhoneContacts::CallerName& caller) {
  const std::string className = caller.className.value_or("");
  return caller.name + (className.empty() ? ":" : ": " + className);
}

Table PhoneRing::script(const CallDescriptor& call, const PhoneContacts::CallerName& caller) {
  // Listeners only watch: what they write into the call comes too late.
  const Value key = call.scriptKey();
  const std::optional<int> delay = call.delay();
  if (Runtime::wants("phone.call_received"_n))
    Runtime::emit("phone.call_received"_n, Table::make({{"call"_n, call},
                                                        {"contact"_n, call.contact()},
                                                        {"name"_n, caller.name},
                                                        {"className"_n, orAbsent(caller.className)},
                                                        {"special"_n, orAbsent(call.special())},
                                                        {"scriptKey"_n, key}}));

  Table rows = Table::make();
  const auto add = [&rows](const char* op, std::initializer_list<std::pair<Name, Value>> operands = {}) {
    rows.append(with(Table::make({{"op"_n, op}}), operands));
  };
  const auto ring = [&add] {
    add("waitsfx");  // or the beep of the last text box would swallow it
    add("callasm", {{"label"_n, "RingTwice_StartCall"}});
  };
  // Without a delay there is no pause row at all, so the rows after it have no fixed numbers.
  if (delay) add("pause", {{"frames"_n, *delay}});
  add("reanchormap");
  ring();
  add("pause", {{"frames"_n, 60}});
  ring();
  add("rawtext", {{"text"_n, Strings::get("RING!…RING!…\n%s", callerId(caller))}});
  add("farscall", {{"script"_n, key}});
  add("waitbutton");
  add("hangup");
  add("closetext");
  add("callasm", {{"label"_n, "InitCallReceiveDelay"}});
  add("end");
  return rows;
}

}  // namespace kirvane::gen2
