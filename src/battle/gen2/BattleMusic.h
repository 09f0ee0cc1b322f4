#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/gen2/Daytime.h"

namespace kirvane::gen2 {

// Which song a battle has, and which its win. It plays nothing.
struct BattleMusic {
  struct Occasion {
    std::string trainerClass{};  // empty for a wild battle
    std::string member{};
    std::vector<std::string> members{};  // the class's, in the dataset's order
    int landmark = 0;
    Daytime daytime = Daytime::day;
  };
  static const char* battleSong(const Occasion& occasion);
  // None after a wild battle that leaves nothing to celebrate.
  static std::optional<std::string> victorySong(std::string_view trainerClass, bool participantsFainted);
  static bool isAmbrel(int landmark);
};

}  // namespace kirvane::gen2
