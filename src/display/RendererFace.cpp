// What mods may call on the renderer. Rectangles and sizes travel as several numbers.
#include "base/Method.h"
#include "display/CanvasHandle.h"
#include "display/Renderer.h"

namespace kirvane {
namespace {

Rect rectAt(const Values& given, size_t first) {
  return {given[first].number(), given[first + 1].number(), given[first + 2].number(), given[first + 3].number()};
}

Point pointAt(const Values& given, size_t first, double otherwise) {
  return {given[first].number(otherwise), given[first + 1].number(otherwise)};
}

Values valuesOf(Size size) {
  return {size.width, size.height};
}

Values valuesOf(const Rect& rect) {
  return {rect.x, rect.y, rect.width, rect.height};
}

template <class Body>
ObjectClass::Method onRenderer(Body body) {
  return [body](Object& renderer, const Values& given) { return body(static_cast<Renderer&>(renderer), given); };
}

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
  return onRenderer([size](Renderer& renderer, const Values&) { return valuesOf((renderer.*size)()); });
}

Values frameRecord(Renderer& renderer, const Values&) {
  return {renderer.frameRects().record()};
}

Values playfieldRect(Renderer& renderer, const Values&) {
  const FrameRects rects = renderer.frameRects();
  Values answer = valuesOf(rects.view);
  answer.push_back(rects.cut);
  return answer;
}

// canvas, sx, sy, zoneList, zoneSx, zoneSy, bx, by, boxX, boxY, boxW, boxH, dpiX, dpiY
Values blitCanvas(Object&, const Values& given) {
  const ZoneBlit blit{.origin = pointAt(given, 6, 0),
                      .scale = pointAt(given, 1, 1),
                      .zoneScale = pointAt(given, 4, 1),
                      .box = rectAt(given, 8),
                      .dpi = pointAt(given, 12, 1)};
  blit.draw(CanvasHandle::canvasOf(given[0]), readZones(given[3]));
  return {};
}

}  // namespace

const ObjectClass& Renderer::type() {
  static thread_local const ObjectClass shown{{"fitScale"_n, method(&Renderer::fitScale)},
                                              {"uiScale"_n, method(&Renderer::uiScale)},
                                              {"uiSize"_n, measuring(&Renderer::uiSize)},
                                              {"worldViewSize"_n, measuring(&Renderer::worldViewSize)},
                                              {"drawScale"_n, drawScaleOn(&Point::x)},
                                              {"drawScaleX"_n, drawScaleOn(&Point::x)},
                                              {"drawScaleY"_n, drawScaleOn(&Point::y)},
                                              {"frameRects"_n, onRenderer(frameRecord)},
                                              {"playfieldRect"_n, onRenderer(playfieldRect)},
                                              {"blitCanvas"_n, blitCanvas},
                                              {"setUIAnchor"_n, declaring(&Renderer::setUIAnchor)},
                                              {"setBattleUIAnchor"_n, declaring(&Renderer::setBattleUIAnchor)},
                                              {"setWorldOverride"_n, method(&Renderer::setWorldOverride)}};
  return shown;
}

Function Renderer::clipToViewForMods() {
  return Function([](const Values& given) {
    const Table rects(given[0]);
    const Values view{rects.get("vux"_n), rects.get("vuy"_n), rects.get("vuw"_n), rects.get("vuh"_n)};
    return valuesOf(intersection(rectAt(given, 1), rectAt(view, 0)));
  });
}

}  // namespace kirvane
