#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// The storage boxes of a save, numbered from 1.
class Boxes {
 public:
  using Box = ListOf<Monster>;
  static constexpr int COUNT = 12, CAPACITY = 20;

  explicit Boxes(Table save) : save_(std::move(save)) { ensure(save_); }
  // Gives the save all its boxes, with what lies in the single one of old in the first, and a current one among them.
  static ListOf<Box> ensure(Table save);

  Box box(int number) const { return Box(save_.table("boxes"_n).get(number)); }
  int current() const { return save_.get("currentBox"_n).integer(); }
  void current(int number);
  Box active() const { return box(current()); }
  // Into the current box or the next one with room; gives its number, or nothing when all are full.
  std::optional<int> deposit(const Monster& monster);

 private:
  Table save_;
};

}  // namespace kirvane
