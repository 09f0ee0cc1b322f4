/*
 * Finds palettes by name or by species in a chain of sources, where the first that knows the
 * answer wins. The sources are the imported table inside `data` and the packs that ship, and their
 * order depends on the edition and the colour mode. `pal` looks up a name; `monPal` first turns a
 * species into a name, with overrides ahead of the pack's own choice, and `monPalName` gives such
 * a name without colours. Nothing is cached here, so a change of mode shows at the next call.
 */
#include <algorithm>
#include <cmath>

#include "render/color/ColorState.h"
#include "render/color/PaletteTables.h"

namespace kirvane {
namespace {

// The first stands in for a species that a pack does not list.
constexpr std::string_view DEFAULT_SPECIES_PALETTE = "ZEZADIR", TRANSFORMED_PALETTE = "GRAYMON";
// Where the first two editions differ. The ADVANCED pack has the first one's.
constexpr std::array<std::string_view, 4> TULM_VERSIONED{"LOGO1", "SLOTS2", "SLOTS3", "SLOTS4"};

using Found = std::optional<ShadePalette>;

// A table of named palettes: the imported one, or one that ships. An absent one knows nothing.
class PalettePack {
 public:
  explicit PalettePack(Table record) : record_(std::move(record)) {}
  bool absent() const { return record_.absent(); }
  Found named(std::string_view name) const { return readPalette(record_.table("palettes"_n).get(Value(name))); }
  Found cgbBase(std::string_view name) const { return readPalette(record_.table("cgbBase"_n).get(Value(name))); }
  std::string nameFor(std::string_view species, std::string_view otherwise = DEFAULT_SPECIES_PALETTE) const {
    return record_.table("kirvane"_n).get(Value(species)).text(otherwise);
  }
  // Two lookups: the species gives a name, the name gives colours. An unlisted species ends at the
  // default palette, if this pack has it.
  Found ofSpecies(std::string_view species) const { return named(nameFor(species)); }

 private:
  Table record_;
};

PalettePack imported(const Table& data) {
  return PalettePack(data.table("palettes"_n));
}

// The list is built before the call, so every source in it is looked up, even when the first one
// already has the answer.
Found firstOf(std::initializer_list<Found> sources) {
  const auto found = std::ranges::find_if(sources, &Found::has_value);
  return found == sources.end() ? std::nullopt : *found;
}

bool usesHardwareBase() {
  return onThirdEdition() && (PaletteFX::usesCorselCgb() || PaletteFX::usesGbcPack());
}

// The two sets have opposite orders: in the hardware base the imported table goes first, among the
// plain palettes the shipped pack does.
Found thirdEditionPalette(const PalettePack& own, std::string_view name) {
  const PalettePack shipped(PaletteTables::corselPack());
  if (usesHardwareBase())
    if (const Found base = firstOf({own.cgbBase(name), shipped.cgbBase(name)})) return base;
  return firstOf({shipped.named(name), own.named(name)});
}

std::string speciesOverride(const Table& data, std::string_view species) {
  return data.table("kirvane"_n).table(Value(species)).get("palette"_n).text();
}

}  // namespace

// The edition goes before the mode: on the third edition its shipped pack is taken even where the
// mode asks for the other one. An absent pack falls through to the next, and the imported table at
// the end may be absent too.
Table PaletteFX::pack(const Table& data) {
  if (onThirdEdition())
    if (const Table third = PaletteTables::corselPack(); !third.absent()) return third;
  if (usesGbcPack())
    if (const Table advanced = PaletteTables::gbcPack(); !advanced.absent()) return advanced;
  return data.table("palettes"_n);
}

Found PaletteFX::pal(const Table& data, std::string_view name) {
  if (usesSpriteObp()) return ogBg();
  const PalettePack own = imported(data);
  // The shipped pack would answer these names with the first edition's colours, so the imported
  // table has to be asked before it.
  if (onSecondEdition() && std::ranges::count(TULM_VERSIONED, name))
    if (const Found versioned = own.named(name)) return versioned;
  if (onThirdEdition())
    if (const Found third = thirdEditionPalette(own, name)) return third;
  if (const Found active = PalettePack(pack(data)).named(name)) return active;
  // In the other modes the imported table has had its turn by now, as the active pack or among the
  // third edition's sources.
  return usesGbcPack() ? own.named(name) : std::nullopt;
}

ShadePalette PaletteFX::ogBg() {
  if (onSecondEdition()) return GBC_BG_TULM;
  if (onThirdEdition()) return PalettePack(PaletteTables::corselPack()).cgbBase("ROUTE").value_or(GBC_BG);
  return GBC_BG;
}

Found PaletteFX::monPal(const Table& data, std::string_view species, bool transformed) {
  // Battle pictures are background tiles on that hardware.
  if (usesSpriteObp()) return ogBg();
  const PalettePack active(pack(data)), own = imported(data);
  if (active.absent()) return std::nullopt;
  const auto byName = [&](std::string_view name) {
    return firstOf({usesCorselCgb() ? pal(data, name) : std::nullopt, active.named(name), own.named(name)});
  };
  // If no source knows this palette, the species keeps its usual colours.
  if (transformed)
    if (const Found gray = byName(TRANSFORMED_PALETTE)) return gray;
  if (const std::string chosen = speciesOverride(data, species); !chosen.empty())
    if (const Found colors = byName(chosen)) return colors;
  const std::string name = active.nameFor(species);
  if (const Found colors = firstOf({usesHardwareBase() ? pal(data, name) : std::nullopt, active.named(name)}))
    return colors;
  // The imported table uses its own list of species here, so the name may differ from the one that
  // just failed.
  if (usesGbcPack() && !own.absent()) return own.ofSpecies(species);
  return onThirdEdition() ? PalettePack(PaletteTables::corselPack()).ofSpecies(species) : std::nullopt;
}

std::string PaletteFX::monPalName(const Table& data, std::string_view species, bool transformed) {
  if (transformed) return std::string(TRANSFORMED_PALETTE);
  const PalettePack own = imported(data);
  if (std::string chosen = speciesOverride(data, species); own.named(chosen)) return chosen;
  return PalettePack(pack(data)).nameFor(species, own.nameFor(species));
}

std::string_view PaletteFX::barPalName(double hp, double maxHp, std::optional<double> pixels) {
  // A given `pixels` replaces the calculation. Rounding down keeps a bar just short of a limit in
  // the lower colour, and a `maxHp` of 0 gives length 0 instead of a division by zero.
  const double length = pixels.value_or(maxHp > 0 ? std::floor(hp * FULL_BAR / maxHp) : 0);
  return length >= GREEN_FROM ? "GREENBAR" : length >= YELLOW_FROM ? "YELLOWBAR" : "REDBAR";
}

}  // namespace kirvane
