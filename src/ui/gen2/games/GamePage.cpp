/*
 * Takes stakes from the player's coin case, pays prizes back into it and draws the board that a
 * game's tile map describes. payOut spreads a prize over frames, so owed() falls while coins()
 * rises and a page can show both.
 */
#include "ui/gen2/games/GamePage.h"

#include "core/Assets.h"
#include "core/Strings.h"
#include "save/gen2/CoinCase.h"

namespace kirvane::gen2 {

GamePage::GamePage(Game& game, const Table& options, const Name& art, const ShadePalette& colors)
    : Show(game, options), colors_(colors), art_(game.data().table("gen2MenuGfx"_n).table(art)) {
  if (const std::string path = art_.get("tilemap"_n).text(); !path.empty())
    board_ = Assets::files().read(Assets::resolve(path)).valueOr("");
}

int GamePage::coins() const {
  return CoinCase::coins(save());
}

bool GamePage::stake(int coins) {
  if (!CoinCase::canAfford(save(), coins)) {
    then().say(Strings::get("Not enough coins\nfor that."));
    return false;
  }
  CoinCase::takeCoins(save(), coins);
  play("Sfx_Transaction");
  return true;
}

void GamePage::payOut(int coins) {
  const int framesPerCoin = coins > 50 ? 1 : 4;
  bool full = false;
  for (owed_ = coins; owed_ > 0 && !full; pause(framesPerCoin)) {
    // The sound comes every eight frames: at 4 frames a coin when owed_ is even, at 1 frame when
    // it is a multiple of 8. A prize of 50 still pays slowly, 51 fast. Once the case is at its
    // limit the rest is dropped.
    if (owed_-- * framesPerCoin % 8 == 0) play("Sfx_ReelPrize");
    full = CoinCase::giveCoins(save(), 1).atLimit;
  }
  owed_ = 0;
  if (full) then().say(Strings::get("Your COIN CASE is\nfull to the lid!"));
}

void GamePage::drawBoard(const TileBox& area) const {
  const TileSheet tiles(art_.get("sheet1"_n));
  for (int at = 0; at < std::min<int>(area.tw * area.th, board_.size()); at++)
    tiles.draw(static_cast<uint8_t>(board_[at]), area.tx + at % area.tw, area.ty + at / area.tw);
}

void GamePage::drawSurround(double width, double height, const Fit&) {
  fillSurround(width, height, drawColor(GbcPalette::color(colors_, 3)));
}

}  // namespace kirvane::gen2
