/*
 * Builds the table of built-in verbs once per thread and finds the verb that a row names.
 * Registration hands the verbs to a registry and remembers what it gave. Resolving uses that
 * memory to tell an entry that a mod has replaced from one still as it was given, for which the
 * built-in table decides.
 */
#include "script/Commands.h"

namespace kirvane {

namespace {

Table builtInVerbs() {
  Table table = Table::make({{"meta"_n, Table::make()}});
  VerbList verbs(table);
  for (auto add : {addFlowVerbs, addPeopleVerbs, addMapVerbs, addSoundVerbs, addTextVerbs, addGiftVerbs, addTradeVerbs,
                   addEndingVerbs, addBattleVerbs})
    add(verbs);
  return table;
}

// What the registry was given under each name. While that is still its record, no mod has touched the verb.
Table& seeded() {
  static thread_local Table verbs = Table::make();
  return verbs;
}

}  // namespace

void VerbList::add(const Name& name, const Function& verb, Manner manner) {
  verbs_.set(name, verb);
  if (manner == instant) return;
  verbs_.table("meta"_n).set(name, Table::make({{"foreground"_n, manner == foreground}, {"blocking"_n, true}}));
}

Table Commands::table() {
  static thread_local const Table verbs = builtInVerbs();
  return verbs;
}

Commands::Verb Commands::resolve(const Table& data, const Value& name) {
  if (name.kind() != Kind::text) return {};
  Value entry = data.table("commands"_n).get(name);
  // A verb replaced in the built-in table thus takes effect although the dataset still holds the
  // one given at registration.
  if (entry.absent() || entry.is(seeded().get(name))) entry = table().get(name);
  const Table record(entry);
  // A bare function carries no flags, so a mod's plain replacement keeps those of the built-in
  // verb of that name.
  const Table flags = record.absent() ? table().table("meta"_n).table(name) : record;
  return {Function(record.absent() ? entry : record.get("fn"_n)), flags.get("foreground"_n).truthy()};
}

void Commands::hideObject(const ScriptContext& ctx, const Value& mapId, const Value& name) {
  if (!name.absent()) Function(table().get("hide_object"_n))({ctx, mapId, name});
}

void Commands::registerInto(const Table& registry, const Value& owner) {
  for (const auto& [name, verb] : table().entries()) {
    // Passes over `meta`, which is a table.
    if (verb.kind() != Kind::function) continue;
    seeded().set(name, verb);
    registry.call("register"_n, {name, verb, owner});
  }
}

}  // namespace kirvane
