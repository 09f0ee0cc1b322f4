// What a scene is made of: objects that turn, walk and vanish, and its sounds.
#include "script/gen2/CommandList.h"
#include "script/gen2/Movement.h"

namespace kirvane::gen2 {

namespace {

// The number 0xfe stands for whichever object was last talked to; any other object is returned as
// it came.
Value orLastTalked(const Vm& vm, const Value& object) {
  constexpr int LAST_TALKED = 0xfe;
  return object.integer() == LAST_TALKED ? vm.state().lastTalked() : object;
}

void moveByBytes(Vm& vm, const ScriptRow& row, int object) {
  // The row holds only a key, and the steps themselves lie in the state's movement table. An
  // unknown key moves nothing and the script goes on.
  const Table bytes = vm.state().movements().table(row.get("movement"_n));
  if (!bytes.absent()) vm.ask(VmHooks::applyMovement, "move", {{"object"_n, object}, {"bytes"_n, bytes}});
}

void fillVariableSprite(Vm& vm, const ScriptRow& row) {
  const int slot = row.number("slot"_n), sprite = row.number("sprite"_n, 2);
  // The choice is written to the state as well as told to the hook, so the two must be given the
  // same slot and sprite.
  vm.state().variableSprites().set(slot, sprite);
  vm.hook(VmHooks::variableSprite)(slot, sprite);
}

void rememberEmote(Vm& vm, const ScriptRow& row) {
  constexpr int EMOTE_FROM_MEM = 0xff;
  // With 0xff the row leaves the choice to the script variable, so an earlier command must have
  // put the emote's number there.
  const int emote = row.number("emote"_n) == EMOTE_FROM_MEM ? vm.state().scriptVar() : row.number("emote"_n);
  vm.state().loadedEmote(emote);
  vm.hook(VmHooks::loadEmote)(emote);
}

void holdEmote(Vm& vm, const ScriptRow& row) {
  const int length = row.number("frames"_n, 3);
  vm.hook(VmHooks::showEmote)(row.number("emote"_n), row.number("object"_n, 2), length);
  // The script rests for the same length that the hook was given, so the next command does not run
  // while the emote is still meant to be up.
  vm.pauseFrames(length);
}

}  // namespace

void addStageCommands(CommandList& list) {
  list.pass({"faceplayer"}, VmHooks::facePlayer);
  list.pass({"faceobject"}, VmHooks::faceObject, {{"a"_n}, {"b"_n}});
  list.add({"turnobject"}, [](Vm& vm, const ScriptRow& row) {
    // Only the object may be 0xfe here. The facing goes through Movement::dir, because the hook
    // takes a direction rather than the row's raw number.
    vm.hook(VmHooks::turnObject)(orLastTalked(vm, row.number("object"_n)), Movement::dir(row.number("facing"_n, 2)));
  });
  list.add({"applymovement"}, [](Vm& vm, const ScriptRow& row) { moveByBytes(vm, row, row.number("object"_n)); });
  // Takes the object from the state instead of the row, and falls back to object 1 when no integer
  // is kept there.
  list.add({"applymovementlasttalked"},
           [](Vm& vm, const ScriptRow& row) { moveByBytes(vm, row, vm.state().lastTalked().integer(1)); });
  list.pass({"follow", "follownotexact"}, VmHooks::follow, {{"a"_n}, {"b"_n}});
  list.pass({"stopfollow"}, VmHooks::stopFollow);
  list.add({"disappear"}, [](Vm& vm, const ScriptRow& row) {
    vm.hook(VmHooks::disappear)(orLastTalked(vm, row.operand("object"_n)));
  });
  list.pass({"appear"}, VmHooks::appear, {{"object"_n}});
  list.pass({"moveobject"}, VmHooks::moveObject, {{"object"_n}, {"x"_n}, {"y"_n}});
  list.ignore({"writeobjectxy"});
  // Changes whom 0xfe means for later turnobject and disappear rows, and whom
  // applymovementlasttalked moves.
  list.add({"setlasttalked"}, [](Vm& vm, const ScriptRow& row) { vm.state().lastTalked(row.operand("object"_n)); });
  list.add({"variablesprite"}, fillVariableSprite);
  list.add({"loademote"}, rememberEmote);
  list.add({"showemote"}, holdEmote);

  list.pass({"cry"}, VmHooks::cry, {CommandList::word("id"_n)});
  list.pass({"playsound"}, VmHooks::playSound, {CommandList::word("id"_n)});
  list.pass({"playmusic"}, VmHooks::playMusic, {CommandList::word("id"_n)});
  list.pass({"playmapmusic"}, VmHooks::playMapMusic);
  list.pass({"warpsound"}, VmHooks::warpSound);
  list.add({"waitsfx"}, [](Vm& vm, const ScriptRow&) { vm.waitForSounds(); });
  list.add({"musicfadeout"}, [](Vm& vm, const ScriptRow& row) {
    constexpr int WITHOUT_FADE_IN = 0x7f;
    // The mask drops the top bit and leaves the other seven as the fade: 0x88 becomes 0x08.
    vm.hook(VmHooks::fadeOutMusic)(row.word("id"_n), row.number("fade"_n, 3) & WITHOUT_FADE_IN);
  });
  list.add({"dontrestartmapmusic"}, [](Vm& vm, const ScriptRow&) {
    vm.state().dontRestartMapMusic(true);
    vm.hook(VmHooks::dontRestartMapMusic)();
  });
}

}  // namespace kirvane::gen2
