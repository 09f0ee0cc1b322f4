/*
 * Owns the script machine and the line of scripts that wait for it. start runs a script at once if
 * the machine is free, queue sets one aside, and startQueued begins the next. update drives the
 * machine and, once a run is over, clears its key and tidies up the windows, the fade, the
 * following, the calls and the people. Until then busy stays true, so even a script that was over
 * within start is tidied up after.
 */
#include "world/gen2/Scripts.h"

#include "base/Fiber.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "world/gen2/Calls.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/ScriptBoxes.h"
#include "world/gen2/Steps.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

Table scriptRow(const char* op, std::initializer_list<std::pair<Name, Value>> operands) {
  return with(Table::make({{"op"_n, op}}), operands);
}

void Scripts::open() {
  const Data data = world_.data();
  Hooks hooks = Hooks::of(world_);
  with(hooks.forScripts,
       {{VmHooks::eventTables, data.eventTables()}, {VmHooks::commands, world_.game().data().get("commands"_n)}});
  vm_ = Held<Vm>::make(data.scripts(), data.scriptText(), Table(world_.get("events"_n)), hooks.forScripts);
  state().specials(hooks.forSpecials);
  state().specialOrder(data.constants().table("specialOrder"_n));
  vm()->restoreMem(world_.save().table("scriptMem"_n));
  world_.set("vm"_n, vm_->face());
}

void Scripts::close() {
  // The machine is closed but not destroyed, so vm() still gives it; only the waiting scripts are
  // forgotten.
  queued_.clear();
  if (vm_) vm()->close();
}

// The machine keeps the key of its last run, also of one that a mod has started and that was over before our next step.
bool Scripts::busy() const {
  return vm_ && (running() || !state().ctxKey().absent());
}

bool Scripts::start(const Value& script) {
  if (!vm_ || running() || script.absent()) return false;
  bool started = true;  // one that raises has begun all the same
  world_.contain("script", [&] { started = vm()->start(script); });
  return started;
}

bool Scripts::startStandard(const std::string& label) {
  return start(world_.numbers().standardScript(label));
}

void Scripts::queue(const Value& script) {
  if (vm_ && !script.absent()) queued_.push_back(script);
}

bool Scripts::startQueued() {
  if (!vm_) return false;
  if (const Value deferred = state().deferred(); !deferred.absent()) {
    // Taken out before it starts, so that it can't begin twice. If it is refused it is gone, and
    // the queue has its turn.
    state().deferred({});
    if (start(deferred)) return true;
  }
  // A script that is refused is dropped and the next one tried. Call this only while no script
  // runs: start would refuse them one after another and the queue would be emptied.
  while (!queued_.empty()) {
    const Value script = queued_.front();
    queued_.pop_front();
    if (start(script)) return true;
  }
  return false;
}

void Scripts::runCallbacks(const char* kind) {
  if (!vm_) return;
  for (const MapEvent& callback : ListOf<MapEvent>(world_.map().def().callbacks()))
    if (callback.get("callback"_n).is(kind))
      world_.contain("map callback", [&] { vm()->runCallback(callback.script()); });
}

void Scripts::update() {
  if (!busy()) return;
  world_.contain("script", [&] { vm()->update(); });
  if (running()) return;
  // From here on busy() is false, unless something below starts a script. The key must go, or this
  // tidying would be repeated at each update.
  state().ctxKey({});
  world_.boxes().clear();
  world_.effects().liftFade();
  world_.movements().stopFollow();
  world_.calls().scriptEnded();
  world_.people().scriptEnded();
  // Only marks the look as due; Steps makes it the next time it goes through what is waiting.
  world_.steps().lookAround();
}

void Scripts::hold(int frames) {
  // Outside a fiber there is nothing that could be suspended, so the call then does nothing.
  if (running() && Fiber::inside() && !state().ctxKind().is("callback")) vm()->waitFrames(frames);
}

}  // namespace kirvane::gen2
