// The wild monsters of the maps.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

// Every filled habitat has exactly this many slots. A line that lists fewer or more is refused,
// not padded or cut.
constexpr size_t SLOTS = 10;

// "grass 25", then the level and species of each slot.
void writeHabitat(Bank& bank, const Line* habitat, const Ids& ids) {
  // A habitat the map lacks is a lone rate of 0 with no slots behind it. The lower bound of 1
  // keeps a rate that was written down from reading as that case.
  bank.byte(habitat ? habitat->number(1, 1) : 0);
  if (!habitat) return;
  // Word 0 is the habitat's name and word 1 its rate, so a full line has 2 + 2 * 10 = 22 words.
  // The loop below counts on that and takes the words in pairs from word 2.
  if (habitat->size() != 2 + 2 * SLOTS) habitat->fail("expected a rate and ten slots");
  for (size_t at = 2; at < habitat->size(); at += 2) {
    bank.row({habitat->number(at, 1, 100), ids.species.number(*habitat, at + 1)});
  }
}

}  // namespace

void writeEncounters(Build& build) {
  Bank& bank = build.cartridge.bank(banks::WORLD).table(tables::WILD_DATA);
  for (const std::string& id : build.ids.maps.names()) {
    const auto map = build.art.maps.find(id);
    // Every map in the order of numbers gets a pointer, drawn or not, so that the table can be
    // indexed by map number.
    bank.pointer(map != build.art.maps.end() && map->second.wild ? id + ".wild" : tables::NO_WILD_DATA);
  }
  // One shared pair of zero rates, for grass and for water, serves all the maps that have nothing
  // wild.
  bank.table(tables::NO_WILD_DATA).row({0, 0});
  for (const auto& [id, map] : build.art.maps) {
    if (!map.wild) continue;
    map.wild->allowOnly({"grass", "water"});
    bank.label(id + ".wild");
    // The order is fixed here and not taken from the map, because the bytes do not say which
    // habitat they belong to.
    for (const char* habitat : {"grass", "water"}) writeHabitat(bank, map.wild->find(habitat), build.ids);
  }
}

}  // namespace kirvane::cartridge
