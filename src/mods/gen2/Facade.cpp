/*
 * Holds the warnings and lookups that the served names share. Warning keys are remembered in one
 * set for the whole process, so facades that build the same key share a single warning. The world
 * counts as up only once it has a map, and the pointer lookup goes through the table lookup to
 * keep that rule in one place.
 */
#include "mods/gen2/Facade.h"

#include <set>

#include "base/Method.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

bool Facade::isNewWarning(const std::string& key) {
  static std::set<std::string> warned;
  return warned.insert(key).second;
}

Table Facade::liveWorldFace(const std::string& member) const {
  const Table world = live().table("world"_n);
  if (!world.table("map"_n).absent()) return world;
  warnOnce("world." + (name_ + ("." + member)),
           "[%s] %s.%s: no world is up yet; the honest replacement is the game.ready / map.entered event", name_,
           member);
  return {};
}

World* Facade::liveWorld(const std::string& member) const {
  return objectOf<World>(liveWorldFace(member));
}

void Facade::warnUnbacked(const std::string& member, const char* why) const {
  warnOnce(name_ + ("." + member), "[%s] %s.%s has no Gen 2 backing: %s", name_, member, why);
}

Function Facade::unbacked(const std::string& member, const char* why) const {
  return Function([facade = *this, member, why](const Values&) {
    facade.warnUnbacked(member, why);
    return Values{Value()};
  });
}

Value inheritedMember(const Table& table, const Value& key) {
  constexpr int DEEPEST = 16;  // a mod may have tied a knot
  Table from = table;
  // At most 16 tables are searched, so a chain that leads back to itself ends as an absent member
  // and not as a hang.
  for (int depth = 0; depth < DEEPEST && !from.absent(); depth++, from = from.meta().table("__index"_n))
    if (Value member = from.get(key); !member.absent()) return member;
  return {};
}

Values withoutFirst(const Values& given) {
  // The negated test adds 0 or 1 to the start, so an empty list stays empty and is not stepped
  // past its end.
  return Values(given.begin() + !given.empty(), given.end());
}

Table intercepted(Function::Native read, Function::Native write, Table table) {
  table.meta(Table::make({{"__index"_n, Function(std::move(read))}, {"__newindex"_n, Function(std::move(write))}}));
  return table;
}

}  // namespace kirvane::gen2
