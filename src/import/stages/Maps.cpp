/*
 * Reads each map of the manifest into a record and writes them all as the module "maps".
 * extractMaps makes one MapReader per id, whose read() moves a single cursor over the header, the
 * connections and the object data. The methods for connections, warps, signs and objects go on
 * from where the cursor stands, so they must be called in the order of the bytes. What the
 * cartridge holds is checked against the manifest on the way, since texts, names and payloads come
 * from there.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr int HEADER_BYTES = 10, CONNECTION_BYTES = 11;
constexpr int LAST_MAP = 0xFF;
constexpr int OBJECT_MARGIN = 4;  // cells that the cartridge adds to an object's place
// Top bits of an object's sixth byte. Each announces extra bytes after the row: one for an item,
// two for an opponent.
constexpr uint8_t HAS_ITEM = 0x80, HAS_OPPONENT = 0x40;

struct Side {
  Name name;
  uint8_t flag;
  int alignment;  // the byte of its record that shifts the neighbour along this side
};
// Also the order in which the connection records lie. Flags of 0x0A mean a north record followed
// by a west one.
constexpr Side SIDES[] = {{"north"_n, 8, 8}, {"south"_n, 4, 8}, {"west"_n, 2, 7}, {"east"_n, 1, 7}};

const std::map<int, const char*> MOVEMENTS = {{0xFE, "WALK"}, {0xFF, "STAY"}};
const std::map<int, const char*> RANGES = {
    {0x00, "ANY_DIR"}, {0x01, "UP_DOWN"}, {0x02, "LEFT_RIGHT"}, {0x10, "BOULDER_MOVEMENT_BYTE_2"},
    {0xD0, "DOWN"},    {0xD1, "UP"},      {0xD2, "LEFT"},       {0xD3, "RIGHT"},
    {0xFF, "NONE"}};

// Names by cartridge number: maps and tilesets count from 0, sprites from 1.
struct Orders {
  std::vector<std::string> maps, tilesets, sprites;
};

// Reads one map: the header and its connections, then the object data that they point to.
class MapReader {
 public:
  MapReader(const RomExtractor& in, const Orders& orders, std::string id)
      : in_(in),
        orders_(orders),
        id_(std::move(id)),
        entry_(in.manifest().maps().table(Value(id_))),
        cursor_{in.rom(), in.symbol(entry_.label() + tables::MAP_HEADER_SUFFIX)} {}

  Table read() {
    const Table known = in_.manifest().constants().maps().table(Value(id_));
    Table map = Table::make({{"id"_n, id_},
                             {"label"_n, entry_.label()},
                             {"index"_n, known.get("index"_n)},
                             {"source"_n, placeSource(cursor_.at)}});
    const ByteView header = cursor_.bytes(HEADER_BYTES);
    const int tileset = header[0], height = header[1], width = header[2];
    // A size that the metadata lacks reads as -1, which no header byte can equal, so it fails here
    // too.
    check(width == known.get("width"_n).integer(-1) && height == known.get("height"_n).integer(-1),
          "ROM dimensions do not match metadata");
    check(tileset < count(orders_.tilesets), "unknown tileset id");
    map.set("tileset"_n, orders_.tilesets[tileset]);
    map.set("width"_n, width);
    map.set("height"_n, height);

    // A game continued on the cartridge never rebuilds these bytes, so an exported save must bring them along.
    Table sram = Table::make({{"header"_n, listOf(header)}});
    // The table is put into the map now and filled further below, which relies on both sharing the
    // same contents.
    map.set("sram"_n, sram);
    const RomPlace connectionsAt = cursor_.at;
    map.set("connections"_n, connections(header[9]));
    sram.set("connections"_n, bytesSince(connectionsAt));

    // The word behind the connections is the address of the object data, in the same bank as the
    // header. It can only be read here, once connections() has passed all records.
    const RomPlace objectsAt{cursor_.at.bank, cursor_.word()};
    cursor_.at = objectsAt;
    const uint8_t border = cursor_.byte();
    map.set("borderBlock"_n, border);
    map.set("warps"_n, warps());
    map.set("signs"_n, signs());
    map.set("objects"_n, objects());
    sram.set("objects"_n, bytesSince(objectsAt));
    map.set("blocks"_n, blocks({objectsAt.bank, word(header, 3)}, width * height, border));
    return map;
  }

 private:
  void check(bool holds, const char* otherwise) const { require(holds, id_ + ": " + otherwise); }
  // Lists what the cursor has passed since the given place. Only addresses are subtracted, so both
  // must lie in the same bank.
  Table bytesSince(RomPlace from) const { return listOf(in_.rom().bytes(from, cursor_.at.address - from.address)); }

  std::string mapId(int number) const {
    // Has to come first, as 0xFF is a marker and would otherwise be looked up as a map number.
    if (number == LAST_MAP) return "LAST_MAP";
    require(number < count(orders_.maps), formatText("unknown map id $%02X", number));
    return orders_.maps[number];
  }

  Table connections(uint8_t flags) {
    Table sides = Table::make();
    for (const Side& side : SIDES) {
      if (!(flags & side.flag)) continue;
      const ByteView record = cursor_.bytes(CONNECTION_BYTES);
      // The shift is signed and counts two to a unit of offset, with the sign turned round: 0xF6
      // is -10 and becomes 5. An odd one would lose its half.
      const int cells = static_cast<int8_t>(record[side.alignment]);
      check(cells % 2 == 0, "odd connection offset");
      sides.set(side.name, Table::make({{"map"_n, mapId(record[0])}, {"offset"_n, -cells / 2}}));
    }
    // Only the lower four bits name a side; any other bit would mean data that the loop has not
    // read.
    check(flags >> 4 == 0, "unknown connection flags");
    return sides;
  }

  Table warps() {
    Table list = Table::make();
    for (int left = cursor_.byte(); left > 0; left--) {
      // The target warp is stored from 0 and recorded from 1.
      const ByteView warp = cursor_.bytes(4);
      list.append(Table::make(
          {{"y"_n, warp[0]}, {"x"_n, warp[1]}, {"destWarp"_n, warp[2] + 1}, {"destMap"_n, mapId(warp[3])}}));
    }
    return list;
  }

  Table signs() {
    const auto texts = entry_.signTexts();
    // Texts come from the manifest and are paired with the signs by position, so the counts must
    // agree. The third byte of each sign is passed over.
    check(cursor_.byte() == texts.size(), "sign count mismatch");
    Table list = Table::make();
    for (const std::string& text : texts) {
      const ByteView sign = cursor_.bytes(3);
      list.append(Table::make({{"y"_n, sign[0]}, {"x"_n, sign[1]}, {"text"_n, text}}));
    }
    return list;
  }

  Table objects() {
    const auto entries = entry_.objects();
    check(cursor_.byte() == entries.size(), "object count mismatch");
    Table list = Table::make();
    for (const manifest::MapObject& entry : entries) list.append(object(entry, list.length() + 1));
    return list;
  }

  Table object(const manifest::MapObject& entry, int index) {
    const ByteView row = cursor_.bytes(6);
    check(row[0] >= 1 && row[0] <= count(orders_.sprites), "unknown object sprite");
    // Checked before the lookups below, so that a bad code is reported with the map's id.
    check(MOVEMENTS.contains(row[3]) && RANGES.contains(row[4]), "unknown movement encoding");
    Table record = Table::make({
        {"index"_n, index},
        {"sprite"_n, orders_.sprites[row[0] - 1]},
        {"y"_n, row[1] - OBJECT_MARGIN},
        {"x"_n, row[2] - OBJECT_MARGIN},
        {"movement"_n, MOVEMENTS.at(row[3])},
        {"range"_n, RANGES.at(row[4])},
        {"text"_n, entry.text()},
        {"name"_n, entry.name()},
        {"hidden"_n, entry.hidden()},
    });
    addPayload(record, entry, row[5]);
    return record;
  }

  // Reads the extra bytes behind an object's row and so leaves the cursor at the next object. The
  // flags decide how many there are, and the manifest must expect the same kind of payload.
  void addPayload(Table& record, const manifest::MapObject& entry, uint8_t textByte) {
    if (textByte & HAS_ITEM) {
      check(entry.item().has_value(), "unexpected item payload");
      cursor_.skip(1);
      record.set("item"_n, *entry.item());
      return;
    }
    if (!(textByte & HAS_OPPONENT))
      return check(!entry.item() && !entry.trainerClass() && !entry.kirvane(), "missing extra payload");
    check(entry.trainerClass() || entry.kirvane(), "unexpected trainer or Kirvane payload");
    // The second byte is a party number for a trainer and a level otherwise. The manifest's own
    // trainerParty takes precedence over it.
    const int number = cursor_.bytes(2)[1];
    if (entry.trainerClass()) {
      record.set("trainerClass"_n, *entry.trainerClass());
      record.set("trainerParty"_n, entry.trainerParty() ? Value(*entry.trainerParty()) : Value(number));
    } else {
      record.set("kirvane"_n, *entry.kirvane());
      record.set("level"_n, number);
    }
  }

  Table blocks(RomPlace at, int area, uint8_t border) const {
    check(entry_.blockLength() <= area, "block payload exceeds map dimensions");
    const ByteView stored = in_.rom().bytes(at, entry_.blockLength());
    Bytes grid(stored.begin(), stored.end());
    // A map may store fewer blocks than it covers: 80 stored blocks on a 10 x 9 map are followed
    // by 10 border blocks. The check above keeps this from cutting any off.
    grid.resize(area, border);
    return listOf(grid);
  }

  // Members are set up in this order, which must stay: entry_ is looked up by id_, and cursor_
  // needs the label of entry_. The two references must outlive the reader.
  const RomExtractor& in_;
  const Orders& orders_;
  std::string id_;
  manifest::Map entry_;
  RomCursor cursor_;
};

}  // namespace

void extractMaps(const RomExtractor& in) {
  const manifest::Constants constants = in.manifest().constants();
  const Orders orders{constants.mapOrder(), constants.tilesetOrder(), constants.spriteOrder()};
  // A set gives sorted ids, so maps are read in the same order however the manifest lists them.
  std::set<std::string> ids;
  for (const auto& entry : in.manifest().maps().entries()) ids.insert(entry.first.text());

  Steps steps(in, count(ids));
  Table maps = Table::make();
  for (const std::string& id : ids) {
    maps.set(Value(id), MapReader(in, orders, id).read());
    steps.step();
  }
  in.write("maps", maps);
}

}  // namespace kirvane::stages
