#pragma once
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {

// What the scripts of battle animations set going: the sheets, shapes, framesets and objects of
// gen2/data/animation-cast.txt, which opens with its format. Their orders go into the manifest.
class AnimationCast {
 public:
  explicit AnimationCast(Build& build);
  int sheetNumber(const std::string& name, const Line& user) const;
  int objectNumber(const std::string& name, const Line& user) const;
  void write(Bank& bank) const;

 private:
  struct Sprite {
    int x, y, tile, flips;
  };
  struct Shape {
    std::string name;
    int sheet;
    std::vector<Sprite> sprites{};
  };
  // A row of bytes under a name: a sheet's tiles, a frameset's frames, an object.
  struct Named {
    std::string name;
    Bytes bytes{};
    int sheet = 0;
  };

  void addSheet(const Line& row);
  void addPicture(const std::string& word, const Line& row);
  void addShape(const Line& row);
  void addFrameset(const Line& row);
  void addObject(const Line& row);
  void addLiftedRows(const std::string& name, const std::string& sheet, int columns, const std::string& palette);
  static Sprite flipped(Sprite sprite, int flips);

  Build& build_;
  std::vector<Named> sheets_, framesets_, objects_;
  std::vector<Shape> shapes_;
};

}  // namespace kirvane::cartridge::gen2
