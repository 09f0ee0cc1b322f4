// The species of gen2/data/species.txt: what they are, how they grow up, and what the catalogue says of them.
#include "gen2/tables/Species.h"

#include <algorithm>

namespace kirvane::cartridge::gen2 {
namespace {

// Writes the tables that are indexed by species number, along with growth curves, machine moves,
// catalogue entries and palettes. writeSpecies() drives it all: it loads the rules and the list of
// taught moves once, then goes through the species several times, once per table. A number without
// a species still gets a filler row, because later rows are found by position. The list from
// taughtMoves() decides both the bits in a species' base data and the order of the move table, so
// the two must come from the same call order.
constexpr size_t BASE_BYTES = 32, SPECIES_NAME_BYTES = 10, MACHINE_BYTES = 8, LONGEST_KIND = 11, EGG_ROW = 253;
constexpr int NO_HELD_ITEM = 0xFF, END_OF_EGG_MOVES = 0xFF, NO_GENDER = 0xFF, ONLY_FEMALE = 0xFE;

const Line& curveNamed(const std::vector<Section>& source, const std::string& id) {
  return sectionNamed(source, "curves").line(id);
}

// A move's place in taught is its bit, lowest bit first: place 10 is bit 2 of byte 1. Eight bytes
// leave room for 64 moves.
Bytes machineBits(const Section& species, const std::vector<std::string>& taught) {
  Bytes bits(MACHINE_BYTES);
  for (const Line& line : species.all("machines")) {
    for (size_t at = 1; at < line.size(); at++) {
      const int machine = line.choice(at, taught);
      bits[machine / 8] |= 1 << machine % 8;
    }
  }
  return bits;
}

// Writes exactly BASE_BYTES bytes, the size of the filler that writeSpecies() puts in for a gap. A
// field added or dropped here has to change that constant too.
void writeBaseData(Build& build, Bank& bank, const Section& species, const std::vector<std::string>& taught) {
  const Line &types = species.line("types"), &eggs = species.line("eggs"), &females = species.line("females");
  const Line* holds = species.find("holds");
  // Gives 0 when there is no "holds" line, when the line is too short, or when the place holds
  // "-".
  const auto held = [&](size_t at) {
    return holds && at < holds->size() && holds->word(at) != "-" ? build.itemNumber(*holds, at) : 0;
  };
  // In tiles. frontOf() lets only 5 to 7 pass, so the side fits the half byte it gets below: 7 is
  // stored as 0x77.
  const int side = frontOf(build, species).width / TILE_PIXELS;
  bank.byte(build.number("species", species.heading, 0));
  for (int stat : baseStats(species)) bank.byte(stat);
  // With a single type the first and the last word are the same, so it is written twice. The egg
  // groups below work the same way.
  bank.row({build.number("types", types, 1), build.number("types", types, types.size() - 1)});
  bank.row({species.line("catch").number(1), species.line("experience").number(1), held(1), held(2)});
  // Percent scaled to 0..254 and rounded down: 50 becomes 127 and 100 becomes 254. So 0xFF is left
  // to mean no gender.
  bank.byte(females.word(1) == "-" ? NO_GENDER : females.number(1, 0, 100) * ONLY_FEMALE / 100);
  bank.row({0, species.line("hatches").number(1, 1), 0, side << 4 | side, 0, 0, 0, 0,
            build.number("growth", species.line("growth"), 1)});
  bank.byte(build.number("eggGroups", eggs, 1) << 4 | build.number("eggGroups", eggs, eggs.size() - 1));
  bank.bytes(machineBits(species, taught));
}

// SPECIES, then "level 16", "item LEAF_STONE", "trade [ITEM]", "happiness WHEN" or "stats 20 COMPARISON".
void writeEvolution(const Build& build, Bank& bank, const Line& line) {
  enum Method { LEVEL = 1, ITEM, TRADE, HAPPINESS, STATS };
  const int method = LEVEL + line.choice(2, {"level", "item", "trade", "happiness", "stats"});
  bank.byte(method);
  if (method == LEVEL || method == STATS) bank.byte(line.number(3, 1, 100));
  if (method == ITEM || method == TRADE)
    bank.byte(method == TRADE && line.size() == 3 ? NO_HELD_ITEM : build.itemNumber(line, 3));
  if (method == HAPPINESS) bank.byte(1 + line.choice(3, {"ANYTIME", "MORNDAY", "NITE"}));
  if (method == STATS) bank.byte(1 + line.choice(4, {"ATK_GT_DEF", "ATK_LT_DEF", "ATK_EQ_DEF"}));
  bank.byte(build.speciesNumber(line, 1));
}

// Evolutions and learned moves lie one after the other under one label, and each list ends with 0,
// which neither a method nor a level can be. The egg moves have their own label and end with 0xFF.
void writeGrowingUp(const Build& build, Bank& bank, const Section& species) {
  bank.label(species.name() + ".growingUp");
  for (const Line& line : species.all("evolves")) writeEvolution(build, bank, line);
  bank.byte(0);
  int level = 1;
  for (const Line& line : species.all("learns")) {
    for (size_t at = 1; at < line.size(); at += 2)
      bank.row({level = line.number(at, level, 100), build.moveNumber(line, at + 1)});
  }
  bank.byte(0).label(species.name() + ".eggMoves");
  for (const Line& line : species.all("inherits")) {
    for (size_t at = 1; at < line.size(); at++) bank.byte(build.moveNumber(line, at));
  }
  bank.byte(END_OF_EGG_MOVES);
}

void writeEntry(Build& build, const Section& species) {
  const std::vector<Line> pages = species.all("page");
  if (pages.size() < 2) species.heading.fail("the catalogue needs two pages");
  const Line& height = species.line("height");
  const std::string label = labelOf(species.name()) + "VoskdexEntry";
  Bank& bank = build.room(256).table(label).bytes(build.charmap.name(species.line("kind"), 1, LONGEST_KIND));
  // The two parts of the height share one decimal number: 5 and 7 become 507.
  bank.word(100 * height.number(1, 0, 99) + height.number(2, 0, 11)).word(species.line("weight").number(1, 1, 0xFFFF));
  for (int page = 0; page < 2; page++) bank.bytes(build.paragraph(pages[page], 1, 3));
  build.cartridge.section("kirvaneAssets." + species.name()).set("dexLabel"_n, label);
}

// Both orders have a place for every number, so the gaps come last.
void writeOrders(const Build& build, Bank& bank, const std::vector<Section>& source) {
  // Takes its order by value, so the gaps added here do not reach the caller's list. The sort
  // below depends on that, as it reads the name of each number and a gap has none.
  const auto put = [&](const char* table, Bytes order) {
    for (size_t number = 1; number < build.species.size(); number++) {
      if (!build.species[number]) order.push_back(number);
    }
    // species has an unused place 0, hence the + 1.
    if (order.size() + 1 != build.species.size())
      throw Error("gen2/data/rules.txt: [catalogue] must name each species once");
    bank.table(table).bytes(order);
  };
  Bytes order;
  for (const Line& line : sectionNamed(source, "catalogue").lines) {
    for (size_t at = 0; at < line.size(); at++) order.push_back(build.speciesNumber(line, at));
  }
  put("NewVoskdexOrder", order);
  std::ranges::sort(order, {}, [&](uint8_t number) { return build.species[number]->name(); });
  put("AlphabeticalVoskdexOrder", order);
}

void writeSpeciesColors(const Build& build) {
  const std::vector<Section> source = build.read("data/colors.txt");
  Bank& bank = build.bank(banks::COLORS).table("KirvanePalettes");
  for (size_t row = 0; row <= EGG_ROW; row++) {
    // Row 0, gaps and rows beyond the last species take the colors of the egg, which also has the
    // last row for itself.
    const bool described = row < build.species.size() && build.species[row];
    putColors(bank, described ? build.species[row]->line("colors") : sectionNamed(source, "pictures").line("EGG"), 1,
              4);
  }
}

}  // namespace

std::array<int, 6> baseStats(const Section& species) {
  std::array<int, 6> stats;
  // Five values stand in "stats"; the sixth, special defence, has a line of its own, "resists".
  for (size_t at = 0; at < 5; at++) stats[at] = species.line("stats").number(1 + at, 1);
  stats[5] = species.line("resists").number(1, 1);
  return stats;
}

// The cubic part is divided before the rest is added, and so rounded down by itself. A curve 6 5
// -15 100 140 gives 1200 - 1500 + 1000 - 140 = 560 at level 10. At level 1 it would give -54,
// which is raised to 0.
int experienceAt(const std::vector<Section>& rules, const Section& species, int level) {
  const Line& curve = curveNamed(rules, species.line("growth").word(1));
  const int cubic = curve.number(1) * level * level * level / curve.number(2, 1);
  return std::max(0, cubic + curve.number(3, -127) * level * level + curve.number(4) * level - curve.number(5));
}

std::vector<std::string> taughtMoves(const Build& build) {
  std::vector<std::string> moves;
  for (const std::string& id : build.names["items"].names()) {
    if (isMachine(id)) moves.push_back(id.substr(3));
  }
  const IdList& tutors = build.names["tutors"];
  // Tutor numbers continue those of the machines, counted from 1: after 57 machines the first
  // tutor must be 58. Otherwise the bits of machineBits() would not match the tutors' numbers.
  if (std::ssize(moves) + 1 != tutors.first()) tutors.heading().fail("the tutor's moves must follow the last machine");
  moves.insert(moves.end(), tutors.names().begin(), tutors.names().end());
  return moves;
}

void writeSpecies(Build& build) {
  const std::vector<Section> rules = build.read("data/rules.txt");
  const std::vector<std::string> taught = taughtMoves(build);
  const std::span<const std::optional<Section>> all = std::span(build.species).subspan(1);
  build.setOrder("speciesOrder", build.names["species"], [&](const std::string& id) {
    // UNUSED is ruled out first, so that it is never looked up as a species.
    return id != UNUSED && build.species[build.names["species"].number(id)];
  });

  Bank& bank = build.bank(banks::SPECIES).table("BaseData");
  for (const auto& species : all) {
    if (species) {
      species->allowOnly({"types",   "stats", "resists", "catch",    "experience", "growth",  "females", "eggs",
                          "hatches", "holds", "learns",  "inherits", "machines",   "evolves", "colors",  "icon",
                          "cry",     "moves", "idles",   "kind",     "height",     "weight",  "page"});
    }
    species ? writeBaseData(build, bank, *species, taught) : void(bank.bytes(Bytes(BASE_BYTES)));
  }
  bank.table("KirvaneNames");
  for (const auto& species : all)
    bank.bytes(species ? build.paddedName(species->heading, 0, SPECIES_NAME_BYTES)
                       : Bytes(SPECIES_NAME_BYTES, Charmap::END));
  bank.table("GrowthRates");
  for (const std::string& id : build.names["growth"].names()) {
    const Line& curve = curveNamed(rules, id);
    // The sign goes into the top bit and the size into the lower seven: -15 becomes 0x8F and 15
    // stays 0x0F. Hence the limit of 127 either way.
    const int squared = curve.number(3, -127, 127);
    bank.row({curve.number(1, 1, 15) << 4 | curve.number(2, 1, 15), squared < 0 ? 0x80 - squared : squared,
              curve.number(4), curve.number(5)});
  }
  bank.table("TMHMMoves");
  // A line made up for the lookup, since moveNumber() reads its id from a word of a line.
  for (const std::string& move : taught) bank.byte(build.moveNumber(Line{"gen2/ids.txt", 0, move, {move}}, 0));
  writeOrders(build, bank.byte(0), rules);

  Bank& growing = build.bank(banks::GROWING_UP);
  // The suffixes must match the labels that writeGrowingUp() sets further down.
  for (auto [table, suffix] : {std::pair{"EvosAttacksPointers", ".growingUp"}, {"EggMovePointers", ".eggMoves"}}) {
    growing.table(table);
    for (const auto& species : all) species ? growing.pointer(species->name() + suffix) : growing.word(0);
  }
  for (const auto& species : all) {
    if (!species) continue;
    writeGrowingUp(build, growing, *species);
    writeEntry(build, *species);
  }
  writeSpeciesColors(build);
}

}  // namespace kirvane::cartridge::gen2
