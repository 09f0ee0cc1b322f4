// What mods see of the loader.
#include "base/Fields.h"
#include "base/Method.h"
#include "base/OrAbsent.h"
#include "hooks/Runtime.h"
#include "mods/api/ModCommons.h"
#include "mods/loader/Loader.h"

namespace kirvane {

namespace {

Values toggleAnswer(Loader::Toggled outcome) {
  return {outcome != Loader::Toggled::refused, outcome == Loader::Toggled::stored};
}

template <class Run>
ObjectClass::Method onLoader(Run run) {
  return [run](Object& loader, const Values& given) { return asValues(run(static_cast<Loader&>(loader), given)); };
}

// What an entry subscribes to here goes with that mod, should it fail.
Table busFace(const std::shared_ptr<EventBus>& events) {
  const auto onBus = [held = std::weak_ptr(events)](Value (*run)(EventBus&, const Values&)) {
    return Function([held, run](const Values& given) {
      const auto bus = held.lock();
      return bus ? Values{run(*bus, given)} : Values{};
    });
  };
  using Given = const Values&;
  return Table::make(
      {{"on"_n,
        onBus([](EventBus& bus, Given all) -> Value { return bus.on(all[1], all[2], all[3], Runtime::currentMod); })},
       {"once"_n,
        onBus([](EventBus& bus, Given all) -> Value { return bus.once(all[1], all[2], all[3], Runtime::currentMod); })},
       {"emit"_n, onBus([](EventBus& bus, Given all) { return bus.emit(all[1].text(), all[2]), Value(); })},
       // Older mods call it. The bus stays open all the same.
       {"seal"_n, onBus([](EventBus&, Given) { return Value(); })}});
}

}  // namespace

const ObjectClass& Loader::type() {
  using Given = const Values&;
  static thread_local const ObjectClass shown{
      {"status"_n, method(&Loader::status)},
      {"cartStatus"_n, onLoader([](Loader& loader, Given) { return loader.cart_ ? loader.cart_->record() : Table(); })},
      {"optionSchemaFor"_n, method(&Loader::optionSchemaFor)},
      {"setEnabled"_n, onLoader([](Loader& loader, Given given) {
         return toggleAnswer(loader.setEnabled(given[0].text(), given[1].truthy()));
       })},
      {"setGen2Forced"_n, onLoader([](Loader& loader, Given given) {
         return toggleAnswer(loader.setGen2Forced(given[0].text(), given[1].truthy()));
       })},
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
               {"modOptions"_n, modOptions()},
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
