/*
 * Builds two-way lookups between the numbers and the text ids of one edition's data, along with
 * its toggles and the keys of its hidden items. load() reads the tables that MEMBERS names and
 * stops at the first failure; the constructor then derives the lookups from them. Generated tables
 * are sought in the edition's cache and then among the game files, shipped ones among the game
 * files alone.
 */
#include "save/battery/CrosswalkSet.h"

#include <algorithm>
#include <charconv>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "host/Files.h"
#include "save/CacheFs.h"

namespace kirvane::battery {

namespace {

// Added to a machine's number: HM 1 to 5 become 196 to 200, and TM 1 follows with 201.
constexpr int BEFORE_FIRST_HM = 195, BEFORE_FIRST_TM = 200;
constexpr int HIGHEST_INDEX = 255;

using Numbering = Value (*)(const Table& record);

Value ownIndex(const Table& record) {
  return record.get("index"_n);
}

// An index of the item's own wins over its machine. Any kind other than "HM" counts as a TM, and
// an item with neither an index nor a full machine record gets no number.
Value itemIndex(const Table& item) {
  const Table machine = item.table("machine"_n);
  const Value kind = machine.get("kind"_n), number = machine.get("number"_n);
  if (!ownIndex(item).absent() || kind.absent() || number.absent()) return ownIndex(item);
  return (kind.text() == "HM" ? BEFORE_FIRST_HM : BEFORE_FIRST_TM) + number.number();
}

// The row of the cartridge's table that the species was read from.
Value catalogueNumber(const Table& species) {
  // "BaseStats[25]" gives 25. The bracket must follow the digits directly, so "BaseStats[2x]"
  // gives nothing. Where the text breaks off after the digits, `end` points at the null that
  // closes a std::string, which may be read.
  constexpr std::string_view OPENING = "BaseStats[";
  const std::string source = species.get("source"_n).text();
  const size_t at = source.find(OPENING);
  if (at == source.npos) return {};
  int number = 0;
  const auto [end, problem] = std::from_chars(&source[at + OPENING.size()], source.data() + source.size(), number);
  return problem == std::errc() && *end == ']' ? Value(number) : Value();
}

// Records whose number is missing, not whole or outside 0 to 255 are left out and can't be looked
// up in either direction.
Crosswalk numbered(const Table& records, Numbering numberOf) {
  Crosswalk walk;
  for (const auto& [id, record] : records.entries())
    if (const auto index = wholeNumber(numberOf(Table(record)), 0, HIGHEST_INDEX)) walk.add(*index, id.text());
  return walk;
}

// Of two numbers with one text, the one that the reverse table names is written.
Crosswalk paired(const Table& byNumber, const Table& byText) {
  // The order of the two loops matters. If 1 and 2 both read "A" and the reverse table gives 1 for
  // "A", the second loop makes "A" write 1, while 2 still reads as "A".
  Crosswalk walk;
  for (const auto& [number, text] : byNumber.entries()) walk.add(number.integer(), text.text());
  for (const auto& [text, number] : byText.entries()) walk.add(number.integer(), text.text());
  return walk;
}

// Links a field of Tables to the name of its file. A new table needs a row in MEMBERS, or load()
// leaves its field empty.
struct Member {
  Table CrosswalkSet::Tables::*table;
  const char* name;
  // Decides where a table is sought and whether it may be missing. An optional one that the game
  // files can't supply becomes an empty table.
  enum { generated, generatedOptional, shipped, shippedByEdition } kind;
};
using Tables = CrosswalkSet::Tables;
constexpr Member MEMBERS[] = {{&Tables::kirvane, "kirvane", Member::generated},
                              {&Tables::moves, "moves", Member::generated},
                              {&Tables::items, "items", Member::generated},
                              {&Tables::maps, "maps", Member::generated},
                              {&Tables::tilesets, "tilesets", Member::generatedOptional},
                              {&Tables::audio, "audio", Member::generatedOptional},
                              {&Tables::eventFlags, "event_flags", Member::shippedByEdition},
                              {&Tables::toggleObjects, "toggle_objects", Member::shipped},
                              {&Tables::hiddenItems, "hidden_items", Member::shippedByEdition},
                              {&Tables::charmap, "charmap", Member::shipped}};

// Nothing when the file is not there: only then may it be looked for elsewhere.
std::optional<Result<Table>> parsed(const DataSource& source, const std::string& path) {
  // The optional tells whether there was a file, the Result inside it whether that file could be
  // read. A file that is there but damaged ends the search, so no other copy hides the fault.
  if (source.status == DataSource::Status::unavailable) return std::nullopt;
  if (source.status != DataSource::Status::ok) return Failure{source.message};
  return DataText::read(source.text, "@" + path);
}

Result<Table> readFromGameFiles(std::string module) {
  const std::string path = module + ".lua";
  DiskFiles workingFolder(".");
  // The game's own files come before the working folder.
  for (FileStore* files : std::initializer_list<FileStore*>{&Files::game(), &workingFolder})
    if (const auto found = parsed(DataText::readFile(*files, path), path)) return *found;
  // Done after the path was built, which needs the slashes. The message names the module with dots
  // and the file with slashes.
  std::ranges::replace(module, '/', '.');
  return Failure{
      formatText("cannot load save-convert data module %q (tried require %q and file %q)", module, module, path)};
}

Result<Table> readMember(const Member& member, const std::string& edition) {
  const std::string name = member.name;
  if (member.kind == Member::shipped || member.kind == Member::shippedByEdition) {
    // For "corsel", event_flags becomes event_flags_corsel. Other editions share the plain file.
    const bool own = member.kind == Member::shippedByEdition && edition == "corsel";
    return readFromGameFiles("src/save_convert/data/" + name + (own ? "_corsel" : ""));
  }
  const std::string module = "data/generated/" + name;
  // An edition that GameVersion doesn't know has no cache prefix, so its tables come from the game
  // files.
  if (const EditionRecord* known = GameVersion::info(edition)) {
    const std::string path = module + ".lua";
    if (const auto found = parsed(CacheFs(known->cachePrefix).readLimited(path), known->cachePrefix + path))
      return *found;
  }
  const Result<Table> plain = readFromGameFiles(module);
  // A failure passes through for a required table. For an optional one it turns into an empty
  // table, from which no entries are derived.
  return plain || member.kind == Member::generated ? plain : Table();
}

}  // namespace

// The two directions are overwritten separately: after 5 and then 7 are added for "A", both
// numbers read as "A", but "A" gives 7.
void Crosswalk::add(int index, const std::string& id) {
  byIndex_[index] = id;
  byId_[id] = index;
}

Value Crosswalk::id(int index) const {
  const auto found = byIndex_.find(index);
  return found == byIndex_.end() ? Value() : Value(found->second);
}

std::optional<int> Crosswalk::index(const std::string& id) const {
  const auto found = byId_.find(id);
  return found == byId_.end() ? std::nullopt : std::optional(found->second);
}

// The lookups are built from the member `tables`, as `from` has been moved from by then. Members
// are initialised in the order of their declaration, so `tables` must stay declared before them.
CrosswalkSet::CrosswalkSet(Tables from, std::string edition)
    : tables(std::move(from)),
      gameVersion(std::move(edition)),
      species(numbered(tables.kirvane, ownIndex)),
      dex(numbered(tables.kirvane, catalogueNumber)),
      moves(numbered(tables.moves, ownIndex)),
      items(numbered(tables.items, itemIndex)),
      maps(numbered(tables.maps, ownIndex)),
      events(paired(tables.eventFlags.table("byBit"_n), tables.eventFlags.table("byName"_n))),
      glyphs(paired(tables.charmap.table("byByte"_n), tables.charmap.table("byToken"_n))) {
  // Sorted, so that the toggles stand in the order of their bits whatever order the table yields.
  for (const auto& [bit, entry] : sortedEntries(tables.toggleObjects.table("byBit"_n))) {
    const Table row(entry);
    toggles.push_back({bit.integer(), row.get(1).text(), row.get(2).text(), row.get(3).truthy()});
  }
  // The keys keep the order of the list. A row of "CAVE", 3 and 7 gives "CAVE_3_7".
  for (const Table& row : ListOf<Table>(tables.hiddenItems))
    hiddenKeys.push_back(formatText("%s_%d_%d", row.get(1), row.get(2), row.get(3)));
}

Result<CrosswalkSet> CrosswalkSet::load(const std::string& edition) {
  Tables tables;
  for (const Member& member : MEMBERS) {
    const Result<Table> read = readMember(member, edition);
    if (!read) return read.failure();
    // member.table points to a field, so this fills whichever one the row names.
    tables.*member.table = *read;
  }
  return CrosswalkSet(tables, edition);
}

}  // namespace kirvane::battery
