/*
 * Finds the evolution that a monster is due for and, as a separate step, rewrites its record. The
 * built-in methods are wrapped as the same kind of record that a mod supplies, so pendingFor runs
 * each row's check in one way, whoever wrote it. What apply gets is a species' id: it does not
 * check the row's conditions again.
 */
#include "kirvane/Evolution.h"

#include "base/Logger.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/Save.h"
#include "kirvane/Stats.h"

namespace kirvane {

namespace {

// recordOf compares triggerKind before it calls fits, so fits only has to test what is particular
// to the method.
struct EvolutionMethod {
  const char* id;
  const char* triggerKind;
  bool (*fits)(const Monster&, const EvolutionRow&, const Table& trigger);
  std::string (*describe)(const EvolutionRow&, const Table& data);
  bool consumesItem = false;
};

constexpr EvolutionMethod EVOLUTION_METHODS[] = {
    {Evolution::LEVEL, "levelup",
     [](const Monster& monster, const EvolutionRow& row, const Table&) { return monster.level() >= row.level(); },
     [](const EvolutionRow& row, const Table&) { return Strings::get("Level %d", row.level()); }},
    {Evolution::ITEM, "item",
     [](const Monster&, const EvolutionRow& row, const Table& trigger) { return trigger.get("item"_n).is(row.item()); },
     [](const EvolutionRow& row, const Table& data) { return Data(data).itemName(row.item()); }, true},
    {Evolution::TRADE, "trade", [](const Monster&, const EvolutionRow&, const Table&) { return true; },
     [](const EvolutionRow&, const Table&) { return Strings::get("Trade"); }},
};

// Both closures keep a reference to the method, so it must outlive the record, as the entries of
// EVOLUTION_METHODS do. They read their arguments by place: check expects game, monster, row and
// trigger, in the order in which pendingFor lists them.
Table recordOf(const EvolutionMethod& method) {
  const Function check([&method](const Values& given) {
    const Table trigger(given[3]);
    return Values{trigger.get("kind"_n).is(method.triggerKind) &&
                  method.fits(Monster(given[1]), EvolutionRow(given[2]), trigger)};
  });
  const Function describe(
      [&method](const Values& given) { return Values{method.describe(EvolutionRow(given[0]), Table(given[1]))}; });
  return Table::make({{"check"_n, check}, {"describe"_n, describe}, {"consumesItem"_n, method.consumesItem}});
}

// When a mod listens, askMods gets the method's own check as a function beside the arguments;
// otherwise that check runs directly. A call that yields nothing counts as false.
bool methodFires(const Table& method, const std::string& id, const Values& arguments) {
  const auto own = [&](const Values& given) {
    return Evolution::methods().call(method, id, "check"_n, given).value_or(Values{false});
  };
  constexpr Name HOOK = "evolution.check"_n;
  return (Runtime::wantsHook(HOOK) ? askMods(HOOK, own, arguments) : own(arguments))[0].truthy();
}

}  // namespace

// Each thread builds its own set on its first call, so threads do not share these records.
const BuiltInRecords& Evolution::methods() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords made("evolution method");
    for (const EvolutionMethod& method : EVOLUTION_METHODS) made.add(method.id, recordOf(method));
    return made;
  }();
  return records;
}

EvolutionRow Evolution::pendingFor(Game& game, const Monster& monster, const Table& trigger) {
  const Table data = game.data();
  // No built-in method has the kind "manual", so without a trigger only a mod can make a row fire.
  const Table asked = trigger.absent() ? Table::make({{"kind"_n, "manual"}}) : trigger;
  for (const EvolutionRow& row : EvolutionRow::of(monster.speciesIn(data))) {
    const Table method = methods().find(data.table("evolution_methods"_n), row.method());
    // This comes before the hook, so a method without a check cannot fire through
    // "evolution.check" either.
    if (method.get("check"_n).kind() != Kind::function) continue;
    // isPossible comes second, so its warning appears only for a row that would have fired; the
    // search then goes on with the next row.
    if (methodFires(method, row.method(), {game.face(), monster, row, asked}) && isPossible(data, row.species()))
      return row;
  }
  return {};
}

bool Evolution::isPossible(const Table& data, const std::string& species) {
  if (!Data(data).species().table(species).absent()) return true;
  Logger::warn("evolution into unknown species %s skipped", species);
  return false;
}

void Evolution::apply(Game& game, Monster monster, const std::string& newSpecies, const std::string& via) {
  const Species species(Data(game.data()).species().get(newSpecies));
  // Raised before the first change, so the monster is left as it was.
  if (species.absent()) throw Error("evolve into unknown species " + newSpecies);
  const std::string fromSpecies = monster.species();
  // Must be read before the new stats go in: at 30 of 50 HP the loss is 20, and with a new maximum
  // of 70 the monster ends at 50.
  const int hpLost = std::max(0, monster.maxHp() - monster.hp());
  monster.set("species"_n, newSpecies);
  monster.set("typeBytes"_n, {});  // an imported monster would be exported with the types that it had before
  monster.stats(Stats::calc(species, monster.level(), monster.dvs(), monster.statExp()));
  monster.hp(std::max(1, monster.maxHp() - hpLost));
  Save(game.save()).markOwned(newSpecies);
  if (!Runtime::wants("kirvane.evolved"_n)) return;
  Runtime::emit("kirvane.evolved"_n, Table::make({{"mon"_n, monster},
                                                  {"fromSpecies"_n, fromSpecies},
                                                  {"toSpecies"_n, newSpecies},
                                                  {"via"_n, via.empty() ? Value() : Value(via)}}));
}

}  // namespace kirvane
