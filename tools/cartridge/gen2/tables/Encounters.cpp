// The wild monsters of gen2/data/encounters.txt, which opens with its format.
#include "gen2/script/Assembler.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr int TABLE_END = 0xFF, CERTAIN = 0xFF;
constexpr size_t GRASS_SLOTS = 7, WATER_SLOTS = 3;
constexpr int FIRST_ROAMER_ADDRESS = 0xDD00, ROAMER_BYTES = 7;
// Opcodes of the console's processor: load a byte into the accumulator, set it to zero, store it
// at a 16-bit address, and return.
enum Instruction { LOAD_BYTE = 0x3E, CLEAR = 0xAF, STORE = 0xEA, FINISH = 0xC9 };

// Works through one source and one bank: each method appends its tables where the one before it
// stopped.
class EncounterWriter {
 public:
  explicit EncounterWriter(const Build& build)
      : build_(build), bank_(build.bank(banks::WILD)), source_(build.read("data/encounters.txt")) {}

  void write() {
    for (const Section& section : source_)
      section.heading.choice(
          0, {"Nevra", "Ambrel", "Swarm", "rods", "trees", "rocks", "treeSet", "contest", "routes", "roamers"});
    for (const std::string region : {"Nevra", "Ambrel", "Swarm"}) {
      writeHabitat(region, "Grass", {"morning", "day", "night"}, GRASS_SLOTS);
      writeHabitat(region, "Water", {"water"}, WATER_SLOTS);
    }
    writeFishing();
    writeTrees();
    writeContest();
    writeRoamers();
  }

 private:
  // All rates come before all slots.
  void writeHabitat(const std::string& region, const char* habitat, const std::vector<std::string>& keys,
                    size_t slots) {
    bank_.table(region + habitat + "WildMons");
    for (const Section& map : source_) {
      // The first key alone decides whether a map has the habitat; a map without it gets no row.
      if (map.name() != region || !map.find(keys[0])) continue;
      map.allowOnly({"morning", "day", "night", "water"});
      bank_.bytes(build_.mapBytes(map.heading, 1));
      for (const std::string& key : keys) bank_.byte(map.line(key).number(1));
      for (const std::string& key : keys) {
        const Line& line = map.line(key);
        // A key, a rate and two words for each slot: 2 + 2 * 7 makes 16 words for grass, and 8 for
        // water.
        if (line.size() != 2 + 2 * slots) line.fail("expected a rate and " + std::to_string(slots) + " slots");
        for (size_t at = 2; at < line.size(); at += 2)
          bank_.row({line.number(at, 1, 100), build_.speciesNumber(line, at + 1)});
      }
    }
    bank_.byte(TABLE_END);
  }

  // PERCENT LEVEL SPECIES for each catch, where "DAY/NIGHT" may stand for the species. The chances are stored summed
  // up.
  void writeRod(const Line& line, Bytes& byTime) {
    int sum = 0;
    for (size_t at = 1; at < line.size(); at += 3) {
      sum += line.number(at, 1, 100);
      // Copies the line so that failures still point to its place, but keeps only the two names.
      // Without a slash, npos + 1 wraps to 0 and both words are the whole name.
      Line both = line;
      const std::string& names = line.word(at + 2);
      const size_t slash = names.find('/');
      both.words = {names.substr(0, slash), names.substr(slash + 1)};
      const uint8_t level = line.number(at + 1, 1, 100), day = build_.speciesNumber(both, 0),
                    night = build_.speciesNumber(both, 1);
      // Chances of 70 and 30 are stored as 178 and 255. Scaling the sum and not each chance brings
      // the last one to exactly 0xFF.
      bank_.byte(sum * CERTAIN / 100);
      // Where day and night differ, a 0 takes the place of the species and the next byte is no
      // level but the number of a four-byte row in byTime. It must be taken before that row is
      // added.
      day == night ? bank_.row({day, level}) : bank_.byte(0).byte(byTime.size() / 4);
      if (day != night) byTime.insert(byTime.end(), {day, level, night, level});
    }
    if (sum != 100) line.fail("the chances must add up to 100");
  }

  void writeFishing() {
    const std::vector<std::string>& all = build_.names["fishGroups"].names();
    // Leaves out the first name of the list, which therefore must not be empty.
    const std::span<const std::string> groups = std::span(all).subspan(1);
    bank_.table("FishGroups");
    for (const std::string& id : groups) {
      bank_.byte(sectionNamed(source_, "rods " + id).line("bites").number(1, 1, 100) * CERTAIN / 100);
      for (const char* rod : {"old", "good", "super"}) bank_.pointer(id + rod);
    }
    // Shared by the rods of all groups, so row numbers run on from one to the next, and the table
    // can be written only after the last rod.
    Bytes byTime;
    for (const std::string& id : groups) {
      for (const char* rod : {"old", "good", "super"}) {
        bank_.label(id + rod);
        writeRod(sectionNamed(source_, "rods " + id).line(rod), byTime);
      }
    }
    bank_.table("TimeFishGroups").bytes(byTime).bytes(Bytes(4));
  }

  void writeTrees() {
    for (auto [table, key] : {std::pair{"TreeMonMaps", "trees"}, {"RockMonMaps", "rocks"}}) {
      bank_.table(table);
      for (const Line& line : linesOf(source_, key))
        bank_.bytes(build_.mapBytes(line, 0)).byte(build_.number("treeSets", line, 1));
      bank_.byte(TABLE_END);
    }
    bank_.table("TreeMons");
    for (const std::string& id : build_.names["treeSets"].names()) bank_.pointer(id);
    for (const std::string& id : build_.names["treeSets"].names()) {
      bank_.label(id);
      for (const char* key : {"common", "rare"}) {
        // Either list may be missing, which leaves just its end mark. The file gives chance, level
        // and species; the row stores chance, species and level.
        const Line* line = sectionNamed(source_, "treeSet " + id).find(key);
        for (size_t at = 1; line && at < line->size(); at += 3)
          bank_.row({line->number(at, 1, 100), build_.speciesNumber(*line, at + 2), line->number(at + 1, 1, 100)});
        bank_.byte(TABLE_END);
      }
    }
  }

  // The last row is for when no other was drawn, and ends the table.
  void writeContest() {
    const std::vector<Line>& rows = sectionNamed(source_, "contest").lines;
    bank_.table("ContestMons");
    // The last row is known by its address, and its first word is not read.
    for (const Line& row : rows)
      bank_.row({&row == &rows.back() ? CERTAIN : row.number(0, 1, 100), build_.speciesNumber(row, 1),
                 row.number(2, 1, 100), row.number(3, 1, 100)});
  }

  void writeRoamers() {
    bank_.table("RoamMaps");
    for (const Line& row : linesOf(source_, "routes")) {
      bank_.bytes(build_.mapBytes(row, 0)).byte(row.size() - 1);
      for (size_t at = 1; at < row.size(); at++) bank_.bytes(build_.mapBytes(row, at));
      bank_.byte(0);
    }
    // They are no table but the console's code, which stores each value by itself. Their HP start at 0.
    bank_.byte(TABLE_END).table("InitRoamMons");
    int start = FIRST_ROAMER_ADDRESS;
    for (const Line& row : linesOf(source_, "roamers")) {
      const auto [group, number] = build_.names.map(row, 2);
      // Each roamer gets seven addresses: the first has species, level, group and number at 0xDD00
      // to 0xDD03 and a zero at 0xDD04, and the next starts at 0xDD07. This code leaves the last
      // two bytes of each alone.
      int address = std::exchange(start, start + ROAMER_BYTES);
      for (int value : {build_.speciesNumber(row, 0), row.number(1, 1, 100), group, number})
        bank_.row({LOAD_BYTE, value, STORE}).word(address++);
      bank_.row({CLEAR, STORE}).word(address);
    }
    bank_.byte(FINISH);
  }

  const Build& build_;
  Bank& bank_;
  const std::vector<Section> source_;
};

}  // namespace

void writeEncounters(Build& build) {
  EncounterWriter(build).write();
}

}  // namespace kirvane::cartridge::gen2
