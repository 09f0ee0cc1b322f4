#include "host/gl/ShaderFrame.h"

#include "base/text/Ascii.h"

namespace kirvane {
namespace {

constexpr const char* DESKTOP_HEAD = "#version 120\n#define lowp\n#define mediump\n#define highp\n";
constexpr const char* EMBEDDED_HEAD = R"(#version 100
#if defined(VERTEX) || defined(GL_FRAGMENT_PRECISION_HIGH)
precision highp float;
#else
precision mediump float;
#endif
)";

// Our `main` stands before the text that we are given, so that a mistake in it is never blamed on a line of ours.
constexpr const char* VERTEX_FRAME = R"(
attribute vec4 VertexPosition;
attribute vec4 VertexCoordinate;
attribute vec4 VertexColor;
varying vec2 texture_coordinate;
varying vec4 draw_color;
uniform mat4 host_projection;
uniform vec4 host_tint;
vec4 place(mat4 transform_projection, vec4 vertex_position);
void main() {
  texture_coordinate = VertexCoordinate.xy;
  draw_color = VertexColor * host_tint;
  gl_Position = place(host_projection, VertexPosition);
}
)";
constexpr const char* PIXEL_FRAME = R"(
varying vec2 texture_coordinate;
varying vec4 draw_color;
uniform sampler2D host_image;
uniform vec2 host_rows;
vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords);
void main() {
  vec2 screen = vec2(gl_FragCoord.x, host_rows.x + host_rows.y * gl_FragCoord.y);
  gl_FragColor = effect(draw_color, host_image, texture_coordinate, screen);
}
)";
constexpr const char* PLAIN_PLACE = "vec4 place(mat4 projection, vec4 position) { return projection * position; }";
constexpr const char* PLAIN_EFFECT =
    "vec4 effect(vec4 color, sampler2D image, vec2 at, vec2 screen) { return texture2D(image, at) * color; }";

// The language wants them before any declaration, and so before our frame. Their lines stay, empty.
std::string takeExtensions(std::string& text) {
  std::string extensions;
  for (size_t at = 0, end; at < text.size(); at = end + 1) {
    end = std::min(text.find('\n', at), text.size());
    if (!trimmed(std::string_view(text).substr(at, end - at)).starts_with("#extension")) continue;
    extensions += text.substr(at, end - at) + '\n';
    text.erase(at, end - at);
    end = at;
  }
  return extensions;
}

}  // namespace

std::string framedStage(ShaderStage stage, std::string text, bool embedded) {
  const bool vertex = stage == ShaderStage::place;
  if (text.empty()) text = vertex ? PLAIN_PLACE : PLAIN_EFFECT;
  std::string head = embedded ? EMBEDDED_HEAD : DESKTOP_HEAD;
  head.insert(head.find('\n') + 1, takeExtensions(text) + (vertex ? "#define VERTEX\n" : ""));
  // The desktop language takes the number for this line, the embedded one for the next.
  return head + (vertex ? VERTEX_FRAME : PIXEL_FRAME) + (embedded ? "#line 1\n" : "#line 0\n") + text;
}

}  // namespace kirvane
