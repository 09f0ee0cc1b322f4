/*
 * Draws one frame of a battle, either through the wide layout or by the classic path. The classic
 * path takes a single BattleMoment, so that its layers agree on the state, and goes one of two
 * ways. In colour, boxes and text go into a grey canvas that is perhaps bent by the wave and then
 * coloured zone by zone, before pictures and animation go on top. Flat, it all goes straight to
 * the screen. The canvases are made on the first need and stay until release().
 */
#include "battle/picture/BattleFrame.h"

#include "base/ForAWhile.h"
#include "battle/picture/BattleHud.h"
#include "battle/picture/BattlerPicture.h"
#include "battle/picture/Clipping.h"
#include "battle/picture/Presentation.h"
#include "battle/picture/TextArea.h"
#include "battle/picture/WideBattle.h"
#include "display/headset/OpenXR.h"
#include "hooks/Runtime.h"
#include "host/graphics/DrawnByMod.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

constexpr Size SCREEN = BattleLayout::CLASSIC;
constexpr Rect ABOVE_TEXT{0, 0, SCREEN.width, 96};

// Inside a Graphics::Scope.
void beginCanvas(const Canvas& canvas, const Color& cleared = WHITE) {
  // The reset comes first so that a shift set by the caller, as drawHudLayer has one, does not
  // also move what goes into the canvas.
  Graphics::reset();
  Graphics::setTarget(canvas);
  Graphics::clear(cleared);
}

}  // namespace

void BattleFrame::draw() {
  if (!battle_.presentation().layout().wideLayout()) return drawClassic();
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  // The mods' overlay follows only where the wide layout reports that it drew; drawClassic sees to
  // its own.
  if (WideBattle(BattleMoment(battle_, colorMode())).draw()) drawOverlayOfMods();
}

void BattleFrame::drawClassic() {
  if (drawnByMod(battle_, "drawClassic"_n)) return;
  const ForAWhile<bool> drawing(drawing_, true);
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  if (battle_.scenery().blankForAskName()) return Graphics::fill(Rect::of(SCREEN));
  const BattleMoment now(battle_, colorMode());
  now.colors ? drawColored(now) : drawFlat(now);
  now.drawFlash(SCREEN);
  drawOverlayOfMods();
}

bool BattleFrame::colorMode() {
  if (colorFxReady_) return *colorFxReady_;
  // Set before the attempt, so that a failure is remembered and not tried again each frame. Only
  // release() makes the question open again.
  colorFxReady_ = false;
  if (PaletteFX::pack(battle_.data()).absent() || !PaletteFX::shader()) return false;
  try {
    // Both are made as locals first: if the second one throws, neither member has been touched.
    const Canvas background(SCREEN.width, SCREEN.height), wave(SCREEN.width, SCREEN.height);
    bgCanvas_ = background;
    waveCanvas_ = wave;
    colorFxReady_ = true;
  } catch (const Error&) {
    // The graphics card has no room: this battle is drawn flat.
  }
  return *colorFxReady_;
}

// A hook may end the battle while it is drawn: the frame needs its canvases to the end, and they go with the battle.
void BattleFrame::release() {
  if (drawing_) return;
  colorFxReady_.reset();
  bgCanvas_ = waveCanvas_ = vrHUDGrayCanvas_ = {};
}

// The wave bends the pictures too, so for as long as it runs they are a part of the background.
void BattleFrame::drawColored(const BattleMoment& now) {
  // The zone pass lays down a canvas that was cleared to white, so it has to come before the
  // pictures and the animation, or it would cover them. With a wave the pictures are already
  // inside the canvas, in greys, and are not drawn a second time.
  const auto wave = now.effects.fx().wavePhase();
  const bool inDepths = headset().isActive();
  {
    const Graphics::Scope scope;
    beginCanvas(bgCanvas_);
    if (!inDepths) BattleHud(now).drawHUDs();
    TextArea(now).drawTextArea();
    if (wave && !inDepths) {
      const Clipping clip(ABOVE_TEXT);
      BattlerPicture(now, BattlerPicture::Ground::grayCanvas).drawPicsLayer();
    }
  }
  now.colors->drawZonePass(wave ? applyWavy(*wave) : bgCanvas_, now.shake, now.shades);
  if (inDepths) return;
  if (!wave) {
    // A shake downwards lowers the edge of the clip with the pictures: at a shake of 3 it lies at
    // 99 instead of 96, and no rows are lost at their feet. A shake upwards leaves it at 96.
    const Clipping clip({0, 0, ABOVE_TEXT.width, ABOVE_TEXT.height + std::max(0.0, now.shake.y)});
    BattlerPicture(now, BattlerPicture::Ground::classic, now.shake).drawPicsLayer();
  }
  drawAnimLayer(now);
}

void BattleFrame::drawFlat(const BattleMoment& now) const {
  // The paper is filled before the shift, so that a shake does not bare a strip at the edge.
  Graphics::fill(Rect::of(SCREEN));
  const Graphics::Scope scope;
  Graphics::translate(now.shake.x, now.shake.y);
  if (!headset().isActive()) {
    BattlerPicture(now, BattlerPicture::Ground::classic).drawPicsLayer();
    BattleHud(now).drawHUDs();
    drawAnimLayer(now);
  }
  TextArea(now).drawTextArea();
}

void BattleFrame::drawVRSpatialLayer(const std::string& kind) {
  const ForAWhile<bool> drawing(drawing_, true);
  using Sides = BattlerPicture::Sides;
  const Graphics::Scope scope;
  const Clipping clip(ABOVE_TEXT);
  Graphics::setColor(WHITE);
  // In the headset itself the boxes go without the zones, and their bars bring their own colours.
  const BattleMoment now(battle_, colorMode() && !(kind == "hud" && headset().isQuestBuild()));
  // One call draws one kind, and a kind that is not known draws nothing.
  if (kind == "enemy" || kind == "player")
    BattlerPicture(now, BattlerPicture::Ground::classic, now.shake)
        .drawPicsLayer(kind == "enemy" ? Sides::enemy : Sides::player);
  if (kind == "attack") drawAnimLayer(now);
  if (kind == "hud") drawHudLayer(now);
}

void BattleFrame::drawHudLayer(const BattleMoment& now) {
  const auto drawBoxes = [&] {
    BattleHud(now).drawVRHUDBackplates();
    BattleHud(now).drawHUDs();
  };
  Graphics::translate(now.shake.x, now.shake.y);
  if (!now.colors) return drawBoxes();
  if (!vrHUDGrayCanvas_) vrHUDGrayCanvas_ = Canvas(ABOVE_TEXT.width, ABOVE_TEXT.height);
  {
    const Graphics::Scope scope;
    beginCanvas(vrHUDGrayCanvas_, TRANSPARENT);
    drawBoxes();
  }
  // The shake is in the translation already; given here as well, it would move the boxes twice.
  now.colors->drawZonePass(vrHUDGrayCanvas_, {}, now.shades);
}

const Canvas& BattleFrame::applyWavy(int phase) {
  static constexpr std::array<int, 32> WAVY_OFFSETS{0, 0, 0, 0, 0, 1,  1,  1,  2,  2,  2,  2,  2,  1,  1,  1,
                                                    0, 0, 0, 0, 0, -1, -1, -1, -2, -2, -2, -2, -2, -1, -1, -1};
  const Graphics::Scope scope;
  beginCanvas(waveCanvas_);
  for (unsigned line = 0; line < SCREEN.height; line++)
    Graphics::draw(bgCanvas_, {0, 1.0 * line, SCREEN.width, 1},
                   {1.0 * WAVY_OFFSETS[(line + phase) % WAVY_OFFSETS.size()], 1.0 * line});
  return waveCanvas_;
}

AnimSprites BattleFrame::animationSprites() const {
  const AnimPlayer* player = battle_.presentation().animPlayer();
  if (!player) return {};
  // A player that is there while the queue runs no animation leaves just the caught ball to show.
  if (!battle_.queueState().animPlaying()) return EffectFields(battle_.face()).lockedBall().sprites();
  return {player->sprites().begin(), player->sprites().end()};
}

void BattleFrame::drawAnimLayer(const BattleMoment& now) const {
  const AnimSprites sprites = animationSprites();
  // Without a player there are no sprites, so this check also guards the pointer that is used
  // below.
  if (sprites.empty()) return;
  AnimPlayer::Coloring coloring;
  if (now.colors)
    coloring = [&now](const AnimSprite& sprite, int x, int y) { return now.colors->animSpriteColors(sprite, x, y); };
  battle_.presentation().animPlayer()->drawSprites(sprites, coloring);
}

void BattleFrame::drawOverlayOfMods() const {
  if (!Runtime::wantsHook("battle.overlay"_n)) return;
  const Graphics::Scope scope;
  Runtime::call("battle.overlay"_n, [](const Values&) { return Values{}; }, {battle_.face()});
}

}  // namespace kirvane
