#pragma once
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "host/graphics/Image.h"

namespace kirvane {

struct VertexBuffer;

// One value that each vertex of a mesh has. A shader's `place` reads it as the attribute of this name.
struct VertexField {
  std::string name;
  int numbers = 1;  // up to 4
};

// Triangles with vertex data of one's own, for pictures that are bent or seen in perspective. The fields
// "VertexPosition" (2 numbers), "VertexCoordinate" (2, from 0 to 1 over the picture) and "VertexColor" (4) have their
// usual meaning. Copies of a handle are the same mesh.
class Mesh {
 public:
  enum class Form { fan, strip, triangles };
  Mesh() = default;  // none
  Mesh(const std::vector<VertexField>& fields, Form form);
  explicit operator bool() const { return buffer_ != nullptr; }
  // All fields of the first vertex in their order, then those of the next one.
  void setVertices(std::span<const float> numbers);
  void setImage(const Image& image);  // none: the mesh is plain colour

 private:
  friend class Graphics;
  VertexBuffer& buffer() const;  // raises for none
  std::shared_ptr<VertexBuffer> buffer_;
};

}  // namespace kirvane
