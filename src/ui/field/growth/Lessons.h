#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

class Sequence;

// Teaches moves outside a battle: into a free slot, or else through the MoveLearnMenu.
struct Lessons {
  enum class Occasion { item, evolution };  // only an evolution has the cartridge's line, and tells mods

  // `learned` comes as soon as it is certain, which for a free slot is before its text.
  static void teach(Sequence& then, Monster monster, const std::string& move, Occasion occasion,
                    const std::function<void()>& learned = {});
  // What its species learns at exactly this level, and it doesn't know yet.
  static void teachLevel(Sequence& then, const Monster& monster, int level, Occasion occasion);
};

}  // namespace kirvane
