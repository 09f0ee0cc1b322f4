/*
 * Hands mods one table for each served name in a session, and takes back what they wrote into it.
 * resolve() builds a table on the first request, and Facade::borrow() records its contents before
 * a mod can get hold of it. A request with a mod id also records who asked and how the borrowed
 * tables looked then, which is what rollback() works from. endSession() works from the first
 * record instead: it restores the tables, empties the world's seams and leaves an empty session.
 * The lists of claimants live outside the session.
 */
#include "mods/gen2/Gen2Compat.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/Merge.h"
#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "base/text/Join.h"
#include "mods/gen2/Served.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

namespace {

// A table, and what it was like at some moment.
struct TableState {
  // The copy is shallow, so a nested table needs a state of its own. The other two are initialised
  // from table, which must stay declared first.
  Table table, members = Merge::shallowCopy(table), meta = table.meta();
};

struct CompatSession {
  std::function<Value()> game;
  std::map<std::string, Table> built;
  std::map<std::string, std::vector<Table>> writable;           // by served name
  std::vector<TableState> pristine;                             // of all that was borrowed
  std::map<std::string, std::vector<TableState>> beforeTaking;  // by mod
};

CompatSession& compatSession() {
  static thread_local CompatSession only;
  return only;
}

std::vector<std::string>& claimantsOf(const std::string& name) {
  static std::map<std::string, std::vector<std::string>> claimants;
  return claimants[name];
}

bool keepsStateOf(const std::vector<TableState>& states, const Table& table) {
  return std::ranges::any_of(states, [&](const TableState& state) { return state.table.is(table); });
}

// The first record wins, so borrowing a table again after a patch does not replace it.
void keepPristine(const Table& table) {
  std::vector<TableState>& states = compatSession().pristine;
  if (table.absent() || keepsStateOf(states, table)) return;
  // Recorded before its members are visited, so that tables which refer to each other do not
  // recurse for ever.
  states.push_back({table});
  for (const auto& [key, member] : table.entries()) keepPristine(Table(member));
}

// A table already recorded for this mod is not recorded again. If mod A has patched a function and
// mod B then takes the table, B's record holds A's function, and a rollback of B puts that one
// back.
void noteClaim(const std::string& name, const std::string& modId) {
  if (std::vector<std::string>& ids = claimantsOf(name); !std::ranges::count(ids, modId)) ids.push_back(modId);
  std::vector<TableState>& states = compatSession().beforeTaking[modId];
  for (const Table& table : compatSession().writable[name])
    if (!keepsStateOf(states, table)) states.push_back({table});
}

Table servedModules() {
  std::set<std::string> names;
  for (const ServedName& served : ServedName::all()) names.insert(served.name);
  return listFrom(names);
}

Table coverageOf(const std::string& name) {
  const ServedName* served = ServedName::named(name);
  return served ? served->coverage() : Table();
}

Value statusOfMember(const std::string& name, const Value& member) {
  const ServedName* served = ServedName::named(name);
  return served ? served->members().get(member) : Value();
}

}  // namespace

void Gen2Compat::bind(std::function<Value()> game) {
  compatSession().game = std::move(game);
}

bool Gen2Compat::isBound() {
  return bool(compatSession().game);
}

void Gen2Compat::endSession() {
  for (TableState& state : compatSession().pristine) {
    // Keys that a mod has added go only by being cleared here; laying the old members over would
    // leave them.
    for (const auto& [key, member] : state.table.entries()) state.table.set(key, {});
    Merge::layOver(state.table, state.members);
    state.table.meta(state.meta);
  }
  World::seams() = {};
  compatSession() = {};
}

void Gen2Compat::rollback(const std::string& modId) {
  const std::string tag = "[" + modId + "] ";
  // Only functions tagged with this mod's id are put back. For the id foo the tag is [foo] with a
  // space after it, and a key that had no member when foo took the table becomes absent.
  for (TableState& state : compatSession().beforeTaking[modId])
    for (const auto& [key, member] : state.table.entries())
      if (member.kind() == Kind::function && ModCode::tagOf(Function(member)) == tag)
        state.table.set(key, state.members.get(key));
}

bool Gen2Compat::serves(std::string_view name) {
  return ServedName::named(name);
}

Table Gen2Compat::resolve(std::string_view name, const std::string& modId) {
  const ServedName* served = ServedName::named(name);
  if (!served) return {};
  std::map<std::string, Table>& built = compatSession().built;
  if (!built.contains(served->name)) {
    // If the build throws, nothing has been stored under the name and the next request builds
    // again.
    const Facade facade(served->name);
    built.emplace(served->name, facade.borrow(served->build(facade)));
    static std::set<std::string> told;
    if (told.insert(served->name).second)
      Logger::info("gen2 facade: %s -> %s", served->name, served->target ? served->target : "nil");
  }
  // Comes after the build, because noteClaim() records the tables that borrow() has listed under
  // this name.
  if (!modId.empty()) noteClaim(served->name, modId);
  return built.at(served->name);
}

Table Gen2Compat::face(const Take& take) {
  // An unserved name answers an absent table without asking take.
  const auto taken = [take](const std::string& name) { return Values{serves(name) ? take(name) : Table()}; };
  Table adapters = Table::make();
  for (const ServedName& served : ServedName::all()) {
    const Function builder([taken, name = served.name](const Values&) { return taken(name); });
    adapters.set(Value(served.name), served.isBareAlias ? Value(served.target) : Value(builder));
  }
  return Table::make({{"COVERAGE_VERSION"_n, COVERAGE_VERSION},
                      {"STATUS"_n, Table::make({{"BACKED"_n, ServedName::BACKED},
                                                {"WARNED"_n, ServedName::WARNED},
                                                {"ABSENT"_n, ServedName::ABSENT}})},
                      {"ADAPTERS"_n, adapters},
                      {"serves"_n, plainFunction(+[](std::string name) { return serves(name); })},
                      {"resolve"_n, Function([taken](const Values& given) { return taken(given[0].text()); })},
                      {"modules"_n, plainFunction(servedModules)},
                      {"coverage"_n, plainFunction(coverageOf)},
                      {"memberStatus"_n, plainFunction(statusOfMember)}});
}

Table Facade::live() {
  return Gen2Compat::isBound() ? Table(compatSession().game()) : Table();
}

std::string Facade::who() const {
  const std::vector<std::string>& ids = claimantsOf(name_);
  return ids.empty() ? "a gen2compat mod" : joinedBy(", ", ids);
}

Table Facade::borrow(const Table& table) const {
  keepPristine(table);
  compatSession().writable[name_].push_back(table);
  return table;
}

}  // namespace kirvane::gen2
