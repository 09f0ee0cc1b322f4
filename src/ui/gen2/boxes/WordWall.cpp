/*
 * Looks up a wall's word and place in the event tables, and shows it in a stone-colored box until
 * A or B.
 */
#include "ui/gen2/boxes/WordWall.h"

#include "core/Game.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"

namespace kirvane::gen2 {

Table WordWall::wallFor(const Table& data, int number) {
  // The table counts from 1, so wall 0 is entry 1; a negative number gives an empty table.
  return number < 0 ? Table() : Data(data).eventTables().table("glyphidWalls"_n).table(Value(number + 1.0));
}

void WordWall::update(double) {
  if (!pressedAOrB()) return;
  beep();
  // Leaving comes before the callback, so `onClose` runs once the wall has asked to go.
  leave();
  tell("onClose"_n);
}

// Each letter is twice the size of its tile.
void WordWall::draw() {
  constexpr ShadePalette STONE{{{230, 214, 173}, {189, 165, 123}, {132, 107, 74}, {58, 41, 33}}};
  const Table wall(get("wall"_n));
  const int left = wall.get("x1"_n).integer(), top = wall.get("y1"_n).integer();
  // Both corners belong to the box, hence the + 1: x1 = 3 and x2 = 16 make 14 tiles.
  const TileBox box{left, top, wall.get("x2"_n).integer() - left + 1, wall.get("y2"_n).integer() - top + 1};
  const std::string word = wall.get("word"_n).text();
  Chrome::box(box, STONE);

  const TileSheet letters(game().data().table("font"_n).get("imageGlyphid"_n));
  const Graphics::Scope scope;
  // A doubled letter is two tiles wide, so half the word is word.size() tiles: four letters in 14
  // columns start at 7 - 4 = 3.
  Graphics::translate(box.x(0) + (box.tw / 2.0 - word.size()) * TileBox::SIDE,
                      box.y(0) + (box.th / 2.0 - 1) * TileBox::SIDE);
  Graphics::scale(2, 2);
  if (!letters) return Chrome::print(word, 0, 0, STONE);
  const Chrome::Colors colors(STONE);
  for (int column = 0; const char letter : word) letters.draw(letter - 'A', column++, 0);
}

}  // namespace kirvane::gen2
