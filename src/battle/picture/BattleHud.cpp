/*
 * Draws the boxes of both battlers and the rows of party balls at fixed places of the classic
 * screen, reading one BattleMoment. drawHUDs decides which parts are due; the smaller methods then
 * place name, level or status, bar and numbers. Black is set once for the text, and whatever needs
 * another colour or a shift opens a scope of its own, so that the next piece starts from the old
 * state.
 */
#include "battle/picture/BattleHud.h"

#include "base/text/Format.h"
#include "battle/flow/BattleRules.h"
#include "battle/picture/FixedSheets.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/HpDrain.h"
#include "core/Timing.h"
#include "display/headset/OpenXR.h"
#include "host/graphics/DrawnByMod.h"
#include "render/font/Font.h"

namespace kirvane {
namespace {

constexpr double HUD_TILE = 8;
constexpr int UPRIGHT = 0x73, ENEMY_CORNER = 0x74, ENEMY_RULE_END = 0x78;

// The order is that of the balls in the sheet: drawPartyBall multiplies the value by 8, so that
// fainted is cut out at x = 16. A new value needs its picture at the same place.
enum class PartyBall { healthy, ailing, fainted, empty };

void drawPartyBall(PartyBall ball, Point at) {
  const Image sheet = FixedSheets::balls();
  if (!sheet) return;
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  Graphics::draw(sheet, {HUD_TILE * static_cast<int>(ball), 0, HUD_TILE, HUD_TILE}, {at.x, at.y});
}

void drawRule(int leftEnd, int rightEnd, Point at) {
  constexpr int LENGTH = 10;
  // Ten tiles with an end piece on either side. From x = 8 the last one starts at 80, and the rule
  // ends at 88.
  for (int tile = 0; tile < LENGTH; tile++)
    HudTiles::tile(tile == 0 ? leftEnd : tile == LENGTH - 1 ? rightEnd : HudTiles::LINE, at.x + HUD_TILE * tile, at.y);
}

void drawEnemyChrome() {
  HudTiles::tile(UPRIGHT, 8, 16);
  drawRule(ENEMY_CORNER, ENEMY_RULE_END, {8, 24});
}

void drawPlayerChrome() {
  HudTiles::tile(UPRIGHT, 144, 80);
  drawRule(HudTiles::HALF_ARROW, HudTiles::CORNER, {72, 88});
}

// Short names stand further in. Gives where it ends.
double drawName(const Battler& battler, Point at) {
  const std::string name = battler.name();
  const size_t glyphs = Font::split(name).size();
  // Counted in glyphs, not bytes. With `at.x` 8, a name of two glyphs starts at 24, one of four at
  // 16 and one of five at 8.
  const double x = at.x + HUD_TILE * (glyphs <= 2 ? 2 : glyphs <= 4 ? 1 : 0);
  return x + Font::draw(name, x, at.y);
}

}  // namespace

void BattleHud::drawHUDs() const {
  // No box is drawn until the pictures have come all the way in.
  if (now_.slide != 0) return;
  const Graphics::Scope scope;
  Graphics::setColor(BLACK);
  if (now_.enemyStatusShows()) drawEnemyStatus();

  const Table enemyParty = now_.battle.lineup().enemyParty();
  const bool opening = now_.scenery.introBalls();
  if ((now_.scenery.showEnemyBalls() && !enemyParty.absent()) || (opening && now_.enemyBringsParty())) {
    drawEnemyChrome();
    // The enemy's row runs to the left: the first member is at 64, the second at 56. The player's
    // runs to the right from 88.
    drawBallRow(enemyParty, {64, 16}, -HUD_TILE);
  }
  if (opening) {
    drawPlayerChrome();
    drawBallRow(now_.battle.playerPartyView(), {88, 80}, HUD_TILE);
  }
  if (now_.playerStatusShows()) drawPlayerStatus();
}

void BattleHud::drawVRHUDBackplates() const {
  constexpr Rect ENEMY_PLATE{0, 0, 88, 33}, PLAYER_PLATE{71, 54, 89, 42}, SAFARI_PLATE{80, 64, 80, 24};
  constexpr Color ON_A_DESKTOP{1, 1, 1, 0.94f}, SPATIAL{0.36f, 0.68f, 0.94f, 0.94f}, FLAT{0.04f, 0.16f, 0.36f, 0.94f};
  if (!now_.statusVisible) return;
  const Color color = !headset().isQuestBuild() ? ON_A_DESKTOP : headset().battleUI() == "spatial" ? SPATIAL : FLAT;
  if (now_.enemyStatusShows()) Graphics::fill(ENEMY_PLATE, color);
  // The player's plate gives way while moves are chosen. The branch below is then tested too, but
  // does not apply, because in a safari playerStatusShows is false to begin with.
  if (now_.playerStatusShows() && now_.phase != BattlePhase::MOVE_SELECT && now_.phase != BattlePhase::MIMIC_SELECT)
    Graphics::fill(PLAYER_PLATE, color);
  else if (now_.battle.variant().isSafari())
    Graphics::fill(SAFARI_PLATE, color);
}

void BattleHud::drawEnemyStatus() const {
  const Battler enemy = now_.battle.enemy();
  const bool caught = now_.battle.presentation().layout().caughtMarkerVisible();
  const Graphics::Scope scope;
  // Only the enemy's box moves by this offset; the scope ends the shift before the player's is
  // drawn.
  Graphics::translate(now_.effects.fx().enemyHudOffset(), 0);
  const double nameEnd = drawName(enemy, {8, 0});
  if (caught) drawPartyBall(PartyBall::healthy, {nameEnd, 0});
  drawLevelOrStatus(enemy, {32, 8}, HUD_TILE);
  drawBar(enemy, 2, 2, {.type = BarType::enemy, .grayFill = now_.colors.has_value()});
  drawEnemyChrome();
}

void BattleHud::drawPlayerStatus() const {
  const Battler player = now_.battle.player();
  drawName(player, {80, 56});
  drawLevelOrStatus(player, {112, 64}, HUD_TILE);
  drawBar(player, 10, 9, {.type = BarType::player, .grayFill = now_.colors.has_value()});
  drawNumbers(player, {88, 80});
  drawPlayerChrome();
}

void BattleHud::drawBallRow(const Table& party, Point first, double step) const {
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  if (!drawnByMod(now_.battle, "drawBallRow"_n, party, first, step)) drawBalls(party, first, step);
}

void BattleHud::drawBalls(const Table& party, Point first, double step) {
  for (int slot = 0; slot < Party::MAX; slot++) {
    // Tables count from 1. A slot past the end of the party gives an absent member, and so an
    // empty ball.
    const Monster member(party.get(slot + 1));
    // The order decides: a member that has fainted and also has a status shows as fainted.
    drawPartyBall(member.absent()      ? PartyBall::empty
                  : member.isFainted() ? PartyBall::fainted
                  : member.status()    ? PartyBall::ailing
                                       : PartyBall::healthy,
                  {first.x + slot * step, first.y});
  }
}

void BattleHud::drawLevelOrStatus(const Battler& battler, Point at, double statusInset) const {
  if (const auto status = battler.shownStatus()) {
    // The label is worked out from a monster, but the status on show need not be the one that the
    // battler has by now. So a blank monster carries it to the rules, and where they have no label
    // the status itself is written.
    Monster asShown(Table::make());
    asShown.status(*status);
    Font::draw(now_.battle.rules().statusLabel(asShown).value_or(*status), at.x + statusInset, at.y);
    return;
  }
  HudTiles::tile(HudTiles::LEVEL, at.x, at.y);
  Font::draw(std::to_string(battler.mon().level()), at.x + HUD_TILE, at.y);
}

void BattleHud::drawBar(const Battler& battler, int tx, int ty, HPBarStyle style) const {
  const Monster mon = battler.mon();
  style.grayFill = style.grayFill || now_.mono;
  // A pixel length that is set goes first; otherwise it is worked out from the number on show, so
  // that bar and digits agree. The maximum is held at 1 or more, so that a zero does not enter the
  // ratio.
  style.pixels =
      battler.shownPx().value_or(Timing::hpBarPixels(HpDrain::shownNumber(battler), std::max(1, mon.maxHp())));
  HudTiles::drawHPBar(now_.data, tx, ty, mon, style);
}

void BattleHud::drawNumbers(const Battler& battler, Point at) {
  // Both numbers are padded to three places, which keeps the slash still while HP falls: 7 of 45
  // gives "  7/ 45". A number below zero is written as 0.
  Font::draw(formatText("%3d/%3d", std::max(0, HpDrain::shownNumber(battler)), battler.mon().maxHp()), at.x, at.y);
}

}  // namespace kirvane
