/*
 * Builds and reads the ledger entry that tells which version and archive of a bundled seed was put
 * in, and how far that has come. The three makers give a complete entry on a shared basis, and the
 * queries read its marks back, taking a mark that isn't there as false. Moving an old tree out of
 * a seed's way is declared beside it.
 */
#pragma once
#include "base/Tables.h"
#include "mods/installed/BundledMods.h"

namespace kirvane {

// How far a seed has come: pending while it is switched off for its first mount, then installed; or removed.
class SeedLedgerState : public Record {
 public:
  using Record::Record;
  static constexpr Name LEDGER{"bundledModSeeds"};
  static SeedLedgerState of(const Table& options, const std::string& id) {
    return SeedLedgerState(options.table(LEDGER).get(id));
  }
  static Table pendingFor(const ShippedSeed& seed, bool desiredEnabled) {
    return with(basis(seed), {{"pending"_n, true}, {"desiredEnabled"_n, desiredEnabled}});
  }
  static Table installedFor(const ShippedSeed& seed, bool restoreEnabled) {
    // A false is left out instead of stored, as `restoreEnabled` reads a missing mark as false
    // anyway.
    return with(basis(seed), {{"installed"_n, true}, {"restoreEnabled"_n, restoreEnabled ? Value(true) : Value()}});
  }
  static Table tombstoneFor(const ShippedSeed& seed) { return with(basis(seed), {{"removed"_n, true}}); }

  bool lazy() const { return is("lazy"_n); }  // older builds copied their seeds
  bool pending() const { return is("pending"_n); }
  bool removed() const { return is("removed"_n); }
  bool restoreEnabled() const { return is("restoreEnabled"_n); }
  std::optional<bool> desiredEnabled() const { return pending() ? optionalFlag("desiredEnabled"_n) : std::nullopt; }

  // An entry without the `managed` mark still counts by the path of its archive. A tombstone is
  // ours too, since it has the same basis; `managed` is what leaves it out.
  bool ours() const { return is("managed"_n) || get("archive"_n).text().starts_with("bundled-mods/"); }
  bool managed() const { return ours() && !removed() && (pending() || is("installed"_n)); }
  // Both must match, so an entry for the same archive under another version isn't of this seed.
  bool isOf(const ShippedSeed& seed) const {
    return get("version"_n).is(seed.version) && get("archive"_n).is(seed.archive());
  }
  bool currentLazy(const ShippedSeed& seed) const { return managed() && lazy() && !pending() && isOf(seed); }

 private:
  bool is(const Name& mark) const { return get(mark).isTrue(); }
  static Table basis(const ShippedSeed& seed) {
    return make({{"managed"_n, true}, {"lazy"_n, true}, {"version"_n, seed.version}, {"archive"_n, seed.archive()}});
  }
};

// Moves that very tree aside, and no other: nothing when it isn't there.
Result<std::optional<SeedMountReport::Quarantined>> quarantineLegacyShadow(const LegacyShadow& shadow,
                                                                           const Table& options);

}  // namespace kirvane
