/*
 * Keeps the drawing settings in the current DrawContext and turns each draw call into corners or
 * buffers for it. Setters only change that state; draws pass through begin, which hands the
 * context the target, picture and shader, and then add their geometry. Shapes end up as triangles
 * without a picture. Kept states form one stack for push, pop and Scope, with a floor that
 * separates a scope's pushes from those outside it.
 */
#include "host/graphics/Graphics.h"

#include <SDL.h>

#include "base/Value.h"
#include "host/Window.h"
#include "host/gl/DrawContext.h"
#include "host/gl/Stroke.h"
#include "host/graphics/FontFace.h"

namespace kirvane {
namespace {

// A push that is never popped shows within a second, not as a leak.
constexpr size_t MOST_KEPT = 128;

DrawState& state() {
  return DrawContext::current().state;
}

}  // namespace

bool Graphics::ready() {
  return DrawContext::isOpen();
}

int Graphics::largestSide() {
  return DrawContext::current().largestSide();
}

// The call to texture() is there for its check: a released canvas raises here and the old target
// stays. An empty canvas passes, as it stands for the window.
void Graphics::setTarget(const Canvas& canvas) {
  if (canvas.texture_) canvas.texture();
  state().target = canvas;
}

Canvas Graphics::target() {
  return state().target;
}

void Graphics::setTransform(const Transform& transform) {
  state().transform = transform;
}

Transform Graphics::transform() {
  return state().transform;
}

void Graphics::translate(double right, double down) {
  setTransform(transform().translated(right, down));
}

void Graphics::scale(double scaleX, double scaleY) {
  setTransform(transform().scaled(scaleX, scaleY));
}

void Graphics::rotate(double radians) {
  setTransform(transform().turned(radians));
}

void Graphics::setScissor(const std::optional<Rect>& rect) {
  state().scissor = rect;
}

std::optional<Rect> Graphics::scissor() {
  return state().scissor;
}

void Graphics::setColor(const Color& color) {
  state().color = color;
}

Color Graphics::color() {
  return state().color;
}

void Graphics::setBlend(Blend blend) {
  state().blend = blend;
}

Blend Graphics::blend() {
  return state().blend;
}

void Graphics::setShader(const Shader& shader) {
  // A shader that tests false is stored as none, so later draws don't carry a dead handle.
  state().shader = shader ? shader : Shader();
}

Shader Graphics::shader() {
  return state().shader;
}

void Graphics::setLineWidth(double width) {
  state().lineWidth = width;
}

double Graphics::lineWidth() {
  return state().lineWidth;
}

void Graphics::push() {
  DrawContext& context = DrawContext::current();
  if (context.kept.size() >= MOST_KEPT) throw Error("the drawing state was pushed more often than popped");
  context.kept.push_back(context.state);
}

// Entries below keptFloor belong to the enclosing Scope or to code outside it, so an unmatched pop
// inside a scope raises instead of taking them.
void Graphics::pop() {
  DrawContext& context = DrawContext::current();
  if (context.kept.size() <= context.keptFloor) throw Error("the drawing state was popped more often than pushed");
  context.state = std::move(context.kept.back());
  context.kept.pop_back();
}

// Only the current state goes back to its defaults; the states kept by push stay.
void Graphics::reset() {
  state() = {};
}

// With two states kept and a floor of 0, this adds a third and sets the floor to 3, so pop raises
// until something is pushed inside. The destructor takes back entry 2, cuts the stack to two and
// sets the floor to 0 again. Scopes must therefore end in reverse order, as local variables do.
Graphics::Scope::Scope() : floor_(DrawContext::current().keptFloor), context_(DrawContext::current().number()) {
  DrawContext& context = DrawContext::current();
  context.kept.push_back(context.state);
  context.keptFloor = context.kept.size();
}

Graphics::Scope::~Scope() {
  // If the window's context was replaced meanwhile, its stack went with it, and the indexes kept
  // here would mean nothing in the new one.
  if (!DrawContext::isCurrent(context_)) return;
  DrawContext& context = DrawContext::current();
  context.state = std::move(context.kept[context.keptFloor - 1]);
  context.kept.resize(context.keptFloor - 1);
  context.keptFloor = floor_;
}

// An empty image is allowed and means plain colour; one that was released raises before the
// context hears of it.
DrawContext& Graphics::begin(const Image& image) {
  DrawContext& context = DrawContext::current();
  if (image.texture_) image.texture();
  context.begin(context.state.target.texture_, image.texture_, context.state.shader.program_);
  return context;
}

void Graphics::clear(const Color& color) {
  const Canvas& canvas = state().target;
  if (canvas.texture_) canvas.texture();
  DrawContext::current().clear(canvas.texture_, color);
}

void Graphics::draw(const Image& image, const Placement& at) {
  draw(image, Rect::of(image.size()), at);
}

void Graphics::draw(const Image& image, const Rect& part, const Placement& at) {
  // The transform is worked into the corners here, so later changes to it don't touch what was
  // already added. An image that is missing or released raises at size().
  const auto corners = cornersOf(part, image.size(), at.within(state().transform));
  begin(image).add(corners);
}

void Graphics::draw(const SpriteBatch& batch, const Placement& at) {
  // The vertices of a batch or mesh stay as they are in their buffer, so the transform goes along
  // with the draw.
  begin(batch.buffer().image).draw(batch.buffer(), at.within(transform()));
}

void Graphics::draw(const Mesh& mesh, const Placement& at) {
  begin(mesh.buffer().image).draw(mesh.buffer(), at.within(transform()));
}

void Graphics::print(const TrueTypeFont& font, std::string_view text, double x, double y) {
  font.face().print(text, {x, y});
}

// Each three points in a row are one triangle. Points get the transform here, so callers pass them
// untransformed.
void Graphics::fillTriangles(std::span<const Point> corners) {
  DrawContext& context = begin({});
  for (const Point& point : corners) {
    const Corner corner{context.state.transform(point), {}};
    context.add({&corner, 1});
  }
}

void Graphics::fill(const Rect& rect) {
  // The rectangle's position goes into the transform and only its size into the part. The 1x1
  // stands for the picture's size, as there is no picture.
  begin({}).add(cornersOf({0, 0, rect.width, rect.height}, {1, 1}, transform().translated(rect.x, rect.y)));
}

void Graphics::fill(const Rect& rect, const Color& color) {
  const Color before = std::exchange(state().color, color);
  fill(rect);
  state().color = before;
}

// Cuts the shape into a fan round its first corner: four corners give 0 1 2 and 0 2 3. That covers
// just the shape only if it is convex. Fewer than three corners draw nothing.
void Graphics::fill(const std::vector<Point>& corners) {
  for (size_t index = 2; index < corners.size(); index++)
    fillTriangles(std::array{corners[0], corners[index - 1], corners[index]});
}

void Graphics::outline(const std::vector<Point>& corners) {
  fillTriangles(stroke(corners, lineWidth(), true));
}

void Graphics::outline(const Rect& rect) {
  outline(rect.corners());
}

void Graphics::line(const std::vector<Point>& points) {
  fillTriangles(stroke(points, lineWidth(), false));
}

void Graphics::flush() {
  DrawContext::current().flush();
}

void Graphics::present() {
  // Flushing comes before the count is cleared, so that the last draws count for the finished
  // frame and not the next.
  flush();
  DrawContext::current().drawCalls = 0;
  if (Window::headless()) return glFlush();
  // The last draws may have gone to a canvas; the window's own framebuffer is bound again before
  // the swap.
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  SDL_GL_SwapWindow(SDL_GL_GetCurrentWindow());
}

PixelData Graphics::readWindow() {
  // No texture stands for the window. After a swap the content of the back buffer is undefined,
  // hence reading before `present`.
  PixelData picture = DrawContext::current().read(nullptr);
  for (Pixel& pixel : picture.pixels()) pixel.alpha = 255;  // nothing shines through a window
  return picture;
}

int Graphics::drawCalls() {
  return DrawContext::current().drawCalls;
}

}  // namespace kirvane
