#pragma once
#include <epoxy/gl.h>

#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/Result.h"

namespace kirvane {

struct Texture;

// What the handles of a shader share: the linked program and what its uniforms hold.
struct ShaderProgram {
  // Where the usual attributes lie in every program.
  static constexpr GLuint POSITION = 0, COORDINATE = 1, COLOR = 2;

  struct Uniform {
    GLint location = -1;
    GLenum type = 0;
    int count = 1;  // of an array
    std::vector<float> numbers;
    int unit = 0;  // of a picture; unit 0 is kept for the one that is drawn
    std::shared_ptr<Texture> picture;
    bool takes(size_t given) const;
  };

  static Result<std::shared_ptr<ShaderProgram>> compile(const std::string& effect, const std::string& place);
  ShaderProgram();
  ~ShaderProgram();
  ShaderProgram(const ShaderProgram&) = delete;

  bool usable() const;
  void send(Uniform& uniform, std::span<const float> numbers);
  // Makes it the one that draws, with its pictures.
  void use() const;

  GLuint name;
  std::map<std::string, Uniform> uniforms;
  GLint projection = -1, tint = -1, rowsFromTop = -1;

 private:
  void findUniforms();
  unsigned context_;
};

}  // namespace kirvane
