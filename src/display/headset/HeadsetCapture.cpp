#include "display/headset/HeadsetCapture.h"

#include "core/StateStack.h"
#include "display/Renderer.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

constexpr double FALLBACK_SHARE = 0.62;  // of the largest panel that fits an eye
// In the order of BattleLayer, whose values index this array.
constexpr std::array<const char*, 4> BATTLE_LAYERS{"enemy", "attack", "player", "hud"};

Surface texelSurface() {
  return {Surface::inPixels, Filter::nearest};
}

// Inside a Graphics::Scope.
void startOn(const Canvas& canvas) {
  Graphics::reset();
  Graphics::setTarget(canvas);
  Graphics::clear(TRANSPARENT);
}

// Eye 0 has the left half and eye 1 the right: in a view 1920 wide from 0, eye 1 starts at 960.
Rect eyeBox(const Rect& view, int eye) {
  return {view.x + eye * view.width / 2, view.y, view.width / 2, view.height};
}

// The smaller ratio lets both sides fit: 160 by 144 in 960 by 1080 gives 6, not 7.5.
double scaleToFit(Size size, const Rect& box) {
  return std::min(box.width / size.width, box.height / size.height);
}

Point centredIn(const Rect& box, Size size, double scale) {
  return {box.x + (box.width - size.width * scale) / 2, box.y + (box.height - size.height * scale) / 2};
}

bool drawsLayers(const Table& battle) {
  return !battle.absent() && battle.look("drawVRSpatialLayer"_n).kind() == Kind::function;
}

void drawLayer(const Table& battle, BattleLayer layer) {
  const Graphics::Scope scope;
  ask(battle, "drawVRSpatialLayer"_n, {BATTLE_LAYERS[static_cast<size_t>(layer)]});
}

void drawPointerOn(Size size, OpenXR::PointerLayer layer) {
  {
    const Graphics::Scope scope;
    headset().drawPointer(size, layer);
  }
  // Flushed after the pointer, so that queued drawing is on the surface before the caller lets the
  // headset have it.
  Graphics::flush();
}

}  // namespace

HeadsetCapture::HeadsetCapture(Renderer& renderer)
    : renderer_(renderer),
      device_(texelSurface()),
      panel_(texelSurface()),
      field_(texelSurface()),
      depths_{texelSurface(), texelSurface(), texelSurface(), texelSurface()} {}

void HeadsetCapture::release() {
  for (Surface* surface : {&device_, &panel_, &field_}) surface->release();
  for (Surface& depth : depths_) depth.release();
}

Table HeadsetCapture::battle() const {
  return renderer_.flags().vrBattleState;
}

void HeadsetCapture::blitInterface(const Zones& zones, double scale, Point origin, const Rect& box, Point dpi) const {
  // Canvas and zones share one scale and origin, or the palettes would slip off the areas they
  // colour.
  renderer_.blitCanvas({origin, {scale, scale}, {scale, scale}, box, dpi}, renderer_.canvas(), zones);
}

// The surface is shown by itself, so what gets its colours only in the composition must be on it too.
void HeadsetCapture::drawInterfaceWithSprites(const Zones& zones, int scale, Size size) const {
  blitInterface(zones, scale, {}, Rect::of(size));
  drawSpriteRedraws(PaletteFX::uiSpriteRedraws(), {0, 0, 1.0 * scale, 1.0 * scale}, Rect::of(size));
}

Value HeadsetCapture::renderWorld(const Zones& zones, const Zones& worldZones) {
  {
    // This scope ends before the headset draws its world, so the device canvas is no longer the
    // target when it is read as a picture.
    const Graphics::Scope scope;
    startOn(device_.fit(CLASSIC_SCREEN));
    drawInterfaceWithSprites(zones, 1, CLASSIC_SCREEN);
    if (drawsLayers(battle())) drawLayer(battle(), BattleLayer::hud);
    drawPointerOn(CLASSIC_SCREEN, OpenXR::PointerLayer::state);
  }
  const Graphics::Scope scope;
  return headset().renderWorld(renderer_, zones, worldZones, device_.canvas());
}

void HeadsetCapture::drawWorldForEachEye(const FrameRects& rects, const Zones& zones) const {
  const Canvas& world = renderer_.worldCanvas();
  for (const int eye : {0, 1}) {
    const Rect box = eyeBox(rects.view, eye);
    const double scale = scaleToFit(world.size(), box);
    renderer_.blitCanvas({centredIn(box, world.size(), scale), {scale, scale}, {scale, scale}, box, rects.dpi}, world,
                         zones);
  }
}

// Offers the flat field first and then the single depths. A battle that cannot draw layers is
// complete with the flat field alone.
bool HeadsetCapture::captureBattle() {
  const Graphics::Scope scope;
  startOn(field_.fit(BATTLE_FIELD));
  // Drawn unscaled on a surface of 160 by 96, so the rows of the canvas below 96 fall away.
  Graphics::draw(renderer_.canvas());
  Graphics::flush();
  if (!headset().captureBattle(BATTLE_FIELD)) return false;
  if (!drawsLayers(battle())) return true;
  bool taken = true;
  for (const BattleLayer layer : {BattleLayer::enemy, BattleLayer::attack, BattleLayer::player, BattleLayer::hud}) {
    startOn(depths_[static_cast<size_t>(layer)].fit(BATTLE_FIELD));
    drawLayer(battle(), layer);
    Graphics::flush();
    // Does not stop at a refusal: the remaining layers are still offered, but the whole then
    // counts as not taken.
    taken &= headset().captureBattleLayer(layer, BATTLE_FIELD);
  }
  return taken;
}

bool HeadsetCapture::capturePanel(const Zones& zones, bool chatOnly) {
  // An interface of 160 by 144 makes a panel of 640 by 576.
  const Size size{PANEL_SCALE * renderer_.uiSize().width, PANEL_SCALE * renderer_.uiSize().height};
  const Graphics::Scope scope;
  startOn(panel_.fit(size));
  if (!chatOnly && battle().absent()) {
    drawInterfaceWithSprites(zones, PANEL_SCALE, size);
  } else if (!chatOnly) {
    // The rows of the field are left to the depths, or they would be seen twice.
    const double top = PANEL_SCALE * BATTLE_FIELD.height;
    // The field ends at 4 * 96 = 384, so the rows above that stay transparent on the panel.
    Graphics::setScissor(Rect{0, top, 1.0 * size.width, size.height - top});
    Graphics::draw(renderer_.canvas(), {0, 0, PANEL_SCALE, PANEL_SCALE});
    // Lifted again, because chat and pointer may lie anywhere on the panel.
    Graphics::setScissor(std::nullopt);
  }
  if (renderer_.vrChat) {
    const Graphics::Scope chatScope;
    renderer_.vrChat(size);
  }
  // Comes after the chat so that the pointer lies on top, and before the capture so that it is
  // included.
  drawPointerOn(size, chatOnly ? OpenXR::PointerLayer::chat : OpenXR::PointerLayer::panel);
  return headset().captureUI(size, true);
}

// Needs the panel that capturePanel has just drawn in the same frame.
void HeadsetCapture::drawPanelForEachEye(const FrameRects& rects, const Zones& zones, bool overBattle) const {
  const Canvas& panel = panel_.canvas();
  for (const int eye : {0, 1}) {
    const Rect box = eyeBox(rects.view, eye);
    // A panel of 640 by 576 in an eye of 960 by 1080 fits at 1.5 and is drawn at 1.5 * 0.62 =
    // 0.93.
    const double scale = FALLBACK_SHARE * scaleToFit(panel.size(), box);
    const Point origin = centredIn(box, panel.size(), scale);
    // In battle the panel is transparent over the field, so the whole interface goes beneath it.
    // The panel has PANEL_SCALE pixels for each of the interface's, hence the factor: 0.93 * 4 =
    // 3.72 makes both the same size.
    if (overBattle) blitInterface(zones, scale * PANEL_SCALE, origin, box, rects.dpi);
    const Graphics::Scope scope;
    Graphics::setScissor(box);
    Graphics::draw(panel, {origin.x, origin.y, scale, scale});
  }
}

void HeadsetCapture::captureInterface(const FrameRects& rects, const Zones& zones) {
  const bool chatOnly = headset().inWorldUI();
  // Within the headset's own world only chat needs a panel; without chat there is nothing to
  // capture.
  if (chatOnly && !renderer_.vrChat) return;
  const bool inBattle = !chatOnly && !battle().absent();
  const bool battleTaken = !inBattle || captureBattle();
  // capturePanel stands first so that it runs even after a refused battle, since the fallback
  // draws from its surface.
  if (!capturePanel(zones, chatOnly) || !battleTaken) drawPanelForEachEye(rects, zones, inBattle);
}

}  // namespace kirvane
