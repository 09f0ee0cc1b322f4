/*
 * Passes events and hook calls from anywhere in the engine to the two buses that `install` puts in
 * place. The buses and the error list are shared by the whole process and have no lock. Until
 * `install`, and after `reset`, events vanish and hooks run their built-in behaviour.
 */
#include "hooks/Runtime.h"

#include "base/SparseLog.h"
#include "base/Tables.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"

namespace kirvane {

namespace {

std::shared_ptr<EventBus> eventBus;
std::shared_ptr<HookBus> hookBus;
Table errorList;

}  // namespace

Value Runtime::currentMod;
bool Runtime::safeMode = false;

void Runtime::install(std::shared_ptr<EventBus> events, std::shared_ptr<HookBus> hooks, const Table& errors) {
  eventBus = std::move(events);
  hookBus = std::move(hooks);
  errorList = errors;
  SparseLog::forget();
}

void Runtime::reset() {
  install(nullptr, nullptr, {});
  currentMod = {};
}

bool Runtime::wants(const Name& event) {
  return eventBus && eventBus->wants(event);
}
void Runtime::emit(const Name& event, const Value& payload) {
  // The copied pointer keeps the bus alive should a listener reset or reinstall during the event.
  if (const auto bus = eventBus) bus->emit(event, payload);
}

bool Runtime::wantsHook(const Name& hook) {
  return hookBus && hookBus->wants(hook);
}
Values Runtime::call(const Name& hook, const Function::Native& builtIn, const Values& arguments) {
  const auto bus = hookBus;  // a reload of the mods may come from within
  return bus ? bus->call(hook, builtIn, arguments) : builtIn(arguments);
}

void Runtime::reportError(const Value& owner, const std::string& message) {
  if (errorList.absent() || owner.absent() || owner.shown() == "base") return;
  const std::string line = owner.shown() + ": " + message;
  // A line that is listed already is not added again, so a failure that repeats shows once.
  if (!isListed(errorList, line)) errorList.append(line);
}

std::shared_ptr<EventBus> Runtime::events() {
  return eventBus;
}
std::shared_ptr<HookBus> Runtime::hooks() {
  return hookBus;
}

}  // namespace kirvane
