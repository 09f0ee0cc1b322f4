/*
 * Reads every map in the manifest's order into a record with its size, blocks, neighbours, warps,
 * events and objects. readMap follows the pointers from the group to the header, from there to the
 * attributes, and from these to blocks, scripts and events. The readers of events and scripts then
 * add their lists to the same record. Events and objects keep bare script addresses;
 * extractScriptsAndText later takes the returned maps and gives them their keys.
 */
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int MAP_HEADER = 9, MAP_ATTRIBUTES = 12, CONNECTION = 12;
constexpr int MOST_SCENES = 31, MOST_CALLBACKS = 5;
constexpr int IF_FLAG_SET = 5, IF_FLAG_CLEAR = 6;  // kinds of background events
constexpr int OBJECT_MARGIN = 4;                   // objects count their cells from outside the map

Table readConnections(const RomExtractorGen2& in, RomPlace at, int flags) {
  constexpr const char* SIDES[] = {"north", "south", "west", "east"};
  Table connections = Table::make();
  for (int side = 0, stored = 0; side < 4; side++) {
    // The bits 8, 4, 2 and 1 stand for north, south, west and east. Rows are stored only for the
    // sides that are set, so `stored` counts apart from `side`: with flags 9, north is row 0 and
    // east is row 1.
    if (!(flags & 8 >> side)) continue;
    const ByteView row = in.row(at, stored++, CONNECTION);
    // Neighbours to the north and south are shifted along x, those to the west and east along y.
    // The offset is half of that with its sign turned: an x of -10 to the north gives 5.
    const int y = signedByte(row[8]), x = signedByte(row[9]);
    connections.set(Value(SIDES[side]), Table::make({{"group"_n, row[0]},
                                                     {"map"_n, row[1]},
                                                     {"mapId"_n, in.mapNameByIds(row[0], row[1])},
                                                     {"stripLength"_n, row[6]},
                                                     {"width"_n, row[7]},
                                                     {"yOffset"_n, y},
                                                     {"xOffset"_n, x},
                                                     {"offset"_n, -((side < 2 ? x : y) >> 1)}}));
  }
  return connections;
}

Table readWarp(const RomExtractorGen2& in, ByteView row) {
  return Table::make({{"y"_n, row[0]},
                      {"x"_n, row[1]},
                      {"destWarp"_n, row[2]},
                      {"destGroup"_n, row[3]},
                      {"destMapNum"_n, row[4]},
                      {"destMap"_n, in.mapNameByIds(row[3], row[4])}});
}

Table readCoordEvent(ByteView row) {
  // Byte 3 is passed over, and so are the two behind the script's address.
  return Table::make({{"sceneId"_n, row[0]}, {"y"_n, row[1]}, {"x"_n, row[2]}, {"script"_n, word(row, 4)}});
}

Table readBgEvent(const RomExtractorGen2& in, ByteView row, int bank) {
  Table event = Table::make({{"y"_n, row[0]}, {"x"_n, row[1]}, {"kind"_n, row[2]}, {"script"_n, word(row, 3)}});
  // For these two kinds the pointer leads to a flag and the real script, two bytes each. That
  // script replaces the pointer in the record, so followEvents can queue it like any other.
  if (row[2] == IF_FLAG_SET || row[2] == IF_FLAG_CLEAR) {
    const ByteView condition = in.bytes({bank, word(row, 3)}, 4);
    add(event, {{"event"_n, word(condition, 0)}, {"script"_n, word(condition, 2)}});
  }
  return event;
}

Table readMapObject(const RomExtractorGen2& in, ByteView row, int index) {
  // Two bytes hold two numbers each: a radius of 21 in hexadecimal is 2 for y and 1 for x, and 82
  // in byte 7 is palette 8 and type 2, which followObject takes for a trainer. A stored coordinate
  // of 4 is cell 0 of the map.
  return Table::make({
      {"index"_n, index},
      {"spriteId"_n, row[0]},
      {"sprite"_n, in.manifest().sprites()[row[0]]},
      {"y"_n, row[1] - OBJECT_MARGIN},
      {"x"_n, row[2] - OBJECT_MARGIN},
      {"movement"_n, row[3]},
      {"radius"_n, Table::make({{"y"_n, row[4] >> 4}, {"x"_n, row[4] & 15}})},
      {"hours"_n, Table::list({signedByte(row[5]), signedByte(row[6])})},
      {"palette"_n, row[7] >> 4},
      {"type"_n, row[7] & 15},
      {"sight"_n, row[8]},
      {"script"_n, word(row, 9)},
      {"eventFlag"_n, unlessNoFlag(word(row, 11))},
  });
}

void readMapEvents(const RomExtractorGen2& in, RomPlace at, const Table& map) {
  // The first two bytes are not used. Behind them come four lists, each with its count in front.
  RomCursor cursor{in.rom(), at + 2};
  const auto counted = [&](int size, const std::function<Table(ByteView, int)>& read) {
    Table list = Table::make();
    for (int index = 1, last = cursor.byte(); index <= last; index++)
      list.append(read(in.bytes(cursor.skip(size), size), index));
    return list;
  };
  // The lists lie one behind the other and share the cursor, so they must be read in this order.
  // The braces ensure it, as C++ evaluates them from left to right. The objects are numbered from
  // 1.
  add(map, {{"warps"_n, counted(5, [&](ByteView row, int) { return readWarp(in, row); })},
            {"coordEvents"_n, counted(8, [&](ByteView row, int) { return readCoordEvent(row); })},
            {"bgEvents"_n, counted(5, [&](ByteView row, int) { return readBgEvent(in, row, at.bank); })},
            {"objects"_n, counted(13, [&](ByteView row, int index) { return readMapObject(in, row, index); })}});
}

// What cannot be read costs only itself and what lies behind it.
void readScriptsHeader(const RomExtractorGen2& in, RomPlace at, const std::string& name, Table map) {
  // Both lists are made before anything can stop the reading, so followEvents finds them even when
  // they are empty.
  Table scenes = map.ensure("sceneScripts"_n), callbacks = map.ensure("callbacks"_n);
  if (at.bank == 0 || at.address < Rom::BANK_SIZE) return;
  const auto script = [&](int address) {
    return Table::make({{"script"_n, address}, {"scriptKey"_n, keyOf({at.bank, address})}});
  };
  in.ifReadable(name + " scripts", [&] {
    RomCursor cursor{in.rom(), at};
    const int sceneCount = cursor.byte();
    // A count this high means that the bytes are no header. The same goes for the callbacks below,
    // where the scenes read before the failure are kept.
    require(sceneCount <= MOST_SCENES, "too many scenes");
    for (int id = 0; id < sceneCount; id++) {
      const int address = in.rom().word(cursor.skip(4));
      // An empty scene still uses up its number, so the scenes are stored by id and may have gaps:
      // if only scene 1 of three is empty, ids 0 and 2 remain.
      if (address == 0) continue;
      Table scene = script(address);
      scene.set("sceneId"_n, id);
      scenes.set(id, scene);
    }
    const int callbackCount = cursor.byte();
    require(callbackCount <= MOST_CALLBACKS, "too many callbacks");
    for (int i = 0; i < callbackCount; i++) {
      // The callbacks start right behind the last scene, with three bytes each, the type before
      // the address.
      const int type = cursor.byte(), address = cursor.word();
      if (address == 0) continue;
      const Table callback = script(address);
      add(callback, {{"type"_n, type}, {"callback"_n, in.manifest().mapCallbacks().orderName(type)}});
      callbacks.append(callback);
    }
    return Value();
  });
}

Table readMap(const RomExtractorGen2& in, const std::string& name) {
  const Manifest& manifest = in.manifest();
  const Manifest::Map known = manifest.map(name);
  // Groups and maps count from 1, the tables from 0: map 1 of group 1 is row 0 behind the first
  // pointer.
  const RomPlace group = in.rom().pointer(in.symbol("MapGroupPointers"), known.group() - 1);
  const ByteView header = in.row(group, known.map() - 1, MAP_HEADER);
  const RomPlace attributesAt{header[0], word(header, 3)};
  const ByteView attributes = in.bytes(attributesAt, MAP_ATTRIBUTES);
  const int height = attributes[1], width = attributes[2];
  // Sizes that differ from the manifest's show that the pointers led to the wrong place. This is
  // checked before the blocks are read, whose length is width times height.
  require(width == known.width() && height == known.height(), name + ": attributes dims mismatch manifest");
  const RomPlace blocks = farPointer(attributes, 3), scripts = farPointer(attributes, 6);
  // The events have no bank of their own in the attributes and use that of the scripts.
  const RomPlace events{scripts.bank, word(attributes, 9)};

  // Byte 7 of the header holds two things: 13 in hexadecimal gives palette 3 and no phone service,
  // as service needs the upper half to be 0.
  const Table map = Table::make({
      {"id"_n, name},
      {"generation"_n, 2},
      {"source"_n, formatText("ROM:MapGroupPointers[%d][%d]", known.group(), known.map())},
      {"group"_n, known.group()},
      {"map"_n, known.map()},
      {"width"_n, width},
      {"height"_n, height},
      {"borderBlock"_n, attributes[0]},
      {"tileset"_n, manifest.tilesets()[header[1]]},
      {"tilesetId"_n, header[1]},
      {"environment"_n, manifest.environments()[header[2]]},
      {"environmentId"_n, header[2]},
      {"landmark"_n, header[5]},
      {"music"_n, header[6]},
      {"phoneService"_n, header[7] >> 4 == 0},
      {"palette"_n, manifest.mapPalettes()[header[7] & 15]},
      {"fishGroup"_n, manifest.fishGroups()[header[8]]},
      {"blocks"_n, listOf(in.bytes(blocks, width * height))},
      {"blockdata"_n, placeRecord(blocks)},
      {"connections"_n, readConnections(in, attributesAt + MAP_ATTRIBUTES, attributes[11])},
      {"scripts"_n, placeRecord(scripts)},
      {"events"_n, placeRecord(events)},
  });
  readMapEvents(in, events, map);
  readScriptsHeader(in, scripts, name, map);
  return map;
}

}  // namespace

Table extractMaps(const RomExtractorGen2& in) {
  // The order of the maps is asked for first, so that a manifest without it fails before any map
  // is read.
  in.manifest().require("mapOrder"_n);
  const Order order = in.manifest().maps();
  Table maps = Table::make();
  for (const auto& [number, name] : order.entries()) {
    maps.set(Value(name), readMap(in, name));
    in.tick(number, order.size());
  }
  extractRoofs(in);
  // This writes the maps without the script keys of their objects and events. The returned table
  // is the one that extractScriptsAndText completes and writes again.
  in.write("maps", maps);
  return maps;
}

}  // namespace kirvane::gen2::stages
