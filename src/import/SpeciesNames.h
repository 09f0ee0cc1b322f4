#pragma once
#include <algorithm>
#include <array>
#include <string_view>

namespace kirvane {

// A manifest's `constants.speciesOrder` has a name for every number. Those of no species begin with one of these: the
// first two keep the place of a number that was never given to anything, the others have a picture and a cry.
inline constexpr std::string_view FOSSIL = "FOSSIL_";
inline constexpr std::array<std::string_view, 4> NO_SPECIES{"GLITCH_", "UNUSED", FOSSIL, "MON_GHOST"};

constexpr bool isInUse(std::string_view name) {
  return !name.starts_with(NO_SPECIES[0]) && !name.starts_with(NO_SPECIES[1]);
}
constexpr bool isSpecies(std::string_view name) {
  return std::ranges::none_of(NO_SPECIES, [&](std::string_view beginning) { return name.starts_with(beginning); });
}

}  // namespace kirvane
