/*
 * Numbers the dataset's species for the catalogue and derives from that list how many make it
 * complete.
 */
#include "kirvane/Catalogue.h"

#include <algorithm>

#include "kirvane/Monster.h"

namespace kirvane {

std::map<int, std::string> speciesByNumber(const Data& data) {
  constexpr int USUAL_DEX_SIZE = 151;
  const int highest = data.constants().get("dexSize"_n).integer(USUAL_DEX_SIZE);
  std::map<int, std::string> numbered;
  for (const auto& [id, record] : data.species().entries()) {
    const int number = Species(record).dex().value_or(0);
    // A species without a number reads as 0 and drops out here.
    if (number < 1 || number > highest) continue;
    const auto [place, isNew] = numbered.emplace(number, id.text());
    if (!isNew) place->second = std::min(place->second, id.text());
  }
  return numbered;
}

int completeCatalogue(const Table& data) {
  constexpr int MOST = 150;
  // With 151 numbered species this gives 150; with none it still gives 1.
  return std::clamp(static_cast<int>(speciesByNumber(Data(data)).size()) - 1, 1, MOST);
}

}  // namespace kirvane
