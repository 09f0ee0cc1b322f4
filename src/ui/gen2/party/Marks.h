#pragma once
#include "kirvane/gen2/Monster.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

// What lists and pages print of a monster alike. Places are tiles.
struct Marks {
  static std::string name(const Monster& monster);                       // an egg keeps its secret
  static std::string status(const Table& data, const Monster& monster);  // three letters; empty when all is well
  static std::string gender(const Monster& monster);
  static bool isServers(const Monster& monster);      // of a game server: nothing of it is worked out here
  static bool isProvisional(const Monster& monster);  // and no more is known of its HP than their share
  static std::string health(const Monster& monster);  // as numbers
  static void drawLevel(int level, double tx, double ty, const ShadePalette& palette = Chrome::DEFAULT_BOX_PALETTE);
  static void drawHealth(const Table& data, const Monster& monster, Point at);  // a small "HP" and the bar; in pixels
};

}  // namespace kirvane::gen2
