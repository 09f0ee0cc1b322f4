/*
 * Mounts the game's mod archives into the mods folder and notes in the options how far each has
 * come. mountAvailable first moves away an old tree that would shadow a seed, then gives each seed
 * a turn of its own, which mounts it or reports why not. A seed that the ledger doesn't yet hold
 * as current is switched off on the disk before its files appear. markRemoved changes the options
 * but leaves saving them to its caller.
 */
#include "mods/installed/BundledMods.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Json.h"
#include "host/FileSource.h"
#include "mods/installed/SeedLedger.h"
#include "mods/manager/ModProfile.h"
#include "mods/manifest/Discovery.h"
#include "mods/manifest/Manifest.h"
#include "save/CacheFs.h"
#include "save/ModSwitches.h"
#include "save/OptionsFile.h"

namespace kirvane {

namespace {

// hasPhysicalCopy knows a seed's own folder by this prefix, so each seed has to be mounted under
// it.
constexpr std::string_view SEED_MOUNT = "seed:";

std::string mountNameOf(const std::string& id) {
  return std::string(SEED_MOUNT) + id;
}

// A folder without a manifest of its own counts when it lies over the seed's, whose manifest then shows through.
bool hasPhysicalCopy(const std::string& id) {
  Files& files = Files::game();
  return std::ranges::any_of(files.list(Discovery::ROOT), [&](const std::string& name) {
    const std::string folder = Discovery::ROOT + ("/" + name);
    if (files.whereIs(folder).starts_with(SEED_MOUNT)) return false;
    const Result<Value> manifest = Json::decode(files.read(folder + "/" + Manifest::FILE_NAME).valueOr(""));
    // Either sign is enough: a folder with the seed's name, even without a readable manifest, or
    // one of another name whose manifest gives that id.
    return name == id || (manifest && Table(*manifest).get("id"_n).is(id));
  });
}

// One seed's turn in a pass, with options of its own: what it fails to write, no other turn writes for it.
class SeedMounting {
 public:
  SeedMounting(const ShippedSeed& seed, SeedMountReport& report) : seed_(seed), report_(report) {}

  void run() {
    const SeedLedgerState state = SeedLedgerState::of(options_, seed_.id);
    if (state.removed()) return leaveOut(), report_.removed.push_back(seed_.id);
    if (!Files::game().info(seed_.archive())) return report_.missing.push_back(seed_.id);
    if (!Files::game().mounted(mountNameOf(seed_.id))) {
      // A player's copy keeps the seed out, unless the ledger already has the seed as managed and
      // lazy; then it is mounted behind that copy.
      if (hasPhysicalCopy(seed_.id) && !(state.managed() && state.lazy())) return report_.existing.push_back(seed_.id);
      if (!state.currentLazy(seed_)) return mountBehindFence(state);
      if (!check(mount())) return;
    }
    // Makes up for a pass that mounted the seed but could not save its switch back to on. If this
    // fails too, the seed is in both `failed` and `mounted`.
    if (state.currentLazy(seed_) && state.restoreEnabled())
      check(note(true, SeedLedgerState::installedFor(seed_, false)));
    report_.mounted.push_back(seed_.id);
  }

  void leaveOut() {
    if (Files::game().mounted(mountNameOf(seed_.id))) must(Files::game().unmount(mountNameOf(seed_.id)));
  }

 private:
  // Whatever fails, its code is never seen before it is off on the disk.
  void mountBehindFence(const SeedLedgerState& state) {
    // Only a seed that was managed before can come back on: the ledger's wish decides, then its
    // switch, and without either it counts as on. A new one stays off.
    const bool wasOn =
        state.managed() && state.desiredEnabled().value_or(ModSwitches(options_).enabled(seed_.id).value_or(true));
    // Profiles that have an answer keep it; the others get an explicit off, which is saved
    // together with the fence below.
    for (ModProfile& profile : recordsOf<ModProfile>(ModProfiles(options_).list()))
      if (profile.enabled().get(seed_.id).absent()) profile.ensure("enabled"_n).set(seed_.id, false);
    // Up to three saves, in this order: off and pending, off and installed, then on. If the first
    // fails, nothing is mounted; if the second does, the seed is unmounted again; if the third
    // does, it stays mounted but off on the disk.
    if (!check(note(false, SeedLedgerState::pendingFor(seed_, wasOn)), "could not persist mount fence: ")) return;
    if (!check(mount())) return;
    if (!check(note(false, SeedLedgerState::installedFor(seed_, wasOn)), "could not persist mounted ledger: "))
      return leaveOut();
    if (wasOn)
      check(note(true, SeedLedgerState::installedFor(seed_, false)),
            "mounted safely but could not restore the previous enable state: ");
    report_.mounted.push_back(seed_.id);
  }

  Result<void> mount() const {
    Result<std::string> bytes = Files::game().read(seed_.archive());
    if (!bytes) return Failure{"could not read bundled archive: " + bytes.message()};
    const auto archive = FileSource::archiveIn(std::move(*bytes));
    if (!archive) return Failure{"could not mount bundled archive: " + archive.message()};
    return Files::game().mount(mountNameOf(seed_.id), *archive, Discovery::ROOT, Files::Order::last);
  }

  Result<void> note(bool enabled, const Table& state) {
    ModSwitches(options_).enable(seed_.id, enabled);
    options_.ensure(SeedLedgerState::LEDGER).set(seed_.id, state);
    return OptionsFile().save(options_);
  }

  bool check(const Result<void>& step, const std::string& what = "") {
    if (!step) report_.failed.push_back({seed_.id, what + step.message()});
    return static_cast<bool>(step);
  }

  const ShippedSeed& seed_;
  SeedMountReport& report_;
  Options options_ = OptionsFile().load();
};

}  // namespace

BundledMods& BundledMods::shipped() {
  static BundledMods ofThisRelease;
  return ofThisRelease;
}

SeedMountReport BundledMods::mountAvailable() const {
  CacheFs::root();  // a portable folder has to be mounted ahead of the seeds
  SeedMountReport report;
  std::string blocked;
  if (shadow_) {
    const auto moved = quarantineLegacyShadow(*shadow_, OptionsFile().load());
    // When the old tree can't be moved, the seed that it would shadow is left out of this pass,
    // and unmounted if it was there.
    if (!moved) report.failed.push_back({blocked = shadow_->shadowed.id, moved.message()});
    if (moved && *moved) report.quarantined.push_back(**moved);
  }
  for (const ShippedSeed& seed : seeds_) {
    // Made only after the turn before has run, since it loads the options that the other may have
    // saved.
    SeedMounting turn(seed, report);
    seed.id == blocked ? turn.leaveOut() : turn.run();
  }
  return report;
}

// One that isn't mounted counts as success. The ledger is left alone, so a later mountAvailable
// may mount the seed again unless it was marked as removed.
Result<void> BundledMods::unmount(const std::string& id) const {
  const Result<void> gone = isMounted(id) ? Files::game().unmount(mountNameOf(id)) : Result<void>();
  return gone ? gone : Failure{"could not unmount bundled seed: " + gone.message()};
}

const ShippedSeed* BundledMods::seedFor(const std::string& id) const {
  const auto seed = std::ranges::find(seeds_, id, &ShippedSeed::id);
  return seed == seeds_.end() ? nullptr : &*seed;
}

bool BundledMods::isMounted(const std::string& id) const {
  return Files::game().mounted(mountNameOf(id));
}

bool BundledMods::isReviewedSource(const std::string& id) const {
  return isMounted(id) && !hasPhysicalCopy(id);
}

std::vector<std::string> BundledMods::reviewedModulesFor(const std::string& id) const {
  const ShippedSeed* seed = seedFor(id);
  return seed && isReviewedSource(id) ? seed->reviewedModules : std::vector<std::string>();
}

bool BundledMods::markRemoved(Table options, const std::string& id) const {
  const ShippedSeed* seed = seedFor(id);
  const SeedLedgerState state = SeedLedgerState::of(options, id);
  // A tombstone that already fits this seed is kept, and false spares the caller a save. Any other
  // state is replaced.
  if (!seed || options.absent() || (state.removed() && state.lazy() && state.isOf(*seed))) return false;
  options.ensure(SeedLedgerState::LEDGER).set(id, SeedLedgerState::tombstoneFor(*seed));
  return true;
}

bool BundledMods::isManaged(const Table& options, const std::string& id) const {
  const SeedLedgerState state = SeedLedgerState::of(options, id);
  // A removed seed still counts while its tombstone is `ours`, so upstreamUpdateError goes on
  // refusing updates for it.
  return seedFor(id) && (state.managed() || (state.removed() && state.ours()));
}

std::optional<std::string> BundledMods::upstreamUpdateError(const Table& options, const std::string& id) const {
  if (!isManaged(options, id)) return std::nullopt;
  return "Quenvik manages this bundled mod; automatic upstream updates are blocked because they can remove Quenvik "
         "compatibility patches. Delete it first, then import a trusted local ZIP explicitly.";
}

}  // namespace kirvane
