// The maps: headers, connections, blocks, and what stands on them.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

constexpr int LAST_MAP = 0xFF;
constexpr int OBJECT_MARGIN = 4;  // objects count their cells from outside the map
// These are added to an object's text number in the same byte, so text numbers have to stay below
// 0x40 to be told from the flags. Text 5 becomes 0x45 for a trainer and 0x85 for an item.
constexpr int IS_TRAINER = 0x40, IS_ITEM = 0x80;
constexpr int FIRST_OPPONENT = 200;          // trainer classes are numbered behind the species
constexpr size_t ROOM_BESIDES_BLOCKS = 800;  // for a header and as many warps, signs and people as a map can hold

const std::map<std::string, int> CONNECTION_FLAGS{{"north", 8}, {"south", 4}, {"west", 2}, {"east", 1}};
const std::map<std::string, int> MOVEMENTS{{"WALK", 0xFE}, {"STAY", 0xFF}};
const std::map<std::string, int> RANGES{{"ANY_DIR", 0x00}, {"UP_DOWN", 0x01}, {"LEFT_RIGHT", 0x02}, {"DOWN", 0xD0},
                                        {"UP", 0xD1},      {"LEFT", 0xD2},    {"RIGHT", 0xD3},      {"NONE", 0xFF}};

class MapWriter {
 public:
  // Room for everything is asked for at once, because the header reaches the objects and blocks by
  // pointers that carry no bank. All of it must therefore land in the same one.
  MapWriter(Build& build, const MapLayout& map)
      : build_(build),
        map_(map),
        bank_(build.cartridge.bankWithRoom(map.blocks.size() + ROOM_BESIDES_BLOCKS, banks::FIRST_OF_MAPS,
                                           banks::LAST_OF_MAPS)),
        source_{"the map " + map.id} {}

  // The header is written first and points to the two labels set here, which come after it. The
  // table returned is the part that does not fit the console's format: names and texts by their
  // keys.
  Table write() {
    writeHeader();
    bank_.label(map_.id + ".objects").byte(map_.borderBlock);
    writeWarps();
    Table signs = writeSigns();
    Table objects = Table::make();
    bank_.byte(map_.objects.size());
    // The length is read before the append, so the first object has number 1. It is both the place
    // in the returned list and the number of its text.
    for (const MapObject& object : map_.objects) objects.append(writeObject(object, objects.length() + 1));
    bank_.label(map_.id + ".blocks").bytes(map_.blocks);
    return Table::make({{"label"_n, labelOf(map_.id)},
                        {"signTexts"_n, signs},
                        {"objects"_n, objects},
                        {"blockLength"_n, map_.blocks.size()}});
  }

 private:
  void writeHeader() {
    std::vector<std::string> tilesets = drawnTilesets(build_);
    // A tileset's number is its position among the drawn ones, so this list must have the order in
    // which the tilesets were written.
    int tileset = std::ranges::find(tilesets, map_.tileset) - tilesets.begin();
    int flags = 0;
    // Each direction has a bit of its own: connections to the north and the east give 8 | 1 = 9.
    for (const Connection& connection : map_.connections) flags |= CONNECTION_FLAGS.at(connection.direction);
    bank_.table(labelOf(map_.id) + tables::MAP_HEADER_SUFFIX).row({tileset, map_.height, map_.width});
    // The two pointers to the console's own code for texts and scripts stay empty: this cartridge has none.
    bank_.pointer(map_.id + ".blocks").word(0).word(0).byte(flags);
    for (const Connection& connection : map_.connections) writeConnection(connection);
    bank_.pointer(map_.id + ".objects");
  }

  // Its y and x tell where one arrives: across the seam the very cell, along it what is added to one's own.
  void writeConnection(const Connection& connection) {
    auto found = build_.art.maps.find(connection.map);
    if (found == build_.art.maps.end()) source_.fail(connection.map + " is not drawn");
    const MapLayout& other = found->second;
    bool vertical = connection.direction == "north" || connection.direction == "south";
    // Offsets are in blocks and positions in cells, two to a block. A neighbour that begins 5
    // blocks further along gives -10, so one leaves at 12 and arrives at 2.
    int along = -2 * connection.offset;
    // Going north or west one enters by the far edge: a map 9 blocks high is entered at row 2 * 9
    // - 1 = 17. Going south or east it is the first row or column, 0.
    int across = connection.direction == "north"  ? 2 * other.height - 1
                 : connection.direction == "west" ? 2 * other.width - 1
                                                  : 0;
    // The neighbour's blocks may be in another bank than this map, hence farPointer here and
    // pointer for the map's own labels.
    bank_.byte(build_.ids.maps.number(other.id)).farPointer(other.id + ".blocks").word(0);
    // First the length of the shared edge, which is the width for north and south and the height
    // otherwise. Then the neighbour's width in either case.
    bank_.row({vertical ? other.width : other.height, other.width});
    // Y always comes before x, so the two values change places with the direction.
    bank_.row({vertical ? across : along, vertical ? along : across}).word(0);
  }

  void writeWarps() {
    bank_.byte(map_.warps.size());
    for (const Warp& warp : map_.warps) {
      // LAST_MAP is no map with a number of its own, so it must be caught before the lookup, which
      // would not find it.
      int destination = warp.destMap == "LAST_MAP" ? LAST_MAP : build_.ids.maps.number(warp.destMap, source_);
      // Maps count warps from 1, the table from 0.
      bank_.row({warp.y, warp.x, warp.destWarp - 1, destination});
    }
  }

  // A map numbers its texts from 1: first those of its objects, then those of its signs.
  Table writeSigns() {
    Table texts = Table::make();
    bank_.byte(map_.signs.size());
    for (const Sign& sign : map_.signs) {
      texts.append(sign.text);
      // The text has been appended already, so the length includes this sign: with 3 objects the
      // first sign gets text 4. Object numbers come from the size of the list, which lets the
      // signs be written before the objects.
      bank_.row({sign.y, sign.x}).byte(map_.objects.size() + texts.length());
    }
    return texts;
  }

  Table writeObject(const MapObject& object, int textNumber) {
    const Ids& ids = build_.ids;
    Table entry = Table::make({{"name"_n, object.name}, {"text"_n, object.text}});
    if (object.hidden) entry.set("hidden"_n, true);
    // The cell 6 is stored as 10. A movement or range that is not in the tables above makes at()
    // throw.
    bank_.row({ids.sprites.number(object.sprite, source_), object.y + OBJECT_MARGIN, object.x + OBJECT_MARGIN,
               MOVEMENTS.at(object.movement), RANGES.at(object.range)});
    // The first of these that is set decides: item, then trainer class, then species. The number
    // of bytes differs, with two, three, three and one after the common five, and the flags on the
    // text number tell which follow.
    if (!object.item.empty()) {
      bank_.row({textNumber | IS_ITEM, ids.itemNumber(object.item, source_)});
      entry.set("item"_n, object.item);
    } else if (!object.trainerClass.empty()) {
      // Trainers and single wild opponents share a flag, and the size of this byte tells them
      // apart: class 5 is written as 205. The byte behind it is then a party's number and not a
      // level.
      int opponent = FIRST_OPPONENT + ids.trainers.number(object.trainerClass, source_);
      bank_.row({textNumber | IS_TRAINER, opponent, build_.parties.numberOf(object)});
      entry.set("trainerClass"_n, "OPP_" + object.trainerClass);
    } else if (!object.species.empty()) {
      bank_.row({textNumber | IS_TRAINER, ids.species.number(object.species, source_), object.level});
      entry.set("kirvane"_n, object.species);
    } else {
      bank_.byte(textNumber);
    }
    return entry;
  }

  Build& build_;
  const MapLayout& map_;
  Bank& bank_;
  // No single line of a file stands behind these lookups, so failures are reported under the map's
  // name.
  Line source_;
};

}  // namespace

void writeMaps(Build& build) {
  build.cartridge.section("constants").set("mapOrder"_n, listOf(build.ids.maps.names()));
  // The tables' labels are written map by map in the order of ids, so a connection may point to
  // blocks that come only later.
  for (const auto& [id, map] : build.art.maps) {
    Table size =
        Table::make({{"width"_n, map.width}, {"height"_n, map.height}, {"index"_n, build.ids.maps.number(id)}});
    // The size and number go into the constants, and what MapWriter returns goes under the same id
    // into another section.
    build.cartridge.section("constants.maps").set(Value(id), size);
    build.cartridge.section("maps").set(Value(id), MapWriter(build, map).write());
  }
}

}  // namespace kirvane::cartridge
