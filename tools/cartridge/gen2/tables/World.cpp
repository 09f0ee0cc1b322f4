// The maps of gen2/maps, each with its scripts, and the scripts of gen2/scripts that belong to no map.
#include <algorithm>

#include "gen2/script/Assembler.h"
#include "gen2/tables/DrawnMap.h"

namespace kirvane::cartridge::gen2 {
namespace {

using Unit = Assembler::Unit;
using kirvane::gen2::BACKGROUND_KINDS;
using kirvane::gen2::numberNamed;

// Half of a 16 KB bank. A map's scripts, lists, records and attributes share that room.
constexpr size_t ROOM_FOR_A_UNIT = 0x2000;
constexpr int CELL_MARGIN = 4;  // objects count their cells from outside the map
// OWN_COLORS is added to a palette's number, so that palette 0 can be told from no choice at all.
constexpr int NO_FLAG = 0xFFFF, THE_WAY_BACK = 0xFF, OWN_COLORS = 8, MAP_HEADER_BYTES = 9;
constexpr auto HOME_SCRIPTS = "gen2/scripts/home.txt", SHARED_LINE = "ObjectEvent";
// The order is that of the bits in the attributes, north highest, and of the connections behind
// them.
constexpr const char* SIDES[] = {"north", "south", "west", "east"};
// The numbers are written into the low half of an object's byte.
enum ObjectType { TALKER, ITEM_BALL, TRAINER };

// What stands and happens on one map. It lies in the bank of the map's scripts.
class EventWriter {
 public:
  EventWriter(const Build& build, const Assembler& assembler, const DrawnMaps& maps, const DrawnMap& map, Bank& bank)
      : build_(build), assembler_(assembler), maps_(maps), map_(map), bank_(bank) {}

  // The scene and callback lists lie behind ".scripts", the other four behind ".events". The game
  // steps through them by count and length of row, so nothing may come between. That is why
  // records are put off until the lists are complete.
  void write() {
    bank_.label(map_.id() + ".scripts");
    list("scenes", &EventWriter::scene);
    list("callbacks", &EventWriter::callback);
    bank_.label(map_.id() + ".events").word(0);
    list("warps", &EventWriter::warp);
    list("triggers", &EventWriter::trigger);
    list("signs", &EventWriter::sign);
    list("objects", &EventWriter::object);
    // A record must not ask for another one, as that would grow the vector while it is walked.
    for (const auto& write : records_) write();
    writeAttributes();
  }

 private:
  // The count goes ahead of the rows in a single byte.
  void list(const char* name, void (EventWriter::*writeOne)(const Line&)) {
    const std::vector<Line>& lines = linesOf(map_.source, name);
    bank_.byte(lines.size());
    for (const Line& line : lines) (this->*writeOne)(line);
  }

  // A block is two cells wide and high, so a map of 10 by 9 blocks has x 0 to 19 and y 0 to 17.
  // The source gives x first, the cartridge y: "3 5" is written 5, 3, and with the objects' margin
  // 9, 7.
  Bank& cell(const Line& line, int margin = 0) {
    return bank_.row({line.number(1, 0, 2 * map_.height - 1) + margin, line.number(0, 0, 2 * map_.width - 1) + margin});
  }
  const std::string& script(const Line& line, size_t word) const { return assembler_.script(map_.source, line, word); }
  const DrawnMap& mapNamed(const Line& line, size_t word) const {
    if (!maps_.contains(line.word(word))) line.fail("nobody has drawn the map " + line.word(word));
    return maps_.at(line.word(word));
  }
  // Gives the label of a record that will lie behind the lists.
  std::string record(std::function<void()> write) {
    // The number in the label is the record's place in the queue, which makes it unique within the
    // map.
    const std::string label = map_.id() + ".record" + std::to_string(records_.size());
    // Captures by value, because the label and the writer are used long after this call has
    // returned.
    records_.push_back([=, this] {
      bank_.label(label);
      write();
    });
    return label;
  }

  // NAME [SCRIPT]
  void scene(const Line& line) { (line.size() > 1 ? bank_.pointer(script(line, 1)) : bank_.word(0)).word(0); }
  // KIND SCRIPT
  void callback(const Line& line) { bank_.byte(build_.number("callbacks", line, 0)).pointer(script(line, 1)); }
  // X Y MAP [WARP]
  void warp(const Line& line) { cell(line).byte(arrival(line)).bytes(build_.mapBytes(line, 2)); }
  // Gives the number, from 1, of the warp where one comes out. Without a fourth word it is the
  // first warp over there that leads to this map; where several do, the line has to name the
  // number to get another. "BACK" is written as 0xFF. The other map must be drawn in each case.
  int arrival(const Line& warp) const {
    const std::vector<Line>& there = linesOf(mapNamed(warp, 2).source, "warps");
    if (warp.size() > 3) return warp.word(3) == "BACK" ? THE_WAY_BACK : warp.number(3, 1, there.size());
    const auto back = std::ranges::find(there, map_.id(), [](const Line& line) { return line.word(2); });
    if (back == there.end()) warp.fail("no warp of " + warp.word(2) + " leads back");
    return back - there.begin() + 1;
  }
  // X Y SCENE SCRIPT
  void trigger(const Line& line) {
    // The row is eight bytes: scene, y, x, a zero, the script and a zero word.
    bank_.byte(Assembler::scene(map_.source, line, 2));
    cell(line).byte(0).pointer(script(line, 3)).word(0);
  }

  // X Y KIND SCRIPT, with a flag before the script where the kind asks one; or X Y HIDDEN_ITEM FLAG ITEM
  void sign(const Line& line) {
    const int kind = numberAmong(BACKGROUND_KINDS, line, 2);
    cell(line).byte(kind);
    // Kinds ahead of IF_SET point straight at their script. From IF_SET on they point at a record,
    // which holds the flag and then either the item or the script. The order of BACKGROUND_KINDS
    // decides between them.
    if (kind < numberNamed(BACKGROUND_KINDS, "IF_SET")) return void(bank_.pointer(script(line, 3)));
    bank_.pointer(record([=, this] {
      bank_.word(build_.number("events", line, 3));
      kind == numberNamed(BACKGROUND_KINDS, "HIDDEN_ITEM") ? bank_.byte(build_.itemNumber(line, 4))
                                                           : bank_.pointer(script(line, 4));
    }));
  }

  // X Y NAME SPRITE MOVEMENT, then any of the options below.
  void object(const Line& line) {
    // These are the values of an object with no options: hours of -1 are written as 0xFF, and
    // colors of 0 choose nothing.
    int type = TALKER, radius = 0, from = -1, until = -1, colors = 0, sight = 0, flag = NO_FLAG;
    std::string target = SHARED_LINE;
    for (size_t at = 5; at < line.size(); at++) {
      line.choice(at, {"script", "trainer", "item", "flag", "radius", "hours", "colors"});
      // Steps onto the option's first value. Each branch must leave "at" on the option's last
      // word, since the loop moves on by one; those with two values therefore step once more.
      const std::string& option = line.word(at++);
      if (option == "script" || option == "trainer") target = script(line, at);
      if (option == "trainer") type = TRAINER, sight = line.number(++at, 0, 9);
      if (option == "item") {
        type = ITEM_BALL;
        // The lambda keeps its own copy of "at", so the step below does not shift which words it
        // reads later.
        target = record([=, this] { bank_.row({build_.itemNumber(line, at), line.number(at + 1, 1, 99)}); });
        at++;
      }
      if (option == "flag") flag = build_.number("events", line, at);
      // Both distances share a byte, the first in the low half: "radius 2 1" becomes 0x12.
      if (option == "radius") radius = line.number(at, 0, 15) | line.number(at + 1, 0, 15) << 4, at++;
      if (option == "hours") from = line.number(at, -1, 23), until = line.number(at + 1, -1, 23), at++;
      // RED gives 8 and BLUE 9. With a trainer's 2 in the low half, a blue one has the byte 0x92.
      if (option == "colors") colors = OWN_COLORS + line.choice(at, SPRITE_COLORS);
    }
    bank_.byte(Assembler::sprite(build_, line, 3));
    cell(line, CELL_MARGIN).byte(numberAmong(kirvane::gen2::MOVEMENT_TYPES, line, 4));
    // Ends a row of 13 bytes. The script's address has no bank, as it is looked for in the map's
    // own.
    bank_.row({radius, from, until, colors << 4 | type, sight}).pointer(target).word(flag);
  }

  // The blocks may go to another bank and so carry a bank byte. Scripts and events share one,
  // because write() has put both into bank_.
  void writeAttributes() {
    const std::string& id = map_.id();
    build_.room(map_.blocks.size()).label(id + ".blocks").bytes(map_.blocks);
    int sides = 0;
    // North is 8, south 4, west 2 and east 1, so a map joined at north and east has 9. One
    // connection follows for each bit set, in the same order.
    for (const char* side : SIDES) sides = sides << 1 | (map_.head().find(side) != nullptr);
    bank_.label(id + ".attributes")
        .row({map_.border, map_.height, map_.width})
        .bankOf(id + ".blocks")
        .farPointer(id + ".blocks");
    bank_.bankOf(id + ".scripts").pointer(id + ".scripts").pointer(id + ".events").byte(sides);
    for (const char* side : SIDES) {
      if (const Line* line = map_.head().find(side)) connection(*line);
    }
  }

  // SIDE MAP OFFSET. Its y and x tell where one arrives: across the seam the very cell, along it what is added.
  void connection(const Line& line) {
    // The offset counts blocks and the result cells, which gives the factor 2: an offset of 5 adds
    // -10 to the position along the seam. Its limit of 63 keeps that within a signed byte. Going
    // north onto a map 9 blocks high one arrives on row 17, its last; going south or east on row
    // or column 0.
    const DrawnMap& other = mapNamed(line, 1);
    const std::string& side = line.word(0);
    const bool vertical = side == "north" || side == "south";
    const int along = -2 * line.number(2, -63, 63);
    const int across = side == "north" ? 2 * other.height - 1 : side == "west" ? 2 * other.width - 1 : 0;
    bank_.bytes(build_.mapBytes(line, 1)).farPointer(other.id() + ".blocks").word(0);
    // The first number is the other map's length along the seam, the second its width. Then y
    // comes before x, so the two values change places with the direction.
    bank_
        .row({vertical ? other.width : other.height, other.width, vertical ? across : along, vertical ? along : across})
        .word(0);
  }

  const Build& build_;
  const Assembler& assembler_;
  const DrawnMaps& maps_;
  const DrawnMap& map_;
  Bank& bank_;
  std::vector<std::function<void()>> records_;
};

// Must come to MAP_HEADER_BYTES, since writeGroups fills the place of an undrawn map with that
// many zeros.
void writeMapHeader(const Build& build, Bank& bank, const DrawnMap& map) {
  const Section& head = map.head();
  const auto named = [&](const char* key, const char* list) { return build.number(list, head.line(key), 1); };
  // "yes" is choice 0 and "no" is 1, so the bit forbids the phone. A map that says nothing allows
  // it.
  const bool noPhone = head.find("phone") && head.line("phone").choice(1, {"yes", "no"});
  const Line& music = head.line("music");
  if (named("music", "songs") >= 100) music.fail("only the first hundred songs can be a map's");
  bank.bankOf(map.id() + ".attributes").row({named("tileset", "tilesets"), named("environment", "environments")});
  bank.farPointer(map.id() + ".attributes").row({named("landmark", "landmarks"), named("music", "songs")});
  // The phone bit stands above the half byte of the light.
  bank.row({noPhone << 4 | (head.find("light") ? named("light", "lights") : 0),
            head.find("fish") ? named("fish", "fishGroups") : 0});
}

void describeMap(const Build& build, const DrawnMap& map) {
  const auto [group, number] = build.names.map(map.head().line("id"), 1);
  // Built anew for each use, because only the row in mapGroups also carries the name.
  const auto record = [&] {
    return Table::make({{"group"_n, group}, {"map"_n, number}, {"width"_n, map.width}, {"height"_n, map.height}});
  };
  Table row = record();
  row.set("name"_n, map.id());
  build.cartridge.section("constants.mapGroups").append(row);
  build.cartridge.section("constants.mapOrder").append(map.id());
  build.cartridge.section("maps").set(Value(map.id()), record());
}

// A map that is not drawn yet keeps its number.
void writeGroups(const Build& build, const DrawnMaps& maps) {
  // The pointers come first, in the same order as the lists of headers they lead to. Both are in
  // one bank, as the pointers name none.
  Bank& bank = build.bank(banks::WORLD).table("MapGroupPointers");
  for (const IdList& group : build.names.groups()) bank.pointer(group.heading().text);
  for (const IdList& group : build.names.groups()) {
    bank.label(group.heading().text);
    for (const std::string& id : group.names()) {
      if (!maps.contains(id)) {
        // Headers are found by counting nine bytes for each map before them, so the third of a
        // group is at offset 18 even when the second is not drawn.
        bank.bytes(Bytes(MAP_HEADER_BYTES));
        continue;
      }
      writeMapHeader(build, bank, maps.at(id));
      describeMap(build, maps.at(id));
    }
  }
}

}  // namespace

// The order matters throughout: cutting the maps adds to the tilesets, so these are written
// afterwards, and the assembler is given every unit and block name before it assembles the first
// script.
void writeWorld(Build& build) {
  Tilesets tilesets(build);
  const DrawnMaps maps = cutMaps(build, tilesets);
  tilesets.write();

  std::map<std::string, Unit> others;
  for (const std::string& path : build.sources.list("gen2/scripts")) others[path] = build.sources.read(path);
  // Holds plain pointers into maps and others, so neither may change from here on.
  std::vector<const Unit*> units;
  for (const auto& [id, map] : maps) units.push_back(&map.source);
  for (const auto& [path, unit] : others) units.push_back(&unit);
  Assembler assembler(build, units);
  for (const auto& [name, number] : tilesets.namedBlocks()) assembler.nameBlock(name, number);

  // Asked again for each unit, as the one before has used up room.
  const auto roomyBank = [&]() -> Bank& {
    return build.cartridge.bankWithRoom(ROOM_FOR_A_UNIT, banks::FIRST_OF_SCRIPTS, banks::LAST_OF_SCRIPTS);
  };
  for (const auto& [path, unit] : others) {
    for (const Section& section : unit) section.heading.choice(0, {"script"});
    assembler.assemble(unit, path == HOME_SCRIPTS ? build.bank(banks::HOME) : roomyBank());
  }
  build.cartridge.publish(SHARED_LINE);
  for (const auto& [id, map] : maps) {
    Bank& bank = roomyBank();
    // The events go into the bank that has just received the scripts, because their pointers to
    // scripts carry no bank.
    assembler.assemble(map.source, bank);
    EventWriter(build, assembler, maps, map, bank).write();
  }
  writeGroups(build, maps);
}

}  // namespace kirvane::cartridge::gen2
