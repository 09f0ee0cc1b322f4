// Items: given, picked and bought.
#include "core/Strings.h"
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

void playItemJingle(Vm& vm, const Value& item) {
  constexpr int SFX_ITEM = 0x01;
  // The world may choose a sound to suit the item; without that service one fixed sound serves for
  // all.
  if (const Service jingle = vm.hook(VmHooks::specialSound))
    jingle(item);
  else
    vm.hook(VmHooks::playSound)(SFX_ITEM);
}

void tellPutAway(Vm& vm, const std::string& name, const Value& item) {
  vm.showRaw(Strings::get("{PLAYER} put the\n%s in\nthe %s.", name, vm.pocketName(item)));
}

void tellPocketFull(Vm& vm, const Value& item) {
  vm.showRaw(Strings::get("The %s\nis full…", vm.pocketName(item)));
}

bool putIntoBag(Vm& vm, int item, int quantity) {
  // Only a plain false means that there was no room; an absent answer counts as given. scriptVar
  // becomes 1 or 0, for the script to test.
  const bool fitted = !vm.hook(VmHooks::giveItem)(item, quantity).isFalse();
  vm.state().scriptVar(fitted);
  return fitted;
}

bool giveQuietly(Vm& vm, int item, int quantity) {
  // Set even when the item does not fit, since itemnotify and pocketisfull speak of this item
  // later.
  vm.state().curItem(item);
  return putIntoBag(vm, item, quantity);
}

void giveWithWords(Vm& vm, int item, int quantity) {
  const bool fitted = giveQuietly(vm, item, quantity);
  const std::string name = vm.hook(VmHooks::getItemName)(item).text("?");
  vm.setStringBuffer(name);
  // The player is told of the item before hearing that the pocket is full, so both pages appear
  // when it did not fit. The jingle and the last page belong to success alone.
  vm.showRaw(Strings::get("{PLAYER} received\n%s.", name));
  if (!fitted) return tellPocketFull(vm, item);
  playItemJingle(vm, item);
  tellPutAway(vm, name, item);
}

void giveByVariable(Vm& vm, const ScriptRow& row) {
  constexpr int ITEM_FROM_MEM = 0xff;
  // 0xff means that scriptVar holds the item. It has to be read here, because giving the item
  // overwrites scriptVar with 1 or 0.
  const int item = row.number("item"_n) == ITEM_FROM_MEM ? byteOf(vm.state().scriptVar()) : row.number("item"_n);
  giveWithWords(vm, item, vm.hook(VmHooks::readVar)(row.number("var"_n, 2)).integer());
}

// The tree is bare only once its fruit is in the pack.
void pickFruit(Vm& vm, int tree) {
  const int item = vm.hook(VmHooks::fruitTreeItem)(tree).integer();
  const std::string name = (item ? vm.hook(VmHooks::getItemName)(item) : Value()).text("BERRY");
  // scriptVar holds the item at first, and keeps it when the tree is bare. Once the fruit is
  // offered to the bag, it turns into 1 or 0.
  vm.state().scriptVar(item);
  vm.setStringBuffer(name);
  vm.showRaw(Strings::get("It's a fruit-\nbearing tree."));
  // The reset comes before the question whether this tree is picked, so the answer already takes
  // it into account.
  vm.hook(VmHooks::fruitTreeReset)();
  if (vm.hook(VmHooks::fruitTreePicked)(tree).truthy()) return vm.showRaw(Strings::get("There's nothing\nhere…"));
  vm.showRaw(Strings::get("Hey! It's\n%s!", name));
  // This goes straight to the bag and not through giveQuietly, so curItem keeps whatever it held.
  if (!putIntoBag(vm, item, 1)) return vm.showRaw(Strings::get("But the PACK is\nfull…"));
  vm.showRaw(Strings::get("Obtained\n%s!", name));
  vm.hook(VmHooks::fruitTreePick)(tree);
  playItemJingle(vm, item);
  tellPutAway(vm, name, item);
}

void visitMart(Vm& vm, const ScriptRow& row) {
  vm.ask(VmHooks::openMart, "mart",
         {{"martType"_n, row.get("martType"_n).integer(row.number("dialog"_n))},
          {"martId"_n, row.get("mart"_n).integer(row.word("martId"_n, 2))}});
}

}  // namespace

void addItemCommands(CommandList& list) {
  list.add({"giveitem"},
           [](Vm& vm, const ScriptRow& row) { giveQuietly(vm, row.number("item"_n), row.number("quantity"_n, 2, 1)); });
  list.add({"verbosegiveitem"}, [](Vm& vm, const ScriptRow& row) {
    giveWithWords(vm, row.number("item"_n), row.number("quantity"_n, 2, 1));
  });
  list.add({"verbosegiveitemvar"}, giveByVariable);
  list.add({"itemnotify"}, [](Vm& vm, const ScriptRow&) {
    // Without a current item, or with one that has no name, no page is shown.
    if (const std::string name = vm.curItemName(); !name.empty()) tellPutAway(vm, name, vm.state().curItem());
  });
  list.add({"pocketisfull"}, [](Vm& vm, const ScriptRow&) { tellPocketFull(vm, vm.state().curItem()); });
  list.add({"specialsound"}, [](Vm& vm, const ScriptRow&) {
    playItemJingle(vm, vm.state().curItem());
    // The next row waits until the jingle is over. The other commands that play it do not wait
    // here.
    vm.waitForSounds();
  });
  list.test({"checkitem"}, VmHooks::hasItem, {{"item"_n}});
  list.test({"takeitem"}, VmHooks::takeItem, {{"item"_n}, {"quantity"_n, 1}});
  list.add({"fruittree"}, [](Vm& vm, const ScriptRow& row) {
    pickFruit(vm, row.number("tree"_n));
    // The list ends whether or not the fruit was taken, so rows below a fruittree do not run.
    return Next::end();
  });
  list.add({"voskmart"}, visitMart);
}

}  // namespace kirvane::gen2
