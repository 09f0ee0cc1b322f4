#pragma once
#include <array>
#include <string_view>

namespace kirvane {

// What coins buy next door to the game hall: a monster at its level, or without a level an item.
struct Prize {
  const char* id;
  int level, cost;
};

constexpr int PRIZE_WINDOWS = 3;
std::array<Prize, 3> prizeWindow(std::string_view edition, int window);  // from 1

}  // namespace kirvane
