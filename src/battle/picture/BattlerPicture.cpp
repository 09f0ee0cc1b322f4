/*
 * Draws the two sides of the classic battle screen for one frame, reading the moment it was given
 * and changing nothing in it. Each side first looks for a person's picture, and goes on to the
 * monster when there is none to show. The variant is chosen by picImage, the place and scale come
 * from PicPlacement, and a monster that is not changing size passes through drawBattlerPic. That
 * one settles which state wins, such as sinking, a substitute, a fade or a motion. The motions
 * themselves are advanced elsewhere, so drawing twice gives the same picture.
 */
#include "battle/picture/BattlerPicture.h"

#include <algorithm>

#include "battle/picture/Clipping.h"
#include "battle/picture/FixedSheets.h"
#include "battle/picture/PicPlacement.h"
#include "battle/picture/Presentation.h"
#include "core/Timing.h"

namespace kirvane {
namespace {

// A picture moves by whole tiles, of which it has seven each way.
constexpr int PIC_TILE = 8, PIC_TILES = 7;
// What a moving picture keeps to, so that it never covers a HUD or the text.
constexpr Rect PLAYER_WINDOW{0, 0, 80, 96}, ENEMY_WINDOW{88, 0, 72, 56};

// A scale of zero, as at the start of growing, draws nothing.
void drawScaled(const Image& image, Point at, double scale) {
  if (scale > 0) Graphics::draw(image, {at.x, at.y, scale, scale});
}

// What has gone below its ground line is not seen.
void drawSunk(const Image& image, Point at, double scale, double depth) {
  // The depth is in screen pixels, so it is divided by the scale to find how many source rows are
  // lost. With 28 rows at scale 2 and a depth of 8, 24 rows are left; they start 8 lower and still
  // end 56 below the top, on the ground line.
  const double rows = image.height() - std::floor(depth / scale);
  if (rows > 0) Graphics::draw(image, {0, 0, 1.0 * image.width(), rows}, {at.x, at.y + depth, scale, scale});
}

void drawRisen(const Image& image, Point at, double scale, int tiles) {
  // The product is taken before the division, so that 3 tiles of a 56-row picture give 24 rows and
  // leave 32 out above them.
  const double rows = image.height() * tiles / PIC_TILES, above = image.height() - rows;
  if (rows > 0)
    Graphics::draw(image, {0, above, 1.0 * image.width(), rows}, {at.x, at.y + above * scale, scale, scale});
}

void drawSquished(const Image& image, Point at, double scale, int tiles) {
  // Only the width shrinks, and half of what is lost is added on the left to keep the middle
  // still. A picture 56 wide at 5 tiles becomes 40 wide and starts 8 further right.
  const double part = 1.0 * tiles / PIC_TILES;
  if (tiles > 0) Graphics::draw(image, {at.x + image.width() * scale * (1 - part) / 2, at.y, scale * part, scale});
}

// Gives the shift in pixels at frame t. Sideways slides are multiplied by outward, -1 for the
// player and 1 for the enemy, so each leaves by its own edge. Motions that change the shape or the
// visibility of a picture have no shift here and are handled in drawInMotion.
Point offsetInMotion(PicMotion motion, int t, int outward) {
  // The step just begun counts at once, so frame 0 is already one tile away; the cap stops the
  // slide at its full distance.
  const auto tiles = [](int begun, int most) { return 1.0 * PIC_TILE * std::min(begun + 1, most); };
  switch (motion) {
    case PicMotion::slideOff:
      return {outward * tiles(t / 3, 8), 0};
    case PicMotion::slideHalf:
      // Reaches 32 pixels at frame 12 and waits there. PicFx::advance leaves the same 32 as a
      // lasting offset, so the picture does not jump when the motion ends.
      return {outward * tiles(t / 4, 4), 0};
    case PicMotion::slideDown:
      return {0, tiles(t / 3, PIC_TILES)};
    case PicMotion::slideDownHide:
      return {0, 2.0 * PIC_TILE * (t / 8 + 1)};
    case PicMotion::bounce:
      // Sinks a tile every 3 frames and starts again from the top after 21.
      return {0, tiles(t % 21 / 3, PIC_TILES)};
    case PicMotion::shakeBF:
      return {t / 3 % 2 ? 1.0 * PIC_TILE : -PIC_TILE, 0};
    default:
      return {};
  }
}

}  // namespace

void BattlerPicture::drawPicsLayer(Sides sides) const {
  constexpr double TYPE_BOX_TOP = 64, COPY_BOX_TOP = 56;
  // Declared out here so that the clip outlasts the condition and holds for both sides, until the
  // function returns.
  std::optional<Clipping> aboveMenu;
  if (now_.bottomVisible && (now_.phase == BattlePhase::MOVE_SELECT || now_.phase == BattlePhase::MIMIC_SELECT))
    aboveMenu.emplace(
        Rect{0, 0, BattleLayout::CLASSIC.width, now_.phase == BattlePhase::MOVE_SELECT ? TYPE_BOX_TOP : COPY_BOX_TOP});
  if (sides != Sides::player) drawEnemySide();
  if (sides != Sides::enemy) drawPlayerSide();
}

// The slide is subtracted here and added to the player's back, so the two sides come in from
// opposite directions and rest where it reaches 0.
void BattlerPicture::drawEnemySide() const {
  const auto slotOf = [this](const Picture& picture) {
    const Point slot = PicPlacement::enemyPicXY(picture->image.size());
    return Point{slot.x - now_.slide + shake_.x, slot.y + shake_.y};
  };
  // A trainer who is shown takes the place of the monster. If the picture cannot be had, the
  // monster gets its turn.
  if (const Picture trainer = now_.scenery.showEnemyTrainer() ? picImage(now_.scenery.trainerPic()) : nullptr) {
    const Point at = slotOf(trainer);
    return drawScaled(trainer->image, {at.x + now_.effects.picOffset(SlideSlot::foe), at.y}, 1);
  }

  const Battler enemy = now_.battle.enemy();
  if (now_.scenery.enemyHidden() || now_.scenery.enemySendingOut() || fxHidden(enemy)) return;
  const Picture picture = picImage(enemy.sprite());
  if (!picture) return;
  // A monster growing out of its ball is drawn plainly, without the faint, substitute and effect
  // checks of drawBattlerPic.
  const auto stage = now_.battle.presentation().sendOuts().growInScale(enemy);
  const double scale = PicPlacement::resolveBattleScale(now_.data, Side::front, picture->path, enemy.mon().species()) *
                       stage.value_or(1);
  const Point at = PicPlacement::frontPlacement(slotOf(picture), picture->image.size(), scale);
  stage ? drawScaled(picture->image, at, scale) : drawBattlerPic(enemy, picture->image, at, scale);
}

// Unlike the enemy's, a back picture is placed with its blank border taken into account, and its
// scale also decides where it stands.
void BattlerPicture::drawPlayerSide() const {
  const auto placeOf = [this](const Picture& picture, double scale, double right) {
    const Point at = PicPlacement::backPlacement(picture->image.height(), picture->padBottom, picture->padLeft, scale);
    return Point{at.x + right + shake_.x, at.y + shake_.y};
  };
  if (const Picture back = now_.scenery.showPlayerBack() ? picImage(now_.scenery.playerBackPic()) : nullptr) {
    const double scale = PicPlacement::resolveBattleScale(now_.data, Side::back, back->path, "");
    return drawScaled(back->image, placeOf(back, scale, now_.slide + now_.effects.picOffset(SlideSlot::back)), scale);
  }

  const Battler player = now_.battle.player();
  if (!now_.playerHasMonsterOut() || now_.scenery.sendingOut() || fxHidden(player)) return;
  const Picture picture = picImage(player.sprite());
  if (!picture) return;
  const Image& image = picture->image;
  const double scale = PicPlacement::resolveBattleScale(now_.data, Side::back, picture->path, player.mon().species());
  const SendOuts& sendOuts = now_.battle.presentation().sendOuts();
  const auto growing = sendOuts.growInScale(player), shrinking = sendOuts.shrinkOutScale(player);
  if (!growing && !shrinking)
    return drawBattlerPic(player, image, placeOf(picture, scale, now_.effects.picOffset(SlideSlot::playerMon)), scale);

  // About its middle at full size, with its feet on the ground.
  const double stage = growing ? *growing : *shrinking;
  // Keeps a smaller stage centred on the full width: 64 pixels at stage 0.5 are moved in by 16.
  // Shrinking adds one more tile, giving 24. The height is placed separately, at the reduced
  // scale.
  const double inset = (shrinking ? PIC_TILE : 0) + image.width() * scale * (1 - stage) / 2;
  drawScaled(image, {placeOf(picture, scale, inset).x, placeOf(picture, scale * stage, 0).y}, scale * stage);
}

// The order matters: a grey canvas is coloured afterwards, so it must get grey even during a
// blackout or the opening slide. Null tells the callers to draw nothing.
BattlerPicture::Picture BattlerPicture::picImage(const Value& handle) const {
  const Picture picture = BattlePictures::of(handle);
  if (!picture) return nullptr;
  if (now_.mono || ground_ == Ground::grayCanvas) return BattlePictures::grayImage(picture);
  if (now_.scenery.blackedOut() || now_.slide > 0) return BattlePictures::blackImage(now_.data, picture);
  return BattlePictures::fadeImage(picture, now_.shades);
}

// While the battler blinks it is gone for frames 0 to 4 of every ten and seen for 5 to 9. Both
// sides ask this before choosing a picture, so a substitute doll blinks too.
bool BattlerPicture::fxHidden(const Battler& battler) const {
  return now_.effects.fx().blinks(battler) && now_.frame % 10 < 5;
}

// The first state that applies wins. Sinking must come before the fainted check, which would
// otherwise hide the fall.
void BattlerPicture::drawBattlerPic(const Battler& battler, const Image& image, Point at, double scale) const {
  // The count runs down from FAINT_SLIDE, so the depth begins at 0. Multiplying by the scale makes
  // large and small pictures lose the same number of source rows per frame.
  if (const int left = now_.effects.fx().faintFramesLeft(battler))
    return drawSunk(image, at, scale, std::max(0, Timing::FAINT_SLIDE - left) * Timing::FAINT_SLIDE_STEP * scale);
  if (battler.fainted()) return;
  if (battler.substituteHP()) return drawSubstituteDoll(battler);

  const PicFx fx = now_.effects.picFx(battler);
  // A fade outranks hiding, minimizing and motion, and draws at the resting place without the
  // effect's offset.
  if (const auto fade = fx.fade()) {
    const Graphics::Scope scope;
    Graphics::setColor({1, 1, 1, static_cast<float>(std::clamp(*fade, 0.0, 1.0))});
    return drawScaled(image, at, scale);
  }
  if (fx.hidden()) return;
  if (fx.minimized()) return drawMinimizedBlob(battler, at);
  if (fx.motion() == PicMotion::none && fx.offset() == Point{}) return drawScaled(image, at, scale);
  drawInMotion(battler, image, at, scale);
}

// Adds the motion's shift to the lasting offset of the effect, then picks the way of drawing that
// the motion needs.
void BattlerPicture::drawInMotion(const Battler& battler, const Image& image, Point at, double scale) const {
  std::optional<Clipping> window;
  if (ground_ != Ground::wideRegion) window.emplace(battler.isPlayer() ? PLAYER_WINDOW : ENEMY_WINDOW);
  const PicFx fx = now_.effects.picFx(battler);
  const PicMotion motion = fx.motion();
  const int t = std::clamp(fx.elapsed(), 0, 255);
  const Point moved = offsetInMotion(motion, t, battler.isPlayer() ? -1 : 1);
  const double x = at.x + fx.offset().x + moved.x, down = fx.offset().y + moved.y;

  // Out of sight for the first 5 frames, seen for the next 5, and so on.
  if (motion == PicMotion::blink && t / 5 % 2 == 0) return;
  // Goes through 5, 3 and 1 tiles, 6 frames each. From frame 18 it is -1, for which drawSquished
  // draws nothing.
  if (motion == PicMotion::squish) return drawSquished(image, at, scale, PIC_TILES - 2 * (t / 6 + 1));
  // Any downward shift is cut at the ground line, while an upward one, being negative, moves the
  // whole picture.
  if (down > 0) return drawSunk(image, {x, at.y}, scale, down);
  if (motion == PicMotion::slideUp) return drawRisen(image, {x, at.y}, scale, std::min(PIC_TILES, (t + 1) / 2));
  drawScaled(image, {x, at.y + down}, scale);
}

// It belongs to the background, so it has the colours of where it stands, and fades with them.
void BattlerPicture::drawSubstituteDoll(const Battler& battler) const {
  constexpr double SIDE = 16;
  const Image sheet = FixedSheets::doll();
  if (!sheet) return;
  const bool seenFromBehind = battler.isPlayer();
  // A fixed place for each side: the doll follows neither the picture's scale nor its offset or
  // the shake.
  const int x = seenFromBehind ? 32 : 112, y = seenFromBehind ? 72 : 32;
  const Graphics::Scope scope;
  if (now_.colors && ground_ != Ground::grayCanvas)
    now_.colors->paintWith(now_.colors->zoneColorsAt(x, y), now_.shades);
  Graphics::draw(sheet, {0, seenFromBehind ? SIDE : 0, SIDE, SIDE}, {1.0 * x, 1.0 * y});
}

void BattlerPicture::drawMinimizedBlob(const Battler& battler, Point at) const {
  constexpr Point INSET{24, 34};
  // Runs of pixels as x, y, width and height, one row high each. The last two share a row and
  // leave a gap between them.
  constexpr Rect MINIMIZED_ROWS[] = {{3, 0, 2, 1}, {2, 1, 4, 1}, {1, 2, 6, 1},
                                     {2, 3, 4, 1}, {2, 4, 1, 1}, {5, 4, 1, 1}};
  // The last of the four colours of this monster's zone, or plain black where there are no colours
  // or they are applied later.
  const Color ink =
      now_.colors && ground_ != Ground::grayCanvas
          ? drawColor((*now_.colors)[battler.isPlayer() ? ZoneColors::playerMon : ZoneColors::enemyMon][3])
          : BLACK;
  for (const Rect& run : MINIMIZED_ROWS)
    Graphics::fill({at.x + INSET.x + run.x, at.y + INSET.y + run.y, run.width, run.height}, ink);
}

}  // namespace kirvane
