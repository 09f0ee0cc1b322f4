#include "save/Migrations.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/text/Semver.h"
#include "core/GameVersion.h"
#include "core/Version.h"
#include "save/OptionsFile.h"
#include "save/SaveMeta.h"

namespace kirvane {

namespace {

// One that is gone could never be marked as beaten again.
void markSleepersBeaten(const Save& save) {
  struct Sleeper {
    Name map, object, flag;
  };
  constexpr Sleeper SLEEPERS[] = {
      {"PIER_ROAD"_n, "PIER_ROAD_SLEEPER"_n, "EVENT_PIER_ROAD_SLEEPER_BEATEN"_n},
      {"MEADOW_ROAD"_n, "MEADOW_ROAD_SLEEPER"_n, "EVENT_MEADOW_ROAD_SLEEPER_BEATEN"_n},
  };
  Table flags = save.table("flags"_n);
  if (flags.absent()) return;
  for (const auto& [map, object, flag] : SLEEPERS)
    if (save.objectToggles().table(map).get(object).isFalse()) flags.set(flag, true);
}

// Once beaten, he went on standing in front of the switch.
void removePosterGuard(Save save) {
  if (save.defeatedTrainers().get("TESSOCH_GAME_HALL_obj_11"_n).truthy())
    save.ensure("objectToggles"_n).ensure("TESSOCH_GAME_HALL"_n).set("GAME_HALL_POSTER_GUARD"_n, false);
}

struct ModStep {
  Semver since;
  Table record;
};

std::vector<ModStep> inOrder(const Table& chain) {
  std::vector<ModStep> steps;
  for (const Table& record : ListOf<Table>(chain))
    if (const auto since = Semver::parse(record.get("since"_n).text())) steps.push_back({*since, record});
  std::ranges::stable_sort(steps, [](const auto& a, const auto& b) { return Semver::compare(a.since, b.since) < 0; });
  return steps;
}

constexpr int ALL_STEPS = INT32_MAX;

// Where a mod's run begins: after all steps up to a version, or after so many of that version's own.
struct Bookmark {
  std::string version;
  int stepsDone = ALL_STEPS;
  bool operator==(const Bookmark&) const = default;
};

// Gives where it stopped; nothing when it got through.
std::optional<Bookmark> runChain(const Save& save, const ModStamp& mod, const Table& chain, const Bookmark& from) {
  const auto start = Semver::parse(from.version), active = Semver::parse(mod.version());
  if (!start) return std::nullopt;
  const std::vector<ModStep> steps = inOrder(chain);
  int ofThisVersion = 0;
  for (size_t at = 0; at < steps.size(); at++) {
    const auto& [since, step] = steps[at];
    ofThisVersion = at > 0 && Semver::compare(steps[at - 1].since, since) == 0 ? ofThisVersion + 1 : 0;
    const int side = Semver::compare(since, *start);
    if (side < 0 || (side == 0 && ofThisVersion < from.stepsDone)) continue;
    if (active && Semver::compare(*active, since) < 0) break;
    try {
      ModCode::run(Function(step.get("apply"_n)), {save.modData().get(mod.id()), save});
    } catch (const std::exception& failure) {
      Logger::error("[%s] migration %s: %s -- skipped", mod.id(), step.get("since"_n), failure.what());
      return Bookmark{step.get("since"_n).text(), ofThisVersion};
    }
  }
  return std::nullopt;
}

// Only where the stamped version does not tell how far a mod's data has come.
std::optional<Bookmark> notedBookmark(const Save& save, const std::string& mod) {
  const Table noted = save.stamp().table(SaveMeta::UNFINISHED_MIGRATIONS).table(mod);
  if (noted.absent()) return std::nullopt;
  return Bookmark{noted.get("since"_n).text(), noted.get("stepsDone"_n).integer(ALL_STEPS)};
}

Bookmark stampedBookmark(const Save& save, const std::string& mod) {
  return {SaveMeta(save.stamp()).versionOf(mod).value_or("0.0.0")};
}

Bookmark bookmark(const Save& save, const std::string& mod) {
  return notedBookmark(save, mod).value_or(stampedBookmark(save, mod));
}

void note(Save save, const std::string& mod, const std::optional<Bookmark>& at) {
  Table stamp = save.ensure("meta"_n), unfinished = stamp.ensure(SaveMeta::UNFINISHED_MIGRATIONS);
  unfinished.set(mod, at ? Table::make({{"since"_n, at->version}, {"stepsDone"_n, at->stepsDone}}) : Table());
  if (unfinished.empty()) stamp.set(SaveMeta::UNFINISHED_MIGRATIONS, {});
}

void migrateMod(const Save& save, const ModStamp& mod, const Table& chain) {
  // The player went back to a version of the mod that doesn't have the step.
  if (const auto noted = notedBookmark(save, mod.id()); noted && Semver::compare(mod.version(), noted->version) == -1)
    return;
  note(save, mod.id(), runChain(save, mod, chain, bookmark(save, mod.id())));
}

template <int LAST>
bool upTo(double format) {
  static_assert(LAST < Version::SAVE_FORMAT, "a new repair needs a new format, or it runs at each load");
  return format <= LAST;
}

// No new game comes here: what a repair adds, `newGame` gives.
void repairSince(double format, Save save, SaveState& state) {
  if (upTo<1>(format)) {
    save.player().ensureId();
    markSleepersBeaten(save);
    OptionsFile(state).inherit(save);
    Boxes::ensure(save);
  }
  if (upTo<2>(format) && save.get("version"_n).absent()) save.set("version"_n, GameVersion::all()[0].id);
  if (upTo<3>(format)) removePosterGuard(save);
  // Never later: a partner in a trade may well have the same id as the player.
  if (upTo<4>(format)) repairTradedOtIds(save);
}

}  // namespace

int repairTradedOtIds(const Save& save) {
  const auto own = save.player().id();
  int repaired = 0;
  for (Monster& monster : save.monsters()) {
    if (!own || !monster.get("traded"_n).isTrue() || monster.otId() != own) continue;
    monster.set("otId"_n, {});
    repaired++;
  }
  return repaired;
}

void runCoreMigrations(Save save, SaveState& state, const std::string& edition) {
  const EditionRecord* named = GameVersion::info(edition);
  if ((named ? *named : GameVersion::active()).generation == 1)
    repairSince(SaveMeta(save.stamp()).format(), save, state);
  save.ensure("meta"_n).ensure("mods"_n);
  save.stamp().set("format"_n, Version::SAVE_FORMAT);
}

void rewindModMigrations(Save save, const std::string& mod, const Save& earlier) {
  const Bookmark then = bookmark(earlier, mod);
  note(save, mod, then == stampedBookmark(save, mod) ? std::nullopt : std::optional(then));
}

void runModMigrations(Save save, const Table& chains, const Table& activeMods) {
  for (const ModStamp& mod : ListOf<ModStamp>(activeMods))
    if (const Table chain = chains.table(mod.id()); !chain.absent() && save.modData().get(mod.id()).truthy())
      migrateMod(save, mod, chain);
}

}  // namespace kirvane
