#pragma once
#include "save/battery/CrosswalkSet.h"
#include "save/battery/Layout.h"

namespace kirvane::battery {

// A cartridge that continues a save does not load the map again: header, exits, people and music all come from the
// image. This makes the writes that it made on entering, from the bytes that the import kept, and judges none of them.
struct MapContext {
  struct Write {
    Field field;                 // of the image
    std::vector<uint8_t> bytes;  // for its start; the rest stays
  };
  std::vector<Write> writes;

  static Result<MapContext> build(const CrosswalkSet& set, const Spot& player);
};

}  // namespace kirvane::battery
