// Flags, scenes, variables and memory.
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

void checkEngineFlag(Vm& vm, const ScriptRow& row) {
  const int flag = row.word("flag"_n);
  // When the world has this hook, its answer is final and the state's own flags are not consulted.
  // They serve only where there is no hook.
  const Service world = vm.hook(VmHooks::getEngineFlag);
  vm.state().scriptVar((world ? world(flag) : vm.state().engineFlags().get(flag)).truthy());
}

auto writeEngineFlag(bool on) {
  return [on](Vm& vm, const ScriptRow& row) {
    // The choice between world and state is made here as in checkEngineFlag, but by a different
    // hook. A world has to supply both or neither, or flags written in one place would be looked
    // for in the other.
    if (const Service world = vm.hook(VmHooks::setEngineFlag))
      world(row.word("flag"_n), on);
    else
      vm.state().engineFlags().set(row.word("flag"_n), on ? Value(true) : Value());
  };
}

void checkMapScene(Vm& vm, const ScriptRow& row) {
  constexpr int NO_SCENES = 0xff;
  const Value scene = vm.hook(VmHooks::getMapScene)(row.operand("group"_n), row.operand("map"_n, 2));
  // A map for which the hook gives no integer answers 0xff, which keeps it apart from a map whose
  // scene is 0.
  vm.state().scriptVar(scene.integer(NO_SCENES));
}

void readMemory(Vm& vm, const ScriptRow& row) {
  const Value byte = vm.hook(VmHooks::readMem)(row.wordArg());
  // The hook's integer is preferred, and the state's own memory fills in when there is none. That
  // is where writeMemory keeps what the world did not take.
  vm.state().scriptVar(byteOf(byte.integer(vm.state().mem().get(row.wordArg()).integer())));
}

void writeMemory(Vm& vm, int address, int byte) {
  // A truthy answer means the world has taken the write. Otherwise the byte is kept in the state,
  // so that readMemory can find it again.
  if (!vm.hook(VmHooks::writeMem)(address, byte).truthy()) vm.state().mem().set(address, byte);
}

// Darkness has no bit in the mask.
void checkTimeOfDay(Vm& vm, const ScriptRow& row) {
  const int time = vm.hook(VmHooks::getTimeOfDay)().integer();
  // Bit 0 of the mask stands for time 0, bit 1 for time 1 and bit 2 for time 2. A mask of 2 at
  // time 1 gives 2 >> 1 & 1 = 1, and at time 0 gives 0. The range test comes first, so no odd time
  // is used as a shift count.
  vm.state().scriptVar(time >= 0 && time <= 2 && (row.byte(1) >> time & 1));
}

// Makes a handler for hooks that need nothing from the row: the integer they answer goes straight
// to the script variable.
auto answerOf(Name hook) {
  return [hook](Vm& vm, const ScriptRow&) { vm.state().scriptVar(vm.hook(hook)().integer()); };
}

}  // namespace

void addVariableCommands(CommandList& list) {
  list.add({"checkevent"},
           [](Vm& vm, const ScriptRow& row) { vm.state().scriptVar(vm.eventFlag(row.get("event"_n))); });
  list.add({"setevent"}, [](Vm& vm, const ScriptRow& row) { vm.setEventFlag(row.get("event"_n), true); });
  list.add({"clearevent"}, [](Vm& vm, const ScriptRow& row) { vm.setEventFlag(row.get("event"_n), false); });
  list.add({"checkflag"}, checkEngineFlag);
  list.add({"setflag"}, writeEngineFlag(true));
  list.add({"clearflag"}, writeEngineFlag(false));

  list.pass({"setscene"}, VmHooks::setScene, {{"scene"_n}});
  list.pass({"setmapscene"}, VmHooks::setMapScene, {{"group"_n}, {"map"_n}, {"scene"_n}});
  list.add({"checkscene"}, answerOf(VmHooks::getScene));
  list.add({"checkmapscene"}, checkMapScene);

  list.add({"setval"}, [](Vm& vm, const ScriptRow& row) { vm.state().scriptVar(row.byte(1)); });
  list.add({"addval"}, [](Vm& vm, const ScriptRow& row) {
    // The sum is made in 64 bits, so it cannot overflow before byteOf brings it back to a byte.
    vm.state().scriptVar(byteOf(int64_t{vm.state().scriptVar()} + row.byte(1)));
  });
  list.add({"random"},
           [](Vm& vm, const ScriptRow& row) { vm.state().scriptVar(row.byte(1) ? vm.dice.below(row.byte(1)) : 0); });

  list.add({"readvar"}, [](Vm& vm, const ScriptRow& row) {
    vm.state().scriptVar(vm.hook(VmHooks::readVar)(row.number("var"_n)).integer());
  });
  list.add({"writevar"}, [](Vm& vm, const ScriptRow& row) {
    vm.hook(VmHooks::writeVar)(row.number("var"_n), byteOf(vm.state().scriptVar()));
  });
  // Takes its value from the row, where writevar takes it from the script variable. The loadmem
  // and writemem pair differs in the same way.
  list.add({"loadvar"},
           [](Vm& vm, const ScriptRow& row) { vm.hook(VmHooks::writeVar)(row.number("var"_n), row.byte(2)); });
  list.add({"readmem"}, readMemory);
  list.add({"writemem"},
           [](Vm& vm, const ScriptRow& row) { writeMemory(vm, row.wordArg(), byteOf(vm.state().scriptVar())); });
  list.add({"loadmem"}, [](Vm& vm, const ScriptRow& row) { writeMemory(vm, row.wordArg(), row.byte(3)); });
  list.add({"writeunusedbyte"}, [](Vm& vm, const ScriptRow& row) { vm.state().unusedScriptByte(row.byte(1)); });
  list.add({"xycompare"}, [](Vm& vm, const ScriptRow& row) { vm.state().xyComparePointer(row.wordArg()); });

  // For rows that are made during play: no cartridge has it, and nothing stores it.
  list.add({"perform"}, [](Vm&, const ScriptRow& row) { Service(row.get("action"_n))(); });

  list.add({"checkver"}, answerOf(VmHooks::oznVersion));
  list.add({"checktime"}, checkTimeOfDay);
  list.add({"checksave"}, [](Vm& vm, const ScriptRow&) {
    const Service check = vm.hook(VmHooks::checkSave);
    // Without the hook the answer is 1, so a world that cannot check its save counts as having
    // passed.
    vm.state().scriptVar(!check || check().truthy());
  });
}

}  // namespace kirvane::gen2
