/*
 * Draws a battle on the wide surface: the field with both battlers, then the panels and windows.
 * The battlers and animations are drawn in the classic screen's coordinates and shifted into
 * place, while the boxes have tile positions of their own. When the HUD is extended and the battle
 * is on top of the stack, the boxes go through a separate pass of the renderer and their regions
 * are given anchors. `docked_` holds that choice for the frame and has to be set before the boxes
 * are drawn, because `anchorHUD` reads it.
 */
#include "battle/picture/WideBattle.h"

#include <algorithm>

#include "battle/picture/BattleFrame.h"
#include "battle/picture/BattleHud.h"
#include "battle/picture/BattlerPicture.h"
#include "battle/picture/Clipping.h"
#include "battle/picture/Presentation.h"
#include "battle/picture/TextArea.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "display/Renderer.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/TypeChart.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/widgets/Theme.h"

namespace kirvane {
namespace {

constexpr Size SURFACE = BattleLayout::WIDE;
constexpr double WIDE_TILE = 8;
constexpr Rect BATTLEFIELD{0, 0, SURFACE.width, 104};

struct SideRegion {
  Rect area;
  Point shift;  // of the classic screen's coordinates
};
// A region's area is on the wide surface; its shift leads there from classic coordinates. The
// player's shift takes the classic point 8, 96 to 28, 104, on the lower edge of the area.
constexpr SideRegion PLAYER_REGION{{0, 32, 160, 72}, {20, 8}}, FOE_REGION{{160, 0, 144, 104}, {136, 0}};

constexpr TileBox FOE_PANEL{0, 0, 16, 4}, PLAYER_PANEL{23, 7, 15, 5};
// The windows fill 38 tiles side by side, as 20 + 18 here and 28 + 10 for the moves. They begin at
// row 13, pixel 104, where the battlefield ends.
constexpr TileBox MESSAGE_WINDOW{0, 13, 38, 5}, PROMPT_WINDOW{0, 13, 20, 5}, COMMAND_WINDOW{20, 13, 18, 5};
constexpr TileBox ONLINE_LIST{18, 11, 20, 7};
constexpr TileBox MOVE_GRID{0, 13, 28, 5}, MOVE_DETAILS{28, 13, 10, 5};

Rect movedBy(Rect rect, Point by) {
  return {rect.x + by.x, rect.y + by.y, rect.width, rect.height};
}

}  // namespace

bool WideBattle::draw() {
  const Game& game = now_.battle.game();
  const BattleLayout& layout = now_.battle.presentation().layout();
  const bool extended = layout.extendedHUD() && game.hasRenderer();
  // The paper is filled in before the early return below, so a blank or covered battle still
  // leaves a plain surface, unless the extended world HUD is on.
  if (!(extended && layout.extendedWorldHUD()))
    Graphics::fill(Rect::of(SURFACE), now_.mono ? WHITE : PaletteFX::paperShade(now_.data));
  if (now_.scenery.blankForAskName() || isCovered()) return false;
  drawField();

  // Under another screen they stay where they are: that one is laid out for the surface, and is drawn onto it.
  docked_ = extended && game.stack().top().is(now_.battle.face());
  // The canvas that the pass returns has to be handed back when it ends.
  const Canvas surface = docked_ ? game.renderer().beginBattleHUDPass() : Canvas();
  drawBoxes();
  if (docked_) {
    // The flash is needed twice when docked: here over the boxes in their pass, and below over the
    // field.
    now_.drawFlash(SURFACE);
    game.renderer().endBattleHUDPass(surface);
  }
  now_.drawFlash(SURFACE);
  return true;
}

bool WideBattle::isCovered() const {
  const StateStack& stack = now_.battle.game().stack();
  // Positions count from 1 and 0 means not found, in which case the loop does not run and the
  // battle counts as uncovered.
  const int own = positionIn(stack.states(), now_.battle.face());
  for (int above = own + 1; own && above <= stack.count(); above++)
    if (flag(stack.at(above), "isOpaque"_n)) return true;
  return false;
}

void WideBattle::drawField() const {
  const BattlerPicture pictures(now_, BattlerPicture::Ground::wideRegion);
  const auto drawSide = [&](const SideRegion& region, void (BattlerPicture::*side)() const) {
    const Graphics::Scope scope;
    // The clip is set before the translation, so the shake has to be added to the area separately;
    // otherwise the picture would move against a fixed edge.
    const Clipping clip(movedBy(region.area, now_.shake));
    Graphics::translate(region.shift.x + now_.shake.x, region.shift.y + now_.shake.y);
    (pictures.*side)();
  };
  drawSide(PLAYER_REGION, &BattlerPicture::drawPlayerSide);
  drawSide(FOE_REGION, &BattlerPicture::drawEnemySide);

  if (now_.scenery.introBalls()) {
    const BattleHud hud(now_);
    // The opposite signs make the enemy's row run to the left from 88 and the player's to the
    // right from 216.
    if (now_.enemyBringsParty()) hud.drawBallRow(now_.battle.lineup().enemyParty(), {88, 40}, -WIDE_TILE);
    hud.drawBallRow(now_.battle.playerPartyView(), {216, 96}, WIDE_TILE);
  }

  Presentation& presentation = now_.battle.presentation();
  const AnimSprites sprites = presentation.frame().animationSprites();
  // This return has to stay ahead of the use of `animPlayer()`, which is null when the dataset has
  // no animations.
  if (sprites.empty()) return;
  const Point offset = animationOffset(sprites);
  const Graphics::Scope scope;
  const Clipping clip(BATTLEFIELD);
  Graphics::translate(offset.x, offset.y);
  presentation.animPlayer()->drawSprites(sprites);
}

void WideBattle::drawBoxes() const {
  const Graphics::Scope scope;
  Graphics::translate(now_.shake.x, now_.shake.y);
  Graphics::setColor(BLACK);
  if (now_.enemyStatusShows()) drawPanel(now_.battle.enemy(), FOE_PANEL, 80, Anchor::top);
  if (now_.playerStatusShows()) {
    drawPanel(now_.battle.player(), PLAYER_PANEL, 64, Anchor::bottom);
    BattleHud::drawNumbers(now_.battle.player(), {240, 80});
  }
  if (!now_.bottomVisible) return;
  drawWindows();
  // The message window's tiles also cover the command and move windows, so one anchor serves
  // whichever was drawn.
  anchorHUD(MESSAGE_WINDOW, Anchor::bottom);
  if (now_.phase == BattlePhase::ONLINE_MENU) anchorHUD(ONLINE_LIST, Anchor::bottom);
}

void WideBattle::drawPanel(const Battler& battler, const TileBox& box, double nameWidth, Anchor anchor) const {
  constexpr int BESIDE_BAR = 5;  // tiles: the border, the label and the end cap
  const Rect area = box.pixels();
  const BattleHud hud(now_);
  box.draw();
  // The foe's name starts at 8 and may take 80 pixels, ending at 88, exactly where the level
  // begins: 128 - 40.
  Font::draw(fitName(battler.name(), nameWidth), area.x + WIDE_TILE, area.y + WIDE_TILE);
  hud.drawLevelOrStatus(battler, {area.right() - 5 * WIDE_TILE, area.y + WIDE_TILE}, 0);
  // The bar takes what the panel's width leaves: 16 - 5 = 11 segments for the foe, 15 - 5 = 10 for
  // the player.
  hud.drawBar(battler, box.tx + 1, box.ty + 2, {.segments = box.tw - BESIDE_BAR});
  anchorHUD(box, anchor);
}

void WideBattle::drawWindows() const {
  const Cursors cursors = now_.battle.cursors();
  if (now_.phase == BattlePhase::MOVE_SELECT) return drawMoveGrid(cursors.moveIndex(), cursors.moveSwapIndex());
  if (now_.phase == BattlePhase::MIMIC_SELECT) return drawMoveGrid(cursors.mimicIndex(), std::nullopt);
  const bool atMenu = now_.phase == BattlePhase::MENU;
  if (atMenu && !now_.battle.variant().isSafari()) return drawCommandWindows();
  MESSAGE_WINDOW.draw();
  if (atMenu) TextArea(now_).drawSafariCommands({8, 160});
  if (now_.phase == BattlePhase::ONLINE_MENU) now_.battle.drawOnlineMenu(ONLINE_LIST);
  if (now_.messageShows()) TextArea(now_).drawMessage(288);
}

void WideBattle::drawCommandWindows() const {
  PROMPT_WINDOW.draw();
  COMMAND_WINDOW.draw();
  TextArea(now_).drawCommands({168, 232});
  if (now_.battle.variant().demo()) return;
  Font::draw(Strings::get("What will"), WIDE_TILE, TextArea::UPPER_LINE);
  // The limit of 112 leaves room for four more glyphs: 8 + 112 + 32 = 152, the inner edge of the
  // prompt window.
  Font::draw(fitName(now_.battle.player().name(), 112) + Strings::get(" do?"), WIDE_TILE, TextArea::LOWER_LINE);
}

void WideBattle::drawMoveGrid(int cursor, std::optional<int> marked) const {
  constexpr TextArea::Columns COLUMNS{8, 112};
  constexpr double DETAILS_X = 232;
  MOVE_GRID.draw();
  MOVE_DETAILS.draw();
  const std::vector<MoveSlot> moves = TextArea(now_).listedMoves();
  for (int slot = 1; slot <= std::ssize(moves); slot++) {
    const Point at = TextArea::gridPlace(slot, COLUMNS);
    // Names of up to 96 pixels just fit: the left ones run from 16 to 112, where the right
    // column's cursor stands, and the right ones from 120 to 216, up to the border.
    Font::draw(fitName(MoveDef::nameIn(now_.data, moves[slot - 1].id()), 96), at.x + WIDE_TILE, at.y);
    if (slot == cursor || slot == marked)
      Font::drawCode(slot == cursor ? Theme::cursor : Theme::cursorHollow, at.x, at.y);
  }

  // A cursor outside the list, as with an empty one, leaves the details box blank.
  if (cursor < 1 || cursor > std::ssize(moves)) return;
  const MoveSlot& slot = moves[cursor - 1];
  const MoveDef move = MoveDef::in(now_.data, slot.id());
  if (move.absent()) return;
  Font::draw(Strings::get("PP %2d/%2d", slot.pp(), slot.fullPp(move.pp())), DETAILS_X, TextArea::UPPER_LINE);
  Font::draw(fitName(TypeChart::displayName(move.type()), 64), DETAILS_X, TextArea::LOWER_LINE);
}

void WideBattle::anchorHUD(const TileBox& box, Anchor anchor) const {
  // A shake can push a box partly off the surface, so only the part still on it is anchored.
  const Rect region = intersection(movedBy(box.pixels(), now_.shake), Rect::of(SURFACE));
  if (docked_ && !region.empty()) now_.battle.game().renderer().setBattleUIAnchor(region, anchor);
}

PaletteZones WideBattle::zones() {
  // One zone covers the whole surface, and it carries a palette only when mono is forced.
  return {
      {PaletteFX::forcesMono() ? std::optional(PaletteFX::GRAYS) : std::nullopt, 0, 0, SURFACE.width, SURFACE.height}};
}

// Chooses a shift between those of the two regions by where the middle of the sprites lies. Up to
// 40 it is the player's, from 120 on the foe's; a middle of 80 is halfway and gives 78, 4.
Point WideBattle::animationOffset(std::span<const AnimSprite> sprites) {
  constexpr double OVER_PLAYER = 40, OVER_FOE = 120;
  if (sprites.empty()) return {};
  const auto [leftmost, rightmost] = std::ranges::minmax(sprites, {}, &AnimSprite::x);
  const double middle = (leftmost.left() + rightmost.left() + AnimSprite::SIDE) / 2.0;
  const double towardsFoe = std::clamp((middle - OVER_PLAYER) / (OVER_FOE - OVER_PLAYER), 0.0, 1.0);
  const auto blend = [towardsFoe](double player, double foe) {
    // Adding a half before `floor` rounds to whole pixels.
    return std::floor(player + (foe - player) * towardsFoe + 0.5);
  };
  return {blend(PLAYER_REGION.shift.x, FOE_REGION.shift.x), blend(PLAYER_REGION.shift.y, FOE_REGION.shift.y)};
}

std::string WideBattle::fitName(const std::string& text, double pixels) {
  const std::vector<GlyphSpan> glyphs = Font::split(text);
  const size_t fitting = Font::spansFitting(glyphs, pixels);
  if (fitting >= glyphs.size()) return text;
  // The last glyph that would fit gives way to the full stop. If 10 of 12 glyphs fit, 9 are kept
  // and the stop takes the tenth place.
  return text.substr(0, fitting ? glyphs[fitting - 1].from : 0) + ".";
}

}  // namespace kirvane
