/*
 * Converts boxes between tiles, records and pixels, and draws them through the font's border.
 */
#include "ui/widgets/TileBox.h"

#include <algorithm>
#include <cmath>

#include "base/Tables.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"

namespace kirvane {

TileBox TileBox::changedBy(const Table& record, const Keys& keys) const {
  // Far beyond any screen, yet a mod's wild number neither overflows nor has a border drawn for minutes.
  constexpr int LIMIT = 1024;
  // Kept values are clamped as well as read ones: 5000 becomes 1024.
  const auto read = [&](const Name& key, int kept) { return std::clamp(record.get(key).integer(kept), -LIMIT, LIMIT); };
  return {read(keys[0], tx), read(keys[1], ty), read(keys[2], tw), read(keys[3], th)};
}

void TileBox::writeTo(Table record, const Keys& keys) const {
  with(std::move(record), {{keys[0], tx}, {keys[1], ty}, {keys[2], tw}, {keys[3], th}});
}

TileBox TileBox::withRoomFor(std::string_view line) const {
  // The 2 is for the borders. A line of 56 pixels needs 7 + 2 = 9 tiles, so a box 6 wide at column
  // 14 becomes 9 wide at 11, and its right edge stays at 20.
  const int needed = static_cast<int>(std::ceil(Font::width(line) / SIDE)) + 2, missing = std::max(0, needed - tw);
  return {tx - missing, ty, tw + missing, th};
}

Rect TileBox::pixels() const {
  constexpr double PIXELS = SIDE;
  return {tx * PIXELS, ty * PIXELS, tw * PIXELS, th * PIXELS};
}

void TileBox::draw() const {
  Font::drawBox(tx, ty, tw, th);
  Graphics::setColor(BLACK);
}

}  // namespace kirvane
