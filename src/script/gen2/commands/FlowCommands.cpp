// Ends, jumps, calls and waits.
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

template <class Holds>
auto jumpWhen(Holds holds) {
  return [holds](Vm& vm, const ScriptRow& row) {
    // scriptVar is on the left of the test and the row's value on the right: ifgreater with 3
    // jumps at 4 but not at 3. iftrue and iffalse take the value and ignore it.
    return holds(vm.state().scriptVar(), row.get("value"_n).integer()) ? Next::jump(row.script()) : Next{};
  };
}

void callRoutine(Vm& vm, const ScriptRow& row) {
  const Value answer = vm.hook(VmHooks::callAsm)(row.get("label"_n), row.byte(1), row.wordArg(2));
  // Only a number changes scriptVar, cut down to a byte. Any other answer leaves the earlier value
  // for the tests that follow.
  if (answer.kind() == Kind::number) vm.state().scriptVar(byteOf(answer.integer()));
}

auto endWith(Name hook, const char* kind) {
  return [=](Vm& vm, const ScriptRow&) {
    vm.ask(hook, kind);
    return Next::end();
  };
}

}  // namespace

void addFlowCommands(CommandList& list) {
  // The three "mem" commands go where a pointer in the console's memory leads, and there is none here.
  list.add({"end", "endall", "endcallback", "reloadend", "memjump"}, [](Vm&, const ScriptRow&) { return Next::end(); });
  list.ignore({"memcall", "memcallasm"});
  list.add({"sjump", "farsjump", "stopandsjump", "jumpstd"},
           [](Vm&, const ScriptRow& row) { return Next::jump(row.script()); });
  // Unlike a jump, this runs the other list inside the present row, and the walk then goes on with
  // the row below.
  list.add({"scall", "farscall", "callstd"}, [](Vm& vm, const ScriptRow& row) { vm.runList(row.script()); });
  // Only noted here, to start after the run. A second sdefer before then replaces the first.
  list.add({"sdefer"}, [](Vm& vm, const ScriptRow& row) { vm.state().deferred(row.script()); });
  list.add({"callasm"}, callRoutine);
  list.add({"special"}, [](Vm& vm, const ScriptRow& row) { vm.runSpecial(row.get("id"_n)); });

  list.add({"iftrue"}, jumpWhen([](int variable, int) { return variable != 0; }));
  list.add({"iffalse"}, jumpWhen([](int variable, int) { return variable == 0; }));
  list.add({"ifequal"}, jumpWhen(std::equal_to()));
  list.add({"ifnotequal"}, jumpWhen(std::not_equal_to()));
  list.add({"ifgreater"}, jumpWhen(std::greater()));
  list.add({"ifless"}, jumpWhen(std::less()));

  // One unit of "wait" is six frames, so 10 units last 60. The other two commands count in frames
  // already.
  constexpr double WAIT_FRAMES_PER_UNIT = 6;
  list.add({"pause"}, [](Vm& vm, const ScriptRow& row) {
    vm.pauseFrames(row.get("frames"_n).number(row.get("length"_n).number()));
  });
  list.add({"wait"},
           [](Vm& vm, const ScriptRow& row) { vm.waitFrames(row.number("frames"_n) * WAIT_FRAMES_PER_UNIT); });
  list.add({"deactivatefacing"}, [](Vm& vm, const ScriptRow& row) { vm.waitFrames(row.number("frames"_n)); });

  list.add({"halloffame"}, endWith(VmHooks::hallOfFame, "halloffame"));
  list.add({"credits"}, endWith(VmHooks::credits, "credits"));
}

}  // namespace kirvane::gen2
