/*
 * Stores parts of a picture as triangle corners in a VertexBuffer that copies of the handle share.
 * Each corner is four floats, position before coordinate, in the order of the fields that the
 * constructor declares; `add` and that list must change together.
 */
#include "host/graphics/SpriteBatch.h"

#include "base/Value.h"
#include "host/gl/VertexBuffer.h"

namespace kirvane {

SpriteBatch::SpriteBatch(const Image& image)
    : buffer_(std::make_shared<VertexBuffer>(std::vector<VertexField>{{"VertexPosition", 2}, {"VertexCoordinate", 2}},
                                             GL_TRIANGLES)) {
  setImage(image);
}

VertexBuffer& SpriteBatch::buffer() const {
  if (!buffer_) throw Error("there is no sprite batch");
  return *buffer_;
}

void SpriteBatch::clear() {
  buffer().edit().clear();
}

void SpriteBatch::add(const Rect& part, const Placement& at) {
  const Image& image = buffer().image;
  // `buffer()` has just raised for an empty handle, so `buffer_` can be used directly.
  std::vector<float>& numbers = buffer_->edit();
  for (const auto& [position, coordinate] : cornersOf(part, image.size(), at.within({})))
    numbers.insert(numbers.end(), {static_cast<float>(position.x), static_cast<float>(position.y),
                                   static_cast<float>(coordinate.x), static_cast<float>(coordinate.y)});
}

int SpriteBatch::count() const {
  return buffer().vertexCount() / CORNERS_PER_PART;
}

void SpriteBatch::setImage(const Image& image) {
  if (!image) throw Error("a sprite batch needs a picture");
  // Corners added earlier keep the coordinates worked out from the previous picture's size.
  buffer().image = image;
}

}  // namespace kirvane
