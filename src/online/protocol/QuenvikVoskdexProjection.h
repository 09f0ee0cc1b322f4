#pragma once
#include <set>
#include <string>

#include "base/Value.h"

namespace kirvane::online {

// The species catalogue as the server holds it, by the dataset's ids.
struct QuenvikVoskdexProjection {
  bool unlocked = false;
  std::set<std::string> seen, owned;

  static QuenvikVoskdexProjection project(const Table& data, const Value& snapshot);  // raises Error
  Table record() const;                                                               // a new one, for `save.voskdex`
};

}  // namespace kirvane::online
