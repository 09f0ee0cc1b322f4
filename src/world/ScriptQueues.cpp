/*
 * Runs one main script at a time, with a queue behind it, and up to `PARALLEL_SLOTS` others beside
 * it. `entryFor` turns rows or a name into an entry; `startPending` feeds entries to the main
 * runner, while `fillSlots` gives each parallel one a runner of its own. The lists lie on the
 * overworld's face, where scripts and mods can reach them too, so they are looked up by name each
 * time.
 */
#include "world/ScriptQueues.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "script/MapScripts.h"
#include "world/OverworldController.h"

namespace kirvane {

ScriptQueues::ScriptQueues(OverworldController& world)
    : world_(world), runner_(Held<ScriptRunner>::make(world.game().face(), world.face())) {
  world.face().set("runner"_n, runner_.face());
  // Besides stopping the runner this creates the empty lists, which must exist before anything is
  // appended.
  endAll();
}

ScriptQueues::~ScriptQueues() {
  endAll();
}

Table ScriptQueues::list(const Name& name) const {
  return world_.face().table(name);
}

// A named script belongs to whoever wrote it, not to whoever starts it. Absent for one that nobody wrote.
Table ScriptQueues::entryFor(const Value& rowsOrName, const Table& extras) const {
  // The extras are copied, because a source may be added below and the caller's table must not
  // change.
  Table rows(rowsOrName), all = Merge::shallowCopy(extras);
  const std::string reference = rowsOrName.text();
  // The first slash divides map from name: "LAB/intro/2" is the script "intro/2" of LAB. Text
  // without a slash gives no rows and ends in the warning.
  if (const size_t slash = reference.find('/'); slash != reference.npos) {
    const Table data = world_.game().data();
    const std::string mapId = reference.substr(0, slash), name = reference.substr(slash + 1);
    rows = Table(MapScripts::namedScript(data, mapId, name));
    if (const Table source = MapScripts::namedSource(data, mapId, name); !source.absent()) all.set("source"_n, source);
  }
  if (!rows.absent()) return Table::make({{"script"_n, rows}, {"extra"_n, all}});
  Logger::warn("script: no script '%s' to start", rowsOrName);
  return {};
}

void ScriptQueues::queue(const Value& rowsOrName, const Table& extras) {
  if (world_.byMod("queueScript"_n, rowsOrName, extras)) return;
  if (const Table entry = entryFor(rowsOrName, extras); !entry.absent()) list("pendingScripts"_n).append(entry);
}

void ScriptQueues::startPending() {
  // The entry is taken off only when the runner is idle, so scripts run one by one in the order
  // they were queued.
  if (runner().isRunning()) return;
  const Table entry(list("pendingScripts"_n).remove(1));
  if (!entry.absent()) runner().run(entry.table("script"_n), entry.table("extra"_n));
}

void ScriptQueues::startParallel(const Value& rowsOrName, const Table& extras) {
  if (world_.byMod("startParallel"_n, rowsOrName, extras)) return;
  const Table entry = entryFor(rowsOrName, extras);
  if (entry.absent()) return;
  list("parallelQueue"_n).append(entry);
  fillSlots();
}

// One that ends at once keeps its slot until the next step: a script that starts itself cannot hold the game up.
void ScriptQueues::fillSlots() {
  while (list("parallelQueue"_n).length() > 0 && list("parallelRunners"_n).length() < PARALLEL_SLOTS) {
    const Table entry(list("parallelQueue"_n).remove(1));
    const auto parallel = Held<ScriptRunner>::make(world_.game().face(), world_.face());
    parallel.face().set("parallel"_n, true);
    // Listed before it runs, because the script may call `startParallel` itself, and the
    // `fillSlots` inside that call must count this slot as taken.
    list("parallelRunners"_n).append(parallel.face());
    parallel->run(entry.table("script"_n), entry.table("extra"_n));
  }
}

void ScriptQueues::killParallel(const Table& runner) {
  if (world_.byMod("killParallel"_n, runner)) return;
  // Only a listed runner goes on from here, so killing one a second time does nothing.
  if (!removeFrom(list("parallelRunners"_n), runner)) return;
  Table locks = list("npcMoveLocks"_n);
  // Only the locks that this runner holds are released; those of other scripts stay.
  for (const auto& [npc, holder] : locks.entries())
    if (holder.is(runner)) locks.set(npc, {});
  if (auto* parallel = objectOf<ScriptRunner>(runner)) parallel->stop();
}

void ScriptQueues::updateParallel() {
  for (const Table& face : recordsOf(list("parallelRunners"_n))) {
    auto* parallel = objectOf<ScriptRunner>(face);
    if (parallel) parallel->update();
    // An entry with no native runner behind it is removed as well, or it would hold its slot for
    // good.
    if (!parallel || !parallel->isRunning()) killParallel(face);
  }
  // Comes after the loop, so slots freed in this step are filled at once.
  fillSlots();
}

void ScriptQueues::endParallel() {
  for (const Table& face : recordsOf(list("parallelRunners"_n))) killParallel(face);
  // The lists are replaced even after the kills, because a mod may answer `killParallel` itself
  // and leave entries behind.
  for (const Name& name : {"parallelRunners"_n, "parallelQueue"_n, "npcMoveLocks"_n})
    world_.face().set(name, Table::make());
}

void ScriptQueues::endAll() {
  runner().stop();
  endParallel();
  world_.face().set("pendingScripts"_n, Table::make());
}

}  // namespace kirvane
