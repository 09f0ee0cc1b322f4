// Texts, questions, menus, and the names that go into texts.
#include "core/Strings.h"
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

// The press that closed the box sounds to its end before a sound of the script's own.
void writeText(Vm& vm, const ScriptRow& row) {
  // Only a playsound row directly after the text brings the wait; with any other command next, the
  // script goes on as soon as showText returns.
  const bool soundFollows = vm.state().nextOp().text() == "playsound";
  vm.showText(row.textKey());
  if (soundFollows) vm.waitForSounds();
}

// Makes the handler for texts that finish a script. The flag is fixed when the command is
// registered and handed to emitFace before the text is shown.
auto lastText(bool facing) {
  return [facing](Vm& vm, const ScriptRow& row) {
    vm.emitFace(facing);
    vm.showText(row.textKey());
    // The script ends with this text, so rows placed after it are not reached from here.
    return Next::end();
  };
}

// No cartridge has this: it is for rows that are written by hand.
void rawText(Vm& vm, const ScriptRow& row) {
  const Value hold = row.get("hold"_n);
  // The hold is turned into a pause length only when the row has one; otherwise an empty value is
  // passed, which keeps "no hold given" apart from a length of zero.
  vm.showRaw(Strings::get(row.textKey().text()), row.get("stay"_n).truthy(),
             hold.truthy() ? Value(Vm::pauseLength(hold.number())) : Value());
}

void repeatText(Vm& vm, const ScriptRow& row) {
  // Both conditions must hold: the word argument is 0xffff and an earlier text has left its key.
  // Otherwise the command shows nothing.
  if (row.wordArg() == 0xffff && !vm.state().lastTextKey().absent()) vm.showText(vm.state().lastTextKey());
}

void loadMenu(Vm& vm, const ScriptRow& row) {
  const Table header = row.table("menu"_n);
  // A row without a menu table still replaces the old header, with one that holds just its
  // address, so the next menu command cannot show the menu loaded before.
  vm.state().menuHeader(header.absent() ? Table::make({{"address"_n, row.wordArg()}}) : header);
}

// Shows the header that loadMenu has put in the state, so a loadmenu row has to run first. The
// choice goes to the script variable.
auto menuOfStyle(const char* style) {
  return [style](Vm& vm, const ScriptRow&) { vm.state().scriptVar(vm.menuChoice(vm.state().menuHeader(), style)); };
}

// A hook that knows no name empties the buffer.
void nameOrNothing(Vm& vm, const Name& hook, const Values& of) {
  // If the hook itself is not there, the buffer keeps its earlier text.
  if (const Service name = vm.hook(hook)) vm.setStringBuffer(name(of).text());
}

// Unlike nameOrNothing, this leaves the buffer alone when the answer is not text.
void nameIfAny(Vm& vm, const Value& name) {
  if (name.kind() == Kind::text) vm.setStringBuffer(name.text());
}

void nameByKind(Vm& vm, const ScriptRow& row) {
  constexpr int NAMED_MON = 1, NAMED_ITEM = 4, NAMED_TRAINER = 7;
  const int kind = row.number("kind"_n), id = row.number("id"_n, 2);
  // Three kinds have a hook of their own; the rest get an empty service, which tests false. Kind 4
  // with id 20 asks getItemName(20), but kind 2, or kind 4 without that hook, asks getName with
  // both numbers.
  const Service own = kind == NAMED_MON       ? vm.hook(VmHooks::getMonName)
                      : kind == NAMED_ITEM    ? vm.hook(VmHooks::getItemName)
                      : kind == NAMED_TRAINER ? vm.hook(VmHooks::getTrainerClassName)
                                              : Service({});
  nameIfAny(vm, own ? own(id) : vm.hook(VmHooks::getName)(kind, id));
}

}  // namespace

void addTextCommands(CommandList& list) {
  list.add({"writetext", "farwritetext"}, writeText);
  list.add({"jumptext", "farjumptext"}, lastText(false));
  list.add({"jumptextfaceplayer"}, lastText(true));
  list.add({"rawtext"}, rawText);
  list.add({"repeattext"}, repeatText);
  list.ignore({"opentext", "closetext", "promptbutton", "closewindow"});  // each text and menu has its own box
  list.add({"battletowertext"}, [](Vm& vm, const ScriptRow&) { vm.noteUnknownOp("battletowertext"); });

  list.add({"voskpic"}, [](Vm& vm, const ScriptRow& row) {
    // The flag is what lets a later waitbutton wait, so it must be set whenever a picture is
    // shown.
    vm.state().picOpen(true);
    vm.hook(VmHooks::showPic)(row.operand("species"_n));
  });
  // Either command takes the picture away and clears the flag; from then on waitbutton returns at
  // once.
  list.add({"closevoskpic", "reanchormap"}, [](Vm& vm, const ScriptRow&) {
    vm.state().picOpen(false);
    vm.hook(VmHooks::hidePic)();
  });
  // A text has taken its press already; a picture would be gone before it was drawn.
  list.add({"waitbutton"}, [](Vm& vm, const ScriptRow&) {
    if (vm.state().picOpen()) vm.ask(VmHooks::waitButton, "waitbutton");
  });

  // Yes leaves 1 in the script variable and no leaves 0.
  list.add({"yesorno"}, [](Vm& vm, const ScriptRow&) { vm.state().scriptVar(vm.yesOrNo()); });
  list.add({"loadmenu"}, loadMenu);
  list.add({"verticalmenu"}, menuOfStyle("vertical"));
  list.add({"_2dmenu"}, menuOfStyle("2d"));

  list.add({"getmonname"},
           [](Vm& vm, const ScriptRow& row) { nameOrNothing(vm, VmHooks::getMonName, {row.operand("species"_n)}); });
  list.add({"getitemname"},
           [](Vm& vm, const ScriptRow& row) { nameOrNothing(vm, VmHooks::getItemName, {row.number("item"_n)}); });
  list.add({"gettrainername"}, [](Vm& vm, const ScriptRow& row) {
    nameOrNothing(vm, VmHooks::getTrainerName, {row.operand("group"_n), row.operand("trainer"_n, 2)});
  });
  list.add({"getcurlandmarkname"},
           [](Vm& vm, const ScriptRow&) { nameIfAny(vm, vm.hook(VmHooks::getLandmarkName)()); });
  list.add({"getlandmarkname"}, [](Vm& vm, const ScriptRow& row) {
    nameIfAny(vm, vm.hook(VmHooks::getLandmarkName)(row.number("landmark"_n)));
  });
  list.add({"gettrainerclassname"}, [](Vm& vm, const ScriptRow& row) {
    nameIfAny(vm, vm.hook(VmHooks::getTrainerClassName)(row.number("class"_n)));
  });
  list.add({"getname"}, nameByKind);
  list.add({"getstring"}, [](Vm& vm, const ScriptRow& row) { vm.setStringBuffer(row.get("string"_n).text()); });
  // Writes the script variable as decimal digits, so a value of 12 puts "12" in the buffer.
  list.add({"getnum"}, [](Vm& vm, const ScriptRow&) { vm.setStringBuffer(std::to_string(vm.state().scriptVar())); });
}

}  // namespace kirvane::gen2
