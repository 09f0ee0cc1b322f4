// What the machine is made of, what it keeps, and what mods see of it.
#include "base/Method.h"
#include "base/Numbers.h"
#include "base/Tables.h"
#include "kirvane/gen2/EventFlags.h"
#include "script/gen2/Specials.h"
#include "script/gen2/Vm.h"

namespace kirvane::gen2 {

// Gives the machine the table that mods and commands see: its methods by name, its state fields
// and the hooks it was made with. The constructor sorts the hooks into that table under the keys
// by which Vm::hook() later looks them up. Event flags go through the `events` table, whose `get`
// and `set` eventStore() can make for a save. serializeMem() and restoreMem() are a pair that
// carries the scripts' memory into a plain table and back. The method list is built once for each
// thread.
const ObjectClass& Vm::type() {
  static thread_local const ObjectClass shown{{"start"_n, method(&Vm::start)},
                                              {"runCallback"_n, method(&Vm::runCallback)},
                                              {"runDeferred"_n, method(&Vm::runDeferred)},
                                              {"resume"_n, method(&Vm::resume)},
                                              {"update"_n, method(&Vm::update)},
                                              {"running"_n, method(&Vm::running)},
                                              {"serializeMem"_n, method(&Vm::serializeMem)},
                                              {"restoreMem"_n, method(&Vm::restoreMem)},
                                              {"waitFrames"_n, method(&Vm::waitFrames)},
                                              {"pauseFrames"_n, method(&Vm::pauseFrames)},
                                              {"setStringBuffer"_n, method(&Vm::setStringBuffer)},
                                              {"showText"_n, method(&Vm::showText)},
                                              {"showRaw"_n, method(&Vm::showRaw)},
                                              {"textStays"_n, method(&Vm::textStays)},
                                              {"emitFace"_n, method(&Vm::emitFace)},
                                              {"pocketName"_n, method(&Vm::pocketName)},
                                              {"curItemName"_n, method(&Vm::curItemName)},
                                              {"lookupTrainer"_n, method(&Vm::lookupTrainer)},
                                              {"specialName"_n, method(&Vm::specialName)},
                                              {"runSpecial"_n, method(&Vm::runSpecial)},
                                              {"resolveVerb"_n, method(&Vm::resolveVerb)},
                                              {"runModCommand"_n, method(&Vm::runModCommand)},
                                              {"scriptCtx"_n, method(&Vm::scriptCtx)},
                                              {"noteUnknownOp"_n, method(&Vm::noteUnknownOp)}};
  return shown;
}

// Movements that come with the scripts go before those among the hooks. A table of specials handed
// in is used as it is; otherwise the machine makes one for itself.
Vm::Vm(const Table& scripts, const Table& text, const Table& events, const Table& hooks) : Object(type()) {
  const Table movements = scripts.table("movements"_n), specials = hooks.table(VmHooks::SPECIALS);
  Table self = with(face(), {{"scripts"_n, orEmpty(scripts)},
                             {"movements"_n, movements.absent() ? orEmpty(hooks.table(VmHooks::movements)) : movements},
                             {"text"_n, orEmpty(text)},
                             {"events"_n, events},
                             {"eventTables"_n, orEmpty(hooks.table(VmHooks::eventTables))},
                             {"SPECIALS"_n, specials.absent() ? Specials::all() : specials},
                             {"scriptVar"_n, 0},
                             {"stringBuffer"_n, ""}});
  for (const Name& field : {"busy"_n, "aborted"_n, "picOpen"_n}) self.set(field, false);
  for (const Name& field : {"mem"_n, "engineFlags"_n, "variableSprites"_n, "unknownOps"_n, "badBytes"_n})
    self.ensure(field);
  // Functions are stored with "Fn" behind their key, which keeps a hook such as showText apart
  // from the machine's method of the same name. `commands` keeps its plain key because it may be a
  // table or a function. Other entries that are no functions are passed over; the tables among
  // them that matter were read above.
  for (const auto& [key, value] : hooks.entries()) {
    if (key.text() == VmHooks::onFlagsChanged.text() || key.text() == VmHooks::commands.text())
      self.set(key, value);
    else if (value.kind() == Kind::function)
      self.set(Value(key.text() + "Fn"), value);
  }
}

Table Vm::eventStore(const Save& save) {
  // The arguments start at 1 because the call puts the table itself at 0, as eventFlag() does with
  // `events.call`. A flag that is no number becomes -1.
  const Function get([save](const Values& given) { return Values{EventFlags(save).get(given[1].integer(-1))}; });
  const Function set([save](const Values& given) {
    EventFlags(save).set(given[1].integer(-1), given[2].truthy());
    return Values{};
  });
  return Table::make({{"get"_n, get}, {"set"_n, set}});
}

// Without an event store every flag reads as not set.
bool Vm::eventFlag(const Value& flag) const {
  const Table events = state().events();
  return !events.absent() && events.call("get"_n, {flag})[0].truthy();
}

// The write comes before the hook, so that whoever is told already reads the new value. The hook
// is called even if the flag had that value before, or if there is no store to write to.
void Vm::setEventFlag(const Value& flag, bool on) {
  if (const Table events = state().events(); !events.absent()) events.call("set"_n, {flag, on});
  hook(VmHooks::onFlagsChanged)();
}

Table Vm::serializeMem() const {
  if (const auto saved = byMod<Table>("serializeMem"_n)) return *saved;
  Table saved = Table::make();
  // Zero bytes are left out to keep the saved table small: {5: 0, 6: 7} is saved as {6: 7}. After
  // a restore address 5 therefore has no entry at all, so readers must take a missing one for
  // zero.
  for (const auto& [address, byte] : state().mem().entries())
    if (byte.number() != 0) saved.set(address, byte);
  return saved;
}

// Replaces the whole memory and does not merge: an address that `saved` lacks is gone afterwards.
// An absent table changes nothing. The machine's table is the answer in each case, also when a mod
// has done the work.
Table Vm::restoreMem(const Table& saved) {
  if (byMod("restoreMem"_n, saved) || saved.absent()) return face();
  constexpr int MOST = std::numeric_limits<int>::max();
  Table mem = Table::make();
  for (const auto& [key, value] : saved.entries()) {
    const auto address = wholeNumber(key, -MOST, MOST), byte = wholeNumber(value, -MOST, MOST);
    // A pair whose address or value is no whole number within the range is skipped, and the rest
    // is still restored.
    if (address && byte) mem.set(*address, byteOf(*byte));
  }
  state().mem(mem);
  return face();
}

}  // namespace kirvane::gen2
