// What mods see of the loader.
#include "base/CallSite.h"
#include "base/Merge.h"
#include "base/Method.h"
#include "base/ModCode.h"
#include "base/Recurring.h"
#include "base/Tables.h"
#include "hooks/Runtime.h"
#include "mods/api/ModCommons.h"
#include "mods/loader/Loader.h"

namespace kirvane {

namespace {

template <class Run>
ObjectClass::Method onLoader(Run run) {
  return [run](Object& loader, const Values& given) { return asValues(run(static_cast<Loader&>(loader), given)); };
}

// Whether another mod runs is the player's to say, and its options are too.
Values refuseToSwitch(Loader&, const Values&) {
  Recurring::warn("[%s] mods may look at game.mods, but only the player switches them", ModCode::caller());
  return {false, false};
}

// What is written to it, or to a copy, is lost.
Table copiedWhenRead(const Table& table) {
  const Function read([table](const Values& given) { return Values{Merge::deepCopy(table.get(given[1]))}; });
  const Function write([](const Values&) { return Values{}; });
  Table copies = Table::make();
  copies.meta(Table::make({{"__index"_n, read}, {"__newindex"_n, write}}));
  return copies;
}

Value listen(Function (EventBus::*way)(const Value&, const Value&, const Value&, const Value&), EventBus& bus,
             const Values& given) {
  return (bus.*way)(given[1], given[2], given[3], orAbsent(ModCode::caller()));
}

Value emitOwn(EventBus& bus, const Values& given) {
  const std::string id = ModCode::caller(), name = given[1].text();
  if (!id.empty() && !name.starts_with("mod." + id + "."))
    throw errorAtCaller(formatText("[%s] mods may only emit mod.%s.* events", id, id));
  bus.emit(name, given[2]);
  return {};
}

// Older mods listen and send here. All that they do is done in their name.
Table busFace(const std::shared_ptr<EventBus>& events) {
  const auto onBus = [held = std::weak_ptr(events)](Value (*run)(EventBus&, const Values&)) {
    return Function([held, run](const Values& given) {
      const auto bus = held.lock();
      return bus ? Values{run(*bus, given)} : Values{};
    });
  };
  using Given = const Values&;
  return Table::make({{"on"_n, onBus([](EventBus& bus, Given all) { return listen(&EventBus::on, bus, all); })},
                      {"once"_n, onBus([](EventBus& bus, Given all) { return listen(&EventBus::once, bus, all); })},
                      {"emit"_n, onBus(emitOwn)},
                      {"seal"_n, onBus([](EventBus&, Given) { return Value(); })}});  // it stays open all the same
}

}  // namespace

const ObjectClass& Loader::type() {
  using Given = const Values&;
  static thread_local const ObjectClass shown{
      {"status"_n, method(&Loader::status)},
      {"cartStatus"_n, onLoader([](Loader& loader, Given) { return loader.cart_ ? loader.cart_->record() : Table(); })},
      {"optionSchemaFor"_n,
       onLoader([](Loader& loader, Given given) { return Merge::deepCopy(loader.optionSchemaFor(given[0].text())); })},
      {"setEnabled"_n, onLoader(refuseToSwitch)},
      {"setGen2Forced"_n, onLoader(refuseToSwitch)},
      {"legacyReport"_n,
       onLoader([](Loader& loader, Given given) { return loader.commons_->services.legacyReport(given[0]); })},
      {"isGen2Forced"_n, method(&Loader::isGen2Forced)}};
  return shown;
}

void Loader::showFields() {
  Table shown = face(), records = Table::make();
  shown.meta().set("__metatable"_n, "private mod loader");
  for (const ModRecord* mod : loaded_) {
    order_.append(mod->id());
    records.append(Table::make({{"manifest"_n, mod->manifest.record()},
                                {"path"_n, mod->manifest.path},
                                {"enabled"_n, mod->enabled},
                                {"state"_n, stateName(mod->state)},
                                {"skipReason"_n, orAbsent(mod->skipReason)},
                                {"forcedGen2"_n, mod->forcedGen2 ? Value(true) : Value()}}));
  }
  with(shown, {{"loaded"_n, records},
               {"order"_n, order_},
               {"errors"_n, errors()},
               {"generation"_n, generation()},
               {"modOptions"_n, copiedWhenRead(modOptions())},
               {"exports"_n, commons_->exports},
               {"events"_n, busFace(commons_->events)}});
}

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
