#include "ui/TileBox.h"

#include <algorithm>

#include "base/Fields.h"
#include "host/Graphics.h"
#include "render/Font.h"

namespace kirvane {

TileBox TileBox::changedBy(const Table& record) const {
  // Far beyond any screen, yet a mod's wild number neither overflows nor has a border drawn for minutes.
  constexpr int LIMIT = 1024;
  const auto read = [&](const Name& key, int kept) { return std::clamp(record.get(key).integer(kept), -LIMIT, LIMIT); };
  return {read("tx"_n, tx), read("ty"_n, ty), read("tw"_n, tw), read("th"_n, th)};
}

void TileBox::writeTo(Table record) const {
  with(std::move(record), {{"tx"_n, tx}, {"ty"_n, ty}, {"tw"_n, tw}, {"th"_n, th}});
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
