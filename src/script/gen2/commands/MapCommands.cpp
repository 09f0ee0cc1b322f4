// Blocks, warps, lifts, and the things that stand in the player's room.
#include "script/gen2/CommandList.h"
#include "script/gen2/Movement.h"

namespace kirvane::gen2 {

namespace {

// Group 0 is no map: it stands for the present one. But a mod's row may give an id in the map's place.
void warpPlayer(Vm& vm, const ScriptRow& row, int first, std::optional<Direction> facing) {
  // `first` is where the group stands, and map, x and y follow it. For "warp" they are operands 1
  // to 4; "warpfacing" begins with the direction, which moves them to 2 to 5.
  const Value map = row.operand("map"_n, first + 1);
  const int group = row.number("group"_n, first);
  if (group != 0 || map.kind() == Kind::text) {
    vm.hook(VmHooks::warpTo)(group, map, row.number("x"_n, first + 2), row.number("y"_n, first + 3), facing);
  } else {
    // A warp to nowhere has a hook of its own; a world without it reloads the present map instead.
    vm.hook(vm.hook(VmHooks::badWarp) ? VmHooks::badWarp : VmHooks::reloadMap)();
  }
}

void shakeGround(Vm& vm, const ScriptRow& row) {
  // The shaking lasts for the remainder by 64: a parameter of 70 gives 6 frames, and 64 gives
  // none. The full parameter is still passed on as the displacement.
  const int displacement = row.number("param"_n), frames = flooredMod(displacement, 64);
  vm.hook(VmHooks::earthquake)(displacement, frames);
  vm.waitFrames(frames);
}

void rideElevator(Vm& vm, const ScriptRow& row) {
  // Set first, so that a lift without floors answers 0 without asking the player anything.
  vm.state().scriptVar(0);
  if (const Table floors = row.table("floors"_n); floors.length() > 0)
    vm.state().scriptVar(vm.ask(VmHooks::elevator, "elevator", {{"floors"_n, floors}}).truthy());
}

Next tellOfDecoration(Vm& vm, const ScriptRow& row) {
  vm.hook(VmHooks::describeDecoration)(row.number("decoration"_n));
  // Taken as text, so a row without a name looks up an empty one in the tables below.
  const Value slot = row.get("decorationName"_n).text();
  const Table description = vm.state().eventTables().table("decorations"_n).table(slot);
  // The first answer is the decoration in that slot, compared with each poster's own; the second
  // is a text for the string buffer.
  const Values placed = vm.hook(VmHooks::decorationSlot).answers({slot});
  const ListOf<Table> posters(description.get("posters"_n));
  if (slot.text() == "DECODESC_POSTER" && !posters.absent()) {
    // The first poster that matches decides the script. If none does, the slot's general script at
    // the end is used, and the string buffer stays as it was.
    for (const Table& poster : posters)
      if (poster.get("decoration"_n).is(placed[0])) return Next::jump(poster.get("script"_n));
  } else if (placed[1].truthy()) {
    vm.setStringBuffer(placed[1].text());
  }
  return Next::jump(description.get("script"_n));
}

}  // namespace

void addMapCommands(CommandList& list) {
  // Scripts count in cells, and a block is two by two.
  list.add({"changeblock"}, [](Vm& vm, const ScriptRow& row) {
    // Halving rounds down, so cells 6 and 7 both lie in block 3.
    vm.hook(VmHooks::changeBlock)(row.number("x"_n) >> 1, row.number("y"_n, 2) >> 1, row.operand("block"_n, 3));
  });
  list.pass({"changemapblocks"}, VmHooks::changeMapBlocks, {{"bank"_n}, CommandList::word("address"_n)});
  list.add({"earthquake"}, shakeGround);
  list.add({"reloadmap"}, [](Vm& vm, const ScriptRow&) { vm.hook(VmHooks::reloadMap)(true); });
  list.add({"refreshmap"}, [](Vm& vm, const ScriptRow&) { vm.hook(VmHooks::reloadMap)(false); });
  list.pass({"newloadmap"}, VmHooks::newLoadMap, {{"method"_n}});

  list.add({"warp"}, [](Vm& vm, const ScriptRow& row) { warpPlayer(vm, row, 1, {}); });
  // The direction is the first operand here, hence the 2 for the place of the group.
  list.add({"warpfacing"},
           [](Vm& vm, const ScriptRow& row) { warpPlayer(vm, row, 2, Movement::dir(row.number("facing"_n))); });
  list.pass({"warpcheck"}, VmHooks::warpCheck);
  list.pass({"warpmod"}, VmHooks::setWarpMod, {{"warp"_n}, {"group"_n}, {"map"_n}});
  list.pass({"blackoutmod"}, VmHooks::setBlackoutMap, {{"group"_n}, {"map"_n}});
  list.add({"elevator"}, rideElevator);

  list.add({"writecmdqueue"}, [](Vm& vm, const ScriptRow& row) {
    vm.hook(VmHooks::writeCmdQueue)(row.word("pointer"_n), row.get("queue"_n));
  });
  list.test({"delcmdqueue"}, VmHooks::delCmdQueue, {{"queue"_n}}, 0, 1);
  list.pass({"autoinput"}, VmHooks::autoInput, {{"bank"_n}, CommandList::word("address"_n)});
  list.add({"describedecoration"}, tellOfDecoration);
}

}  // namespace kirvane::gen2
