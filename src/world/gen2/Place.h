#pragma once
#include <optional>
#include <string>

#include "core/Cell.h"

namespace kirvane::gen2 {

struct Place {
  std::string map;
  Cell cell{};
  std::optional<Direction> facing{};  // without one the player keeps theirs
};

// How the player comes onto a map. Those with a number are the ones that scripts name.
enum class EntryMethod {
  boot,
  connection,
  flight,
  warp = 0xf1,
  reload = 0xf3,
  teleport = 0xf4,
  door = 0xf5,
  fall = 0xf6,
  linkReturn = 0xf8,
  train = 0xf9
};

}  // namespace kirvane::gen2
