#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// What one monster earns when another is beaten, and the levels that follow. Who is paid is for the battle to say.
struct Experience {
  struct Win {
    Species defeatedDef;
    int level = 1;  // of the beaten one
    bool isTrainer = false;
    int participants = 1;  // how many ways it is shared
    bool traded = false;   // the earner came from someone else
  };
  struct Gain {
    std::vector<int> levels;  // all that it has reached, rising
    int points = 0;           // also those beyond the cap, which are not kept
  };

  static int gainFor(const Win& win, const Table& constants = {});
  static Gain apply(const Table& data, Monster monster, const Win& win);
  static std::vector<std::string> movesLearnedAt(const Species& species, int level);

  static int levelCap(const Table& data);
  // Works out its stats anew, into the record that a battler may share, and adds to its HP what the most has grown by.
  static void restat(const Species& species, Monster monster);
};

}  // namespace kirvane
