// What mods may call on the renderer, and how it calls what they put in its place. Rectangles and sizes travel as
// several numbers.
#include "base/Method.h"
#include "display/CanvasHandle.h"
#include "display/Renderer.h"
#include "host/GeometryValues.h"
#include "host/graphics/DrawnByMod.h"

namespace kirvane {
namespace {

// Adapts a callable that wants a `Renderer` to the face's method signature. The cast is unchecked,
// so the result may only be called on a renderer.
template <class Body>
ObjectClass::Method onRenderer(Body body) {
  return [body](Object& renderer, const Values& given) { return body(static_cast<Renderer&>(renderer), given); };
}

// The rectangle takes arguments 0 to 3, so the anchor's name is argument 4.
ObjectClass::Method declaring(void (Renderer::*declare)(const Rect&, Anchor)) {
  return onRenderer([declare](Renderer& renderer, const Values& given) {
    (renderer.*declare)(rectAt(given, 0), anchorNamed(given[4].text()));
    return Values{};
  });
}

ObjectClass::Method drawScaleOn(double Point::*axis) {
  return onRenderer([axis](Renderer& renderer, const Values&) { return Values{renderer.drawScale().*axis}; });
}

ObjectClass::Method measuring(Size (Renderer::*size)() const) {
  return onRenderer([size](Renderer& renderer, const Values&) {
    const auto [width, height] = (renderer.*size)();
    return Values{width, height};
  });
}

Values frameRecord(Renderer& renderer, const Values&) {
  return {renderer.frameRects().record()};
}

Values playfieldRect(Renderer& renderer, const Values&) {
  const FrameRects rects = renderer.frameRects();
  return argumentsOf(rects.view, rects.cut);
}

// canvas, sx, sy, zoneList, zoneSx, zoneSy, bx, by, boxX, boxY, boxW, boxH, dpiX, dpiY
Values blitForMods(Object&, const Values& given) {
  // `given[3]` holds the zone list, so the zone scale starts at 4, the origin at 6, the box takes
  // 8 to 11 and `dpi` 12 and 13.
  const ZoneBlit blit{.origin = pointAt(given, 6),
                      .scale = pointAt(given, 1, 1),
                      .zoneScale = pointAt(given, 4, 1),
                      .box = rectAt(given, 8),
                      .dpi = pointAt(given, 12, 1)};
  // Draws directly, without asking for a replacement, so a mod's `blitCanvas` can call the
  // original without coming back to itself.
  blit.draw(CanvasHandle::canvasOf(given[0]), readZones(given[3]));
  return {};
}

}  // namespace

const ObjectClass& Renderer::type() {
  // Built once for each thread and then shared by its renderers. `drawScale` goes through the
  // face, so a mod that replaces `drawScaleX` changes both.
  static thread_local const ObjectClass shown{
      {"fitScale"_n, method(&Renderer::fitScale)},
      {"uiScale"_n, method(&Renderer::uiScale)},
      {"uiSize"_n, measuring(&Renderer::uiSize)},
      {"worldViewSize"_n, measuring(&Renderer::worldViewSize)},
      {"frameRects"_n, onRenderer(frameRecord)},
      {"setUIAnchor"_n, declaring(&Renderer::setUIAnchor)},
      {"setBattleUIAnchor"_n, declaring(&Renderer::setBattleUIAnchor)},
      {"setWorldOverride"_n, method(&Renderer::setWorldOverride)},
      {"drawScale"_n, [](Object& renderer, const Values&) { return renderer.face().call("drawScaleX"_n, {}); }},
      {"drawScaleX"_n, drawScaleOn(&Point::x)},
      {"drawScaleY"_n, drawScaleOn(&Point::y)},
      {"playfieldRect"_n, onRenderer(playfieldRect)},
      {"blitCanvas"_n, blitForMods}};
  return shown;
}

std::optional<int> Renderer::scaleByMod(const Name& method) const {
  // No answer counts as 0, which the range check rejects together with negative and oversized
  // scales; the caller then works out its own.
  const int scale = byMod<int>(method).value_or(0);
  return scale >= 1 && scale <= FrameRects::LARGEST_SCALE ? std::optional(scale) : std::nullopt;
}

std::optional<Size> Renderer::sizeByMod(const Name& method, Size least, Size most) const {
  const Values answer = byMod<Values>(method).value_or(Values{});
  const Size size{answer[0].integer(), answer[1].integer()};
  if (size.width < least.width || size.height < least.height) return std::nullopt;
  // An answer is dropped whole, not clamped: with a limit of 640 by 576, 700 by 300 gives none.
  return size.width <= most.width && size.height <= most.height ? std::optional(size) : std::nullopt;
}

void Renderer::blitCanvas(const ZoneBlit& blit, const Canvas& source, const std::optional<PaletteZones>& zones) {
  // A source that is neither the world's nor the interface's canvas is taken for the battle HUD's.
  // Handle and zones go on as functions, so that they need not be built up front.
  Surface& surface = source == worldCanvas() ? worldSurface_ : source == canvas() ? ui_ : battleHUD_;
  const auto handle = [&] { return surface.handle(); };
  const auto zoneList = [&] { return zonesRecord(zones); };
  if (drawnByMod(*this, "blitCanvas"_n, handle, blit.scale, zoneList, blit.zoneScale, blit.origin, blit.box, blit.dpi))
    return;
  blit.draw(source, zones);
}

Function Renderer::clipToViewForMods() {
  return Function([](const Values& given) {
    const Table rects(given[0]);
    const Values view{rects.get("vux"_n), rects.get("vuy"_n), rects.get("vuw"_n), rects.get("vuh"_n)};
    // With a view of 0, 0, 100, 80 the rectangle 90, 70, 20, 20 comes back as 90, 70, 10, 10.
    return argumentsOf(intersection(rectAt(given, 1), rectAt(view, 0)));
  });
}

}  // namespace kirvane
