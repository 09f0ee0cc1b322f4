#pragma once
#include <optional>

#include "core/Direction.h"
#include "core/gen2/WorldNumbers.h"

namespace kirvane::gen2 {

// A collision byte by its name in WorldNumbers.h: `map.cellCollision(cell) == collision("SAPLING")`.
consteval int collision(std::string_view name) {
  return numberNamed(COLLISIONS, name);
}

constexpr Direction opposite(Direction direction) {
  return static_cast<Direction>(static_cast<int>(direction) ^ 1);
}

// What a cell's collision byte allows, and what it does to whoever stands there.
struct Permissions {
  static constexpr bool isGrass(int byte) { return byte == collision("GRASS") || byte == collision("LONG_GRASS"); }
  static constexpr bool surfable(int byte) { return byte >= collision("WATER") && byte <= collision("CURRENT_RIGHT"); }
  static constexpr bool isWarp(int byte) { return byte >= collision("STAIRS") && byte <= collision("WARP_PANEL"); }
  static constexpr bool isEntrance(int byte) { return isWarp(byte) && !mat(byte); }  // it takes who steps on it
  static constexpr bool isLand(int byte) {
    return byte == collision("FLOOR") || (byte >= collision("GRASS") && byte <= collision("PUSH_RIGHT")) ||
           closedSide(byte) || isWarp(byte);
  }

  static constexpr std::optional<Direction> ledge(int byte) {
    const auto way = among(byte, collision("LEDGE"));
    return way == Direction::up ? std::nullopt : way;
  }
  static constexpr std::optional<Direction> closedSide(int byte) { return among(byte, collision("RAIL_DOWN")); }
  static constexpr std::optional<Direction> mat(int byte) { return among(byte, collision("MAT_DOWN")); }
  static constexpr std::optional<Direction> push(int byte) { return among(byte, collision("PUSH_DOWN")); }
  static constexpr std::optional<Direction> current(int byte) { return among(byte, collision("CURRENT_DOWN")); }

  // No rail stands between two neighbouring cells.
  static constexpr bool stepPermitted(int from, int to, Direction direction) {
    return closedSide(from) != direction && closedSide(to) != opposite(direction);
  }

 private:
  // Four bytes in a row stand for the four directions.
  static constexpr std::optional<Direction> among(int byte, int first) {
    if (byte < first || byte > first + 3) return std::nullopt;
    return static_cast<Direction>(byte - first);
  }
};

}  // namespace kirvane::gen2
