/*
 * Links species numbers to the keys and records of a dataset, either as a whole map or for a
 * single number.
 */
#include "online/gen2/profile/SpeciesNumbers.h"

#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

Value numberOfSpecies(const Table& record) {
  // `index` goes before `dex`, which counts only where there is no index.
  const Value index = record.get("index"_n);
  return index.absent() ? record.get("dex"_n) : index;
}

}  // namespace

std::map<int, std::string> speciesByNumber(const Table& cartridge) {
  const auto inRange = whole(1, HIGHEST_SPECIES, "Orvo species number is invalid");
  std::map<int, std::string> species;
  for (const auto& [key, value] : Data(cartridge).species().entries()) {
    const Value number = numberOfSpecies(Table(value));
    if (number.absent()) continue;
    // emplace refuses a number already taken, so two species can't share one unnoticed.
    require(species.emplace(inRange(number), key.text()).second, "Orvo species number is duplicated");
  }
  return species;
}

Species speciesNumbered(const Data& data, int number) {
  // The first match wins; without one the caller gets an empty Species, not an Error.
  for (const auto& entry : data.species().entries())
    if (const Table record(entry.second); numberOfSpecies(record).is(number)) return Species(record);
  return {};
}

}  // namespace kirvane::gen2::wire
