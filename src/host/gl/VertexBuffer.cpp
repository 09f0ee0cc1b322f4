/*
 * Keeps vertices as interleaved floats and draws them with a given program. Sending them to the
 * card waits until `draw`, which also makes a new buffer when the window's context has changed.
 * `cornersOf` turns part of a picture into the two triangles that show it.
 */
#include "host/gl/VertexBuffer.h"

#include "base/Value.h"
#include "host/gl/DrawContext.h"
#include "host/gl/ShaderProgram.h"

namespace kirvane {
namespace {

// Negative when the program doesn't use the field, which `draw` then skips.
GLint attributeOf(const ShaderProgram& program, const std::string& field) {
  if (field == "VertexPosition") return ShaderProgram::POSITION;
  if (field == "VertexCoordinate") return ShaderProgram::COORDINATE;
  if (field == "VertexColor") return ShaderProgram::COLOR;
  return glGetAttribLocation(program.name, field.c_str());
}

}  // namespace

VertexBuffer::VertexBuffer(std::vector<VertexField> vertexFields, GLenum form)
    : fields_(std::move(vertexFields)), form_(form) {
  for (const VertexField& field : fields_) {
    if (field.numbers < 1 || field.numbers > 4) throw Error("the field " + field.name + " must have 1 to 4 numbers");
    // Counted in floats: fields of 2, 2 and 4 make 8, or 32 bytes for each vertex.
    stride_ += field.numbers;
  }
  if (std::ranges::count(fields_, "VertexPosition", &VertexField::name) != 1)
    throw Error("vertices need one field VertexPosition");
}

VertexBuffer::~VertexBuffer() {
  if (DrawContext::isCurrent(context_)) glDeleteBuffers(1, &name_);
}

void VertexBuffer::draw(const ShaderProgram& program) {
  if (!DrawContext::isCurrent(context_)) {
    context_ = DrawContext::current().number();
    glGenBuffers(1, &name_);
    // The new buffer is empty, but `numbers_` still has the vertices to fill it.
    sent_ = false;
  }
  glBindBuffer(GL_ARRAY_BUFFER, name_);
  if (!std::exchange(sent_, true))
    glBufferData(GL_ARRAY_BUFFER, std::ssize(numbers_) * sizeof(float), numbers_.data(), GL_DYNAMIC_DRAW);

  // What vertices without these fields have.
  glVertexAttrib4f(ShaderProgram::COORDINATE, 0, 0, 0, 1);
  glVertexAttrib4f(ShaderProgram::COLOR, 1, 1, 1, 1);
  size_t offset = 0;
  for (const VertexField& field : fields_) {
    if (const GLint attribute = attributeOf(program, field.name); attribute >= 0) {
      glEnableVertexAttribArray(attribute);
      // With a buffer bound, the last argument is an offset in bytes, not an address: after two
      // fields of 2 floats it is 16.
      glVertexAttribPointer(attribute, field.numbers, GL_FLOAT, GL_FALSE, stride_ * sizeof(float),
                            reinterpret_cast<const void*>(offset));
    }
    offset += field.numbers * sizeof(float);
  }
  glDrawArrays(form_, 0, vertexCount());
  // An array left on would override the constant values above for the next vertices that lack the
  // field.
  for (const VertexField& field : fields_)
    if (const GLint attribute = attributeOf(program, field.name); attribute >= 0) glDisableVertexAttribArray(attribute);
}

// Positions start at (0, 0) before the transform, wherever the part lies. A part at (10, 20) of 30
// by 40 in a picture of 100 by 100 gets coordinates from (0.1, 0.2) to (0.4, 0.6).
std::array<Corner, CORNERS_PER_PART> cornersOf(const Rect& part, Size picture, const Transform& transform) {
  const auto corner = [&](double x, double y) {
    return Corner{transform({x, y}), {(part.x + x) / picture.width, (part.y + y) / picture.height}};
  };
  const Corner topRight = corner(part.width, 0), bottomLeft = corner(0, part.height);
  return {corner(0, 0), topRight, bottomLeft, bottomLeft, topRight, corner(part.width, part.height)};
}

}  // namespace kirvane
