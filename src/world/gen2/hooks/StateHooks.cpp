// Flags, variables, routines, and the game as a whole.
#include "base/Tables.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "map/gen2/Context.h"
#include "render/color/GbcPalette.h"
#include "save/Playthrough.h"
#include "save/gen2/SaveFile.h"
#include "systems/gen2/AutoInput.h"
#include "systems/gen2/wild/Swarm.h"
#include "ui/field/Saving.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Variables.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

void addGameHooks(World& world, Hooks& hooks) {
  // The world is set as a plain value, while save and data below are functions that are asked anew
  // each time.
  hooks.forSpecials.set(SpecialHooks::world, world.face());
  hooks.special(SpecialHooks::save, [&world] { return world.save(); });
  hooks.special(SpecialHooks::data, [&world] { return world.game().data(); });
  hooks.special(SpecialHooks::colorMode, [] { return GbcPalette::mode(); });
  // A guest comes only by an exchange between two consoles, which there is not.
  hooks.special(SpecialHooks::hasCustomTrainer, [] { return false; });
  // 1 for the version with the id "nuvrin" and 0 for every other, as scripts compare numbers.
  hooks.script(VmHooks::oznVersion, [] { return GameVersion::active().id == "nuvrin" ? 1 : 0; });

  // The file is loaded only to learn whether that works; what was loaded is dropped.
  hooks.script(VmHooks::checkSave, [] { return static_cast<bool>(SaveFile().load()); });
  // Two answers, because a file can exist without belonging to the running game: a save of another
  // playthrough gives true and false.
  hooks.special(SpecialHooks::saveFileState, [&world] {
    return Values{SaveFile().exists(), Playthrough(world.save()).isStored()};
  });
  // The answer comes through `done` and not as a return value. Specials pass the question first,
  // the function called here takes it last.
  hooks.special(SpecialHooks::mayReplaceSavedGame, [&world](const std::string& question, const Function& done) {
    mayReplaceSavedGame(world.game(), done, question);
  });
  hooks.special(SpecialHooks::writeSave, [&world] { return world.game().writeSave(); });
  hooks.special(SpecialHooks::softReset, [&world] { world.game().returnToOpening(); });

  // The return type has to be spelled out. Without it the lambda would return a copy of the
  // AutoInput, and start and stop would act on that copy alone.
  const auto buttons = [&world]() -> AutoInput& { return Context(world.game()).autoInput(); };
  hooks.script(VmHooks::autoInputStream, [buttons](const std::string& name) { buttons().start(name); });
  hooks.script(VmHooks::autoInput, [buttons](int bank, int address) { buttons().startPointer(bank, address); });
  hooks.script(VmHooks::stopAutoInput, [buttons] { buttons().stop(); });
}

}  // namespace

void addStateHooks(World& world, Hooks& hooks) {
  addGameHooks(world, hooks);
  hooks.script(VmHooks::getEngineFlag, [&world](const Value& flag) { return world.engineFlags().get(flag); });
  hooks.both(VmHooks::setEngineFlag, [&world](const Value& flag, bool on) { world.engineFlags().set(flag, on); });
  // A variable that gives no value reaches the script as absent and not as 0, which could be a
  // real reading.
  hooks.script(VmHooks::readVar, [&world](int variable) { return orAbsent(world.variables().read(variable)); });
  hooks.script(VmHooks::writeVar, [&world](int variable, int byte) { world.variables().write(variable, byte); });
  hooks.script(VmHooks::getTimeOfDay, [&world] { return world.variables().timeOfDay(); });
  // A routine that returns nothing gives the script an absent value, in the same way as readVar.
  hooks.script(VmHooks::callAsm, [&world](const std::string& label, int bank, int address) {
    return orAbsent(world.routines().run(label, bank, address));
  });
  hooks.script(VmHooks::setSwarm, [&world](int group, int number, int kind) {
    // A group and number that belong to no map give an empty name, and then the swarm stays as it
    // was.
    if (const std::string map = world.numbers().map(group, number); !map.empty())
      Swarm(world.save()).set(map, Swarm::kindOf(kind));
  });
}

}  // namespace kirvane::gen2
