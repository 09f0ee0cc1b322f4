#pragma once
#include "kirvane/gen2/Save.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// The player from the front, 56 pixels square, as mods want them. `speech` is the record of the professor's speech,
// which names the pictures, and `kind` that of PlayerPicOptions.
class PlayerPicture {
 public:
  PlayerPicture(const Table& data, const Table& speech, bool female, const std::string& kind);
  static ShadePalette colorsOf(const Table& data, bool female);
  void draw(Point at) const;

 private:
  TileSheet picture_{Value()};
  ShadePalette colors_;
  bool trueColor_ = false;
};

// Somebody's sprite of the map, for a screen: its frames below one another, and its colours by day.
struct WalkingSheet {
  WalkingSheet(const Table& data, const Name& sprite);
  static WalkingSheet ofPlayer(const Table& data, const Save& save);

  TileSheet tiles{Value()};
  ShadePalette colors;
};

// Of a trainer's class, or "PLAYER".
ShadePalette trainerColors(const Table& data, const Value& trainerClass);

}  // namespace kirvane::gen2
