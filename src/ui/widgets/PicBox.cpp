/*
 * Shows a picture in a fixed frame until A or B is pressed, then hands over to a dialogue box if
 * there is text.
 */
#include "ui/widgets/PicBox.h"

#include <cmath>

#include "core/Assets.h"
#include "host/graphics/Graphics.h"
#include "render/ImageHandle.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

const ObjectClass& PicBox::type() {
  static thread_local const ObjectClass shown({}, &Screen::type());
  return shown;
}

PicBox::PicBox(Game& game, const std::string& imagePath, const Value& text) : Widget(game, type()) {
  set("image"_n, ImageHandle::make(Assets::optionalImage(imagePath)));
  set("isOpaque"_n, false);
  set("text"_n, text);
}

void PicBox::update(double) {
  if (!pressedAOrB()) return;
  // It leaves before the text box opens, so the two are not on the stack together.
  leave();
  if (is("text"_n)) TextBox::show(game(), get("text"_n).text());
}

void PicBox::draw() {
  constexpr TileBox FRAME{6, 4, 9, 9};
  FRAME.draw();
  Graphics::setColor(WHITE);
  const Image image = ImageHandle::imageOf(get("image"_n));
  // Without an image the frame stays empty, and the buttons still close it.
  if (!image) return;
  const Rect room = FRAME.pixels();
  // Rounded down to whole pixels: 15 to spare puts 7 before the picture.
  Graphics::draw(image, {std::floor(room.x + (room.width - image.width()) / 2),
                         std::floor(room.y + (room.height - image.height()) / 2)});
}

}  // namespace kirvane
