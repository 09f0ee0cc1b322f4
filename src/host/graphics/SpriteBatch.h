#pragma once
#include <memory>

#include "host/graphics/Image.h"

namespace kirvane {

struct VertexBuffer;

// Many parts of one picture that stay where they are, such as the tiles of a map: they go to the graphics card once and
// are drawn together. Copies of a handle are the same batch.
class SpriteBatch {
 public:
  SpriteBatch() = default;  // none
  explicit SpriteBatch(const Image& image);
  explicit operator bool() const { return buffer_ != nullptr; }
  void clear();
  void add(const Rect& part, const Placement& at);
  int count() const;
  // From now on the same parts of another picture, which has the same size.
  void setImage(const Image& image);

 private:
  friend class Graphics;
  VertexBuffer& buffer() const;  // raises for none
  std::shared_ptr<VertexBuffer> buffer_;
};

}  // namespace kirvane
