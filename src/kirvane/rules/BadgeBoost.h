#pragma once
#include "base/Record.h"

namespace kirvane {

// A badge that makes one stat of the player's monsters a little higher. Damage applies it.
class BadgeBoost : public Record {
 public:
  using Record::Record;
  std::string badge() const { return get("badge"_n).text(); }
  std::string stat() const { return get("stat"_n).text(); }
  double num() const { return get("num"_n).finite(9); }
  double den() const { return get("den"_n).finite(8); }

  static ListOf<BadgeBoost> rows(const Table& ofDataset = {});     // those, or else the four built-in ones
  static Table heldIn(const Table& save, const Table& ofDataset);  // a set of badges
};

}  // namespace kirvane
