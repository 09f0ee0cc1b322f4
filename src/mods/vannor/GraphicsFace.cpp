/*
 * Builds the table of graphics functions that mods call, from three tables laid over one another:
 * the makers of drawables, the drawing calls, and the calls that set or read the state. The
 * entries are thin wrappers: they read a mod's loose arguments, turn them into host types and hand
 * them to `Graphics`, which keeps the state; nothing is kept here. Colours and points may come as
 * separate arguments or as one list, and `spreadFrom` makes the two forms alike before they are
 * read.
 */
#include "mods/vannor/GraphicsFace.h"

#include "base/Merge.h"
#include "base/PlainFunction.h"
#include "display/CanvasHandle.h"
#include "host/GeometryValues.h"
#include "mods/vannor/Drawables.h"
#include "mods/vannor/PixelsFace.h"

namespace kirvane {

namespace {

// `getBlend` indexes this by the number of the `Blend` value, so the order has to be that of the
// enum: number 2 is told to mods as "replace".
constexpr const char* BLEND_NAMES[] = {"alpha", "premultiplied", "replace", "replaceWithAlpha", "add", "multiply"};
enum class ShapeMode { fill, line };
constexpr const char* SHAPE_MODE_NAMES[] = {"fill", "line"};

// The arguments from `first` on, or the list that stands there.
Values spreadFrom(const Values& given, size_t first) {
  const Table list(given[first]);
  // The start is clamped because `first` may lie past the end when a mod gives too few arguments;
  // the result is then empty.
  if (list.absent()) return Values(given.begin() + std::min(first, given.size()), given.end());
  Values spread;
  for (int i = 1, count = list.length(); i <= count; i++) spread.push_back(list.get(i));
  return spread;
}

Color colorAmong(const Values& given) {
  const Values parts = spreadFrom(given, 0);
  // The default is 1 for the fourth part, alpha, and 0 for the others, so (1, 0.5) becomes (1,
  // 0.5, 0, 1).
  const auto part = [&](size_t at) { return static_cast<float>(parts[at].finite(at == 3)); };
  return {part(0), part(1), part(2), part(3)};
}

std::vector<Point> pointsAmong(const Values& given, size_t first) {
  const Values numbers = spreadFrom(given, first);
  std::vector<Point> points;
  // Two numbers make a point, and an odd one at the end is dropped: five numbers give two points.
  for (size_t at = 0; at + 1 < numbers.size(); at += 2) points.push_back(pointAt(numbers, at));
  return points;
}

// A shape is drawn with its mode first: "fill" or "line".
Function shapeOf(std::vector<Point> (*corners)(const Values&)) {
  // The corners' function gets the whole list with the mode still in it, which is why the shapes
  // below read from index 1.
  return Function([corners](const Values& given) {
    const bool filled = settingNamed<ShapeMode>(given[0], SHAPE_MODE_NAMES, "mode") == ShapeMode::fill;
    filled ? Graphics::fill(corners(given)) : Graphics::outline(corners(given));
    return Values{};
  });
}

void drawThing(const Values& given) {
  const auto [part, at] = placedPartAt(given, 1);
  // Batches and meshes get the placement alone; a part given with them has no effect. They must be
  // tried before `imageIn`, which raises for them.
  if (const SpriteBatch* batch = HostHandle<SpriteBatch>::in(given[0])) return Graphics::draw(*batch, at);
  if (const Mesh* mesh = HostHandle<Mesh>::in(given[0])) return Graphics::draw(*mesh, at);
  const Image image = imageIn(given[0]);
  Graphics::draw(image, part.value_or(Rect::of(image.size())), at);
}

void printText(const Values& given) {
  const Point at = pointAt(given, 2);
  Graphics::print(HostHandle<TrueTypeFont>::needed(given[0], "a font"), given[1].shown(), at.x, at.y);
}

// `clear` looks for the empty list itself, since `colorAmong` would make opaque black of it
// instead of TRANSPARENT.
Table drawingFunctions() {
  return Table::make(
      {{"draw"_n, plainFunction(drawThing)},
       {"print"_n, plainFunction(printText)},
       {"clear"_n,
        plainFunction(+[](const Values& given) { Graphics::clear(given.empty() ? TRANSPARENT : colorAmong(given)); })},
       {"rectangle"_n,
        shapeOf([](const Values& given) { return roundedRectangle(rectAt(given, 1), given[5].finite()); })},
       {"ellipse"_n, shapeOf([](const Values& given) {
          // The second radius falls back on the first, so ("fill", 50, 50, 10) is a circle.
          return ellipse(pointAt(given, 1), given[3].finite(), given[4].finite(given[3].finite()));
        })},
       {"polygon"_n, shapeOf([](const Values& given) { return pointsAmong(given, 1); })},
       {"line"_n, plainFunction(+[](const Values& given) { Graphics::line(pointsAmong(given, 0)); })},
       {"readCanvas"_n,
        plainFunction(+[](const Value& canvas) { return PixelsHandle::make(canvasIn(canvas).read()); })}});
}

Values currentColor() {
  const auto [red, green, blue, alpha] = Graphics::color();
  return {red, green, blue, alpha};
}

void useShader(const Value& shader) {
  // Nil puts an empty `Shader` in place of the current one.
  Graphics::setShader(shader.absent() ? Shader() : HostHandle<Shader>::needed(shader, "a shader"));
}

void useScissor(const Values& given) {
  // The first argument decides: without it the scissor is lifted, whatever follows.
  Graphics::setScissor(given[0].absent() ? std::nullopt : std::optional(rectAt(given, 0)));
}

// In `scale`, y falls back on x and x on 1, so scale(2) doubles both axes and scale() changes
// nothing.
Table stateFunctions() {
  return Table::make(
      {{"setColor"_n, plainFunction(+[](const Values& given) { Graphics::setColor(colorAmong(given)); })},
       {"getColor"_n, plainFunction(currentColor)},
       {"setBlend"_n,
        plainFunction(+[](const Value& name) { Graphics::setBlend(settingNamed<Blend>(name, BLEND_NAMES, "blend")); })},
       {"getBlend"_n, plainFunction(+[] { return BLEND_NAMES[static_cast<int>(Graphics::blend())]; })},
       {"setTarget"_n, plainFunction(+[](const Value& canvas) {
          Graphics::setTarget(canvas.absent() ? Canvas() : canvasIn(canvas));
        })},
       {"getTarget"_n, plainFunction(+[] { return CanvasHandle::make(Graphics::target()); })},
       {"setShader"_n, plainFunction(useShader)},
       {"getShader"_n,
        plainFunction(+[] { return Graphics::shader() ? HostHandle<Shader>::make(Graphics::shader()) : Value(); })},
       {"setScissor"_n, plainFunction(useScissor)},
       {"getScissor"_n, plainFunction(+[] { return argumentsOf(Graphics::scissor()); })},
       {"setLineWidth"_n, plainFunction(+[](const Value& width) { Graphics::setLineWidth(width.finite(1)); })},
       {"getLineWidth"_n, plainFunction(Graphics::lineWidth)},
       {"push"_n, plainFunction(Graphics::push)},
       {"pop"_n, plainFunction(Graphics::pop)},
       {"resetTransform"_n, plainFunction(+[] { Graphics::setTransform({}); })},
       {"translate"_n,
        plainFunction(+[](const Value& x, const Value& y) { Graphics::translate(x.finite(), y.finite()); })},
       {"scale"_n,
        plainFunction(+[](const Value& x, const Value& y) { Graphics::scale(x.finite(1), y.finite(x.finite(1))); })},
       {"rotate"_n, plainFunction(+[](const Value& radians) { Graphics::rotate(radians.finite()); })}});
}

}  // namespace

Table graphicsService() {
  // The other two tables are laid straight onto the makers' one, so that has to be a table nobody
  // else holds.
  const Table service = drawableMakers();
  Merge::layOver(service, drawingFunctions());
  Merge::layOver(service, stateFunctions());
  return service;
}

}  // namespace kirvane
