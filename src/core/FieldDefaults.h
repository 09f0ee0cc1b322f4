#pragma once
#include "base/Value.h"

namespace kirvane {

// What the overworld goes by where the dataset's `field` and `constants` say nothing. A new default is one more line in
// FieldDefaults.cpp.
class FieldDefaults {
 public:
  // Adds fresh copies of the defaults that the dataset lacks, so that mods find a value to change. Records are
  // completed key by key; a list that is there stays as it is.
  static void seed(const Table& data);

  // The dataset's value, or else a copy of the default, or absent.
  static Value field(const Table& data, const Name& key);
  // One leaf, whatever else the dataset's record lacks: fieldValue(data, "playerPics"_n, "back"_n).
  static Value fieldValue(const Table& data, const Name& key, const Name& leaf);
  static Value constant(const Table& data, const Name& key);
  static Value world(const Table& data, const Name& key);  // of `constants.world`
};

}  // namespace kirvane
