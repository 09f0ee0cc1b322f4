// The player and the people, as scripts move and dress them.
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/People.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Trainers.h"
#include "world/gen2/Walking.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

// Nothing happens to an object that the map does not have.
void withObject(World& world, int objectId, const std::function<void(Npc)>& change) {
  // The one way by which most hooks here reach an object. It is held before the change, so each
  // change is made to an object already in the script's hands. `change` runs within this call,
  // which is why the callers may capture by reference.
  const Npc npc = world.people().objectEntity(objectId);
  if (npc.absent()) return;
  world.people().hold(npc);
  change(npc);
}

}  // namespace

void addObjectHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::facePlayer, [&world] {
    withObject(world, Npc::LAST_TALKED, [&](Npc npc) {
      // The last one talked to can be the player, who cannot turn towards themselves.
      if (!npc.is(world.player())) npc.facePlayer(world.player());
    });
  });
  hooks.script(VmHooks::turnObject, [&world](int object, const Value& facing) {
    withObject(world, object, [&](Npc npc) { npc.face(neededDirection(facing)); });
  });
  hooks.script(VmHooks::faceObject, [&world](int object, int faced) {
    // Both must be on the map: the one to look at is checked here, the one who turns in
    // `withObject`.
    if (const Npc other = world.people().objectEntity(faced); !other.absent())
      withObject(world, object, [&](Npc npc) { npc.facePlayer(other); });
  });
  hooks.script(VmHooks::appear,
               [&world](int object) { withObject(world, object, [&](Npc npc) { world.people().show(npc, true); }); });
  hooks.script(VmHooks::disappear,
               [&world](int object) { withObject(world, object, [&](Npc npc) { world.people().show(npc, false); }); });
  hooks.script(VmHooks::moveObject, [&world](int object, const Value& x, const Value& y) {
    withObject(world, object, [&](Npc npc) { npc.place(Cell::from(x, y)); });
  });
  // Flags can decide who is there, so the people are rebuilt, but later and not in the middle of
  // the script's step.
  hooks.script(VmHooks::onFlagsChanged, [&world] { world.people().rebuildLater(); });

  hooks.script(VmHooks::applyMovement, [&world](int object, const Table& bytes, const Function& done) {
    // The bytes are copied into a stream that the movement then owns, since it goes on after this
    // call has returned.
    Movements::Bytes stream;
    for (const Value& byte : ListOf<Value>(bytes)) stream.push_back(byte.integer());
    // This does not go through `withObject`: `begin` gets the entity even if it is absent,
    // together with `done`.
    world.movements().begin(world.people().objectEntity(object), std::move(stream), done);
  });
  hooks.script(VmHooks::follow, [&world](int leader, int follower) {
    world.movements().follow(world.people().objectEntity(leader), world.people().objectEntity(follower));
  });
  hooks.script(VmHooks::stopFollow, [&world] { world.movements().stopFollow(); });
  hooks.script(VmHooks::trainerApproach, [&world](const Function& done) { world.trainers().trainerApproach(done); });
  hooks.script(VmHooks::showEmote, [&world](int emote, int object, int length) {
    constexpr int FROM_MEM = 0xff;
    // The value 0xff asks for the emote that the script loaded earlier, which is kept in its
    // state; any other is the emote's own number.
    const int number = emote == FROM_MEM ? world.scripts().state().get("loadedEmote"_n).integer() : emote;
    withObject(world, object,
               [&](Npc npc) { world.effects().showEmote(number, npc, Value(Vm::pauseLength(length)).integer()); });
  });

  hooks.script(VmHooks::variableSprite,
               [&world](int slot, const Value& sprite) { world.people().setVariableSprite(slot, sprite); });
  hooks.special(SpecialHooks::setObjectSprite, [&world](int object, const Value& sprite) {
    withObject(world, object, [&](Npc npc) { npc.set("spriteOverride"_n, sprite); });
    // The override is only a note on the object until `dress` is called.
    world.people().dress();
  });
  hooks.special(SpecialHooks::reloadSprites, [&world](bool withPalettes) {
    // Rebuilds at once, unlike `onFlagsChanged`, so that the palettes are applied to the people as
    // they now are.
    world.people().rebuild();
    if (withPalettes) world.entry().applyPalettes();
  });
  hooks.special(SpecialHooks::updatePlayerSprite, [&world] { world.walking().updatePlayerSprite(); });
  hooks.special(SpecialHooks::setPlayerPalette, [&world](int palette) { world.player().paletteId(palette); });
  hooks.special(SpecialHooks::playerCell, [&world] { return argumentsOf(world.player().cell()); });
}

}  // namespace kirvane::gen2
