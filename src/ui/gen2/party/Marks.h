#pragma once
#include "kirvane/gen2/Monster.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

// What lists and pages print of a monster alike. Places are tiles.
struct Marks {
  static std::string name(const Monster& monster);                       // an egg keeps its secret
  static std::string status(const Table& data, const Monster& monster);  // three letters; empty when all is well
  static std::string gender(const Monster& monster);
  static bool isProvisional(const Monster& monster);  // a game server has told no more of its HP than their share
  static std::string health(const Monster& monster);  // as numbers
  static void drawLevel(int level, double tx, double ty, const ShadePalette& palette = Chrome::DEFAULT_BOX_PALETTE);
  static void drawHealth(const Table& data, const Monster& monster, Point at);  // a small "HP" and the bar; in pixels
};

}  // namespace kirvane::gen2
