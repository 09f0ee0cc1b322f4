/*
 * Draws a frame of a second-generation game into the window, or onto a panel while a headset is
 * active. The rectangles are worked out first and passed down through every step, so scene, zones,
 * mods and shader agree on where the picture lies. If zones of colour or a composing mod need the
 * finished picture, the scene goes into a canvas of its own and is brought over afterwards;
 * otherwise it is drawn straight to the target. A present stage may stand around that last step,
 * and the HUD of mods comes after it. The canvases are members, kept from frame to frame.
 */
#include "app/gen2/Frame.h"

#include "app/gen2/Game2.h"
#include "app/gen2/Scene.h"
#include "base/Tables.h"
#include "display/GameViewport.h"
#include "display/Playfield.h"
#include "display/PresentStage.h"
#include "display/ZoneBlit.h"
#include "display/Zoom.h"
#include "display/headset/OpenXR.h"
#include "display/second/SecondScreen.h"
#include "hooks/Runtime.h"
#include "host/Window.h"
#include "render/color/GbcPalette.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

namespace {

// A canvas that the graphics card refuses costs the effect, not the frame.
template <class Make>
bool despiteRefusal(Make make) try {
  // Only an Error counts as a refusal, and anything else thrown passes on to the caller. What ran
  // before the throw is not undone, so the call that can fail has to come before those that change
  // the drawing state.
  make();
  return true;
} catch (const Error&) {
  return false;
}

Rect inPixels(const Rect& units, Point dpi) {
  return {units.x * dpi.x, units.y * dpi.y, units.width * dpi.x, units.height * dpi.y};
}

}  // namespace

FrameRects Frame::rectsOf(Size target) {
  FrameRects rects;
  rects.window = target;
  // Pixels and dpi are those of the real viewport, whatever target was asked about. Only the view
  // and the picture in it follow from the target.
  rects.pixels = GameViewport::pixelDimensions();
  rects.dpi = pixelsPerUnit(GameViewport::dimensions(), rects.pixels);
  rects.cut = Playfield::cutout(target).has_value();
  rects.view = Playfield::rect(target);
  Fit fit = Fit::of(rects.view.width, rects.view.height);
  // The fit was made from a width and height alone, so its offset counts from the view's corner.
  // In a view that starts at x 100, a picture 20 units in has to move to 120.
  fit.x += rects.view.x, fit.y += rects.view.y;
  rects.letterbox = {
      CLASSIC_SCREEN, fit.scale, inPixels(fit.picture(), rects.dpi), fit.picture(), {fit.scale, fit.scale}};
  rects.ui = rects.letterbox;
  return rects;
}

void Frame::draw() {
  // The headset path draws at a fixed size and skips begin and finish of the viewport.
  if (headset().isActive()) return drawPanel();
  GameViewport::begin(game_.generation());
  GameViewport::setTarget();
  drawViewportFrame(rectsOf(GameViewport::dimensions()));
  GameViewport::finish(game_);
}

void Frame::drawPanel() {
  constexpr int PANEL_SCALE = 4;
  constexpr Size PANEL{PANEL_SCALE * Fit::WIDTH, PANEL_SCALE * Fit::HEIGHT};
  GameViewport::reset();
  const Graphics::Scope scope;
  // The window is remembered before the target changes, because the panel is copied back to it at
  // the end.
  const Canvas window = Graphics::target();
  const auto show = [](const Canvas& target, const Canvas& picture, const Placement& at) {
    Graphics::reset();
    Graphics::setTarget(target);
    Graphics::clear(BLACK);
    Graphics::draw(picture, at);
  };
  // The small scene has one unit per pixel and fills its canvas, so window, pixels, view and
  // picture all coincide at a scale of 1. The remaining fields keep their defaults.
  FrameRects rects;
  rects.window = rects.pixels = CLASSIC_SCREEN;
  rects.view = Rect::of(CLASSIC_SCREEN);
  rects.ui = rects.letterbox = {CLASSIC_SCREEN, 1, rects.view, rects.view, {1, 1}};
  Graphics::reset();
  Graphics::setTarget(vrScene_.fit(CLASSIC_SCREEN));
  drawViewportFrame(rects);

  show(vrPanel_.fit(PANEL), vrScene_.canvas(), {0, 0, PANEL_SCALE, PANEL_SCALE});
  // The panel is still the target that show has set. Chat and pointer go on before the panel is
  // copied to the window, so the window shows them too, and at the panel's resolution instead of
  // the console's.
  game_.chat().drawOnPanel(PANEL);
  headset().drawPointer(PANEL, OpenXR::PointerLayer::panel);
  game_.face().set("vrPanelCanvas"_n, vrPanel_.handle());
  const Size room = Window::size();
  // The smaller ratio keeps the whole panel visible. A window twice as wide and 1.5 times as high
  // as the panel gives 1.5, which leaves a quarter of the panel's width free on each side.
  const double scale = std::min(1.0 * room.width / PANEL.width, 1.0 * room.height / PANEL.height);
  show(window, vrPanel_.canvas(),
       {(room.width - PANEL.width * scale) / 2, (room.height - PANEL.height * scale) / 2, scale, scale});
}

void Frame::drawViewportFrame(const FrameRects& rects) {
  drawWorkedOn(rects);
  // Asking first saves building the record when no mod listens. Coming after drawWorkedOn, the HUD
  // is touched by neither zones nor shader.
  if (Runtime::wantsHook("render.hud"_n)) takenOver("render.hud"_n, {game_.face(), rects.gameRecord()});
}

void Frame::release() {
  for (Surface* surface : {&scene_, &present_, &vrScene_, &vrPanel_}) surface->release();
}

void Frame::drawWorkedOn(const FrameRects& rects) {
  const Graphics::Scope scope;
  const Canvas target = Graphics::target();
  const auto zones = zonesWanted();
  const bool tinted = zones && !zones->empty(), composing = Runtime::wantsHook("render.compose"_n);
  // An empty list of zones counts as none. If the canvas is refused, fit throws before setTarget
  // is reached, so the old target stays and the scene is drawn there without zones or composing
  // mod.
  const bool aside = (tinted || composing) && despiteRefusal([&] { Graphics::setTarget(scene_.fit(rects.window)); });
  if (aside) {
    drawScene(rects);
    Graphics::setTarget(target);
    // A mod that takes over has drawn the frame itself, so zones and present stage are both left
    // out.
    if (composing && composedByMod(zones, rects)) return;
  } else {
    // Nothing needs the picture set aside now, so its canvas is not kept.
    scene_.release();
  }

  std::optional<PresentStage> stage;
  // The stage comes before anything is drawn to the target, so that it can catch it. If making it
  // fails, the optional stays empty and the same drawing goes on without a shader.
  despiteRefusal([&] { stage.emplace(present_, rects, game_.generation()); });
  if (!aside) {
    drawScene(rects);
  } else {
    Graphics::clear(BLACK);
    tinted ? blitZones(*zones, rects) : Graphics::draw(scene_.canvas());
  }
  if (stage) stage->finish(shadedPicture(rects));
}

std::optional<PaletteZones> Frame::zonesWanted() const {
  std::optional<PaletteZones> zones;
  if (const auto ramp = GbcPalette::presentColors(); ramp && GbcPalette::available())
    zones = PaletteZones{{ramp, 0, 0, Fit::WIDTH, Fit::HEIGHT}};
  if (!Runtime::wantsHook("render.zones"_n)) return zones;
  // This is the answer when no mod steps in: the second argument, which is the record of zones
  // that was passed along.
  const auto sameZones = [](const Values& given) { return Values{given[1]}; };
  return readZones(Runtime::call("render.zones"_n, sameZones, {game_.face(), zonesRecord(zones)})[0], CLASSIC_SCREEN);
}

void Frame::drawScene(const FrameRects& rects) {
  Graphics::clear(BLACK);
  Scene(game_, rects, placard_).drawContained();
}

bool Frame::composedByMod(const std::optional<PaletteZones>& zones, const FrameRects& rects) {
  // World, UI and scene are one canvas here, handed over under three names, because Scene draws
  // them all together.
  const Table context = with(rects.fitRecord(), {{"renderer"_n, game_.face()},
                                                 {"worldCanvas"_n, scene_.handle()},
                                                 {"uiCanvas"_n, scene_.handle()},
                                                 {"sceneCanvas"_n, scene_.handle()},
                                                 {"worldActive"_n, game_.face().get("frameWorldActive"_n)},
                                                 {"zones"_n, zonesRecord(zones)},
                                                 {"secondScreen"_n, SecondScreen::face()},
                                                 {"generation"_n, game_.generation()}});
  return takenOver("render.compose"_n, {game_.face(), context});
}

// The picture fills the playfield, so that is what zones are parts of.
void Frame::blitZones(const PaletteZones& zones, const FrameRects& rects) const {
  const Graphics::Scope scope;
  const Rect& field = rects.view;
  // Zones count in console pixels, the field in window units. On a field four times Fit::WIDTH
  // wide, a zone at x 8 starts 32 units from the field's left edge.
  const Point scale{field.width / Fit::WIDTH, field.height / Fit::HEIGHT};
  for (const PaletteZone& zone : zones) {
    const Rect box = intersection(
        {field.x + zone.x * scale.x, field.y + zone.y * scale.y, zone.width * scale.x, zone.height * scale.y}, field);
    if (box.empty()) continue;
    // A zone without colours, or whose colours are not accepted, is drawn plain. Without the clear
    // it would take on those of the zone before it.
    if (!zone.colors || !GbcPalette::useRaw(*zone.colors)) GbcPalette::clear();
    // The whole picture is drawn for each zone and the scissor keeps only its part, so a later
    // zone covers an earlier one. Rounding outward closes gaps: of two zones that meet at 10.5,
    // one reaches to 11 and the other starts at 10.
    Graphics::setScissor(roundedOutward(box));
    Graphics::draw(scene_.canvas());
  }
}

// What a shader preset works on: all that is seen of the map, or else the console's picture.
Placed Frame::shadedPicture(const FrameRects& rects) const {
  Placed picture = rects.letterbox;
  const World* world = game_.standingWorld();
  if (world && game_.face().get("frameWorldActive"_n).truthy()) {
    const double zoom = Zoom::scale(static_cast<int>(rects.letterbox.scale));  // as it was drawn: in the view
    picture.source = {world->get("viewW"_n).integer(Fit::WIDTH), world->get("viewH"_n).integer(Fit::HEIGHT)};
    const double width = picture.source.width * zoom, height = picture.source.height * zoom;
    // Rounding down keeps the map on whole units: 901 wide in a view of 1000 starts 49 in, not
    // 49.5. A map wider than the view gets a negative offset and sticks out on both sides.
    picture.rect = {rects.view.x + std::floor((rects.view.width - width) / 2),
                    rects.view.y + std::floor((rects.view.height - height) / 2), width, height};
    picture.pixels = inPixels(picture.rect, rects.dpi);
    picture.unitsPerPixel = {zoom, zoom};
  }
  // Here the scale turns into real pixels, unlike the one from rectsOf. Three units per console
  // pixel at a dpi of 2 make 6.
  picture.scale = picture.unitsPerPixel.y * rects.dpi.y;
  return picture;
}

}  // namespace kirvane::gen2
