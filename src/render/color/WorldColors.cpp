/*
 * Finds the colours that are baked into map tiles and sprites. A tile leads to one of eight
 * groups, a group to a palette, and a sprite's sheet number to a palette of its own. The lookups
 * go through a short-lived view of the shipped tables, and the results are darkened at the end
 * while the dark flag is set. That flag lives in the shared colour state, and a change of it moves
 * the revision on.
 */
#include <algorithm>

#include "base/text/Ascii.h"
#include "base/text/NumberText.h"
#include "render/color/ColorState.h"
#include "render/color/PaletteTables.h"

namespace kirvane {
namespace {

constexpr std::string_view STORE_ROOF = "TESSOCH_STORE_ROOF", STORE_THIRD_FLOOR = "TESSOCH_STORE_3F",
                           STORE_GROUND_FLOOR = "TESSOCH_STORE_1F", DINER = "TESSOCH_DINER";
// The gatehouse at this route's northern end belongs to the city behind it.
constexpr std::string_view PAIRED_ROUTE = "OSTMERE_SOUTH_ROAD", PAIRED_CITY = "OSTMERE_CITY";
// Cell rows 0 and 1 of the route count as the city's; from row 2 on the route has its own roof.
constexpr int PAIRED_ROWS = 2;

// Tiles that have another group in one place than everywhere else.
struct GroupException {
  std::string_view where;
  std::vector<int> tiles;
  int group;
};
const std::vector<GroupException> MAP_EXCEPTIONS{{STORE_ROOF, {0x4B, 0x4C, 0x4D, 0x4E, 0x4F}, 3},
                                                 {STORE_THIRD_FLOOR, {0x37}, 5},
                                                 {STORE_GROUND_FLOOR, {0x07, 0x08, 0x17, 0x18}, 4}};
const std::vector<GroupException> TILESET_EXCEPTIONS{{"CEMETERY", {0x22}, 0}};

constexpr int SURFING_MASCOT_SHEET = 60;  // in the third edition's numbering
constexpr unsigned RANDOM_GROUPS = 4;

std::optional<int> exceptionIn(const std::vector<GroupException>& rows, std::string_view where, int tile) {
  for (const GroupException& row : rows)
    if (row.where == where && std::ranges::count(row.tiles, tile)) return row.group;
  return std::nullopt;
}

// The ADVANCED pack's world colours, with the third edition's laid over them while that one runs.
class WorldPack {
 public:
  // Without the base table the additions are not loaded either, so every lookup then comes back
  // absent.
  WorldPack() : base_(PaletteTables::gbcPack().table("world"_n)) {
    if (onThirdEdition() && !base_.absent()) delta_ = PaletteTables::gbcCorselPack().table("world"_n);
  }
  Table tileGroups(std::string_view tileset) const { return entry("tileGroups"_n, tileset); }
  Table groupColors(std::string_view tileset) const { return entry("groupColors"_n, tileset); }
  Table spritePalette(int group) const { return entry("spritePalettes"_n, group); }
  bool hasRoofs(std::string_view tileset) const { return base_.table("roofGroup"_n).get(Value(tileset)).truthy(); }
  Table roof(const Value& mapIndex) const { return base_.table("roofByMapIndex"_n).table(mapIndex.integer(-1)); }
  // Here the edition's table replaces the base one whole: a sheet that it leaves out is not sought
  // in the base, unlike in entry.
  Value spriteAssignment(int sheet) const {
    const Table own = delta_.table("spriteAssignment"_n);
    return (own.absent() ? base_.table("spriteAssignment"_n) : own).get(sheet);
  }

 private:
  // Decided key by key: the edition's entry wins, and a key that it lacks falls back to the base.
  Table entry(const Name& table, const Value& key) const {
    const Table own = delta_.table(table).table(key);
    return own.absent() ? base_.table(table).table(key) : own;
  }
  Table base_, delta_;
};

// Under DARK_BGP the lightest shade shows colour 2 and the other three show colour 3.
ShadePalette darkened(const ShadePalette& colors) {
  return PaletteFX::darkWorld() ? PaletteFX::permute(colors, PaletteFX::DARK_BGP) : colors;
}

std::optional<int> bracketedNumber(std::string_view text) {
  for (size_t open = text.find('['); open != text.npos; open = text.find('[', open + 1)) {
    size_t end = open + 1;
    while (end < text.size() && isDigit(text[end])) ++end;
    // Only digits closed by a bracket count. In "a[x]b[12]" the first bracket fails, the search
    // goes on behind it, and the result is 12; "[]" and "[12" are passed over.
    if (end > open + 1 && end < text.size() && text[end] == ']')
      return Value(numeralValue(text.substr(open + 1, end - open - 1))).integer(-1);
  }
  return std::nullopt;
}

// A number in brackets wins over the names, which are tried only without one.
std::optional<int> sheetIndex(std::string_view source) {
  if (const auto index = bracketedNumber(source)) return index;
  if (source.find("OxaBikeSprite") != source.npos) return 0;
  if (source.find("SurfingBramblitSprite") != source.npos) return onThirdEdition() ? SURFING_MASCOT_SHEET : 0;
  return std::nullopt;
}

// Depends on nothing but the bytes of the seed, so a sprite keeps its colours between runs. "AB"
// gives 65 * 31 + 66 = 2081, and the remainder by 4 is group 1. Long seeds wrap around in 32 bits,
// which is well defined for unsigned numbers.
int groupOfSeed(std::string_view seed) {
  uint32_t hash = 0;
  for (const unsigned char byte : seed) hash = hash * 31 + byte;
  return static_cast<int>(hash % RANDOM_GROUPS);
}

}  // namespace

bool PaletteFX::setDarkWorld(bool on) {
  ColorState& state = ColorState::now();
  // Setting the same value again must not raise the revision, or baked colours would be made anew
  // for nothing.
  if (std::exchange(state.dark, on) == on) return false;
  ++state.revision;
  return true;
}

bool PaletteFX::darkWorld() {
  return ColorState::now().dark;
}

std::string PaletteFX::darkKey() {
  return darkWorld() ? "#dark" : "";
}

ObjectPalette PaletteFX::darkObp(ObjectPalette palette) {
  if (!darkWorld()) return palette;
  // The name changes with the colours, as in "2dark" for group 2, so that the two bakings of a
  // sheet are kept apart.
  return {darkened(palette.colors), palette.group + "dark"};
}

bool PaletteFX::hasWorldTileset(std::string_view tileset) {
  return !WorldPack().tileGroups(tileset).absent();
}

std::optional<int> PaletteFX::worldGroupAt(std::string_view tileset, std::string_view mapId, int tile) {
  const Table groups = WorldPack().tileGroups(tileset);
  // The exceptions count only in a tileset that has groups at all; among them the map's go before
  // the tileset's.
  if (groups.absent()) return std::nullopt;
  if (const auto group = exceptionIn(MAP_EXCEPTIONS, mapId, tile)) return group;
  if (const auto group = exceptionIn(TILESET_EXCEPTIONS, tileset, tile)) return group;
  // This list is keyed by the tile number itself, with no shift by one. A tile that is unlisted or
  // has a number outside 0 to 6 lands in group 7, so the result always fits GroupColors.
  const int listed = groups.get(tile).integer(TEXT_GROUP);
  return listed >= 0 && listed < TEXT_GROUP ? listed : TEXT_GROUP;
}

std::optional<GroupColors> PaletteFX::worldGroupColors(const Table& data, std::string_view tileset,
                                                       std::string_view mapId, std::optional<int> playerCellY) {
  const WorldPack world;
  const Table listed = world.groupColors(tileset);
  GroupColors groups;
  for (int group = 0; group < std::ssize(groups); ++group) {
    const auto colors = readPalette(listed.get(group + 1));
    // All eight groups must be readable; one bad palette means no colours for the whole tileset.
    if (!colors) return std::nullopt;
    groups[group] = *colors;
  }
  if (world.hasRoofs(tileset)) {
    const bool nearCity = mapId == PAIRED_ROUTE && playerCellY && *playerCellY < PAIRED_ROWS;
    const Table roof = world.roof(data.table("maps"_n).table(Value(nearCity ? PAIRED_CITY : mapId)).get("index"_n));
    // Only the two middle shades of the roof group are replaced, and each keeps the tileset's
    // colour where the roof has none.
    for (const int shade : {1, 2})
      groups[ROOF_GROUP][shade] = readRgb(roof.get(shade)).value_or(groups[ROOF_GROUP][shade]);
  }
  // Must follow the roof: darkening moves colour 2 to the lightest shade, and that has to be the
  // roof's own.
  for (ShadePalette& colors : groups) colors = darkened(colors);
  return groups;
}

std::vector<TileAlias> PaletteFX::tileAliases(std::string_view mapId) {
  if (mapId != STORE_ROOF && mapId != DINER) return {};
  constexpr int SHARED = 0x37, SPARE = 0x5A, GROUP = 5;
  // In block 29, for one, cells 5, 6, 9 and 10 draw tile 0x37 from slot 0x5A in group 5, while its
  // other uses keep their group.
  return {{29, {5, 6, 9, 10}, SHARED, SPARE, GROUP},
          {45, {13, 14}, SHARED, SPARE, GROUP},
          {49, {1, 2}, SHARED, SPARE, GROUP}};
}

std::optional<ObjectPalette> PaletteFX::spriteObp(const Table& spriteDef, std::string_view seed) {
  const auto sheet = sheetIndex(spriteDef.get("paletteSource"_n).text(spriteDef.get("source"_n).text()));
  if (!sheet) return std::nullopt;
  const WorldPack world;
  const Value assigned = world.spriteAssignment(*sheet);
  // A sheet without an assignment gets group -1, and unless a palette can be read for its group
  // the sprite has none.
  const int group = assigned.text() == "random" ? groupOfSeed(seed) : assigned.integer(-1);
  const auto colors = readPalette(world.spritePalette(group));
  if (!colors) return std::nullopt;
  return darkObp({*colors, std::to_string(group)});
}

ObjectPalette PaletteFX::ogObj() {
  return darkObp(onSecondEdition() ? ObjectPalette{GBC_OBJ_TULM, "gbcobj_tulm"} : ObjectPalette{GBC_OBJ, "gbcobj"});
}

ObjectPalette PaletteFX::dmgObj() {
  return darkObp({OBP0_SHADES, "obp0"});
}

}  // namespace kirvane
