/*
 * Turns names from the game's data into sheets and palettes for people shown on a screen. The
 * walking sheet and the front picture do their lookups once, when built, so what draws them later
 * needs just the sheet and colours they hold. The front picture also remembers whether its image
 * is in true colour, which decides the way it is drawn.
 */
#include "ui/gen2/show/PlayerPicture.h"

#include "kirvane/Sprites.h"

namespace kirvane::gen2 {

ShadePalette trainerColors(const Table& data, const Value& trainerClass) {
  return Chrome::palette(data.table("gen2Palettes"_n).table("trainers"_n).get(trainerClass));
}

WalkingSheet::WalkingSheet(const Table& data, const Name& sprite) {
  const Table record = data.table("gen2Sprites"_n).table(sprite);
  const Table palettes = data.table("gen2Palettes"_n).table("objects"_n).table("DAY"_n);
  tiles = TileSheet(record.get("image"_n));
  // The remainder keeps the id within eight palettes, and the list counts from 1: an id of 10
  // gives 10 % 8 + 1 = 3.
  colors = Chrome::palette(palettes.get(record.get("paletteId"_n).integer() % 8 + 1));
}

WalkingSheet WalkingSheet::ofPlayer(const Table& data, const Save& save) {
  return WalkingSheet(data, save.isFemale() ? "SPRITE_MIRVA"_n : "SPRITE_TOVAL"_n);
}

// The girl has no colours of her own: she wears those of the first class.
ShadePalette PlayerPicture::colorsOf(const Table& data, bool female) {
  const Value firstClass = data.table("gen2MenuGfx"_n).table("trainerCard"_n).table("leaderClasses"_n).get(1);
  return trainerColors(data, female ? firstClass : Value("PLAYER"));
}

PlayerPicture::PlayerPicture(const Table& data, const Table& speech, bool female, const std::string& kind)
    : colors_(colorsOf(data, female)) {
  const std::string boy = speech.get("playerPic"_n).text();
  // Where the speech names no picture for the girl, the boy's name stands in.
  const SpritePath source = Sprites::playerPic(female ? speech.get("playerPicFemale"_n).text(boy) : boy,
                                               Table::make({{"side"_n, "front"}, {"kind"_n, kind}, {"data"_n, data}}));
  picture_ = TileSheet(source.path.value_or(""));
  trueColor_ = source.trueColor;
}

void PlayerPicture::draw(Point at) const {
  // Without true colour, in the picture or in the mode now shown, the trainer's palette colours
  // it.
  if (!trueColor_ || !GbcPalette::showsTrueColor()) return drawObject(picture_, at, colors_);
  Graphics::setColor(WHITE);
  // drawWhole counts in tiles, so the pixels are divided by a tile's side.
  picture_.drawWhole(at.x / TileBox::SIDE, at.y / TileBox::SIDE);
}

}  // namespace kirvane::gen2
