/*
 * Describes battle animation records for both generations. For the first, animRoute() turns an id
 * into a table and a key, and reading and writing both go through it, while animIds() does the
 * reverse and builds ids from the tables. These must agree, or a listed id would not lead back to
 * its entry. The second generation is described by its top-level keys and uses none of these
 * functions.
 */
#include "mods/catalogue/Catalogue.h"
#include "mods/content/Registry.h"

namespace kirvane::schema {

namespace {

// The first generation has one space of ids for three tables: "subanim:12" and "tilesheet:0" are numbered entries of
// the shared ones, and any other id is a move's.
struct SharedAnimTable {
  std::string_view prefix;
  Name table;
};
constexpr SharedAnimTable SHARED_ANIM_TABLES[] = {{"subanim:", "subanims"_n}, {"tilesheet:", "tilesheets"_n}};
constexpr Name MOVE_ANIMS = "moveAnims"_n;

// "subanim:12" gives the table `subanims` and the number 12, not the text "12". "subanim:" and
// "subanim:1x" fail the digit test, so they count as ids of moves and keep their full text as the
// key.
std::pair<Name, Value> animRoute(const std::string& id) {
  for (const auto& [prefix, table] : SHARED_ANIM_TABLES)
    if (id.starts_with(prefix) && id.size() > prefix.size() &&
        id.find_first_not_of("0123456789", prefix.size()) == id.npos)
      if (const auto number = Value(id.substr(prefix.size())).numeric()) return {table, *number};
  return {MOVE_ANIMS, id};
}

Value animAt(const Table& node, const std::string& id) {
  const auto [table, key] = animRoute(id);
  return node.table(table).get(key);
}

std::vector<std::string> animIds(const Table& node) {
  std::vector<std::string> ids = textKeys(node.table(MOVE_ANIMS));
  // Puts the prefix back before each key, so that entry 12 of `subanims` is listed as
  // "subanim:12".
  for (const auto& [prefix, table] : SHARED_ANIM_TABLES)
    for (const auto& entry : node.table(table).entries()) ids.push_back(std::string(prefix) + entry.first.shown());
  return ids;
}

ContentProblems writeAnims(Table node, const Registry& registry) {
  for (const std::string& id : registry.writtenIds()) {
    const auto [table, key] = animRoute(id);
    // The table may not be there yet, so it is made when the first record for it is written.
    node.ensure(table).set(key, registry.get(id));
  }
  return {};
}

FieldType gen1Animation() {
  // The shape is not tied to the id: a record with `blocks` passes under a move's id as well.
  return anyOf({
      rec({{"seq", list(any)}, {"source", opt(str)}}),
      rec({{"blocks", list(any)}, {"type", opt(str)}}),
      rec({{"path", path}, {"width", integer(1)}, {"height", integer(1)}, {"tiles", integer(1)}, {"source", opt(str)}}),
  });
}

Members gen2AnimationTables() {
  const FieldType rowsByName = map(str, list(list(any)));
  const FieldType object = rec(
      {{"gfx", str}, {"palette", str}, {"frameset", str}, {"func", str}, {"fixY", opt(byte)}, {"flags", opt(byte)}});
  const FieldType sprite = rec({{"x", byte}, {"y", byte}, {"tile", byte}, {"attr", byte}});
  return {
      {"scripts", rowsByName},
      {"scriptOrder", list(str)},
      {"moves", map(str, str)},
      {"ids", map(str, str)},
      {"objects", map(str, object)},
      {"framesets", rowsByName},
      {"oamsets", map(str, rec({{"vtile", byte}, {"sprites", list(sprite)}}))},
      {"gfx", map(str, rec({{"image", path}, {"tiles", integer(1)}, {"wide", integer(1)}}))},
      {"bank", integer(0)},
  };
}

}  // namespace

void Catalogue::addAnimations() {
  add("battle_anims", {.value = gen1Animation(), .baseAt = animAt, .baseIds = animIds, .write = writeAnims},
      {.keys = gen2AnimationTables() + extractorStamps});
}

}  // namespace kirvane::schema
