// The first generation's script runner, as handles on the one machine that the world has.
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "mods/gen2/Facade.h"
#include "script/ScriptRows.h"
#include "script/gen2/VmState.h"

namespace kirvane::gen2 {

namespace {

// Pairs of a method name and the reason it is not served. runnerMethods() makes an unbacked method
// of each, so the name can still be found on a handle.
constexpr Unbacked REFUSED_OF_RUNNER[] = {
    {"resume", "the world drives the machine, and a second driver would dispatch a pending request twice"},
    {"update", "the world updates the machine every frame, and a second update would end every pause early"},
    {"exec", "wrap the script.command hook, which both generations raise around one row with (ctx, name, args)"},
    {"yield", "a verb blocks with ctx.vm:waitFrames(n) or ctx.vm:showText(key)"},
    {"makeContext", "the machine builds its own ctx, which carries no game, save, overworld or runner"},
};

Table validateForSecondGeneration(const Value& script, const Function& lookup) {
  return listFrom(ScriptRows::validate(script, [&](const std::string& verb) {
    // A lookup given by the mod decides alone. Only without one is the verb sought among the
    // commands in the live game's data.
    if (!lookup.absent()) return lookup({verb})[0].truthy();
    return !Facade::live().table("data"_n).table("commands"_n).get(Value(verb)).absent();
  }));
}

Table runnerMethods(Facade facade) {
  const Function run([facade](const Values& given) {
    if (!given[2].absent())
      facade.warnOnce("runner.run.extra",
                      "[%s] runner:run's `extra` is unserved on Orvo: the VM builds its own ctx and there is no "
                      "afterScript / onDone drain");
    const Table machine = Table(given[0]).table("vm"_n);
    // False covers both a handle without a machine and a machine that did not accept the script.
    return Values{!machine.absent() && machine.call("start"_n, {given[1]})[0].truthy()};
  });
  // The plus turns the lambda into a plain function pointer.
  const Function isRunning = plainFunction(+[](Table handle) {
    const Table machine = handle.table("vm"_n);
    return !machine.absent() && machine.call("running"_n, {})[0].truthy();
  });
  Table methods = Table::make({{"run"_n, run}, {"isRunning"_n, isRunning}});
  for (const auto& [member, why] : REFUSED_OF_RUNNER)
    methods.set(Value(member), facade.unbacked(std::string("runner:") + member, why));
  return methods;
}

// Answers the keys that a handle does not hold itself. Its vm and world are ordinary members and
// are found without coming here.
Value memberOfHandle(Facade facade, const Table& methods, const Table& handle, const Value& key) {
  const std::string name = key.text();
  const VmState machine(handle.get("vm"_n));
  if (name == "game") return Facade::live();
  if (name == "overworld") return handle.get("world"_n);
  if (name == "co" || name == "ctx") return machine.get(key);
  if (name == "waitingFrames") return machine.waitLeft();
  // Warns and then falls through to the methods, which have no such name, so the answer is absent.
  if (name == "parallel")
    facade.warnOnce("runner.parallel",
                    "[%s] runner.parallel has no Gen 2 backing: there is one script frame, and the VM ignores the "
                    "foreground and blocking flags of rows");
  if (name == "waitingCheck")
    facade.warnOnce("runner.waitingCheck",
                    "[%s] runner.waitingCheck has no Gen 2 backing: the Gen 2 VM parks on a TYPED REQUEST the World "
                    "resumes, with no polling model");
  return methods.get(key);
}

}  // namespace

Table buildScriptRunner(Facade facade) {
  // The methods are built once here and shared by the handles, which differ only in their vm and
  // world.
  const Function lookUp([facade, methods = runnerMethods(facade)](const Values& given) {
    return Values{memberOfHandle(facade, methods, Table(given[0]), given[1])};
  });
  const Function make([lookUp](const Values& given) {
    Table world(given[1]);
    // A world that already has a machine is used as given. Otherwise the live game's world takes
    // its place, or that of the game in the first argument when none is live. If that one has no
    // machine either, the error below is raised.
    if (world.get("vm"_n).absent())
      world = (Facade::live().absent() ? Table(given[0]) : Facade::live()).table("world"_n);
    if (world.get("vm"_n).absent())
      throw Error(
          "src.script.ScriptRunner: Orvo has one script frame and it does not exist yet; take it after the game.ready "
          "event");
    // The machine is stored as it is now, so a handle goes on using this one even if the world is
    // later given another.
    Table handle = Table::make({{"vm"_n, world.get("vm"_n)}, {"world"_n, world}});
    // The lookup runs at each read of a missing key, so values such as waitingFrames are current
    // and not copies from when the handle was made.
    handle.meta(Table::make({{"__index"_n, lookUp}}));
    return Values{handle};
  });
  return Table::make({{"scanLabels"_n, plainFunction(ScriptRows::scanLabels)},
                      {"validate"_n, plainFunction(validateForSecondGeneration)},
                      {"new"_n, make}});
}

}  // namespace kirvane::gen2
