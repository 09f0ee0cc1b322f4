// Pictures that are maps over one stock of tiles, in which what looks alike is kept once.
#pragma once
#include "Build.h"

namespace kirvane::cartridge {

// For a picture that shares its table with others, and so takes up its place even when it is not drawn.
Bytes tilesOrBlank(Build& build, const std::string& name, int width, int height);

class TileStock {
 public:
  struct Run {
    int first, count;
  };
  // The numbers that the maps may use.
  TileStock(Build& build, std::initializer_list<Run> runs);

  void fix(int first, const Bytes& tiles);  // before any map: tiles that an import knows by their numbers
  void putMap(const char* table, const std::string& picture, int width, int height);
  Bytes tiles(Run run) const;  // those that nobody uses are blank

 private:
  Build& build_;
  std::set<int> free_;
  std::map<int, Bytes> stock_;
};

}  // namespace kirvane::cartridge
