/*
 * Stamps a save with its format, engine, time and mods, and later tells how the running mods
 * differ from that stamp. Fresh stamps and comparisons both go through byId, so their lists are
 * sorted and name an id once. ModsDiff::of does the comparing, and notice then joins its lists
 * into one sentence, with the mod count taken from the save's meta.
 */
#include "save/SaveMeta.h"

#include <cmath>
#include <map>

#include "base/text/Format.h"
#include "core/Version.h"
#include "host/Clock.h"

namespace kirvane {

namespace {

// An entry without an id is dropped, and of two with the same id the later one counts.
std::map<std::string, ModStamp> byId(const Table& mods) {
  std::map<std::string, ModStamp> sorted;
  for (const ModStamp& mod : ListOf<ModStamp>(mods))
    if (!mod.id().empty()) sorted[mod.id()] = mod;
  return sorted;
}

Table stampsOf(const Table& manifests) {
  Table stamps = Table::make();
  for (const auto& [id, mod] : byId(manifests))
    stamps.append(Table::make({{"id"_n, id}, {"version"_n, mod.get("version"_n)}, {"api"_n, mod.get("api"_n)}}));
  return stamps;
}

// What is no number counts as 0 and is refused, as are negative and infinite values.
std::optional<double> moment(const Value& value) {
  const double seconds = value.numeric().value_or(0);
  return seconds > 0 && std::isfinite(seconds) ? std::optional(seconds) : std::nullopt;
}

}  // namespace

SaveMeta SaveMeta::build(const Table& mods, const Table& previous, const Value& sessionStart) {
  const double now = static_cast<double>(wallClockSeconds());
  const Table before = previous.table("mods"_n);
  SaveMeta meta(make({{"format"_n, Version::SAVE_FORMAT},
                      {"engine"_n, Version::ENGINE},
                      {"savedAt"_n, now},
                      {"mods"_n, mods.absent() && !before.absent() ? before : stampsOf(mods)}}));
  // The previous start is used when the given one is no usable moment. It is capped at now, in
  // case the clock was set back: a start of 500 becomes 400 when now is 400.
  if (const auto start = moment(moment(sessionStart) ? sessionStart : previous.get("sessionStart"_n)))
    meta.set("sessionStart"_n, std::min(*start, now));
  for (const Name& key : {"playthroughId"_n, "cartHash"_n, UNFINISHED_MIGRATIONS, RESUMED_FROM})
    meta.set(key, previous.get(key));
  if (previous.get("sealBroken"_n).isTrue()) meta.set("sealBroken"_n, true);
  return meta;
}

std::optional<std::string> SaveMeta::versionOf(const std::string& id) const {
  for (const ModStamp& mod : mods())
    if (mod.id() == id && !mod.get("version"_n).absent()) return mod.version();
  return std::nullopt;
}

ModsDiff ModsDiff::of(const Table& save, const Table& activeMods) {
  ModsDiff diff(make({{"added"_n, make()}, {"removed"_n, make()}, {"changed"_n, make()}}));
  auto stamped = byId(SaveMeta(save.get("meta"_n)).mods());
  for (const auto& [id, mod] : byId(activeMods)) {
    // Extracting takes each active mod out of the stamped ones, so what is left at the end has
    // been removed. A stamp of a 1 and b 1 against active b 2 and c 1 gives c added, b changed and
    // a removed.
    const auto before = stamped.extract(id);
    if (!before)
      diff.added().append(id);
    else if (before.mapped().version() != mod.version())
      diff.changed().append(make({{"id"_n, id}, {"from"_n, before.mapped().version()}, {"to"_n, mod.version()}}));
  }
  for (const auto& [id, mod] : stamped) diff.removed().append(id);
  return diff;
}

std::optional<std::string> ModsDiff::notice(const Table& meta) const {
  if (nothingDiffers()) return std::nullopt;
  std::string phrases;
  // Empty lists add no phrase, and only the second and later phrases get a comma before them.
  const auto tell = [&](const Table& list, const char* what) {
    if (list.length() > 0) phrases += formatText("%s%d %s", phrases.empty() ? "" : ", ", list.length(), what);
  };
  tell(removed(), removed().length() == 1 ? "is no longer active" : "are no longer active");
  tell(changed(), "changed version");
  tell(added(), "newly active");
  const int count = SaveMeta(meta).mods().length();
  return formatText("This save was made with %d mod%s; %s", count, count == 1 ? "" : "s", phrases);
}

}  // namespace kirvane
