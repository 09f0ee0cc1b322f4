#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The map's command queue, whose one kind of entry lists which boulder starts which script when it lies on which warp.
class StoneTable {
 public:
  explicit StoneTable(World& world) : world_(world) {}
  void write(const Table& entry);
  bool remove(int type);  // false when there is none of it
  void clear();
  bool poll();  // true when a script has begun

 private:
  World& world_;
  std::vector<Table> entries_;
  std::vector<Table> told_;  // rows whose boulder still lies where its script found it
};

}  // namespace kirvane::gen2
