/*
 * Draws a frame in passes, each into its own canvas, and hands them to `Composition` at the end.
 * `beginFrame` clears the last frame's leftovers and opens the interface canvas, the world pass
 * comes next with the upright pass inside it, and `endFrame` composes and closes. The layout in
 * `world_` is fixed from the start of the world pass to the end of the frame, so that measurements
 * agree with the canvas. Canvases, sizes and flags are mirrored on the face, and several
 * measurements ask a mod's replacement before using the built-in sums.
 */
#include "display/Renderer.h"

#include <climits>

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "display/CanvasHandle.h"
#include "display/Composition.h"
#include "display/Veil.h"
#include "display/Zoom.h"
#include "display/headset/HeadsetCapture.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

void drawInto(const Canvas& canvas, const Color& cleared) {
  Graphics::setTarget(canvas);
  Graphics::clear(cleared);
}

// In double, since the product of two int sides can overflow an int: 65536 by 65536 is 4294967296.
double areaOf(Size size) {
  return static_cast<double>(size.width) * size.height;
}

}  // namespace

Renderer::Renderer(const Surface::Maker& make)
    : Object(type()),
      ui_(make, Filter::nearest),
      battleHUD_(make, Filter::nearest),
      worldSurface_(make, Filter::nearest),
      upright_(make, Filter::nearest),
      present_(Surface::inWindowUnits, Filter::linear),
      ground_(make),
      headset_(std::make_unique<HeadsetCapture>(*this)) {
  with(face(), {{"WIDTH"_n, WIDTH},
                {"HEIGHT"_n, HEIGHT},
                {"UPRIGHT_MARGIN"_n, UPRIGHT_MARGIN},
                {"clipToView"_n, clipToViewForMods()}});
}

Renderer::~Renderer() = default;

void Renderer::init(const Game* game) {
  // This comes first because it also forgets `game_`.
  releaseCanvases();
  if (game) game_ = game->face();
  setUISize(WIDTH, HEIGHT);
}

void Renderer::releaseCanvases() {
  for (Surface* surface : {&ui_, &battleHUD_, &worldSurface_, &upright_, &present_}) surface->release();
  ground_.release();
  headset_->release();
  anchors_.clear();
  refused_.reset();
  game_ = {};
  vrChat = {};
  with(face(), {{"vrBattle"_n, false}, {"vrBattleState"_n, {}}});
  closePasses();
  showSurfaces();
}

void Renderer::resetVRTransition() {
  if (Graphics::ready()) Graphics::setTarget({});
  // `releaseCanvases` drops the game as well, so it is kept here and put back.
  const Table game = game_;
  releaseCanvases();
  game_ = game;
  setUISize(WIDTH, HEIGHT);
  with(face(), {{"worldFadeAlpha"_n, {}}, {"worldFadeColor"_n, {}}});
  headset().setInWorldUI(false);
  headset().cancelFrame();
}

// Called after canvases are fitted or released, so that the face doesn't keep handles and sizes
// from before the change.
void Renderer::showSurfaces() {
  with(face(), {{"canvas"_n, ui_.handle()},
                {"battleHUDCanvas"_n, battleHUD_.handle()},
                {"worldCanvas"_n, worldSurface_.handle()},
                {"uprightCanvas"_n, upright_.handle()},
                {"uiWidth"_n, uiSize_.width},
                {"uiHeight"_n, uiSize_.height}});
}

void Renderer::closePasses() {
  world_.reset();
  uprightActive_ = false;
  with(face(), {{"worldActive"_n, false}, {"uprightActive"_n, false}, {"worldOverride"_n, {}}});
}

int Renderer::fitScale() const {
  if (const auto scale = scaleByMod("fitScale"_n)) return *scale;
  return DisplayMetrics::measure().fitScale(uiSize());
}

int Renderer::uiScale() const {
  if (const auto scale = scaleByMod("uiScale"_n)) return *scale;
  const int fit = fitScale();
  const FrameFlags now = flags();
  if (now.uiCentered || !(worldActive() || now.uiWorldHold)) return fit;
  // Never below half of it, so that text stays legible.
  return std::clamp(fit + Zoom::offset, (fit + 1) / 2, fit);
}

Point Renderer::drawScale() const {
  const Point dpi = DisplayMetrics::measure().dpi;
  const int fit = fitScale();
  // Turns framebuffer pixels into window units on each axis: a fit of 6 at 2 pixels a unit gives
  // 3.
  return {fit / dpi.x, fit / dpi.y};
}

FrameRects Renderer::frameRects() const {
  FrameRects rects(DisplayMetrics::measure(), uiSize(), fitScale(), uiScale(), flags().uiFill);
  if (const auto answer = byMod<Table>("frameRects"_n)) rects.adopt(*answer);
  return rects;
}

WorldLayout Renderer::worldLayout() const {
  if (world_) return *world_;
  const WorldLayout::Room room = worldRoom();
  const int largestSide = std::min(Graphics::ready() ? Graphics::largestSide() : INT_MAX, WorldLayout::LARGEST_SIDE);
  WorldLayout wanted = WorldLayout::wanted(room, largestSide);
  // The upright canvas needs a margin on both sides of the world and must fit under the same
  // limit.
  const int most = largestSide - (wanted.tilted ? 2 * UPRIGHT_MARGIN : 0);
  wanted.size = sizeByMod("worldViewSize"_n, {1, 1}, {most, most}).value_or(wanted.size);
  // A refusal counts for any area as large: after 2000 by 1000 was refused, 1600 by 1300 (2080000)
  // is plain too, while 1200 by 1000 is tried. It lasts until `releaseCanvases`.
  return refused_ && areaOf(wanted.size) >= areaOf(*refused_) ? WorldLayout::plain(room) : wanted;
}

Size Renderer::uiSize() const {
  return sizeByMod("uiSize"_n, CLASSIC_SCREEN, {MAX_UI_WIDTH, MAX_UI_HEIGHT}).value_or(uiSize_);
}

void Renderer::setUISize(double width, double height) {
  // NaN fails these comparisons too. One side out of bounds rejects both: 700 by 300 gives the
  // classic size, not 640 by 300.
  const bool valid = width >= WIDTH && height >= HEIGHT && width <= MAX_UI_WIDTH && height <= MAX_UI_HEIGHT;
  const Size wanted = valid ? Size{static_cast<int>(width), static_cast<int>(height)} : CLASSIC_SCREEN;
  // An equal size still goes on when the canvas has been released.
  if (wanted == uiSize_ && canvas()) return;
  uiSize_ = wanted;
  // A HUD canvas of the old size must not be picked as a source by `setBattleUIAnchor`;
  // `beginBattleHUDPass` makes it again.
  battleHUD_.release();
  if (Graphics::ready()) ui_.fit(uiSize_);
  showSurfaces();
}

FrameFlags Renderer::flags() const {
  const Table fields = face();
  return {fields.get("uiFill"_n).truthy(),
          fields.get("battleDim"_n).numeric(),
          fields.get("extendedWorldBand"_n).truthy(),
          fields.get("uiWorldHold"_n).truthy(),
          fields.get("uiCentered"_n).truthy(),
          fields.get("uiAnchorHold"_n).truthy(),
          fields.table("vrBattleState"_n)};
}

void Renderer::setFlags(const FrameFlags& flags) {
  with(face(), {{"uiFill"_n, flags.uiFill},
                {"battleDim"_n, flags.battleDim ? Value(*flags.battleDim) : Value()},
                {"extendedWorldBand"_n, flags.extendedWorldBand},
                {"uiWorldHold"_n, flags.uiWorldHold},
                {"uiCentered"_n, flags.uiCentered},
                {"uiAnchorHold"_n, flags.uiAnchorHold},
                {"vrBattle"_n, !flags.vrBattleState.absent()},
                {"vrBattleState"_n, flags.vrBattleState}});
}

void Renderer::beginFrame(bool transparent) {
  closePasses();
  anchors_.clear();
  with(face(), {{"worldFadeAlpha"_n, {}}, {"worldFadeColor"_n, {}}, {"battleWipe"_n, {}}, {"screenVeil"_n, {}}});
  PaletteFX::clearTrueColor();
  PaletteFX::clearSpriteRedraws();
  PaletteFX::setShadeMap(std::nullopt);
  PaletteFX::setPass(Pass::ui);
  drawInto(ui_.fit(uiSize_), transparent ? TRANSPARENT : WHITE);
  showSurfaces();
}

// All that the frame will need, so that a refusal comes while the world can still be drawn another way.
void Renderer::reserve(const WorldLayout& layout) {
  // Freed before the world canvas is fitted, so that they don't take up memory it may need.
  if (!layout.tilted) {
    upright_.release();
    ground_.release();
  }
  worldSurface_.fit(layout.size);
  if (!layout.tilted) return;
  upright_.fit(layout.uprightSize());
  ground_.reserve(layout.size);
}

Size Renderer::beginWorldPass() {
  WorldLayout layout = worldLayout();
  try {
    reserve(layout);
  } catch (const Error& refusal) {
    Logger::warn("the world is drawn without zoom and tilt: %s", refusal.what());
    // Remembered so that the following frames go straight to the plain layout instead of failing
    // again.
    refused_ = layout.size;
    layout = WorldLayout::plain(worldRoom());
    // A second refusal goes to the caller, before `world_` is set.
    reserve(layout);
  }
  world_ = layout;
  face().set("worldActive"_n, true);
  showSurfaces();
  PaletteFX::setPass(Pass::world);
  drawInto(worldCanvas(), WHITE);
  return layout.size;
}

// Only the target and the palette pass change: `world_` stays, so `worldLayout` and `uiScale` go
// on treating the frame as one with a world.
void Renderer::endWorldPass() {
  PaletteFX::setPass(Pass::ui);
  Graphics::setTarget(canvas());
}

void Renderer::beginUprightPass() {
  if (!world_) throw Error("what stands is drawn inside the world pass");
  drawInto(upright_.fit(world_->uprightSize()), TRANSPARENT);
  uprightActive_ = true;
  face().set("uprightActive"_n, true);
  PaletteFX::setPass(Pass::none);
  beforeUpright_ = Graphics::transform();
  // Shifts world coordinates so that what stands over the world's edge lands in the margin and
  // isn't cut off. `endUprightPass` restores the saved transform.
  Graphics::translate(UPRIGHT_MARGIN, UPRIGHT_MARGIN);
}

void Renderer::endUprightPass() {
  PaletteFX::setPass(Pass::world);
  Graphics::setTransform(beforeUpright_);
  Graphics::setTarget(worldCanvas());
}

Canvas Renderer::beginBattleHUDPass() {
  const Canvas previous = Graphics::target();
  drawInto(battleHUD_.fit(uiSize_), TRANSPARENT);
  showSurfaces();
  return previous ? previous : canvas();
}

void Renderer::endBattleHUDPass(const Canvas& previous) {
  Graphics::setTarget(previous ? previous : canvas());
}

void Renderer::setUIAnchor(const Rect& region, Anchor anchor) {
  // When a mod's replacement has handled the call, nothing is recorded here.
  if (byMod("setUIAnchor"_n, region, nameOf(anchor))) return;
  const FrameFlags now = flags();
  if (!now.uiCentered && !now.uiAnchorHold) anchors_.push_back({region, anchor, canvas()});
}

// Unlike `setUIAnchor` this ignores the flags. Without a HUD canvas the boxes are taken from the
// interface canvas.
void Renderer::setBattleUIAnchor(const Rect& region, Anchor anchor) {
  if (byMod("setBattleUIAnchor"_n, region, nameOf(anchor))) return;
  const Canvas& source = battleHUD_.canvas() ? battleHUD_.canvas() : canvas();
  anchors_.push_back({.region = region, .anchor = anchor, .canvas = source, .windowClamped = true, .extract = false});
}

bool Renderer::setWorldOverride(const Value& canvas) {
  if (!byMod("setWorldOverride"_n, canvas))
    face().set("worldOverride"_n, CanvasHandle::canvasOf(canvas) ? canvas : Value());
  // Read back from the face, since a mod's replacement may have written the field itself.
  return static_cast<bool>(CanvasHandle::canvasOf(face().get("worldOverride"_n)));
}

void Renderer::setWorldFade(const Color& veil) {
  with(face(), {{"worldFadeAlpha"_n, veil.alpha}, {"worldFadeColor"_n, veilRecord(veil)}});
}

void Renderer::setScreenVeil(double shade, double alpha) {
  face().set("screenVeil"_n, Table::list({shade, alpha}));
}

void Renderer::setBattleWipe(const std::string& style, double progress) {
  face().set("battleWipe"_n, Table::make({{"style"_n, style}, {"prog"_n, progress}}));
}

FrameGeometry Renderer::endFrame(std::optional<PaletteZones> zones, std::optional<PaletteZones> worldZones) {
  const FrameGeometry geometry = Composition(*this, std::move(zones), std::move(worldZones)).draw();
  // Only after drawing, because this drops the layout and the world override.
  closePasses();
  PaletteFX::setPass(Pass::none);
  return geometry;
}

}  // namespace kirvane
