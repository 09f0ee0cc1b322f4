/*
 * Looks down the stack for a wide battle under the screen and, if there is one, moves or widens
 * the box to suit; otherwise the usual place is returned unchanged.
 */
#include "ui/widgets/BoxPlace.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"

namespace kirvane {

namespace {

enum class Ground { other, wideBattle, coveredWideBattle };

// A page in between has its boxes where they always are.
Ground groundOf(const StateStack& stack, const Table& screen) {
  Ground battle = Ground::wideBattle;
  for (int below = positionIn(stack.states(), screen) - 1; below >= 1; below--) {
    const Table ground = stack.at(below);
    // The flags are read before the layout, so the battle screen itself can count as covered too.
    if (flag(ground, "coversBattle"_n) || flag(ground, "blankForAskName"_n)) battle = Ground::coveredWideBattle;
    if (ask(ground, "isWideBattleLayout"_n).value_or(Values{})[0].truthy()) return battle;
    if (flag(ground, "isOpaque"_n)) break;
  }
  return Ground::other;
}

}  // namespace

TileBox BoxPlace::of(const Game& game, const Table& screen, const TileBox& usual) {
  const Ground ground = groundOf(game.stack(), screen);
  if (ground == Ground::other) return usual;
  constexpr int MARGIN = (TALK.tw - TileBox::COLUMNS) / 2, SMALL = 12;
  TileBox place = usual;
  if (usual.tw == TileBox::COLUMNS && usual.ty + usual.th == TileBox::ROWS)
    place = TALK;
  else if (usual.tw > SMALL)
    place.tw = std::max(usual.tw, STATUS.tw);
  const bool isBeside = usual.tw <= SMALL && ground == Ground::wideBattle;
  // MARGIN turns wide tiles into console tiles. A box 6 wide beside the status starts at wide tile
  // 23 - 6 = 17, so tx is 17 - MARGIN.
  place.tx = (isBeside ? STATUS.tx : TALK.tw) - place.tw - MARGIN;
  return place;
}

}  // namespace kirvane
