// What mods see of the loader.
#include "base/Method.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "mods/api/ModCommons.h"
#include "mods/loader/Loader.h"
#include "mods/manager/ManagerState.h"

namespace kirvane {

namespace {

// Wraps a callback that takes the loader itself, so that it can stand in the class table beside
// plain member methods. The cast is unchecked: it holds because these methods are only listed in
// the loader's own class.
template <class Run>
ObjectClass::Method onLoader(Run run) {
  return [run](Object& loader, const Values& given) { return asValues(run(static_cast<Loader&>(loader), given)); };
}

// A mod may have a manager of its own in place of ours. While one is open, it switches as the player says there.
bool isManagerOpen(const Game* game) {
  // Places on the stack count from 1, so the walk goes from the top down to 1. Without a game the
  // count is 0 and the answer is false. A manager lying under another screen still counts as open.
  for (int at = game ? game->stack().count() : 0; at > 0; at--)
    if (game->stack().at(at).get("screenId"_n).is(ManagerState::ID)) return true;
  return false;
}

// Mods get two answers: whether the switch was taken, and whether it was stored. So refused gives
// false, false; thisBootOnly gives true, false; stored gives true, true.
Values toggleAnswer(Loader::Toggled outcome) {
  return {outcome != Loader::Toggled::refused, outcome == Loader::Toggled::stored};
}

// Slot 0 is left unread: these are plain functions, so what the mod passes for the bus itself
// comes first and the real arguments start at 1. The loader's own methods get their object apart
// and count from 0.
Value listen(Function (EventBus::*way)(const Value&, const Value&, const Value&, const Value&), EventBus& bus,
             const Values& given) {
  // The calling mod is handed along as the owner of the subscription; a call from outside any mod
  // passes an absent value.
  return (bus.*way)(given[1], given[2], given[3], orAbsent(ModCode::caller()));
}

// What mods subscribe to here goes with them.
Table busFace(const std::shared_ptr<EventBus>& events) {
  // Mods may keep these functions for longer than the loader lives, so each holds the bus weakly.
  // The lock keeps it alive for the length of one call; once the bus is gone, a call does nothing
  // and returns no values.
  const auto onBus = [held = std::weak_ptr(events)](Value (*run)(EventBus&, const Values&)) {
    return Function([held, run](const Values& given) {
      const auto bus = held.lock();
      return bus ? Values{run(*bus, given)} : Values{};
    });
  };
  using Given = const Values&;
  return Table::make(
      {{"on"_n, onBus([](EventBus& bus, Given all) { return listen(&EventBus::on, bus, all); })},
       {"once"_n, onBus([](EventBus& bus, Given all) { return listen(&EventBus::once, bus, all); })},
       {"emit"_n, onBus([](EventBus& bus, Given all) { return bus.emit(all[1].text(), all[2]), Value(); })},
       {"seal"_n, onBus([](EventBus&, Given) { return Value(); })}});  // it stays open all the same
}

}  // namespace

// The methods that mods can call on the loader. The table is built on the first call in each
// thread and then shared. The callbacks may reach private members because they are written inside
// a member function.
const ObjectClass& Loader::type() {
  using Given = const Values&;
  static thread_local const ObjectClass shown{
      {"status"_n, method(&Loader::status)},
      {"cartStatus"_n, onLoader([](Loader& loader, Given) { return loader.cart_ ? loader.cart_->record() : Table(); })},
      {"optionSchemaFor"_n, method(&Loader::optionSchemaFor)},
      {"setEnabled"_n, onLoader([](Loader& loader, Given given) {
         // A mod's call counts only while a manager is on the stack, since only then can it stand
         // for the player's own choice. Otherwise the answer is false, false and nothing changes.
         // Forcing a mod, below, keeps the same rule.
         return toggleAnswer(isManagerOpen(loader.options_.game) ? loader.setEnabled(given[0].text(), given[1].truthy())
                                                                 : Toggled::refused);
       })},
      {"setGen2Forced"_n, onLoader([](Loader& loader, Given given) {
         return toggleAnswer(isManagerOpen(loader.options_.game)
                                 ? loader.setGen2Forced(given[0].text(), given[1].truthy())
                                 : Toggled::refused);
       })},
      {"legacyReport"_n,
       onLoader([](Loader& loader, Given given) { return loader.commons_->services.legacyReport(given[0]); })},
      {"isGen2Forced"_n, method(&Loader::isGen2Forced)}};
  return shown;
}

// Fills the table that mods read as fields. It needs the final list of loaded mods, and it is the
// place where the order is filled: a second call would append every id again.
void Loader::showFields() {
  Table shown = face(), records = Table::make(), running = Table::make();
  // In Lua, a metatable with this field hides itself: getmetatable returns the text, and
  // setmetatable raises an error.
  shown.meta().set("__metatable"_n, "private mod loader");
  for (const auto& [id, mod] : roster().all())
    records.set(Value(id), Table::make({{"manifest"_n, mod.manifest.record()},
                                        {"path"_n, mod.manifest.path},
                                        {"enabled"_n, mod.enabled},
                                        {"state"_n, stateName(mod.state)},
                                        {"failed"_n, mod.failed},
                                        {"failure"_n, orAbsent(mod.failure)},
                                        {"skipReason"_n, orAbsent(mod.skipReason)},
                                        {"forcedGen2"_n, mod.forcedGen2 ? Value(true) : Value()}}));
  // The running list holds the very tables that stand in the records, so a field changed in one
  // shows in the other, though not in the roster.
  for (const ModRecord* mod : loaded_) {
    order_.append(mod->id());
    running.append(records.get(Value(mod->id())));
  }
  with(shown, {{"mods"_n, records},
               {"loaded"_n, running},
               {"order"_n, order_},
               {"errors"_n, errors()},
               {"generation"_n, generation()},
               {"modOptions"_n, modOptions()},
               {"exports"_n, commons_->exports},
               {"events"_n, busFace(commons_->events)}});
}

// Built afresh from the roster on each call, so it follows states that have changed since the
// fields were filled. The running list here goes by id, as the roster's map does; the order of
// loading is in the order field, which is empty until showFields has run.
Table Loader::status() const {
  Table available = Table::make(), running = Table::make();
  for (const auto& [id, mod] : roster().all()) {
    const Table entry = with(mod.manifest.record(), {{"enabled"_n, mod.enabled},
                                                     {"safeMode"_n, safeMode()},
                                                     {"state"_n, stateName(mod.state)},
                                                     {"error"_n, orAbsent(mod.failure)},
                                                     {"note"_n, orAbsent(mod.skipReason)},
                                                     {"gen2Forced"_n, isGen2Forced(id)}});
    available.append(entry);
    if (mod.state == ModState::loaded) running.append(entry);
  }
  return Table::make({{"available"_n, available},
                      {"loaded"_n, running},
                      {"errors"_n, errors()},
                      {"order"_n, order_},
                      {"cart"_n, cart_ ? cart_->record() : Table()}});
}

}  // namespace kirvane
