#pragma once
#include <initializer_list>
#include <memory>
#include <span>
#include <string>

#include "host/graphics/Image.h"

namespace kirvane {

struct ShaderProgram;

// A program for the graphics card. Its language is GLSL 1.20 on desktops and GLSL ES 1.00 elsewhere, where GL_ES is
// defined; precision words are allowed in both. Instead of `main` it has one or both of these entries, each in a text
// of its own:
//
//   vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords) {
//     return texture2D(image, texture_coords) * color;
//   }
//
// gives the colour of a pixel. `color` is the colour of the draw, `texture_coords` run from 0 to 1 over the picture,
// and `screen_coords` are the pixel's place on the target, from its top left corner.
//
//   vec4 place(mat4 transform_projection, vec4 vertex_position) {
//     return transform_projection * vertex_position;
//   }
//
// gives the place of a vertex. It may read the attributes `VertexPosition`, `VertexCoordinate` and `VertexColor` and
// those that a mesh brings, and may change `texture_coordinate` (vec2) and `draw_color` (vec4), which `effect` then
// gets. Further values reach `effect` through `varying` declarations of the same name in both texts.
//
// An entry that is left out is the one shown here. Mods and presets rely on this form.
class Shader {
 public:
  Shader() = default;  // none: pictures are drawn as they are
  // The failure holds the compiler's own words, with the lines of the text they are about.
  static Result<Shader> compile(const std::string& effect, const std::string& place = "");

  explicit operator bool() const;  // there, and not lost with its window
  // Sets a uniform for all later draws: a number, the parts of a vector or a matrix, or several of them for an array.
  // False when the program has none of this name (compilers drop what is not read) or it takes other values.
  bool set(const std::string& uniform, std::span<const float> numbers);
  bool set(const std::string& uniform, std::initializer_list<float> numbers) {
    return set(uniform, std::span(numbers.begin(), numbers.size()));
  }
  bool set(const std::string& uniform, float number) { return set(uniform, std::span(&number, 1)); }
  bool set(const std::string& uniform, const Image& image);
  bool operator==(const Shader&) const = default;

 private:
  friend class Graphics;
  std::shared_ptr<ShaderProgram> program_;
};

}  // namespace kirvane
