#pragma once
#include <epoxy/gl.h>

#include <array>
#include <vector>

#include "host/graphics/Mesh.h"

namespace kirvane {

struct ShaderProgram;

// What the handles of a mesh or sprite batch share. The vertices go to the graphics card when they are next drawn.
struct VertexBuffer {
  VertexBuffer(std::vector<VertexField> vertexFields, GLenum form);
  ~VertexBuffer();
  VertexBuffer(const VertexBuffer&) = delete;

  int vertexCount() const { return static_cast<int>(numbers_.size()) / stride_; }
  int numbersPerVertex() const { return stride_; }
  std::vector<float>& edit() {
    sent_ = false;
    return numbers_;
  }
  // With the program that is in use.
  void draw(const ShaderProgram& program);

  Image image;

 private:
  std::vector<VertexField> fields_;
  std::vector<float> numbers_;
  GLenum form_;
  int stride_ = 0;
  GLuint name_ = 0;
  unsigned context_ = 0;
  bool sent_ = false;
};

// The corners of the two triangles that show a part of a picture: where they land, and where they lie in the picture.
constexpr int CORNERS_PER_PART = 6;
struct Corner {
  Point position, coordinate;
};
std::array<Corner, CORNERS_PER_PART> cornersOf(const Rect& part, Size picture, const Transform& transform);

}  // namespace kirvane
