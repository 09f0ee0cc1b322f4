#pragma once
#include "kirvane/Stats.h"

namespace kirvane {

// Makes monsters, and does what concerns one of them alone. `data` is the dataset.
struct Kirvane {
  static constexpr const char* FALLBACK_MOVE = "BUMP";  // for one that has lost all its moves, unless a dataset says

  // Raises Error for a species that the dataset lacks. It has no owner yet: see stampOT.
  static Monster make(const Table& data, const std::string& species, int level, const Dice& dice = {});
  static std::vector<std::string> movesAtLevel(const Species& species, int level);  // the last four it has learnt
  static MoveSlot freshSlot(const Table& data, const std::string& move);            // with all its PP
  // Learns what lies between the two levels without asking; the oldest moves make room.
  static void learnMovesFromDayCare(const Table& data, Monster monster, const Species& species, int startLevel,
                                    int newLevel);
  static void heal(const Table& data, Monster monster);  // HP, status and PP
  static void heal(const Table& data, const ListOf<Monster>& party) {
    for (Monster member : party) heal(data, member);
  }
};

}  // namespace kirvane
