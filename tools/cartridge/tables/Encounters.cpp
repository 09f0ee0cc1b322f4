// The wild monsters of data/encounters.txt.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t SLOTS = 10;

// "grass 25", then the level and species of each slot.
void writeHabitat(Bank& bank, const Line* habitat, const Ids& ids) {
  bank.byte(habitat ? habitat->number(1, 1) : 0);
  if (!habitat) return;
  if (habitat->size() != 2 + 2 * SLOTS) habitat->fail("expected a rate and ten slots");
  for (size_t at = 2; at < habitat->size(); at += 2) {
    bank.row({habitat->number(at, 1, 100), ids.species.number(*habitat, at + 1)});
  }
}

}  // namespace

void writeEncounters(Build& build) {
  std::vector<Section> source = build.sources.read("data/encounters.txt");
  Bank& bank = build.cartridge.bank(banks::WORLD).table(tables::WILD_DATA);
  for (const Section* map : build.ids.maps.match(source, true)) {
    bank.pointer(map ? map->name() + ".wild" : tables::NO_WILD_DATA);
  }
  bank.table(tables::NO_WILD_DATA).row({0, 0});
  for (const Section& map : source) {
    map.allowOnly({"grass", "water"});
    bank.label(map.name() + ".wild");
    for (const char* habitat : {"grass", "water"}) writeHabitat(bank, map.find(habitat), build.ids);
  }
}

}  // namespace kirvane::cartridge
