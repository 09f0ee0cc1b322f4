/*
 * Collects triangles in memory and sends them to OpenGL as one order for as long as target,
 * picture, program, blend and scissor stay the same. `begin` compares the wanted settings with
 * those in use and flushes when they differ, `add` appends corners, and `flush` hands them to
 * `submit`, which binds the target and sets the card's state before it draws. `draw`, `clear` and
 * `read` flush first, so that what was gathered earlier lands before them. `open` must have
 * succeeded before `current` can be used.
 */
#include "host/gl/DrawContext.h"

#include "base/Value.h"
#include "host/Window.h"
#include "host/gl/ShaderProgram.h"
#include "host/gl/Texture.h"

namespace kirvane {

// A target that is bound.
struct DrawContext::Surface {
  Size size, pixels;
  bool bottomUp = false;  // as the rows of a real window are

  void clip(const std::optional<Rect>& scissor) const;
  std::array<float, 16> projection(const Transform& transform) const;
};

namespace {

// Plain pointers and numbers: handles in static storage may ask after every destructor of this file has run.
DrawContext* opened = nullptr;
// Counts up before each use, so the first context is number 1 and a closed one's number doesn't
// come back with the next.
unsigned contextsMade = 0;

void applyBlend(Blend blend) {
  switch (blend) {
    case Blend::alpha:
      // The alpha channel has factors of its own so that coverage adds up: 0.5 drawn over 0.5
      // leaves 0.5 + 0.5 * 0.5 = 0.75. With the colour's factors it would stay at 0.5.
      return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::premultiplied:
      return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::replace:
      return glBlendFunc(GL_ONE, GL_ZERO);
    case Blend::replaceWithAlpha:
      return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ZERO, GL_ONE, GL_ZERO);
    case Blend::add:
      return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    case Blend::multiply:
      return glBlendFunc(GL_DST_COLOR, GL_ZERO);
  }
}

// Rounds halves up and keeps the result within 0 to `pixels`: 10.3 of 100 units on 200 pixels is
// 20.6, so pixel 21. The limit is applied before the cast, since a huge double doesn't fit an int.
int nearestPixel(double units, int size, int pixels) {
  const double pixel = std::floor(units * pixels / size + 0.5);
  return pixel > 0 ? static_cast<int>(std::min<double>(pixel, pixels)) : 0;
}

}  // namespace

void clearFramebuffer(const Color& color) {
  // A scissor would limit glClear too. It stays off afterwards, which is harmless to draws because
  // `submit` sets it anew.
  glDisable(GL_SCISSOR_TEST);
  glClearColor(color.red, color.green, color.blue, color.alpha);
  glClear(GL_COLOR_BUFFER_BIT);
}

void DrawContext::Surface::clip(const std::optional<Rect>& scissor) const {
  if (!scissor) return glDisable(GL_SCISSOR_TEST);
  const int left = nearestPixel(scissor->x, size.width, pixels.width);
  const int top = nearestPixel(scissor->y, size.height, pixels.height);
  // Edges are rounded, not the width, so rectangles that touch share a pixel edge. A negative
  // width becomes an empty area, as glScissor refuses negative sizes.
  const int right = std::max(left, nearestPixel(scissor->x + scissor->width, size.width, pixels.width));
  const int bottom = std::max(top, nearestPixel(scissor->y + scissor->height, size.height, pixels.height));
  glEnable(GL_SCISSOR_TEST);
  // OpenGL counts from the first row in memory, which is a window's bottom one: with 600 rows, top
  // 100 and bottom 250 start at 600 - 250 = 350.
  glScissor(left, bottomUp ? pixels.height - bottom : top, right - left, bottom - top);
}

std::array<float, 16> DrawContext::Surface::projection(const Transform& transform) const {
  // Maps 0 to width onto -1 to 1. In a window y = 0 gives 1, the upper edge; in a canvas it gives
  // -1, where its first row lies.
  const double down = bottomUp ? -1 : 1, perX = 2.0 / size.width, perY = 2.0 * down / size.height;
  std::array<float, 16> matrix{};
  // Column by column, as OpenGL reads it: 12 and 13 hold the translation.
  matrix[0] = static_cast<float>(transform.xx * perX);
  matrix[1] = static_cast<float>(transform.yx * perY);
  matrix[4] = static_cast<float>(transform.xy * perX);
  matrix[5] = static_cast<float>(transform.yy * perY);
  matrix[12] = static_cast<float>(transform.x * perX - 1);
  matrix[13] = static_cast<float>(transform.y * perY - down);
  matrix[10] = matrix[15] = 1;
  return matrix;
}

DrawContext::DrawContext()
    : number_(++contextsMade),
      hasBorders_(epoxy_is_desktop_gl() || epoxy_gl_version() >= 32 ||
                  epoxy_has_gl_extension("GL_OES_texture_border_clamp")),
      gathered_({{"VertexPosition", 2}, {"VertexCoordinate", 2}, {"VertexColor", 4}}, GL_TRIANGLES) {
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largestSide_);
  largestSide_ = std::min(largestSide_, PixelData::LARGEST_SIDE);
  // Blending stays on even for Blend::replace, which gets its effect from the factors one and
  // zero.
  glEnable(GL_BLEND);
  glDisable(GL_DITHER);
}

Result<void> DrawContext::open() {
  const bool desktop = epoxy_is_desktop_gl();
  if (epoxy_gl_version() < (desktop ? 21 : 20))
    return Failure{"This game needs a graphics driver with OpenGL 2.1 or OpenGL ES 2."};
  if (desktop && epoxy_gl_version() < 30 && !epoxy_has_gl_extension("GL_ARB_framebuffer_object") &&
      !epoxy_has_gl_extension("GL_EXT_framebuffer_object"))
    return Failure{"This game needs a graphics driver with framebuffer objects."};
  // Has to be set before the program and the texture are made, because their constructors ask
  // `current` for the context's number.
  opened = new DrawContext;
  auto plain = ShaderProgram::compile("", "");
  if (!plain) {
    close();
    return Failure{"The graphics driver cannot compile shaders: " + plain.message()};
  }
  opened->plainProgram_ = *plain;
  const Pixel white{255, 255, 255, 255};
  // Plain colour is drawn as a picture of one white pixel, so the plain program needs no second
  // variant.
  opened->white_ = std::make_shared<Texture>(Size{1, 1}, Size{1, 1}, &white, Filter::nearest);
  return {};
}

void DrawContext::close() {
  // `opened` is null before the destructor runs, so textures, programs and buffers that go with it
  // find their context no longer current and make no OpenGL calls.
  delete std::exchange(opened, nullptr);
}

bool DrawContext::isOpen() {
  return opened != nullptr;
}

DrawContext& DrawContext::current() {
  if (!opened) throw Error("there is no window to draw with");
  return *opened;
}

bool DrawContext::isCurrent(unsigned number) {
  return opened && opened->number_ == number;
}

void DrawContext::begin(const std::shared_ptr<Texture>& target, const std::shared_ptr<Texture>& picture,
                        const std::shared_ptr<ShaderProgram>& program) {
  if (target && !target->usable()) throw Error("the canvas that is drawn into has been released");
  // OpenGL leaves it undefined to read a texture while drawing into it. The first test matters
  // because the window and plain colour are both null.
  if (target && target == picture) throw Error("a canvas cannot be drawn into itself");
  if (target == settings_.target && picture == settings_.picture && program == settings_.program &&
      state.blend == settings_.blend && state.scissor == settings_.scissor)
    return;
  // Must come before the new settings are stored, since `submit` takes the old ones from
  // `settings_`. Colour isn't compared, as `add` writes it into each corner.
  flush();
  settings_ = {target, picture, program, state.blend, state.scissor};
}

// Writes eight floats per corner, in the order of the fields that the constructor gives
// `gathered_`.
void DrawContext::add(std::span<const Corner> corners) {
  std::vector<float>& numbers = gathered_.edit();
  const Color& color = state.color;
  for (const auto& [position, coordinate] : corners)
    numbers.insert(numbers.end(),
                   {static_cast<float>(position.x), static_cast<float>(position.y), static_cast<float>(coordinate.x),
                    static_cast<float>(coordinate.y), color.red, color.green, color.blue, color.alpha});
}

void DrawContext::flush() {
  if (gathered_.vertexCount() == 0) return;
  // Colour is already in the corners and they are in the target's units, hence a white tint and no
  // transform.
  submit(gathered_, {}, WHITE);
  gathered_.edit().clear();
}

void DrawContext::flushIfUsing(const Texture& texture) {
  // A shader may read it through a uniform.
  if (settings_.target.get() == &texture || settings_.picture.get() == &texture || settings_.program) flush();
}

void DrawContext::flushIfUsing(const ShaderProgram& program) {
  if (settings_.program.get() == &program) flush();
}

void DrawContext::draw(VertexBuffer& vertices, const Transform& transform) {
  // Keeps the order of drawing. The vertices themselves stay untouched: transform and colour reach
  // the shader as uniforms.
  flush();
  if (vertices.vertexCount() > 0) submit(vertices, transform, state.color);
}

void DrawContext::clear(const std::shared_ptr<Texture>& target, const Color& color) {
  flush();
  bind(target);
  clearFramebuffer(color);
}

PixelData DrawContext::read(const std::shared_ptr<Texture>& target) {
  flush();
  // Binding here leaves `settings_` alone, and the next `submit` binds its own target again.
  const Surface surface = bind(target);
  const auto [width, height] = surface.pixels;
  PixelData picture(width, height);
  Pixel* rows = picture.pixels().data();
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rows);
  // A window's rows arrive bottom first and are swapped in pairs: of 5 rows, 0 with 4 and 1 with
  // 3, while row 2 stays.
  for (int y = 0; surface.bottomUp && y < height / 2; y++)
    std::swap_ranges(rows + y * width, rows + (y + 1) * width, rows + (height - 1 - y) * width);
  return picture;
}

DrawContext::Surface DrawContext::bind(const std::shared_ptr<Texture>& target) {
  if (target) {
    glBindFramebuffer(GL_FRAMEBUFFER, target->framebuffer);
    return {target->size, target->pixels};
  }
  const Size size = Window::size(), pixels = Window::pixelSize();
  if (!Window::headless()) {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    return {size, pixels, true};
  }
  // The surface of a window without a display keeps its first size for ever, so a canvas stands in for it.
  if (!unseenWindow_ || unseenWindow_->pixels != pixels || unseenWindow_->size != size)
    unseenWindow_ = std::make_shared<Texture>(size, pixels, nullptr, Filter::nearest);
  // Goes only one level deep, as the target is no longer null. A change of size replaces the
  // canvas with a new, transparent one.
  return bind(unseenWindow_);
}

void DrawContext::submit(VertexBuffer& vertices, const Transform& transform, const Color& tint) {
  const Surface surface = bind(settings_.target);
  glViewport(0, 0, surface.pixels.width, surface.pixels.height);
  surface.clip(settings_.scissor);
  applyBlend(settings_.blend);
  const ShaderProgram& program = settings_.program ? *settings_.program : *plainProgram_;
  // Before the uniforms, because glUniform calls go to the program in use. It also leaves texture
  // unit 0 active for the picture below.
  program.use();
  glUniformMatrix4fv(program.projection, 1, GL_FALSE, surface.projection(transform).data());
  glUniform4f(program.tint, tint.red, tint.green, tint.blue, tint.alpha);
  // Lets the shader count rows from the top: in a window 600 pixels high 600 - y, in a canvas 0 +
  // y.
  glUniform2f(program.rowsFromTop, surface.bottomUp ? surface.pixels.height : 0, surface.bottomUp ? -1 : 1);
  glBindTexture(GL_TEXTURE_2D, (settings_.picture ? settings_.picture : white_)->name);
  vertices.draw(program);
  drawCalls++;
}

}  // namespace kirvane
