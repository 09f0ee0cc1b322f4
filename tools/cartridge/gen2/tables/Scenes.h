// Tile maps of screens: those that are cut from whole pictures, and those that are written in letters.
#pragma once
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {

// Tiles of which each is kept once, numbered in the order in which they come.
class TilePool {
 public:
  explicit TilePool(size_t room) : room_(room) {}
  Bytes mapOf(const Picture& picture);  // the number of each of its tiles, row by row
  bool overflows() const { return numbers_.size() > room_; }
  size_t count() const { return numbers_.size(); }
  const Bytes& tiles() const { return tiles_; }

 private:
  size_t room_;
  std::map<Bytes, int> numbers_;
  Bytes tiles_;
};

// Which of the known ways to store something a row names, from a word on.
std::set<std::string> waysOf(const Line& row, size_t from, const std::vector<std::string>& known);
// A tile map as a row says from a word on: "runs", "ended", "lz3".
Bytes storedMap(const Bytes& cells, const Line& row, size_t from);

// data/screens.txt tells how both are written.
void writeScene(Build& build, const Section& scene);
void writePlans(Build& build, const Section& plans);

}  // namespace kirvane::cartridge::gen2
