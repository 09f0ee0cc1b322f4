/*
 * Answers from one options table whether a mod runs on an edition and whether it is forced onto
 * it, and changes those answers there. An edition's own answer wins over the shared one, and a
 * value that isn't boolean counts as none. The migration fills in the answers by edition once and
 * then leaves a mark that stops later calls.
 */
#include "save/ModSwitches.h"

#include <algorithm>

#include "base/Record.h"
#include "core/GameVersion.h"

namespace kirvane {

namespace {

constexpr Name SHARED{"mods"}, BY_EDITION{"modsByVersion"}, MIGRATED{"modsByVersionMigrated"}, FORCED{"modsGen2"};
// Older builds stored plain true for a mod that was forced onto all editions of this one.
constexpr int FORCED_GENERATION = 2;

std::optional<bool> answerIn(const Table& answers, const std::string& mod) {
  const Value answer = answers.get(mod);
  return answer.kind() == Kind::boolean ? std::optional(answer.isTrue()) : std::nullopt;
}

// Whether each is experimental, by id.
std::map<std::string, bool> knownMods(const Table& options, const Table& installed) {
  std::map<std::string, bool> known;
  const auto takeKeys = [&](const Table& answers) {
    // Naming the key is enough to add it as not experimental; a mod already there keeps its value.
    for (const auto& [id, answer] : answers.entries()) known[id.text()];
  };
  takeKeys(options.table(SHARED));
  for (const EditionRecord& edition : GameVersion::all()) takeKeys(options.table(BY_EDITION).table(edition.id));
  // An entry without an id member is itself the id. A mod listed twice stays experimental once
  // either entry says so.
  for (const Value& mod : ListOf<Value>(installed))
    known[Table(mod).get("id"_n).text(mod.text())] |= Table(mod).get("experimental"_n).truthy();
  known.erase("");
  return known;
}

}  // namespace

std::optional<bool> ModSwitches::enabled(const std::string& mod, const std::string& edition) const {
  const auto own = answerIn(options_.table(BY_EDITION).table(edition), mod);
  return own ? own : answerIn(options_.table(SHARED), mod);
}

void ModSwitches::enable(const std::string& mod, bool on, const std::string& edition) {
  if (options_.absent() || mod.empty()) return;
  if (edition.empty()) return options_.ensure(SHARED).set(mod, on);
  // An answer equal to the shared one is cleared, so the edition follows later changes: with
  // shared true, enabling here stores nothing, and turning shared off turns this edition off too.
  options_.ensure(BY_EDITION).ensure(edition).set(mod, enabled(mod) == on ? Value() : Value(on));
}

bool ModSwitches::migrate(const Table& mods) {
  if (options_.absent() || options_.get(MIGRATED).truthy()) return false;
  const Table shared = options_.ensure(SHARED);
  Table byEdition = options_.ensure(BY_EDITION);
  const auto known = knownMods(options_, mods);
  // Returns before the mark is set, so a later call with mods to go by still migrates.
  if (known.empty()) return false;
  for (const EditionRecord& edition : GameVersion::all()) {
    Table answers = byEdition.ensure(edition.id);
    // An edition's own answer stays, then the shared one counts, and a mod without either is on
    // unless experimental.
    for (const auto& [mod, experimental] : known)
      if (!answerIn(answers, mod)) answers.set(mod, answerIn(shared, mod).value_or(!experimental));
  }
  options_.set(MIGRATED, true);
  return true;
}

bool ModSwitches::forced(const std::string& mod, const std::string& edition, std::optional<int> generation) const {
  // A generation that the caller gives outranks the edition's own.
  if (const EditionRecord* record = GameVersion::info(edition); record && !generation) generation = record->generation;
  const Value entry = options_.table(FORCED).get(mod);
  if (entry.isTrue()) return generation == FORCED_GENERATION;
  if (!edition.empty()) return Table(entry).get(edition).isTrue();
  // Without an edition or a generation nothing matches, as each record has a generation.
  return std::ranges::any_of(GameVersion::all(), [&](const EditionRecord& record) {
    return record.generation == generation && Table(entry).get(record.id).isTrue();
  });
}

bool ModSwitches::force(const std::string& mod, bool on, const std::string& edition) {
  if (options_.absent() || mod.empty() || !GameVersion::info(edition)) return false;
  Table all = options_.ensure(FORCED);
  // Must be read before the entry becomes a table. Plain true is then spelled out for each edition
  // of the generation, so that switching one off leaves the others forced.
  const bool wholeGeneration = all.get(mod).isTrue();
  Table entry = all.ensure(mod);
  for (const EditionRecord& record : GameVersion::all())
    if (wholeGeneration && record.generation == FORCED_GENERATION) entry.set(record.id, true);
  entry.set(edition, on ? Value(true) : Value());
  if (entry.empty()) all.set(mod, {});
  return true;
}

}  // namespace kirvane
