/*
 * Passes vertices and picture on to the VertexBuffer that all copies of a mesh share, raising when
 * the handle has none.
 */
#include "host/graphics/Mesh.h"

#include "base/Value.h"
#include "host/gl/VertexBuffer.h"

namespace kirvane {

Mesh::Mesh(const std::vector<VertexField>& fields, Form form)
    : buffer_(std::make_shared<VertexBuffer>(fields, form == Form::fan     ? GL_TRIANGLE_FAN
                                                     : form == Form::strip ? GL_TRIANGLE_STRIP
                                                                           : GL_TRIANGLES)) {}

VertexBuffer& Mesh::buffer() const {
  if (!buffer_) throw Error("there is no mesh");
  return *buffer_;
}

void Mesh::setVertices(std::span<const float> numbers) {
  // With 8 numbers per vertex, 24 make three vertices and 20 raise. An empty span passes and
  // empties the mesh. The numbers are copied, and edit() marks the buffer as not yet sent.
  if (numbers.size() % buffer().numbersPerVertex() != 0) throw Error("the last vertex lacks some of its numbers");
  buffer().edit().assign(numbers.begin(), numbers.end());
}

void Mesh::setImage(const Image& image) {
  buffer().image = image;
}

}  // namespace kirvane
