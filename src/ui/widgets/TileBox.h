#pragma once
#include <array>

#include "base/Value.h"
#include "host/Geometry.h"

namespace kirvane {

// A bordered box of the interface, in tiles of 8 pixels, border included.
struct TileBox {
  static constexpr int SIDE = 8, COLUMNS = 20, ROWS = 18;

  int tx = 0, ty = 0, tw = 0, th = 0;
  bool operator==(const TileBox&) const = default;

  using Keys = std::array<Name, 4>;  // how a record spells it
  static constexpr Keys KEYS{"tx"_n, "ty"_n, "tw"_n, "th"_n};
  TileBox changedBy(const Table& record, const Keys& keys = KEYS) const;  // what the record lacks stays
  void writeTo(Table record, const Keys& keys = KEYS) const;
  TileBox withRoomFor(std::string_view line) const;  // it grows to the left
  Rect pixels() const;
  int x(int column) const { return (tx + column) * SIDE; }  // the pixel at which one of its own columns begins
  int y(int row) const { return (ty + row) * SIDE; }

  void draw() const;  // white inside; leaves black as the colour, for what is written into it
};

}  // namespace kirvane
