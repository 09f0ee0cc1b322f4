#include "ui/widgets/TileBox.h"

#include <algorithm>

#include "base/Tables.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"

namespace kirvane {

TileBox TileBox::changedBy(const Table& record, const Keys& keys) const {
  // Far beyond any screen, yet a mod's wild number neither overflows nor has a border drawn for minutes.
  constexpr int LIMIT = 1024;
  const auto read = [&](const Name& key, int kept) { return std::clamp(record.get(key).integer(kept), -LIMIT, LIMIT); };
  return {read(keys[0], tx), read(keys[1], ty), read(keys[2], tw), read(keys[3], th)};
}

void TileBox::writeTo(Table record, const Keys& keys) const {
  with(std::move(record), {{keys[0], tx}, {keys[1], ty}, {keys[2], tw}, {keys[3], th}});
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
