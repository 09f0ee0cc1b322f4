// The species of data/species.txt, which lists them in the order of the catalogue, but for those with a number.
#include "Build.h"
#include "import/SpeciesNames.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t NAME_SLOT = 10, LONGEST_KIND = 11;
// The 28 bytes are the number, 5 stats, 2 types, 3 for catching, experience and picture size, 4
// for two pointers, 4 moves, the growth rate, 7 of machine flags and a closing zero. Seven bytes
// of flags leave room for 56 machines.
constexpr size_t STATS = 5, FIRST_MOVES = 4, MACHINE_BYTES = 7, BASE_STATS_BYTES = 28;
constexpr int HIGHEST_NUMBER = 151;
constexpr int FAR_TEXT = 0x17;
constexpr std::string_view FOSSIL_PREFIX = "FOSSIL_";
// A rate's place in this list is the number stored for the species, and the manifest gets the same
// list. A change of order must therefore reach both.
const std::vector<std::string> GROWTH_RATES{"MEDIUM_FAST", "SLIGHTLY_FAST", "SLIGHTLY_SLOW",
                                            "MEDIUM_SLOW", "FAST",          "SLOW"};
// Sixteen at most. The last five are those of sprites, whose names they have.
const std::vector<std::string> ICONS{"MON",   "BALL",      "HELIX",    "FAIRY", "BIRD",     "WATER", "BUG", "GRASS",
                                     "SNAKE", "QUADRUPED", "BRAMBLIT", "STONE", "MUSHROOM", "GHOST", "POT", "FOX"};

std::vector<std::string> machineMoves(const Ids& ids) {
  // The machines of ids.tms come first and those of ids.hms behind them. The flags and the
  // manifest's tmhmMoves both use this order, so a bit's number is also the index in that list.
  std::vector<std::string> moves = ids.tms;
  moves.insert(moves.end(), ids.hms.begin(), ids.hms.end());
  return moves;
}

Bytes machineFlags(const Section& species, const Ids& ids) {
  Bytes flags(MACHINE_BYTES);
  for (const Line& line : species.all("machines")) {
    for (size_t at = 1; at < line.size(); at++) {
      int machine = line.choice(at, machineMoves(ids));
      // The lowest bit comes first: machine 10 sets bit 2 of byte 1. A machine beyond the 56th
      // makes at() throw instead of writing past the end.
      flags.at(machine / 8) |= 1 << machine % 8;
    }
  }
  return flags;
}

Bytes firstMoves(const Line& line, const Ids& ids) {
  if (line.size() > 1 + FIRST_MOVES) line.fail("more than four moves");
  // Places that the line leaves open stay 0. Word 0 is the keyword, hence the shift by one below.
  Bytes moves(FIRST_MOVES);
  for (size_t at = 1; at < line.size(); at++) moves[at - 1] = ids.moves.number(line, at);
  return moves;
}

void writeBaseStats(Build& build, Bank& bank, const Section& species, int number) {
  const Ids& ids = build.ids;
  std::string file = lowerCase(species.name());
  std::string front = labelOf(species.name()) + "Front", back = labelOf(species.name()) + "Back";
  // The front picture is compressed before the record is written because its size goes into the
  // record. The size of the back picture is not used.
  int side = build.putCompressed(front, "battle/front/" + file);
  build.putCompressed(back, "battle/back/" + file);
  Table assets = Table::make({{"front"_n, file}, {"back"_n, file}, {"frontLabel"_n, front}, {"backLabel"_n, back}});
  build.cartridge.section("kirvaneAssets").set(Value(species.name()), assets);

  bank.byte(number);
  for (size_t stat = 1; stat <= STATS; stat++) bank.byte(species.line("stats").number(stat, 1));
  const Line& types = species.line("types");
  // The last word is taken as the second type. A line with a single type has two words, so word 1
  // is written twice, which is how one type is stored.
  bank.row({ids.typeNumber(types, 1), ids.typeNumber(types, types.size() - 1)});
  // The picture is square, and its side is packed into both halves of the byte: 5 gives 0x55.
  bank.row({species.line("catch").number(1), species.line("experience").number(1), side << 4 | side});
  bank.farPointer(front).farPointer(back).bytes(firstMoves(species.line("knows"), ids));
  bank.byte(species.line("growth").choice(1, GROWTH_RATES)).bytes(machineFlags(species, ids)).byte(0);
}

// "evolves SPECIES level 16", "evolves SPECIES item LEAF_STONE" or "evolves SPECIES trade"
void writeEvolution(Bank& bank, const Line& line, const Ids& ids) {
  enum Method { LEVEL = 1, ITEM, TRADE };
  // The choice counts from 0 and the methods from 1, because a 0 in this place ends the list of
  // evolutions.
  int method = LEVEL + line.choice(2, {"level", "item", "trade"});
  bank.byte(method);
  // Only this method has an extra byte, so its record takes four bytes and the others three.
  if (method == ITEM) bank.byte(ids.items.number(line, 3));
  // The methods without a level of their own store 1 in its place.
  bank.row({method == LEVEL ? line.number(3, 1, 100) : 1, ids.species.number(line, 1)});
}

void writeGrowingUp(Bank& bank, const Section& species, const Ids& ids) {
  bank.label(species.name() + ".growingUp");
  for (const Line& line : species.all("evolves")) writeEvolution(bank, line, ids);
  // Two lists stand back to back, each ended by a zero. A species that does not evolve still needs
  // the first zero, or its moves would be read as evolutions.
  bank.byte(0);
  int level = 1;
  for (const Line& line : species.all("learns")) {
    for (size_t at = 1; at < line.size(); at += 2) {
      // The level before is the lower bound, across lines as well, so the list must ascend. After
      // 13 another 13 passes but 12 fails.
      level = line.number(at, level, 100);
      bank.row({level, ids.moves.number(line, at + 1)});
    }
  }
  bank.byte(0);
}

void writeCatalogueEntry(Build& build, Bank& bank, const Section& species) {
  std::string text = "_" + labelOf(species.name()) + "DexEntry";
  std::vector<Line> pages = species.all("page");
  if (pages.empty()) species.heading.fail("the catalogue needs a page");
  // The keyword "page" goes, so that only the text remains to be laid out.
  for (Line& page : pages) page.words = page.from(1);
  std::string& end = pages.back().words.back();
  if (end.ends_with('.')) end.pop_back();  // the game sets the last stop
  build.putText(text, pages, Layout::catalogue);
  build.cartridge.section("dexEntryLabels").set(Value(species.name()), text);

  const Line& height = species.line("height");
  bank.label(species.name() + ".entry").bytes(build.charmap.name(species.line("kind"), 1, LONGEST_KIND));
  bank.row({height.number(1), height.number(2, 0, 11)}).word(species.line("weight").number(1, 1, 0xFFFF));
  // The entry holds only a pointer to the text and its bank. The text itself was put elsewhere by
  // putText, under the same label.
  bank.byte(FAR_TEXT).farPointer(text).bankOf(text).byte(Charmap::END);
}

// From number 1; null where no species has it.
std::vector<const Section*> byNumber(const std::vector<Section>& catalogue) {
  // The pointers lead into the catalogue, which has to outlive the result. Empty places at the end
  // are cut off below, so the list ends with the highest number in use.
  std::vector<const Section*> numbered(HIGHEST_NUMBER);
  for (size_t at = 0; at < catalogue.size(); at++) {
    const Line* own = catalogue[at].find("number");
    // Without a number of its own a species takes its position in the file: the third section is
    // number 3, at index 2. Sections with a number are counted too, so those behind them are moved
    // on by one.
    const Section*& place = numbered[own ? own->number(1, 1, HIGHEST_NUMBER) - 1 : at];
    // A species with its own number can meet one placed by position. The later of the two in the
    // file is reported.
    if (place) catalogue[at].heading.fail("has the number of " + place->name());
    place = &catalogue[at];
  }
  while (!numbered.back()) numbered.pop_back();
  return numbered;
}

void writeInCatalogueOrder(Build& build, Bank& bank, const std::vector<Section>& catalogue) {
  const std::vector<const Section*> numbered = byNumber(catalogue);
  bank.table(tables::BASE_STATS);
  // A gap is filled with zeros of a record's full length, so that number n always begins at 28 *
  // (n - 1): number 4 at byte 84.
  for (size_t at = 0; at < numbered.size(); at++)
    numbered[at] ? writeBaseStats(build, bank, *numbered[at], at + 1) : void(bank.bytes(Bytes(BASE_STATS_BYTES)));

  const int grey = build.ids.palettes.number("ZEZADIR");
  // The extra entry at the front stands for number 0, so this table is indexed by the number
  // itself, unlike the base stats, which begin with number 1.
  bank.table(tables::SPECIES_PALETTES).byte(grey);
  std::vector<int> icons;
  for (const Section* species : numbered) {
    bank.byte(species ? build.ids.palettes.number(species->line("palette"), 1) : grey);
    // Icons are packed two to a byte, four bits each, which is why there can be no more than
    // sixteen. A gap takes the first icon.
    icons.push_back(species ? species->line("icon").choice(1, ICONS) : 0);
    build.cartridge.section("dexOrder").append(species ? species->name() : "UNUSED");
  }
  bank.table(tables::ICON_KINDS).bytes(packNibbles(icons));

  // The labels set here are what the pointer tables in internal order lead to, so both must go
  // into the same bank.
  for (const Section& species : catalogue) {
    writeGrowingUp(bank, species, build.ids);
    writeCatalogueEntry(build, bank, species);
  }
}

// The gaps of the list keep their place in these tables, with nothing in it.
void writeInInternalOrder(Build& build, Bank& bank, const std::vector<const Section*>& entries) {
  bank.table(tables::SPECIES_NAMES);
  for (const Section* species : entries) {
    Bytes name = species ? build.charmap.name(species->heading, 0, NAME_SLOT) : Bytes();
    // Each name takes exactly ten bytes, filled up with END. A gap becomes ten times END, and the
    // names behind it keep their places.
    name.resize(NAME_SLOT, Charmap::END);
    bank.bytes(name);
  }
  // Two tables of the same shape, each with one pointer for every internal number. Where the list
  // has a gap the pointer is 0, since no label exists.
  for (auto [table, suffix] :
       {std::pair{tables::EVOLUTIONS_AND_LEARNSETS, ".growingUp"}, {tables::CATALOGUE_ENTRIES, ".entry"}}) {
    bank.table(table);
    for (const Section* species : entries) species ? bank.pointer(species->name() + suffix) : bank.word(0);
  }
}

void writeFossil(Build& build, const std::string& id) {
  // The part behind the prefix names the file: FOSSIL_BIRD would be read from
  // battle/front/fossilbird. Such an entry has only a front picture and no record among the
  // species.
  std::string file = "fossil" + lowerCase(id.substr(FOSSIL_PREFIX.size()));
  build.putCompressed(labelOf(id), "battle/front/" + file);
  build.cartridge.section("kirvaneAssets")
      .set(Value(id), Table::make({{"front"_n, file}, {"frontLabel"_n, labelOf(id)}}));
}

}  // namespace

void writeSpecies(Build& build) {
  const std::vector<std::string>& order = build.ids.species.names();
  std::vector<Section> catalogue = build.sources.read("data/species.txt");
  // Unknown keywords are refused before anything is written. Otherwise a misspelt optional one,
  // such as "learns", would just be missing from the tables.
  for (const Section& species : catalogue) {
    species.allowOnly({"types", "stats", "catch", "experience", "growth", "knows", "learns", "machines", "evolves",
                       "palette", "icon", "kind", "height", "weight", "page", "number"});
  }
  // With the flag, names that have no section come back as null instead of failing, which the gaps
  // and fossils need. The loop below then insists on a section for each real species.
  std::vector<const Section*> entries = build.ids.species.match(catalogue, true);
  for (size_t at = 0; at < order.size(); at++) {
    if (isSpecies(order[at]) && !entries[at]) throw Error("data/species.txt: " + order[at] + " is not described");
    if (order[at].starts_with(FOSSIL_PREFIX)) writeFossil(build, order[at]);
  }

  // Both writers get the same bank, because the pointers written by the second carry no bank and
  // lead to the labels set by the first.
  Bank& bank = build.cartridge.bank(banks::SPECIES);
  writeInCatalogueOrder(build, bank, catalogue);
  writeInInternalOrder(build, bank, entries);
  build.cartridge.section("constants").set("speciesOrder"_n, listOf(order));
  build.manifest.set("growthRates"_n, listOf(GROWTH_RATES));
  build.manifest.set("iconOrder"_n, listOf(ICONS));
  build.manifest.set("tmhmMoves"_n, listOf(machineMoves(build.ids)));
}

}  // namespace kirvane::cartridge
