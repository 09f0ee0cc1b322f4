#pragma once
#include <array>
#include <optional>
#include <string_view>

namespace kirvane {

// Where someone on a map looks or walks. Records, scripts and mods say it in words.
enum class Direction { down, up, left, right };

constexpr std::array<std::string_view, 4> DIRECTION_NAMES{"down", "up", "left", "right"};

constexpr std::string_view directionName(Direction direction) {
  return DIRECTION_NAMES[static_cast<size_t>(direction)];
}

constexpr std::string_view forMods(Direction direction) {
  return directionName(direction);
}

constexpr std::optional<Direction> directionNamed(std::string_view name) {
  for (size_t at = 0; at < DIRECTION_NAMES.size(); ++at)
    if (DIRECTION_NAMES[at] == name) return static_cast<Direction>(at);
  return std::nullopt;
}

}  // namespace kirvane
