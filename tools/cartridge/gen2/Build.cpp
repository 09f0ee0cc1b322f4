/*
 * Fills a second-generation cartridge from its source texts and gives back the tables that ship
 * beside it. One Build reads ids, species, items, moves, classes and pictures up front. The
 * writers then run in a fixed order, look up numbers and descriptions in it and put their bytes
 * into the one cartridge they share. Lookups take the line that uses a word, so that a failure is
 * blamed on that line. The gallery is checked for leftovers after the last writer.
 */
#include "gen2/Build.h"

#include <algorithm>

#include "Generations.h"
#include "core/GameVersion.h"
#include "core/gen2/FlagNames.h"
#include "online/gen2/protocol/SharedItems.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr uint8_t NAME_SLOT = 0x01;
// Bytes that the constructor leaves free in the first bank of banked pictures. What goes beyond
// them putBanked() carries on in another bank.
constexpr size_t ROOM_BEFORE_THE_SEAM = 600;
// For the bank byte that putBanked() returns. The third edition's bank 0x48 is stored as 0x48 -
// 0x36 = 0x12. In the others 0x1F and 0x20 are stored as 0x13 and 0x14, and those from 0x21 on as
// they are.
constexpr int THIRD_BANK_OFFSET = 0x36, FIRST_STORED_BANK = 0x13;

// Where the console kept the names that texts splice in.
struct Buffer {
  std::string_view token;
  int address, inThirdEdition;
};
constexpr Buffer BUFFERS[] = {{"{RAM:wMonOrItemNameBuffer}", 0xCF48, 0xD050},
                              {"{RAM:wStringBuffer1}", 0xCF6B, 0xD073},
                              {"{RAM:wStringBuffer2}", 0xCF7E, 0xD086},
                              {"{RAM:wStringBuffer3}", 0xCF91, 0xD099},
                              {"{RAM:wPlayerTrademonSpeciesName}", 0xC5D1, 0xC6D1},
                              {"{RAM:wPlayerTrademonSenderName}", 0xC5E7, 0xC6E7},
                              {"{RAM:wOTTrademonSpeciesName}", 0xC602, 0xC703},
                              {"{RAM:wOTTrademonSenderName}", 0xC618, 0xC719}};

// What a species is in both games. How it grows up is not.
constexpr const char* SHARED_LINES[] = {"types", "stats",  "catch",  "experience", "growth",
                                        "kind",  "height", "weight", "page"};

// The empty entry in front makes a species' number its index. A section marked "shared" keeps the
// lines it has and takes from the first generation only the keys it lacks, so one with its own
// `types` still gets the older `stats`.
std::vector<std::optional<Section>> readSpecies(const Sources& sources, const IdList& ids) {
  const std::vector<Section> own = sources.read("gen2/data/species.txt"), older = sources.read("data/species.txt");
  std::vector<std::optional<Section>> all(1);
  for (const Section* section : ids.match(own, true)) {
    all.push_back(section ? std::optional(*section) : std::nullopt);
    if (!section || section->heading.size() == 1) continue;
    section->heading.choice(1, {"shared"});
    for (const char* key : SHARED_LINES) {
      if (!section->find(key))
        std::ranges::copy(sectionNamed(older, section->name()).all(key), std::back_inserter(all.back()->lines));
    }
  }
  return all;
}

// A row becomes a section of one line, that of what it says to the player. In place of its first columns it may say
// "shared", and has those of the first generation's row then.
std::map<std::string, Section> readRows(const Sources& sources, const IdList& ids, const std::string& list,
                                        size_t columns) {
  const std::vector<Section> own = sources.read("gen2/data/" + list + ".txt"),
                             older = sources.read("data/" + list + ".txt");
  std::map<std::string, Section> rows;
  const std::vector<Line>& lines = sectionNamed(own, list).lines;
  for (size_t at = 0; at < lines.size();) {
    Line row = lines[at++];
    ids.number(row, 0);
    if (row.word(1) == "shared") {
      const Line& shared = sectionNamed(older, list).line(row.word(0));
      // Asks for the last column needed before the iterators below reach for it, since they check
      // nothing themselves.
      shared.word(columns);
      // With two columns, `ID shared x` becomes `ID a b x`: what followed "shared" ends up behind
      // the borrowed columns.
      row.words.erase(row.words.begin() + 1);
      row.words.insert(row.words.begin() + 1, shared.words.begin() + 1, shared.words.begin() + 1 + columns);
    }
    const std::vector<Line> said = takePages(lines, at);
    if (said.size() != 1) row.fail("one line that begins with > must describe it");
    if (!rows.emplace(row.word(0), Section{row, said}).second) row.fail(row.word(0) + " is described twice");
  }
  return rows;
}

}  // namespace

// Members are set in the order in which Build.h declares them, and some need earlier ones: read()
// goes through `sources`, and species are matched against `names`. Keep that order when adding or
// moving a member.
Build::Build(const Sources& from, Cartridge& into)
    : sources(from),
      cartridge(into),
      third(from.edition().id == "belmire"),
      names(read("ids.txt")),
      charmap(from.read("charmap.txt")),
      gallery(from),
      species(readSpecies(from, names["species"])),
      classes_(read("data/trainers.txt")) {
  rows_["items"] = readRows(from, names["items"], "items", 2);
  rows_["moves"] = readRows(from, names["moves"], "moves", 5);
  cartridge.manifest().set("constants"_n, names.orders());
  cartridge.manifest().set("opcodes"_n, names.opcodes());
  // So close to its end that a picture runs on into the next bank, as on a full cartridge.
  bank(third ? banks::THIRD_BANKED_PICTURES : banks::BANKED_PICTURES).bytes(Bytes(Bank::SIZE - ROOM_BEFORE_THE_SEAM));
}

// An id that is not described keeps its place in the list, so those after it keep their positions.
void Build::setOrder(const std::string& key, const IdList& list,
                     const std::function<bool(const std::string&)>& isDescribed) const {
  Table order = Table::make();
  for (const std::string& id : list.names()) order.append(isDescribed(id) ? id : UNUSED);
  constants().set(Value(key), order);
}

int Build::speciesNumber(const Line& user, size_t word) const {
  const int found = number("species", user, word);
  if (!species[found]) user.fail(user.word(word) + " is not described yet");
  return found;
}

// Only "items" and "moves" have rows; at() throws for another list. The pointer stays good as long
// as the Build does, since rows_ is filled in the constructor and not changed afterwards.
const Section* Build::describing(const std::string& list, const std::string& id) const {
  const auto found = rows_.at(list).find(id);
  return found == rows_.at(list).end() ? nullptr : &found->second;
}

// A machine needs no row of its own, so its number passes without a description.
int Build::described(const std::string& list, const Line& user, size_t word) const {
  const std::string& id = user.word(word);
  const int found = number(list, user, word);
  if (!isMachine(id) && !describing(list, id)) user.fail(id + " is not described yet");
  return found;
}

Bytes Build::mapBytes(const Line& user, size_t word) const {
  const Names::MapPlace place = names.map(user, word);
  return {static_cast<uint8_t>(place.group), static_cast<uint8_t>(place.number)};
}

// The position counts the "trainer" lines of one class from 1 and starts again with the next
// class. It comes from the order of lines alone, so moving a trainer within its class changes the
// bytes that refer to it.
Bytes Build::trainerBytes(const Line& user, size_t word) const {
  for (const Section& one : classes_) {
    uint8_t position = 0;
    for (const Line& line : one.lines) {
      if (line.word(0) != "trainer") continue;
      position++;
      if (line.word(1) == user.word(word)) return {static_cast<uint8_t>(number("classes", one.heading, 0)), position};
    }
  }
  user.fail("no class has a trainer " + user.word(word));
}

// Ask for the size of the whole piece, as put() does: it gets a single bank, and nothing here
// carries on into another as putBanked() does.
Bank& Build::room(size_t size) const {
  return cartridge.bankWithRoom(size, banks::FIRST_OF_THE_REST, banks::LAST_OF_THE_REST);
}

// The side is in tiles. A picture that nobody has drawn yet comes from the gallery as numbered
// tiles and is packed like any other.
Bytes Build::packedPicture(const std::string& name, int side) {
  return compressLz3(twoBitTiles(gallery.sheet(name, side, side), TileOrder::columns));
}

Bytes Build::putBanked(const Bytes& packed) {
  const int first = third ? banks::THIRD_BANKED_PICTURES : banks::BANKED_PICTURES;
  const auto open = [&]() -> Bank& {
    return cartridge.bankWithRoom(1, first, first + banks::BANKED_PICTURE_BANKS - 1);
  };
  // Taken before the first byte is written, since writing moves the place on and the row must
  // point at the start.
  const auto [number, address] = open().here();
  for (auto at = packed.begin(); at != packed.end();) {
    // The bank is looked up anew for each piece, as the last one may have filled it. With 600
    // bytes left, a picture of 1000 is written as 600 and then 400 in the bank that open() finds
    // next.
    const auto start = std::exchange(at, at + std::min<size_t>(open().room(), packed.end() - at));
    open().bytes({start, at});
  }
  // The first two editions store the first two of these banks under other numbers.
  const int stored = third                ? number - THIRD_BANK_OFFSET
                     : number - first < 2 ? FIRST_STORED_BANK + number - first
                                          : number;
  return {static_cast<uint8_t>(stored), static_cast<uint8_t>(address), static_cast<uint8_t>(address >> 8)};
}

// Composes the pages, then fills in the address of each name buffer, low byte first: 0xCF6B
// becomes 6B CF. Which of the two addresses is taken depends on the edition.
Bytes Build::text(const std::vector<Line>& pages) const {
  Dialogue said = composeDialogue(pages, charmap);
  auto at = said.commands.begin();
  for (const Dialogue::Slot& slot : said.slots) {
    // Skips the END that closes the text before the slot and the command byte after it, which
    // leaves `at` on the address. The search only goes forward, so the slots must come in the
    // order of their commands.
    at = std::find(at, said.commands.end(), Charmap::END) + 2;
    // This one names no buffer, so its bytes stay as composeDialogue() left them.
    if (slot.token == "{NUM}") continue;
    const auto buffer = std::ranges::find(BUFFERS, slot.token, &Buffer::token);
    if (slot.command != NAME_SLOT || buffer == std::end(BUFFERS))
      pages.front().fail(slot.token + " is no slot of this generation");
    const int address = third ? buffer->inThirdEdition : buffer->address;
    *at++ = address & 0xFF;
    *at++ = address >> 8;
  }
  return said.commands;
}

// Composes the words as a single page and turns that into a bare string. Breaks are counted, not
// lines: with a limit of 3, two breaks pass and a third fails. The count must come before the
// breaks are replaced, or it would find none.
Bytes Build::paragraph(const Line& line, size_t from, size_t lines) const {
  Line page = line;
  page.words = line.from(from);
  Bytes string = composeDialogue({page}, charmap, Layout::catalogue).commands;
  if (static_cast<size_t>(std::ranges::count(string, Charmap::NEXT_LINE)) >= lines)
    line.fail("this takes too many lines");
  std::ranges::replace(string, Charmap::NEXT_LINE, NEXT_LINE_OF_A_STRING);
  string.erase(string.begin());
  string.back() = Charmap::END;
  return string;
}

// However wide the field, charmap.name() is given a limit of at most 10; the rest is filled with
// END. A field of 13 bytes thus has a limit of 10 and still comes out 13 long.
Bytes Build::paddedName(const Line& user, size_t word, size_t bytes) const {
  Bytes name = charmap.name(user, word, std::min<size_t>(bytes, 10));
  name.resize(bytes, Charmap::END);
  return name;
}

// The names are gathered in the table's order, so the position of the chosen one is also its row.
// The number returned is the row's own and need not be that position.
int numberAmong(std::span<const kirvane::gen2::NamedNumber> table, const Line& user, size_t word) {
  std::vector<std::string> known;
  for (const auto& row : table) known.emplace_back(row.name);
  return table[user.choice(word, known)].number;
}

void putColors(Bank& bank, const Line& row, size_t from, size_t count) {
  for (size_t at = from; at < from + count; at++) bank.word(colorWord(row, at));
}

// From "> a", "> b", ">> c" the first call takes a and b and stops at ">>"; the next call starts
// there and takes c. If no page begins at the place, the result is empty and the place stays.
std::vector<Line> takePages(const std::vector<Line>& lines, size_t& at) {
  std::vector<Line> pages;
  for (; at < lines.size() && (lines[at].word(0) == ">" || (pages.empty() && lines[at].word(0) == ">>")); at++) {
    pages.push_back(lines[at]);
    pages.back().words.erase(pages.back().words.begin());
  }
  return pages;
}

}  // namespace kirvane::cartridge::gen2

std::map<std::string, kirvane::Table> kirvane::cartridge::writeSecondGeneration(const Sources& sources,
                                                                                Cartridge& cartridge) {
  using namespace gen2;
  gen2::Build build(sources, cartridge);
  // They all write into the same cartridge, so the order here also decides who gets room in a
  // shared range of banks first.
  for (void (*write)(gen2::Build&) :
       {writeColors, writeWorld, writeSprites, writeLandmarks, writeEventTables, writeTexts, writeSpecies,
        writeSpeciesPictures, writeMoves, writeItems, writeTrainers, writeTower, writeEncounters, writeSound,
        writeBattleAnimations, writeScreenArt, writeTitle}) {
    write(build);
  }
  // Must follow the last writer: before that, a picture still waiting for its table would count as
  // unused.
  build.gallery.requireAllUsed();
  std::map<std::string, Table> shipped;
  if (!build.third) shipped[kirvane::gen2::FlagNames::FILE_IN_PACKAGE] = build.names.flagNames();
  if (sources.edition().id == "orvo") shipped[kirvane::gen2::wire::SharedItems::FILE_IN_PACKAGE] = sharedItems(build);
  return shipped;
}
