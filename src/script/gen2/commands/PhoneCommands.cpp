// Numbers and calls.
#include "core/Strings.h"
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

void offerNumber(Vm& vm, const ScriptRow& row) {
  constexpr int PHONE_CONTACT_GOT = 0, PHONE_CONTACTS_FULL = 1, PHONE_CONTACT_REFUSED = 2;
  // Saying no ends the command here with 2 in the script variable, so the hook that adds the
  // number is not called.
  if (!vm.yesOrNo()) return vm.state().scriptVar(PHONE_CONTACT_REFUSED);
  // The hook's answer picks between the two remaining results: truthy gives 0, and anything else
  // reaches the script as 1, a full list.
  const bool added = vm.hook(VmHooks::addPhoneNumber)(row.number("phone"_n)).truthy();
  vm.state().scriptVar(added ? PHONE_CONTACT_GOT : PHONE_CONTACTS_FULL);
}

void endPhoneCall(Vm& vm, const ScriptRow&) {
  constexpr int SFX_HANG_UP = 0x6b;
  vm.hook(VmHooks::playSound)(SFX_HANG_UP);
  vm.showRaw(Strings::get("Click!"));
  vm.hook(VmHooks::hangUp)();
}

}  // namespace

void addPhoneCommands(CommandList& list) {
  list.pass({"addcellnum"}, VmHooks::addCell, {{"phone"_n}});
  list.pass({"delcellnum"}, VmHooks::delCell, {{"phone"_n}});
  list.test({"checkcellnum"}, VmHooks::hasCell, {{"phone"_n}});
  list.add({"askforphonenumber"}, offerNumber);
  list.add({"phonecall"}, [](Vm& vm, const ScriptRow& row) {
    vm.ask(VmHooks::phoneCall, "phonecall", {{"caller"_n, row.word("caller"_n)}});
  });
  list.add({"hangup"}, endPhoneCall);
  list.add({"specialphonecall"}, [](Vm& vm, const ScriptRow& row) {
    // The state keeps the call as well as the hook, because checkphonecall falls back on it when
    // getSpecialCall answers no integer.
    vm.state().specialCall(row.word("call"_n));
    vm.hook(VmHooks::setSpecialCall)(row.word("call"_n));
  });
  list.add({"checkphonecall"}, [](Vm& vm, const ScriptRow&) {
    // The hook's integer comes first and the call kept in the state second. The script hears only
    // 0 or 1, not which call it is.
    const int queued = vm.hook(VmHooks::getSpecialCall)().integer(vm.state().specialCall().integer());
    vm.state().scriptVar(byteOf(queued) != 0);
  });
}

}  // namespace kirvane::gen2
