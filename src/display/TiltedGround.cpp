#include "display/TiltedGround.h"

#include "display/Tilt.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

// The corners are projected already. Carrying each one's depth along with its place in the picture, and dividing by it
// for each pixel, puts all between them in perspective too, with no kink along the diagonal.
constexpr const char* PLACE = R"(
attribute float VertexScale;
varying float depth;
vec4 place(mat4 transform_projection, vec4 vertex_position) {
  depth = VertexScale;
  texture_coordinate *= VertexScale;
  return transform_projection * vertex_position;
})";
constexpr const char* EFFECT = R"(
varying float depth;
vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords) {
  return texture2D(image, texture_coords / depth) * color;
})";

}  // namespace

TiltedGround::TiltedGround(Surface::Maker make)
    : coloured_(std::move(make), Filter::linear),
      shader_(EFFECT, PLACE),
      mesh_({{"VertexPosition", 2}, {"VertexCoordinate", 2}, {"VertexScale", 1}}, Mesh::Form::fan) {}

bool TiltedGround::draw(const Canvas& world, const std::optional<PaletteZones>& zones, const Placed& flat,
                        const Rect& box) {
  const Shader shader = shader_.get();
  if (!shader) return false;
  colour(world, zones);

  std::vector<float> numbers;
  for (const auto& [at, texture] : Tilt::meshCorners(world.size()))
    for (const double number : {at.x, at.y, texture.x, texture.y, at.scale})
      numbers.push_back(static_cast<float>(number));
  mesh_.setVertices(numbers);
  mesh_.setImage(coloured_.canvas());
  const Graphics::Scope scope;
  Graphics::setScissor(box);
  Graphics::setShader(shader);
  Graphics::draw(mesh_, flat.placement());
  return true;
}

void TiltedGround::colour(const Canvas& world, const std::optional<PaletteZones>& zones) {
  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::setTarget(coloured_.fit(world.size()));
  Graphics::clear(WHITE);
  ZoneBlit{.box = Rect::of(world.size())}.draw(world, zones);
}

}  // namespace kirvane
