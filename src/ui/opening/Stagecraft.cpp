/*
 * Small drawing helpers for a 160 by 144 screen, which set the draw colour back to white after
 * using another.
 */
#include "ui/opening/Stagecraft.h"

#include "core/Assets.h"
#include "render/font/Font.h"

namespace kirvane {

Image moviePicture(const Table& record, const std::string& otherwise) {
  // The second path is tried when the first is empty and also when its image does not load; if
  // both fail, the result is an empty image.
  for (const std::string& path : {record.get("path"_n).text(), otherwise})
    if (const Image picture = path.empty() ? Image() : Assets::unshadowedImage(path)) return picture;
  return {};
}

void show(const Image& picture, Point at) {
  if (picture) Graphics::draw(picture, {at.x, at.y});
}

void writeCentred(std::string_view text, double y) {
  Graphics::setColor(BLACK);
  Font::draw(text, std::floor((160 - Font::width(text)) / 2), y);
  Graphics::setColor(WHITE);
}

void whiten(float alpha) {
  Graphics::fill({0, 0, 160, 144}, {1, 1, 1, alpha});
  Graphics::setColor(WHITE);
}

void drawMovieBars() {
  Graphics::fill({0, 0, 160, 32}, BLACK);
  Graphics::fill({0, 112, 160, 32}, BLACK);
}

}  // namespace kirvane
