/*
 * Builds both hook tables for one world by letting each subject add its share to the same Hooks,
 * bound to the world's face.
 */
#include "world/gen2/hooks/Hooks.h"

#include "world/gen2/World.h"

namespace kirvane::gen2 {

Hooks Hooks::of(World& world) {
  Hooks hooks(world.face());
  addBoxHooks(world, hooks);
  addFightHooks(world, hooks);
  addMapHooks(world, hooks);
  addMenuHooks(world, hooks);
  addObjectHooks(world, hooks);
  addPhoneHooks(world, hooks);
  addPossessionHooks(world, hooks);
  addShowHooks(world, hooks);
  addSoundHooks(world, hooks);
  addStateHooks(world, hooks);
  return hooks;
}

}  // namespace kirvane::gen2
