#pragma once
#include "base/Value.h"

namespace kirvane {

// Fills a dataset (core/Data.h) with the active edition's generated modules and its defaults. Nothing of the cache is
// ever run. With OSTREVAN_DATA_DIR the modules come from that folder of the machine instead.
class DatasetLoader {
 public:
  // Raises Error when a module that the game needs cannot be read; the cache then stops being ready. Mods find the
  // lookups of Data as the record's methods.
  static void load(Table data);
  // Takes out the modules and whatever mods have added, so that the record can hold another edition.
  static void unloadGenerated(Table data);
  static void reloadGenerated(const Table& data);
};

}  // namespace kirvane
