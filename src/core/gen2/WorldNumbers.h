#pragma once
#include <span>
#include <string_view>

#include "base/Value.h"

// What the bytes of a second-generation map and its scripts mean. The practice cartridge's sources use these names.
// Code takes a number as a constant, so that a wrong name does not compile:
//   constexpr int DOOR = numberNamed(COLLISIONS, "DOOR");
namespace kirvane::gen2 {

struct NamedNumber {
  std::string_view name;
  int number;
};

constexpr int numberNamed(std::span<const NamedNumber> table, std::string_view name) {
  for (const NamedNumber& row : table) {
    if (row.name == name) return row.number;
  }
  throw Error("no number is called " + std::string(name));
}

// clang-format off
// What a cell is. The upper half of the byte tells its family.
inline constexpr NamedNumber COLLISIONS[] = {
    {"SOLID", 0x01}, {"FLOOR", 0x00}, {"VOID", 0xFF},  // the last is what block 0 counts as
    // Land that does something.
    {"GRASS", 0x10}, {"LONG_GRASS", 0x11}, {"ICE", 0x12}, {"DOWNHILL", 0x13},
    {"PUSH_DOWN", 0x14}, {"PUSH_UP", 0x15}, {"PUSH_LEFT", 0x16}, {"PUSH_RIGHT", 0x17},
    // Water.
    {"WATER", 0x20}, {"WHIRLPOOL", 0x21}, {"WATERFALL", 0x22},
    {"CURRENT_DOWN", 0x24}, {"CURRENT_UP", 0x25}, {"CURRENT_LEFT", 0x26}, {"CURRENT_RIGHT", 0x27},
    // A ledge is hopped over in its direction, and solid otherwise. A rail is floor with one side closed.
    {"LEDGE", 0x30}, {"LEDGE_LEFT", 0x32}, {"LEDGE_RIGHT", 0x33},
    {"RAIL_DOWN", 0x34}, {"RAIL_UP", 0x35}, {"RAIL_LEFT", 0x36}, {"RAIL_RIGHT", 0x37},
    // Solid, but a move does something to it.
    {"SAPLING", 0x40}, {"SHAKING_TREE", 0x41},
    // Solid, and answers a press.
    {"COUNTER", 0x50}, {"BOOKSHELF", 0x51}, {"COMPUTER", 0x52}, {"TELEVISION", 0x53}, {"RADIO", 0x54},
    {"WALL_MAP", 0x55}, {"SHOP_SHELF", 0x56}, {"WINDOW", 0x57},
    // Warps. A mat takes whoever walks on from it in its direction; the others take whoever steps on them.
    {"STAIRS", 0x70}, {"DOOR", 0x71}, {"CAVE_MOUTH", 0x72}, {"HOLE", 0x73},
    {"MAT_DOWN", 0x74}, {"MAT_UP", 0x75}, {"MAT_LEFT", 0x76}, {"MAT_RIGHT", 0x77}, {"WARP_PANEL", 0x7C}};

// How an object of a map behaves while no script moves it.
inline constexpr NamedNumber MOVEMENT_TYPES[] = {
    {"STILL", 0x01},  // never turns, not even to the player
    {"WANDER", 0x02}, {"LOOK_AROUND", 0x03}, {"PACE_UP_DOWN", 0x04}, {"PACE_LEFT_RIGHT", 0x05},
    {"FACE_DOWN", 0x06}, {"FACE_UP", 0x07}, {"FACE_LEFT", 0x08}, {"FACE_RIGHT", 0x09}, {"LOOK_AROUND_FAST", 0x0A},
    {"BIG_SYMMETRIC", 0x15}, {"BOUNCE", 0x16}, {"DISGUISED_TREE", 0x17}, {"ROCK", 0x18}, {"BOULDER", 0x19},
    {"TURN_LEFTWARDS", 0x1E}, {"TURN_RIGHTWARDS", 0x1F}, {"SWIM", 0x24}};

// When a background event answers a press: always, from one side, by its flag, or once with an item.
inline constexpr NamedNumber BACKGROUND_KINDS[] = {
    {"READ", 0}, {"FACING_DOWN", 1}, {"FACING_UP", 2}, {"FACING_LEFT", 3}, {"FACING_RIGHT", 4},
    {"IF_SET", 5}, {"IF_CLEAR", 6}, {"HIDDEN_ITEM", 7}};

// What "readvar" and "writevar" reach.
inline constexpr NamedNumber SCRIPT_VARIABLES[] = {
    {"VAR_PARTY_COUNT", 0x01}, {"VAR_BATTLE_RESULT", 0x02}, {"VAR_BATTLETYPE", 0x03}, {"VAR_FACING", 0x04},
    {"VAR_X", 0x05}, {"VAR_Y", 0x06}, {"VAR_PLAYER_STATE", 0x07}, {"VAR_TIME_OF_DAY", 0x08}, {"VAR_HOUR", 0x09},
    {"VAR_WEEKDAY", 0x0A}, {"VAR_ENVIRONMENT", 0x0B}, {"VAR_MAPGROUP", 0x0C}, {"VAR_MAPNUMBER", 0x0D},
    {"VAR_BADGES", 0x0E}, {"VAR_SPECIES_SEEN", 0x0F}, {"VAR_SPECIES_CAUGHT", 0x10}, {"VAR_LETTERS_CAUGHT", 0x11},
    {"VAR_BOX_ROOM", 0x12}, {"VAR_CONTEST_MINUTES", 0x13}, {"VAR_SPECIALPHONECALL", 0x14}, {"VAR_CALLER", 0x15},
    {"VAR_FRUIT_HANDED_IN", 0x16}, {"VAR_TAMSEL_BREAK", 0x17}, {"VAR_BLUECARDBALANCE", 0x18},
    {"VAR_MARIVELSPASSWORD", 0x19}};

// The badge, counted from 1, without which a move does nothing on the map. Those that are not named need none.
inline constexpr NamedNumber FIELD_MOVE_BADGES[] = {
    {"CUT", 1}, {"FLASH", 1}, {"STRENGTH", 1}, {"FLY", 2}, {"SURF", 2}, {"WHIRLPOOL", 2}, {"WATERFALL", 2}};

// In every tileset: the block with a sapling and that with a whirlpool, each with the block that is left of it.
inline constexpr std::pair<int, int> CLEARED_BLOCKS[] = {{1, 2}, {3, 4}};
// clang-format on

}  // namespace kirvane::gen2
