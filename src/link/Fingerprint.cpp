/*
 * Boils the game data that matters for a link, and the mods that affect it, down to a short text
 * that two devices can compare. surface() writes the chosen fields in a fixed order through
 * SurfaceText, digest() hashes that, and compute() lets mods answer instead and remembers the
 * result. records() does the same for each single record of one kind, which shows where two
 * datasets differ. Both share one memo for each dataset, so forget() has to follow a change made
 * to the data in place.
 */
#include "link/Fingerprint.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "base/text/NumberText.h"
#include "hooks/AskMods.h"
#include "link/Wire.h"

namespace kirvane {

namespace {

using FieldList = std::vector<const char*>;

// A map of records, and those of their fields that count, in the order in which they are written.
struct SurfaceKind {
  // `label` is the name written into the text and looked up by; `source` is the key in the data.
  // They differ where generation 2 has a table of its own: "statuses" is read from "gen2Statuses".
  const char *label, *source;
  FieldList fields;
  std::string_view apartFrom = "";
};

const FieldList STATUS_FIELDS{"rev", "catchBonus", "shakeBonus", "statPenalty", "cureOnSwitch", "beforeMovePriority"};

// The order of the fields goes into the text, so moving, adding or removing one can change the
// fingerprint, and both ends must have the same lists.
const std::vector<SurfaceKind> FIELDS{
    {"kirvane", "kirvane", {"baseStats", "types", "baseExp", "growthRate", "evolutions"}},
    {"moves",
     "moves",
     {"power", "type", "accuracy", "pp", "effect", "category", "priority", "highCrit", "fixedDamage", "multiHit",
      "counterable", "semiInvulnerable"}},
    {"statuses", "statuses", STATUS_FIELDS},
    {"move_effects", "move_effects", {"rev", "kind", "accuracyChecked"}}};

// "growthRates" lies among the records of "kirvane" but is no record. It is left out there, and
// surface() writes it as a section of its own.
const std::vector<SurfaceKind> GEN2_FIELDS{
    {"kirvane", "kirvane", {"baseStats", "types", "baseExp", "growthRate", "evolutions", "genderRatio"}, "growthRates"},
    {"growth_rates", "growth_rates", {"numerator", "denominator", "squared", "linear", "constant"}},
    {"moves",
     "moves",
     {"power", "type", "accuracy", "pp", "effect", "effectChance", "category", "priority", "highCrit", "fixedDamage",
      "multiHit", "counterable", "semiInvulnerable"}},
    {"statuses", "gen2Statuses", STATUS_FIELDS},
    {"move_effects", "gen2MoveEffects", {"rev", "kind", "accuracyChecked", "status"}},
    {"held_items", "gen2HeldItems", {"rev", "heldEffect", "heldParameter"}}};

// Any generation but 2 uses the first list, so "held_items" throws for generation 1.
const SurfaceKind& surfaceKind(const std::string& label, int generation) {
  for (const SurfaceKind& kind : generation == 2 ? GEN2_FIELDS : FIELDS)
    if (kind.label == label) return kind;
  throw Error(formatText("no record allowlist for %s (generation %s)", label, generation));
}

// By the bytes of their keys' texts, but for the first `listed` elements.
std::vector<std::pair<std::string, Value>> entriesByKeyText(const Table& table, int listed = 0) {
  std::vector<std::pair<std::string, Value>> named;
  for (const auto& [key, value] : table.entries()) {
    // With `listed` at 3, the keys 1 to 3 are skipped, as the caller has written them already; 0,
    // 4 and 2.5 stay and are named by their text.
    if (key.kind() == Kind::number && (key.number() != key.integer() || key.number() < 1 || key.number() > listed))
      named.emplace_back(numberText(key.number()), value);
    if (key.kind() == Kind::text || key.kind() == Kind::boolean) named.emplace_back(key.shown(), value);
  }
  // Makes the result independent of the table's own order. Numbers sort as text too: "10" comes
  // before "9".
  std::ranges::sort(named, {}, &std::pair<std::string, Value>::first);
  return named;
}

class SurfaceText {
 public:
  std::string text;

  // Each kind has its own mark, so the number 5 (#5) and the text "5" ($5) stay apart. Seventeen
  // digits are enough to tell any two doubles apart. A table that is already open, or a value of
  // another kind, becomes a question mark.
  void value(const Value& value) {
    if (value.kind() == Kind::number)
      text += '#' + numberText(value.number(), 17);
    else if (value.kind() == Kind::text)
      text += '$' + value.text();
    else if (value.kind() == Kind::boolean)
      text += value.isTrue() ? 'T' : 'F';
    else if (value.kind() == Kind::table && !isListed(open_, value))
      table(Table(value));
    else
      text += '?';
  }

  // A field that the record lacks leaves no trace, and fields that are not listed never count.
  void fields(const Table& record, const FieldList& fields) {
    for (const char* field : fields)
      if (const Value held = record.get(Value(field)); !held.absent()) named(field, held);
  }

  // A record TACKLE with power 35 gives "@TACKLE.power#35". The id is written even when none of
  // the fields is there.
  void record(const std::string& id, const Table& record, const FieldList& listed) {
    text += '@' + id;
    fields(record, listed);
  }

  void records(const Table& map, const FieldList& listed, std::string_view apartFrom = "") {
    for (const auto& [id, entry] : entriesByKeyText(map))
      if (entry.kind() == Kind::table && (apartFrom.empty() || id != apartFrom)) record(id, Table(entry), listed);
  }

  // Of a table that exists.
  bool tag(const std::string& label, const Table& source) {
    if (!source.absent()) text += '[' + label + ']';
    return !source.absent();
  }

  // An absent table writes nothing, but an empty one still writes its tag, so the two differ.
  void section(const SurfaceKind& kind, const Table& map) {
    if (tag(kind.label, map)) records(map, kind.fields, kind.apartFrom);
  }

  // The rows keep the order in which they come and are not sorted, so the same rows in another
  // order give another text.
  void matchups(const Table& rows) {
    for (const Table& row : recordsOf(rows)) {
      text += '@' + row.get("attacker"_n).shown() + '>' + row.get("defender"_n).shown();
      value(row.get("multiplier"_n));
    }
  }

 private:
  void named(const std::string& key, const Value& held) {
    text += '.' + key;
    value(held);
  }

  // List elements come first, without keys, then the rest by key: 5, 6 and n = "x" give
  // "(#5#6.n$x)". The table is on the open list only while it is being written, so one that occurs
  // twice side by side is written out both times.
  void table(const Table& table) {
    open_.append(table);
    text += '(';
    const int length = table.length();
    for (int i = 1; i <= length; i++) value(table.get(i));
    for (const auto& [key, held] : entriesByKeyText(table, length)) named(key, held);
    text += ')';
    open_.remove(open_.length());
  }

  Table open_ = Table::make();  // a mod's table may contain itself
};

// They end with their dataset.
Table fingerprintMemos() {
  // The keys are weak, so a memo doesn't keep its dataset alive. Each thread has its own memos.
  static thread_local const Table memos = [] {
    Table made = Table::make();
    made.meta(Table::make({{"__mode"_n, "k"}}));
    return made;
  }();
  return memos;
}

// A peer reads a text of limited length, and nothing else.
std::optional<std::string> asFingerprint(const Value& answer) {
  if (answer.kind() != Kind::text && answer.kind() != Kind::number) return std::nullopt;
  const std::string text = answer.shown();
  return text.size() > Wire::MAX_STRING ? Fingerprint::digest(text) : text;
}

}  // namespace

// Two FNV-1a hashes over the same bytes, with different starting values, make 16 hex digits. The
// bytes must be unsigned, or those above 127 would be sign-extended and spoil the upper bits. An
// empty text gives the two starting values.
std::string Fingerprint::digest(std::string_view text) {
  constexpr uint32_t FNV_PRIME = 16777619;
  uint32_t a = 0x811C9DC5, b = 0x9E3779B9;
  for (const unsigned char byte : text) {
    a = (a ^ byte) * FNV_PRIME;
    b = (b ^ byte) * FNV_PRIME;
  }
  return formatText("%08x%08x", a, b);
}

// A generation stated in the type chart wins; otherwise any one of the generation 2 tables is
// enough for 2.
int Fingerprint::generationOf(const Table& data) {
  if (const auto stated = Wire::num(data.table("type_chart"_n).get("generation"_n))) return *stated;
  for (const Name& own : {"gen2Statuses"_n, "gen2MoveEffects"_n, "gen2Constants"_n})
    if (data.get(own).truthy()) return 2;
  return 1;
}

std::string Fingerprint::modKey(const ModEntries& mods) {
  std::vector<std::string> pieces;
  for (const ModEntry& mod : mods)
    if (mod.affectsLink) pieces.push_back(mod.id + '@' + mod.version.value_or("?"));
  std::ranges::sort(pieces);
  return joinedBy(",", pieces);
}

std::string Fingerprint::surface(const Table& data, const ModEntries& mods, std::optional<int> given) {
  const int generation = given.value_or(generationOf(data));
  const bool second = generation == 2;
  SurfaceText out;
  const auto section = [&](const char* label) {
    const SurfaceKind& kind = surfaceKind(label, generation);
    out.section(kind, data.table(Value(kind.source)));
  };

  if (second) out.text += "[gen2]";
  section("kirvane");
  // Read from inside the "kirvane" table rather than from the kind's source, so it can't go
  // through the helper above.
  if (second) out.section(surfaceKind("growth_rates", 2), data.table("kirvane"_n).table("growthRates"_n));
  section("moves");
  if (const Table chart = data.table("type_chart"_n); out.tag("type_chart", chart)) {
    out.matchups(chart.table("matchups"_n));
    out.records(chart.table("types"_n), {"category", "index"});
    // `second` must be tested first, because tag() writes as it tests.
    if (const Table rows = chart.table("foresightMatchups"_n); second && out.tag("foresight", rows)) out.matchups(rows);
  }
  section("statuses");
  section("move_effects");
  if (second) {
    section("held_items");
  } else {
    if (const Table constants = data.table("constants"_n); out.tag("constants", constants))
      out.fields(constants, {"partyMax", "moveMax", "levelCap", "dexSize", "badgeBoosts"});
    out.section({"link_fields", "link_fields", {"rev"}}, data.table("link_fields"_n));
  }
  return out.text + "[mods]" + modKey(mods);
}

std::string Fingerprint::compute(const Table& data, const ModEntries& mods, std::optional<int> given) {
  if (data.absent()) return digest("");
  const int generation = given.value_or(generationOf(data));
  const std::string key = formatText("%s|%d", modKey(mods), generation);
  Table memo = fingerprintMemos().ensure(Value(data));
  // Only the latest answer is kept for a dataset; other mods or another generation replace it.
  if (memo.get("key"_n).text() != key) {
    // Works on the tables it is asked with, not on `data`, so it follows arguments that were
    // changed on the way.
    const auto builtIn = [generation](const Values& asked) {
      return Values{digest(surface(Table(asked[0]), modEntriesOf(Table(asked[1])), generation))};
    };
    // The dereference below relies on this check: an answer that is neither text nor number has no
    // fingerprint.
    const auto fits = [](const Values& answer) { return asFingerprint(answer[0]).has_value(); };
    const Value answer = askMods("link.fingerprint"_n, builtIn, {data, modEntriesRecord(mods)}, fits)[0];
    with(memo, {{"key"_n, key}, {"value"_n, *asFingerprint(answer)}});
  }
  return memo.get("value"_n).text();
}

Table Fingerprint::records(const Table& data, const std::string& label, std::optional<int> given) {
  const int generation = given.value_or(generationOf(data));
  // Looked up before the data is tested, so an unknown label throws even without data.
  const SurfaceKind& kind = surfaceKind(label, generation);
  if (data.absent()) return Table::make();
  Table memo = fingerprintMemos().ensure(Value(data));
  const Value key(formatText("%s|%d", label, generation));
  // This is the remembered table itself, not a copy, so callers must not change it. Its key, such
  // as "moves|1", contains a bar and can't clash with the "key" and "value" of compute().
  if (const Table known = memo.table(key); !known.absent()) return known;
  Table digests = memo.ensure(key);
  for (const auto& [id, entry] : entriesByKeyText(data.table(Value(kind.source)))) {
    if (entry.kind() != Kind::table || id == kind.apartFrom) continue;
    SurfaceText out;
    out.record(id, Table(entry), kind.fields);
    digests.set(Value(id), digest(out.text));
  }
  return digests;
}

// Drops the results of compute() and records() alike, but only those of the calling thread.
void Fingerprint::forget(const Table& data) {
  if (!data.absent()) fingerprintMemos().set(Value(data), {});
}

}  // namespace kirvane
