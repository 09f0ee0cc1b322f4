/*
 * Draws a framed page of fixed words over a pale picture of the player, and finishes when A or B
 * is pressed. `render` is static and takes what it shows from the game, so `draw` only hands it
 * on. The order matters: frame, picture, then words, each over the last.
 */
#include "ui/ending/Diploma.h"

#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "render/PictureCache.h"
#include "render/SpriteRenderer.h"
#include "render/font/Font.h"
#include "ui/field/card/CardFrame.h"
#include "ui/widgets/Portrait.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// The player stands behind the words, a shade lighter than usual.
Portrait watermark(const Table& data) {
  // The two lightest shades both turn white and the darkest is 85 instead of black, so words
  // across the picture stay readable.
  constexpr ShadePalette LIGHTER{{{255, 255, 255}, {255, 255, 255}, {170, 170, 170}, {85, 85, 85}}};
  static PictureCache pictures;
  const Value named = Data(data).field().table("title"_n).get("player"_n);
  const std::string usual = named.text(Table(named).get("path"_n).text("assets/generated/title/player.png"));
  const SpritePath source =
      Sprites::playerPic(usual, Table::make({{"side"_n, "front"}, {"kind"_n, "diploma"}, {"data"_n, data}}));
  if (!source.path) return {};
  const std::string& path = *source.path;
  if (source.trueColor) return {pictures.optionalFile(path), true};
  // The suffix keeps this pale copy apart from a picture cached under the plain path.
  return {pictures.tryGet(path + "#diploma", [&] { return SpriteRenderer::obpImage(path, {LIGHTER, "diploma"}); })};
}

}  // namespace

void Diploma::update(double) {
  if (pressedAOrB()) finish();
}

void Diploma::render(const Game& game) {
  constexpr TileBox WHOLE{0, 0, TileBox::COLUMNS, TileBox::ROWS};
  constexpr Point PLAYER{115, 80};
  drawCardFrame(WHOLE);
  // Cut off where the frame's last column and row begin, because it is drawn after the frame and
  // would cover it.
  watermark(game.data()).drawPart({0, 0, WHOLE.x(WHOLE.tw - 1) - PLAYER.x, WHOLE.y(WHOLE.th - 1) - PLAYER.y}, PLAYER);
  drawCardHeading(Strings::get("Diploma"), {48, 16});

  Font::draw(Strings::get("Player"), 24, 32);
  Font::draw(TextBox::substitute(game, "{PLAYER}"), 80, 32);
  // Raised by 16 before each line, so the five stand at 48, 64, 80, 96 and 112.
  int y = 32;
  for (const char* line :
       {Strings::source("walked far, met"), Strings::source("everyone, and"), Strings::source("left no page"),
        Strings::source("blank in the"), Strings::source("VOSKDEX.")})
    Font::draw(Strings::get(line), 16, y += 16);
  Font::draw(Strings::get("HARBEK"), 72, 128);
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
