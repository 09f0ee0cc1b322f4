/*
 * Works out the bytes that describe the map around a player's spot, as a list of fields with their
 * new content. `build` finds the cached bytes of the map and hands them to a `WindowBuilder`,
 * whose steps read them in order through `KeptBytes` and append to `context.writes`. No image is
 * touched here: the encoder applies the list, and a failure returns none of it.
 */
#include "save/battery/MapContext.h"

#include <algorithm>

namespace kirvane::battery {

namespace {

using Bytes = std::vector<uint8_t>;

constexpr size_t MOST_WARPS = 32, MOST_SIGNS = 16, MOST_OBJECTS = 16;
constexpr size_t WARP_SIZE = 4, CONNECTION_SIZE = 11, SPRITE_SIZE = 16, SPRITES = 16;

// Within the main data.
struct WindowLayout {
  // `write` moves these offsets to their place in the image: 100 becomes 0x2607.
  Field mapMusicSoundID{100}, mapMusicROMBank{101}, viewPointer{104, 2}, yBlockCoord{108}, xBlockCoord{109};
  Field curMapHeader{112, 10}, connectionHeaders{122, 4 * CONNECTION_SIZE};
  Field mapBackgroundTile{182}, numberOfWarps{183}, warpEntries{184, 4 * MOST_WARPS};
  Field numSigns{441}, signCoords{442, 2 * MOST_SIGNS}, signTextIDs{474, MOST_SIGNS};
  Field numSprites{490}, mapSpriteData{493, 2 * MOST_OBJECTS}, mapSpriteExtra{525, 2 * MOST_OBJECTS};
  Field currentMapHeight2{557}, currentMapWidth2{558}, tilesetHeader{564, 11};
};
constexpr WindowLayout WINDOW;

constexpr size_t HEIGHT_BYTE = 1, WIDTH_BYTE = 2, CONNECTIONS_BYTE = 9;  // of a map's header
constexpr int CONNECTION_FLAGS[] = {8, 4, 2, 1};                         // north, south, west, east
constexpr uint8_t NO_MAP = 0xFF, OFF_SCREEN = 0xFF;
constexpr uint8_t FIGHTS = 0x40, IS_BALL = 0x80, TEXT_MASK = 0x3F;  // of an object's text id
constexpr int BLOCK_MAP = 0xC6E8, BLOCK_MARGIN = 3;                 // in the console's memory
constexpr int FIRST_SONG = 0x4000, SONG_HEADER_SIZE = 3;

// Walks a list of the cache. What lies beyond its end reads as zeros.
class KeptBytes {
 public:
  explicit KeptBytes(Table list) : list_(std::move(list)) {}
  // The lists count from 1, so the position is raised before the read.
  uint8_t next() { return list_.get(++taken_).integer(); }
  Bytes take(size_t count) {
    Bytes bytes(count);
    for (uint8_t& byte : bytes) byte = next();
    return bytes;
  }
  // Reading up to the last entry is fine: for a list of ten, the eleventh read makes this true.
  bool ranOut() const { return taken_ > list_.length(); }

 private:
  Table list_;
  int taken_ = 0;
};

void extend(Bytes& bytes, const Bytes& more) {
  bytes.insert(bytes.end(), more.begin(), more.end());
}

class WindowBuilder {
 public:
  MapContext context;

  void header(const Table& sram, const Spot& player) {
    const Bytes header = KeptBytes(sram.table("header"_n)).take(WINDOW.curMapHeader.size);
    const int width = header[WIDTH_BYTE];
    write(WINDOW.curMapHeader, header);
    // The header has the size in blocks, and these two fields want twice that.
    write(WINDOW.currentMapHeight2, header[HEIGHT_BYTE] * 2);
    write(WINDOW.currentMapWidth2, width * 2);
    connections(header[CONNECTIONS_BYTE], KeptBytes(sram.table("connections"_n)));

    // A row in memory is the map's width with a margin on both sides. A block is two steps wide
    // and high, so the halved coordinates choose the block and their lowest bits the half of it.
    // For width 10 at x 7, y 5 a row is 16, and the view lies 16 + 1 + 32 + 3 = 52 bytes on, at
    // 0xC71C.
    const int64_t row = width + 2 * BLOCK_MARGIN;
    const int64_t view = BLOCK_MAP + row + 1 + row * (player.y >> 1) + (player.x >> 1);
    // The low byte goes first, unlike in `ImageView::put`, so the two bytes are laid out by hand.
    write(WINDOW.viewPointer, {static_cast<uint8_t>(view), static_cast<uint8_t>(view >> 8)});
    write(WINDOW.yBlockCoord, player.y & 1);
    write(WINDOW.xBlockCoord, player.x & 1);
  }

  // False when the bytes end too early, or hold more of something than a cartridge has room for.
  bool objectData(KeptBytes data) {
    write(WINDOW.mapBackgroundTile, data.next());
    // The order is that of the data, since each part starts where the one before it stopped.
    // Writes already queued when a part fails are dropped by `build`.
    return warps(data) && signs(data) && objects(data) && !data.ranOut();
  }

  void tileset(const Table& row) {
    KeptBytes bytes(row);
    // The animation byte follows the eleven of the header in the same list. Without a row the
    // header in the image stays as it is, and the animation byte becomes 0.
    if (!row.absent()) write(WINDOW.tilesetHeader, bytes.take(WINDOW.tilesetHeader.size));
    context.writes.push_back({OFFSETS.tileAnimations, bytes.take(1)});
  }

  void music(const Table& song) {
    // A song's id is the place of its header in a table of three-byte entries: 0x4030 is 48 bytes
    // in, so id 16. An address between two headers, before the table or beyond id 255 leaves both
    // music bytes alone.
    const int64_t from = song.get("address"_n).integer() - int64_t{FIRST_SONG}, id = from / SONG_HEADER_SIZE;
    if (from < 0 || from % SONG_HEADER_SIZE != 0 || id > UINT8_MAX || song.get("bank"_n).absent()) return;
    write(WINDOW.mapMusicSoundID, id);
    write(WINDOW.mapMusicROMBank, song.get("bank"_n).integer());
  }

 private:
  void write(Field field, Bytes bytes) { context.writes.push_back({field.within(OFFSETS.mainData), std::move(bytes)}); }
  void write(Field field, int byte) { write(field, Bytes{static_cast<uint8_t>(byte)}); }

  void connections(int flags, KeptBytes present) {
    Bytes slots, none(CONNECTION_SIZE);
    none[0] = NO_MAP;
    // The cache lists just the connections that exist, while the image has four fixed slots. With
    // flags 9 the first eleven bytes go to north and the next eleven to east; south and west get a
    // slot that starts with 0xFF.
    for (const int flag : CONNECTION_FLAGS) extend(slots, flags & flag ? present.take(CONNECTION_SIZE) : none);
    write(WINDOW.connectionHeaders, slots);
  }

  bool warps(KeptBytes& data) {
    const size_t count = data.next();
    write(WINDOW.numberOfWarps, count);
    write(WINDOW.warpEntries, data.take(count * WARP_SIZE));
    // Checked after the write is queued, which does no harm because `build` then returns a
    // failure.
    return count <= MOST_WARPS;
  }

  bool signs(KeptBytes& data) {
    const size_t count = data.next();
    Bytes cells, texts;
    for (size_t sign = 0; sign < count; sign++) {
      // A sign is three bytes in the cache, two for its cell and one for its text, but the image
      // keeps cells and texts apart.
      extend(cells, data.take(2));
      texts.push_back(data.next());
    }
    write(WINDOW.numSigns, count);
    write(WINDOW.signCoords, cells);
    write(WINDOW.signTextIDs, texts);
    return count <= MOST_SIGNS;
  }

  // The sprites are two tables. The first structure of each is the player's, so a sixteenth object gets none.
  bool objects(KeptBytes& data) {
    // The second table starts after sixteen structures of 16 bytes, and the cell lies 4 bytes into
    // its structure: object 1 has its picture at 16 and its cell at 276.
    constexpr size_t IMAGE_BYTE = 2, CELL_AND_MOVEMENT = SPRITES * SPRITE_SIZE + 4;
    const size_t count = data.next();
    Bytes pairs, extras, sprites(OFFSETS.spriteData.size);
    for (size_t sprite = 1; sprite < SPRITES; sprite++) sprites[sprite * SPRITE_SIZE + IMAGE_BYTE] = OFF_SCREEN;
    for (size_t sprite = 1; sprite <= count; sprite++) {
      const uint8_t picture = data.next();
      const Bytes placed = data.take(3);
      const uint8_t range = data.next(), text = data.next();
      extend(pairs, {range, static_cast<uint8_t>(text & TEXT_MASK)});
      // The length of an object depends on its text id: two more bytes for a fight, one for a
      // ball, otherwise none. An id of 0x83 brings one byte and is stored as 3.
      extend(extras, data.take(text & FIGHTS ? 2 : text & IS_BALL ? 1 : 0));
      // Pads with zeros to two bytes an object, so that extras and pairs stay in step.
      extras.resize(pairs.size());
      // Skipped only after its bytes are read, so a sixteenth object still counts and has its pair
      // and extras. It also keeps the writes below inside `sprites`.
      if (sprite >= SPRITES) continue;
      sprites[sprite * SPRITE_SIZE] = picture;
      std::ranges::copy(placed, &sprites[sprite * SPRITE_SIZE + CELL_AND_MOVEMENT]);
    }
    write(WINDOW.numSprites, count);
    write(WINDOW.mapSpriteData, pairs);
    write(WINDOW.mapSpriteExtra, extras);
    context.writes.push_back({OFFSETS.spriteData, sprites});
    return count <= MOST_OBJECTS;
  }
};

}  // namespace

Result<MapContext> MapContext::build(const CrosswalkSet& set, const Spot& player) {
  const Table map = set.mapDef(player.map), sram = map.table("sram"_n), audio = set.tables.audio;
  if (map.absent()) return Failure{"unknown map " + player.map};
  // Tileset and music may be missing, but without header or objects there is no window to build.
  if (sram.table("header"_n).absent() || sram.table("objects"_n).absent())
    return Failure{"map cache has no saved-map bytes (re-import the ROM)"};
  WindowBuilder window;
  window.header(sram, player);
  if (!window.objectData(KeptBytes(sram.table("objects"_n)))) return Failure{"malformed object data for " + player.map};
  window.tileset(set.tables.tilesets.table(map.get("tileset"_n)).table("header"_n));
  window.music(audio.table("songs"_n).table(audio.table("mapSongs"_n).get(player.map)));
  return window.context;
}

}  // namespace kirvane::battery
