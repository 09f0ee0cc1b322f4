#pragma once
#include <array>

// What lies in which of the second-generation cartridge's banks. An import knows those of palette maps, tile
// animations, sound and banked pictures by their number.
namespace kirvane::cartridge::gen2::banks {

inline constexpr int HOME = 0;
inline constexpr int PALETTE_MAPS = 0x02, THIRD_PALETTE_MAPS = 0x13;
inline constexpr int TILE_ANIMATIONS = 0x3F;
inline constexpr int SOUND_TABLES = 0x3A, EFFECTS = 0x3C, THIRD_SONGS = 0x5E;
inline constexpr std::array<int, 4> SONGS = {0x3B, 0x3D, 0x33, 0x07};
inline constexpr int BANKED_PICTURES = 0x1F, THIRD_BANKED_PICTURES = 0x48, BANKED_PICTURE_BANKS = 6;

inline constexpr int WORLD = 0x03;  // headers of maps and tilesets, sprites, landmarks
inline constexpr int SPECIES = 0x04, GROWING_UP = 0x05;
inline constexpr int MOVES = 0x06, ITEMS = 0x08, TRAINERS = 0x09, WILD = 0x0A, BATTLE_ANIMATIONS = 0x0B, EVENTS = 0x0C;
inline constexpr int PICTURE_SCRIPTS = 0x0D, EARLY_FRAMES = 0x0E, LATE_FRAMES = 0x0F;
inline constexpr int TOWER = 0x10, COLORS = 0x11;

// What is reached by bank and address goes wherever there is room in its range.
inline constexpr int FIRST_OF_SCRIPTS = 0x25, LAST_OF_SCRIPTS = 0x32;
inline constexpr int FIRST_OF_THE_REST = 0x60, LAST_OF_THE_REST = 0x7E;

}  // namespace kirvane::cartridge::gen2::banks
