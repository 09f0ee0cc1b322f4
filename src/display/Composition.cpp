/*
 * Puts one frame into the window in layers, back to front: surround, mods' border art, world,
 * battle backdrop, interface, then wipe and veil. The placement is fixed when the object is built,
 * and the steps share it, so they agree on where things lie. The world step gives back the
 * rectangle of the game's picture, which then closes the present stage. A mod that takes the frame
 * over ends it before the first layer, and an active headset has its own way for the world and the
 * interface.
 */
#include "display/Composition.h"

#include "base/Tables.h"
#include "core/StateStack.h"
#include "display/CanvasHandle.h"
#include "display/DisplayOptions.h"
#include "display/GameViewport.h"
#include "display/PresentStage.h"
#include "display/Veil.h"
#include "display/headset/HeadsetCapture.h"
#include "display/second/SecondScreen.h"
#include "display/transitions/BattleWipe.h"
#include "hooks/Runtime.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

// A list without zones draws all of its canvas as it is already.
std::optional<PaletteZones> completed(std::optional<PaletteZones> zones, Pass pass) {
  zones = PaletteFX::ensureZones(std::move(zones));
  if (!zones || zones->empty() || !PaletteFX::honorsTrueColor()) return zones;
  const PaletteZones& marked = PaletteFX::trueColorRects(pass);
  zones->insert(zones->end(), marked.begin(), marked.end());
  return zones;
}

// Callers pass a fade or veil without checking it: one of alpha 0 makes no draw call.
void paint(const Rect& rect, const Color& color) {
  if (color.alpha > 0) Graphics::fill(rect, color);
}

void drawWithin(const Rect& box, const Image& image, const Placement& at) {
  const Graphics::Scope scope;
  Graphics::setScissor(box);
  Graphics::draw(image, at);
}

Value answerOf(const Table& screen, const Name& query) {
  return ask(screen, query).value_or(Values{})[0];
}

}  // namespace

// The world's zones stay unset when none are given. That is how the world steps know to fall back
// to the interface's zones, so they must not be completed from nothing here.
Composition::Composition(Renderer& renderer, std::optional<PaletteZones> zones, std::optional<PaletteZones> worldZones)
    : renderer_(renderer),
      fields_(renderer.face()),
      rects_(renderer.frameRects()),
      locked_(FaithfulRes::scaleCap()),
      zones_(completed(std::move(zones), Pass::ui)),
      worldZones_(worldZones ? completed(std::move(worldZones), Pass::world) : std::nullopt) {}

FrameGeometry Composition::draw() {
  Graphics::reset();
  GameViewport::setTarget();
  // A mod's frame skips the present stage too, and the result tells later code that the usual
  // layers are missing.
  if (composedByMod()) return {rects_, true};
  PresentStage stage(renderer_.present_, rects_, 1);
  drawSurround();
  drawBorderArt();
  // Must come before drawWorld(), which looks for an override ahead of its other sources. When the
  // headset gives nothing, whatever override was there stays.
  if (headset().isActive() && headset().hasWorldRenderer())
    if (const Value world = renderer_.headset_->renderWorld(zones_, worldZones_); !world.absent())
      renderer_.setWorldOverride(world);
  const Placed picture = drawWorld();
  drawBattleBackdrop();
  headset().isActive() ? renderer_.headset_->captureInterface(rects_, zones_) : drawInterface();
  drawWipeAndVeil();
  stage.finish(picture);
  return {rects_};
}

bool Composition::composedByMod() const {
  // Asked first, so that the record and its handles are not built in each frame that no mod wants.
  if (!Runtime::wantsHook("render.compose"_n)) return false;
  const Table context = with(rects_.withView(rects_.fitRecord()), {{"renderer"_n, fields_},
                                                                   {"worldCanvas"_n, renderer_.worldSurface_.handle()},
                                                                   {"uiCanvas"_n, renderer_.ui_.handle()},
                                                                   {"worldOverride"_n, fields_.get("worldOverride"_n)},
                                                                   {"worldActive"_n, renderer_.worldActive()},
                                                                   {"zones"_n, zonesRecord(zones_)},
                                                                   {"worldZones"_n, zonesRecord(worldZones_)},
                                                                   {"secondScreen"_n, SecondScreen::face()}});
  return takenOver("render.compose"_n, {fields_, context});
}

Color Composition::paper() const {
  return PaletteFX::paperShade(renderer_.game_.table("data"_n));
}

// As wide as the interface but as high as the view. With a view of 1920x1080 and the interface at
// 1120x1008 from (400, 36), this is 1120x1080 from (400, 0), which adds the strips of 36 above and
// below it.
Rect Composition::interfaceColumn() const {
  return {rects_.ui.rect.x, rects_.view.y, rects_.ui.rect.width, rects_.view.height};
}

// A battle keeps its surround while a menu that it opened covers it.
Table Composition::decidingScreen() const {
  const auto* stack = objectOf<StateStack>(renderer_.game_.get("stack"_n));
  if (!stack) return {};
  // Positions count from 1, and the search runs from the top down through the whole stack, covered
  // screens included. If none has the flag, the lowest visible screen decides.
  for (int index = stack->count(); index >= 1; index--)
    if (flag(stack->at(index), "letterboxWhite"_n)) return stack->at(index);
  return stack->at(stack->visibleBase());
}

void Composition::drawSurround() const {
  Graphics::clear(BLACK);
  // Black is all that is wanted round an active world or a picture locked to its scale, so the
  // screens are not even asked.
  if (renderer_.worldActive() || locked_) return;
  const Table screen = decidingScreen();
  const bool band = answerOf(screen, "extendedBlackHUD"_n).truthy();
  // Paper is asked for only by a flagged screen that has neither a band nor a black background.
  // The player's letterbox setting may still replace it, or the black, in the next step.
  const bool onPaper = !band && flag(screen, "letterboxWhite"_n) && answerOf(screen, "bgMode"_n).text() != "black";
  const Color bars = Letterbox::fill(onPaper ? paper() : BLACK, [this] { return paper(); });
  if (bars != BLACK) paint(rects_.view, bars);
  // After the bars, since those fill the whole view and would cover the band.
  if (band) paint(interfaceColumn(), paper());
}

void Composition::drawBorderArt() const {
  if (!Runtime::wantsHook("render.letterbox"_n)) return;
  const Graphics::Scope scope;
  // With a skin, art must not run over the controls outside the view. Without one, mods may draw
  // anywhere in the window.
  if (rects_.cut) Graphics::setScissor(rects_.view);
  Runtime::call("render.letterbox"_n, [](const Values&) { return Values{}; },
                {with(rects_.fitRecord(), {{"worldActive"_n, renderer_.worldActive()}})});
}

Canvas Composition::worldOverride() const {
  const Canvas given = CanvasHandle::canvasOf(fields_.get("worldOverride"_n));
  // A canvas cannot be drawn into itself, so the present target doesn't count as an override.
  return given && given != Graphics::target() ? given : Canvas();
}

// An override wins over the headset, and that over the normal pass. With no world at all nothing
// is drawn, and the interface's place stands for the picture. The fade comes after the world and
// before the interface, which therefore keeps its full brightness.
Placed Composition::drawWorld() const {
  const Canvas given = worldOverride();
  if (!given && !renderer_.worldActive()) return rects_.ui;
  const Placed picture = given ? drawOverride(given) : headset().isActive() ? drawWorldForEachEye() : drawWorldPass();
  paint(rects_.view, veilColor(fields_.table("worldFadeColor"_n), fields_.get("worldFadeAlpha"_n).number()));
  return picture;
}

Placed Composition::drawOverride(const Canvas& world) const {
  const Size texels = world.pixelSize();
  const Rect pixels = Rect::of(texels), units = rects_.inUnits(pixels);
  // One texel of the canvas falls on one framebuffer pixel, whatever the fit scale is. The factors
  // are the size in units divided by the canvas's own width and height, which may differ from its
  // size in texels.
  drawWithin(rects_.view, world,
             {rects_.view.x, rects_.view.y, units.width / world.width(), units.height / world.height()});
  return {texels, 1, pixels, units, {1 / rects_.dpi.x, 1 / rects_.dpi.y}};
}

Placed Composition::drawWorldForEachEye() const {
  renderer_.headset_->drawWorldForEachEye(rects_, worldZones_ ? worldZones_ : zones_);
  // The factor 1.0 makes doubles of the whole numbers, as braces don't allow that narrowing by
  // themselves.
  const Rect pixels{rects_.origin.x, rects_.origin.y, 1.0 * rects_.pixels.width, 1.0 * rects_.pixels.height};
  return {rects_.pixels, 1, pixels, rects_.view, {1 / rects_.dpi.x, 1 / rects_.dpi.y}};
}

Placed Composition::drawWorldPass() const {
  const WorldLayout& layout = *renderer_.world_;
  const Placed world = rects_.centred(layout.size, layout.scale);
  const auto& zones = worldZones_ ? worldZones_ : zones_;
  // The flat picture is also the fallback for a tilted one that the ground could not draw. The
  // sprite redraws belong to this branch alone, because they are placed by the flat layout.
  if (!layout.tilted || !renderer_.ground_.draw(renderer_.worldCanvas(), zones, world, rects_.view)) {
    // The world's own zones are measured in world pixels, borrowed ones in interface pixels. At
    // one pixel to the unit, with a world scale of 3 and a fit of 5, a zone pixel is 3 units in
    // the first case and 5 in the second.
    const Point zoneScale = worldZones_ ? world.unitsPerPixel : rects_.letterbox.unitsPerPixel;
    renderer_.blitCanvas({{world.rect.x, world.rect.y}, world.unitsPerPixel, zoneScale, rects_.view, rects_.dpi},
                         renderer_.worldCanvas(), zones);
    drawSpriteRedraws(PaletteFX::spriteRedraws(), world.placement(), rects_.view);
  }
  if (renderer_.uprightActive_) {
    Placement at = world.placement();
    // This canvas has a margin round the world, so its origin moves in by that much and the
    // world's corners meet.
    at.originX = at.originY = WorldLayout::UPRIGHT_MARGIN;
    drawWithin(rects_.view, renderer_.uprightCanvas(), at);
  }
  return world;
}

// The dimming leaves the interface's rectangle out. The band is painted afterwards, so in its
// column the strips above and below the interface are plain paper and not dimmed.
void Composition::drawBattleBackdrop() const {
  const FrameFlags flags = renderer_.flags();
  if (flags.battleDim)
    for (const Rect& around : subtract({rects_.view}, rects_.ui.rect)) paint(around, veilColor(0, *flags.battleDim));
  if (flags.extendedWorldBand && !worldOverride() && !locked_) paint(interfaceColumn(), paper());
}

void Composition::drawInterface() const {
  const Placed& ui = rects_.ui;
  const auto blit = [&](const Canvas& canvas, Point origin, const Rect& box) {
    if (canvas) renderer_.blitCanvas({origin, ui.unitsPerPixel, ui.unitsPerPixel, box, rects_.dpi}, canvas, zones_);
  };
  const Rect whole = rects_.clipToView(ui.rect);
  const std::vector<UIAnchor> anchors = renderer_.anchors_;  // a mod's blit may declare more
  std::vector<Rect> inPlace{whole};
  for (const UIAnchor& anchor : anchors)
    if (anchor.extract) inPlace = subtract(inPlace, anchor.drawnAt(rects_));
  for (const Rect& box : inPlace) blit(renderer_.canvas(), {ui.rect.x, ui.rect.y}, box);

  // The zones move with each piece, so it keeps its colours.
  for (const UIAnchor& anchor : anchors) {
    const Rect from = anchor.drawnAt(rects_), to = anchor.shownAt(rects_);
    // The whole canvas is shifted by the way from the old place to the new, and the box cuts out
    // the piece. With the interface at x 400, a piece going from 400 to 0 puts the canvas at 0.
    blit(anchor.canvas, {ui.rect.x + to.x - from.x, ui.rect.y + to.y - from.y}, rects_.clipToView(to));
  }
  drawSpriteRedraws(PaletteFX::uiSpriteRedraws(), ui.placement(), whole);
}

void Composition::drawWipeAndVeil() const {
  const Table wipe = fields_.table("battleWipe"_n), veil = fields_.table("screenVeil"_n);
  if (!wipe.absent())
    BattleWipe{wipe.get("style"_n).text(), wipe.get("prog"_n).number()}.draw(rects_.view, rects_.letterbox,
                                                                             renderer_.game_.table("data"_n));
  // Last, so that it covers the wipe too. When the scale is locked it stops at the picture, and a
  // light veil leaves the bars black.
  paint(locked_ ? rects_.letterbox.rect : rects_.view, veilColor(veil.get(1).number(), veil.get(2).number()));
}

}  // namespace kirvane
