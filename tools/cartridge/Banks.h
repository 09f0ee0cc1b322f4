#pragma once
#include <array>

// What lies in which of the first-generation cartridge's banks.
namespace kirvane::cartridge::banks {

inline constexpr int COLLISIONS = 1;  // the only other bank in which lists of walkable tiles are looked for
inline constexpr std::array<int, 3> SOUND = {2, 8, 31};  // copied whole into the cache
inline constexpr int WORLD = 3;                          // tileset headers, the table of sprites, wild monsters
inline constexpr int SPECIES = 4;
inline constexpr int RULES = 5;  // moves, items, types, palettes
inline constexpr int TRAINERS = 6;
inline constexpr int ANIMATIONS = 7;

// What is reached by bank and address goes wherever there is room in its range.
inline constexpr int FIRST_OF_MAPS = 9, LAST_OF_MAPS = 15;
inline constexpr int FIRST_OF_TEXTS = 16, LAST_OF_TEXTS = 30;
inline constexpr int FIRST_OF_PICTURES = 32, LAST_OF_PICTURES = 63;

}  // namespace kirvane::cartridge::banks
