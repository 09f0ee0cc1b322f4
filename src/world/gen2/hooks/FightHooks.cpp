/*
 * Passes what scripts ask about fights and wild monsters on to the world's Battles, Encounters and
 * Field. Each hook looks its part up when it is called, and those that start a fight hand `done`
 * on with it.
 */
#include "base/Tables.h"
#include "world/gen2/field/Field.h"
#include "world/gen2/fights/Battles.h"
#include "world/gen2/fights/Encounters.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

void addFightHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::startBattle, [&world](const Table& trainer, const Table& wild, const Function& done) {
    world.battles().startBattle(trainer, wild, done);
  });
  hooks.script(VmHooks::lookupTrainer, [&world](const Value& trainerClass, const Value& member) {
    return world.battles().lookupTrainer(trainerClass, member);
  });
  // The second argument is accepted, because the script machine passes it, but has no effect here.
  hooks.script(VmHooks::catchTutorial, [&world](const Table& wild, const Value&, const Function& done) {
    world.battles().catchTutorial(wild, done);
  });
  hooks.special(SpecialHooks::startTowerBattle, [&world](const Table& opponent, const Function& done) {
    return world.battles().startTowerBattle(opponent, done);
  });

  hooks.script(VmHooks::rollWild, [&world] { return world.encounters().rollWild(); });
  // Switching this off stops meetings by step and by lure; rods, trees, rocks and `rollWild` do
  // not ask it.
  hooks.script(VmHooks::setWildEncounters, [&world](bool on) { world.encounters().allow(on); });
  hooks.special(SpecialHooks::rareWildMon, [&world] { return orAbsent(world.encounters().rareWildMon()); });
  hooks.special(SpecialHooks::surfStartStep, [&world](const Monster& swimmer) { world.field().takeToWater(swimmer); });
}

}  // namespace kirvane::gen2
