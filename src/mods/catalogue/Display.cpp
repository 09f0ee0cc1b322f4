/*
 * Registers the shapes of transitions, render pipelines, battle sprite scales and party icons.
 * Transitions and pipelines share a writer that stores the records and then puts an "_owners"
 * table beside them, which is why both reserve that id. The second generation's icons are split
 * over two tables, and one rule on the id decides for checking, reading and writing alike which
 * table an entry belongs to.
 */
#include "mods/catalogue/Catalogue.h"
#include "mods/content/Registry.h"
#include "mods/content/Schemas.h"

namespace kirvane::schema {

namespace {

FieldType pipelineRecord() {
  return fields({
      {"label", str},
      {"levels", opt(list(str))},
      {"hotkey", opt(str)},
      {"priority", opt(num)},
      {"available", opt(fn)},
      {"gate", opt(fn)},
      {"update", opt(fn)},
      {"drawWorld", opt(fn)},
      {"worldPresent", opt(fn)},
      {"present", opt(fn)},
      {"invalidate", opt(fn)},
  });
}

// The shape has all three passes as optional, so this asks for at least one and is content with
// the first it finds. A pipeline with nothing but "update" gets the message.
std::string pipelineDraws(const std::string&, const Value& value) {
  for (const Name& pass : {"drawWorld"_n, "worldPresent"_n, "present"_n})
    if (!Table(value).get(pass).absent()) return "";
  return "a render pipeline needs drawWorld, worldPresent or present";
}

// The renderer names the mod whose callback fails in play.
ContentProblems writeWithOwners(Table node, const Registry& registry) {
  registry.storeIn(node);
  Table owners = Table::make();
  // A written id that has no record is skipped, and so is a record of the engine. An id without an
  // entry in "_owners" is therefore no mod's.
  for (const std::string& id : registry.writtenIds())
    if (registry.has(id) && registry.ownerOf(id) != Schemas::ENGINE) owners.set(Value(id), registry.ownerOf(id));
  node.set("_owners"_n, owners);
  return {};
}

// The second generation's icons are sheets, and the name of a sheet for each species.
bool gen2IconIsSheet(const std::string& id) {
  return id.starts_with("ICON_");
}

constexpr Name ICON_SHEETS = "icons"_n, ICON_CHOICES = "species"_n;

// An id such as "ICON_BIRD" leads to the "icons" table. Any id without the prefix counts as a
// species and leads to "species".
Name iconTableOf(const std::string& id) {
  return gen2IconIsSheet(id) ? ICON_SHEETS : ICON_CHOICES;
}

// The shape allows a name or a sheet under any id, so the pairing of id and kind is checked here.
std::string iconFitsId(const std::string& id, const Value& value) {
  if (gen2IconIsSheet(id))
    return value.kind() == Kind::table ? "" : "an ICON_ id is a sheet and needs an image, width, height and frames";
  return value.kind() == Kind::text ? "" : "a species id takes the NAME of an ICON_ sheet, not a sheet";
}

Value iconAt(const Table& node, const std::string& id) {
  return node.table(iconTableOf(id)).get(Value(id));
}

// Sheets come first, then species. The loop keeps the temporary list alive until it ends, so its
// strings can be moved out.
std::vector<std::string> iconIds(const Table& node) {
  std::vector<std::string> ids = textKeys(node.table(ICON_SHEETS));
  for (std::string& species : textKeys(node.table(ICON_CHOICES))) ids.push_back(std::move(species));
  return ids;
}

// Both tables are ensured first so that the loop can write to either, even on a node that had
// neither. Icons under ids that were not written stay as they are.
ContentProblems writeIcons(Table node, const Registry& registry) {
  node.ensure(ICON_SHEETS);
  node.ensure(ICON_CHOICES);
  for (const std::string& id : registry.writtenIds()) node.table(iconTableOf(id)).set(Value(id), registry.get(id));
  return {};
}

RegistrySpec gen2Icons() {
  const FieldType sheet = rec({{"id", opt(str)},
                               {"index", opt(byte)},
                               {"image", path},
                               {"width", integer(1)},
                               {"height", integer(1)},
                               {"frames", integer(1)}});
  return {.value = anyOf({str, sheet}), .extra = iconFitsId, .baseAt = iconAt, .baseIds = iconIds, .write = writeIcons};
}

}  // namespace

void Catalogue::addDisplay() {
  add("transitions",
      {.value = fields({{"frames", integer(1)}, {"draw", opt(fn)}, {"sound", opt(str)}, {"flash", opt(boolean)}}),
       .write = writeWithOwners,
       .reservedIds = {"_owners"}});
  add("render_pipelines",
      {.value = pipelineRecord(), .extra = pipelineDraws, .write = writeWithOwners, .reservedIds = {"_owners"}});
  add("battle_sprite_scales", {.value = fields({{"path", path}, {"scale", battleScale}})});
  add("icons", {.value = partyIcon}, gen2Icons());
}

}  // namespace kirvane::schema
