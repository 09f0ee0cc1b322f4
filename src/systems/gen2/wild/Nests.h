#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The landmarks of the region's map, by the number that a map's header has for them, and at which a species lives.
struct Nests {
  static constexpr int LANDMARK_WISKET_TOWN = 0x2e, LANDMARK_FAST_SHIP = 0x5e;
  enum class Region { nevra, ambrel };
  static std::optional<Region> regionOf(int landmark);

  // Of several records with one number, that of the cartridge's own order counts, or else the lowest id.
  static std::optional<std::string> landmarkId(const Table& data, int index);
  static Table landmark(const Table& data, int index);

  // Ascending. Only grass, water and roamers tell: no tree, rod, contest or swarm.
  static std::vector<int> find(const Table& data, const std::string& species, std::optional<Region> region = {},
                               const Save& save = {});
};

}  // namespace kirvane::gen2
