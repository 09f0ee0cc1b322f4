/*
 * Gives the shapes of maps, tilesets, sprites and the field tables. Maps and tilesets also get an
 * extra check for lengths that their shapes leave open: a map's blocks against its area, and each
 * block of a tileset against 16 tiles. A sprite is put together from members of both generations
 * and those of one. The field tables are a fixed set of keys, merged deeply.
 */
#include "base/text/Format.h"
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

// Joined to further members with +, so that a warp is checked as one flat record in which x, y,
// destMap and destWarp are all required.
const Members mapCell = {{"x", integer(0)}, {"y", integer(0)}};

// A warp's destMap is a plain string, so the shape doesn't ask for the target to be a known map,
// whereas the tileset has to be an id of its registry. Signs and the values of connections are
// taken as they come; for connections only the four directions are checked, as keys.
FieldType mapRecord() {
  const Members destination = {
      {"destMap", str}, {"destWarp", integer(0)}, {"destGroup", opt(integer(0))}, {"destMapNum", opt(integer(0))}};
  return fields({
      {"id", str},
      {"label", opt(str)},
      {"index", opt(integer(0))},
      {"tileset", id("tilesets")},
      {"width", integer(1)},
      {"height", integer(1)},
      {"blocks", list(byte)},
      {"borderBlock", opt(byte)},
      {"palette", opt(str)},  // no id, so that the map is sound with a cartridge that has no palettes
      {"warps", opt(list(rec(mapCell + destination)))},
      {"objects", opt(list(partial({{"kirvane", opt(speciesId)}})))},
      {"signs", opt(list(any))},
      {"connections", opt(map(oneOf({"north", "south", "east", "west"}), any))},
  });
}

// This rule spans three fields, which the shape checks one by one. A map 10 wide and 9 high needs
// exactly 90 blocks, and both 89 and 91 are refused.
std::string blocksFillMap(const std::string&, const Value& value) {
  const Table record(value);
  const int count = record.table("blocks"_n).length();
  const double area = record.get("width"_n).number() * record.get("height"_n).number();
  return count == area ? "" : formatText("blocks has %d entries, expected width*height = %d", count, area);
}

// Only the image and the blocks are required. The shape takes any value as a block and leaves the
// length of each to blocksAreWhole.
FieldType tilesetRecord() {
  return fields({
      {"id", opt(str)},
      {"image", path},
      {"imageWidth", opt(integer(1))},
      {"imageHeight", opt(integer(1))},
      {"tilesPerRow", opt(integer(1))},
      {"blocks", list(any)},
      {"walkable", opt(any)},
      {"counterTiles", opt(any)},
      {"doorTiles", opt(any)},
      {"warpTiles", opt(any)},
      {"animation", opt(str)},
      {"trueColor", opt(boolean)},
  });
}

// Rows are counted from 1, and the first bad one ends the check: if the second and fifth rows are
// short, only blocks[2] is reported. An empty list has no bad row and passes.
std::string blocksAreWhole(const std::string&, const Value& value) {
  const Table blocks = Table(value).table("blocks"_n);
  for (int index = 1; index <= blocks.length(); index++)
    if (blocks.table(index).length() != 16) return formatText("blocks[%d] must be a row of 16 tile ids", index);
  return "";
}

// What is added here is accepted in both generations, and a required member would then be demanded
// of the sprites of both.
Members spriteOfBoth() {
  return {
      {"id", opt(str)},
      {"image", path},
      {"frames", integer(1)},
      {"walker", opt(boolean)},
      {"trueColor", opt(boolean)},
      {"paletteSource", opt(str)},
  };
}

Members gen1Sprite() {
  return {
      {"frameWidth", opt(integer(1))}, {"frameHeight", opt(integer(1))}, {"anchorX", opt(num)}, {"anchorY", opt(num)}};
}

Members gen2Sprite() {
  return {
      {"palette", opt(str)},
      {"paletteId", opt(integer(0, 7))},
      {"spriteType", opt(oneOf({"WALKING_SPRITE", "STANDING_SPRITE", "STILL_SPRITE", "KIRVANE_SPRITE"}))},
      {"species", opt(speciesId)},
      {"icon", opt(str)},
      {"source", opt(str)},
  };
}

// The caller passes in the direction type, so that startFacing takes the same four words as the
// ledges. No setting is required and a mod may give startMap alone, but lastHeal, once given,
// needs x, y and map.
FieldType bootSettings(const FieldType& direction) {
  return rec({
      {"startMap", opt(str)},
      {"startX", opt(integer(0))},
      {"startY", opt(integer(0))},
      {"startFacing", opt(direction)},
      {"playerName", opt(str)},
      {"rivalName", opt(str)},
      {"startMoney", opt(integer(0))},
      {"lastHeal", opt(rec(mapCell + Members{{"map", str}}))},
      {"namePresets", opt(rec({{"player", opt(list(str))}, {"rival", opt(list(str))}}))},
      {"screens", opt(rec({{"splash", opt(str)}, {"title", opt(str)}, {"newGame", opt(str)}}))},
      {"starterScript", opt(str)},
      {"title", opt(any)},
  });
}

// A ledge has to name its facing, its input and both tiles, while its tileset may be left out. A
// badge gate has no required member at all, so an empty record passes. Hidden items are lists, so
// one key can hold several.
Members fieldTables() {
  const FieldType direction = oneOf({"up", "down", "left", "right"});
  return {
      {"ledges", list(rec({{"facing", direction},
                           {"input", direction},
                           {"standingTile", integer(0)},
                           {"ledgeTile", integer(0)},
                           {"tileset", opt(id("tilesets"))}}))},
      {"hiddenItems", map(str, list(rec(mapCell + Members{{"item", itemId}})))},
      {"badgeGates", map(str, rec({{"badge", opt(itemId)},
                                   {"text", opt(str)},
                                   {"passText", opt(str)},
                                   {"failText", opt(str)},
                                   {"passedFlag", opt(str)},
                                   {"coords", opt(list(rec(mapCell)))},
                                   {"guards", opt(list(any))}}))},
      {"townMap", rec({{"background", opt(any)},
                       {"gridPixelSize", opt(integer(1))},
                       {"cursorOrder", opt(list(str))},
                       {"locations", opt(map(str, rec(mapCell + Members{{"name", opt(str)}})))},
                       {"nest", opt(any)}})},
      {"flyOrder", list(str)},
      {"playerPics", rec({{"back", opt(str)}, {"demoBack", opt(str)}, {"tobrinBack", opt(str)}, {"front", opt(str)}})},
      {"boot", bootSettings(direction)},
  };
}

}  // namespace

void Catalogue::addMaps() {
  add("maps", {.value = mapRecord(), .extra = blocksFillMap});
  // Both specs use the same shape and check and differ only in the ids the second reserves. A
  // change to the shape belongs in tilesetRecord, where it reaches both.
  add("tilesets", {.value = tilesetRecord(), .extra = blocksAreWhole},
      {.value = tilesetRecord(),
       .extra = blocksAreWhole,
       .reservedIds = {"animFrames", "flowerCgbFrames", "flowerFrames", "waterFrames"}});
  add("sprites", {.value = fields(spriteOfBoth() + gen1Sprite())}, {.value = fields(spriteOfBoth() + gen2Sprite())});
  // With deep semantics a mod can give boot.startMap alone and needn't repeat the other settings
  // or tables.
  add("field", {.semantics = Semantics::deep, .keys = fieldTables()});
}

}  // namespace kirvane::schema
