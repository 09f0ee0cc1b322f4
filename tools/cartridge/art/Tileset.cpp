/*
 * Lists the tiles of a tileset that have one of some given roles. The index into `roles` is the
 * tile number, so one pass over it gives each list in ascending order and without doubles.
 */
#include "Tileset.h"

#include <algorithm>

namespace kirvane::cartridge {
namespace {

std::vector<uint8_t> tilesAmong(const std::vector<Role>& roles, std::initializer_list<Role> wanted) {
  std::vector<uint8_t> tiles;
  for (size_t tile = 0; tile < roles.size(); tile++) {
    if (std::ranges::count(wanted, roles[tile]) > 0) tiles.push_back(tile);
  }
  return tiles;
}

}  // namespace

std::vector<uint8_t> Tileset::tilesOf(Role role) const {
  return tilesAmong(roles, {role});
}

std::vector<uint8_t> Tileset::walkableTiles() const {
  return tilesAmong(roles, {Role::floor, Role::grass, Role::door, Role::stairs});
}

std::vector<uint8_t> Tileset::warpTiles() const {
  return tilesAmong(roles, {Role::door, Role::stairs});
}

}  // namespace kirvane::cartridge
