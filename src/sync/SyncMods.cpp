/*
 * Writes this device's mods into a document, works out what such a document would change here, and
 * turns that into steps. build() and plan() both pass option values through travellingOptions(),
 * so a document from elsewhere meets the same limits as our own. plan() only compares; its result
 * goes on to steps(), whose closures do the work when they are run. These share a set of mods that
 * failed to install, so they have to run in order: installs, then enabling, then options.
 */
#include "sync/SyncMods.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Utf8.h"
#include "core/GameVersion.h"
#include "host/net/HttpFailures.h"
#include "mods/installed/LauncherMods.h"
#include "mods/releases/ModIndex.h"

namespace kirvane {

namespace {

// Half a character would make the whole list unreadable for whoever fetches it.
std::string cutOptionText(std::string text) {
  // The size counts bytes, so the cut may split a character. The caller passes valid UTF-8 only,
  // so few bytes are popped: a four-byte character starting at offset 253 leaves three bytes
  // within 256, and the text ends up 253 long.
  text.resize(std::min(text.size(), SyncMods::MAX_OPTION_TEXT));
  while (!isUtf8(text)) text.pop_back();
  return text;
}

// Absent when none of them may travel.
Table travellingOptions(const Table& values) {
  // Ordered by key, so which options stay within MAX_OPTION_KEYS depends on their names and not on
  // the order of the table.
  std::map<std::string, Value> byKey;
  for (const auto& [key, value] : plainOptionValues(values).entries()) byKey[key.text()] = value;
  Table kept = Table::make();
  size_t count = 0;
  for (const auto& [key, value] : byKey) {
    const bool infinite = value.kind() == Kind::number && !finiteNumber(value);
    if (infinite || !isUtf8(key) || !isUtf8(value.text())) continue;
    kept.set(Value(key), value.kind() == Kind::text ? Value(cutOptionText(value.text())) : value);
    if (++count == SyncMods::MAX_OPTION_KEYS) break;
  }
  return count ? kept : Table();
}

Table listedRecord(const LauncherModRow& row, const Table& options) {
  Table editions = Table::make();
  for (const EditionRecord& edition : GameVersion::all())
    if (row.enabledByVersion.at(edition.id)) editions.append(edition.id);
  const ModManifest& mod = row.manifest;
  return Table::make({{"id"_n, mod.id},
                      {"version"_n, orAbsent(mod.version)},
                      {"source"_n, mod.github.empty() ? "local" : "github:" + mod.github},
                      {"enabledFor"_n, editions},
                      {"options"_n, options}});
}

std::vector<std::string> unknownIndexes(const Value& addresses) {
  std::set<std::string> known{""};
  // build() sends addresses without their login, so each source of ours is known in both forms;
  // otherwise an index that has a login here would look new.
  for (const IndexSource& source : ModIndex::sources())
    known.insert({source.url, source.feed, withoutLogin(source.url), withoutLogin(source.feed)});
  std::vector<std::string> unknown;
  for (const std::string& address : textsIn(addresses))
    if (known.insert(address).second) unknown.push_back(address);
  return unknown;
}

bool isEditionId(const std::string& id) {
  return std::ranges::any_of(GameVersion::all(), [&](const EditionRecord& edition) { return id == edition.id; });
}

// Adds the index, and fetches what it lists.
std::function<SyncModStep::Outcome()> readingOf(const std::string& address) {
  // The first call adds the source and makes the fetch, and later calls only pump it until there
  // is an answer. The fetch lives in the closure between calls, behind a shared_ptr so that
  // std::function can copy it.
  return [address, fetch = std::shared_ptr<IndexFetch>()]() mutable -> SyncModStep::Outcome {
    if (!fetch) {
      const auto added = ModIndex::addSource(address);
      if (!added) return added.failure();
      fetch = std::make_shared<IndexFetch>(*added);
    }
    const IndexFetch::Answer* answer = fetch->pump();
    if (!answer) return std::nullopt;
    return *answer ? Result<void>() : Failure{address + ": " + answer->message()};
  };
}

// Looks at their keys only, so an option that just this device has is no difference.
bool anyOptionDiffers(const Table& theirs, const Table& ours) {
  return std::ranges::any_of(theirs.entries(),
                             [&](const auto& entry) { return !ours.get(entry.first).is(entry.second); });
}

}  // namespace

// Options count only after a yes: a plan with nothing but options is empty while applyOptions is
// unset or false.
bool SyncModPlan::empty() const {
  return indexes.empty() && toInstall.empty() && toEnable.empty() && (applyOptions != true || options.empty());
}

Table SyncMods::build(bool includeOptions) {
  std::vector<std::string> indexes;
  for (const IndexSource& source : ModIndex::sources())
    indexes.push_back(withoutLogin(source.url.empty() ? source.feed : source.url));
  std::erase(indexes, "");
  std::ranges::sort(indexes);

  Table mods = Table::make();
  // mods goes in while still empty and is filled below, so this counts on copies of a Table
  // sharing their content.
  Table document = Table::make({{"rev"_n, REV}, {"indexes"_n, listFrom(indexes)}, {"mods"_n, mods}});
  const Table live = includeOptions ? LauncherMods::modOptions() : Table();
  for (const LauncherModRow& row : LauncherMods::list()) {
    const Table options = travellingOptions(live.table(row.manifest.id));
    if (!options.absent()) document.set("hasOptions"_n, true);
    mods.append(listedRecord(row, options));
  }
  return document;
}

SyncModPlan SyncMods::plan(const Table& document) {
  const std::vector<LauncherModRow> rows = LauncherMods::list();
  const std::vector<IndexEntry> listings = ModIndex::cachedMods();
  const Table live = LauncherMods::modOptions();

  SyncModPlan plan{.document = document, .indexes = unknownIndexes(document.get("indexes"_n))};
  std::set<std::string> seen{""};
  for (const Table& record : recordsOf(document.table("mods"_n))) {
    const std::string id = record.get("id"_n).text(), version = record.get("version"_n).text();
    // The first record of an id counts, and a repeated one is dropped.
    if (!seen.insert(id).second) continue;
    const auto row = std::ranges::find(rows, id, [](const LauncherModRow& each) { return each.manifest.id; });
    const auto listing = std::ranges::find(listings, id, &IndexEntry::id);
    const bool installed = row != rows.end();
    const bool missing = !installed && listing == listings.end();
    if (missing)
      plan.missing.push_back({id, version, record.get("source"_n).text()});
    else if (!installed)
      plan.toInstall.push_back({version, *listing});
    // Mods still to be installed are enabled too, as their install steps come earlier. The
    // editions come from the document, so isEditionId() has to be asked before at(), which needs a
    // known one.
    for (const std::string& edition : textsIn(record.get("enabledFor"_n)))
      if (!missing && isEditionId(edition) && !(installed && row->enabledByVersion.at(edition)))
        plan.toEnable.push_back({id, edition});
    // The player is asked about all of them at once, so those that an index may yet bring are among them.
    const Table values = travellingOptions(record.table("options"_n));
    if (anyOptionDiffers(values, live.table(id)) && !(missing && plan.indexes.empty()))
      plan.options.push_back({id, values});
  }
  return plan;
}

std::vector<SyncModStep> SyncMods::steps(const SyncModPlan& plan) {
  std::vector<SyncModStep> steps;
  for (const std::string& address : plan.indexes) steps.push_back({address, readingOf(address)});
  if (!steps.empty()) return steps;

  // Install steps write to this set and later steps read it after steps() has returned, so the
  // closures hold it by shared_ptr.
  const auto broken = std::make_shared<std::set<std::string>>();
  for (const SyncModPlan::Install& install : plan.toInstall)
    steps.push_back({install.entry.id, [broken, entry = install.entry]() -> SyncModStep::Outcome {
                       const auto installed = LauncherMods::installFromIndex(entry);
                       if (installed) return Result<void>();
                       broken->insert(entry.id);
                       return Failure{entry.id + ": " + installed.message()};
                     }});

  // A mod that could not be installed is told once.
  const auto addChange = [&](const std::string& id, const char* refusal, std::function<Result<void>()> change) {
    steps.push_back({id, [=]() -> SyncModStep::Outcome {
                       // If a mod failed to install, its enable and option steps return success
                       // without calling change(), so only the install step reports a failure.
                       const Result<void> changed = broken->contains(id) ? Result<void>() : change();
                       if (changed) return changed;
                       return Failure{id + ": " + (OptionsFile().load().isSafeMode() ? refusal : changed.message())};
                     }});
  };
  for (const SyncModPlan::Enable& mod : plan.toEnable)
    addChange(mod.id, "could not enable", [mod] { return LauncherMods::setEnabled(mod.id, true, mod.edition); });
  if (plan.applyOptions == true)
    for (const SyncModPlan::OptionValues& mod : plan.options)
      if (!std::ranges::count(plan.missing, mod.id, &SyncModPlan::Missing::id))
        addChange(mod.id, "could not set the mod options",
                  [mod] { return LauncherMods::setModOptions(mod.id, mod.values); });
  return steps;
}

}  // namespace kirvane
