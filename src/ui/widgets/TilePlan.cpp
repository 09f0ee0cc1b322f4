/*
 * Draws a screen of tiles from rows of letters, where a letter's place in the legend is its cell
 * in the sheet.
 */
#include "ui/widgets/TilePlan.h"

#include "ui/widgets/Sheet.h"
#include "ui/widgets/TileBox.h"

namespace kirvane {

namespace {

class LetteredTiles {
 public:
  explicit LetteredTiles(const Table& plan) : sheet_(plan.get("path"_n).text()), legend_(plan.get("legend"_n).text()) {}
  void draw(char letter, Point at) const {
    // A letter that occurs twice in the legend means its first place; one that isn't there draws
    // nothing.
    if (const size_t number = legend_.find(letter); number != legend_.npos)
      sheet_.drawCell(static_cast<int>(number), at);
  }

 private:
  Sheet sheet_;
  std::string legend_;
};

}  // namespace

void TilePlan::draw() const {
  const LetteredTiles tiles(*this);
  for (int row = 0; row < TileBox::ROWS; row++) {
    Point at{0, 1.0 * row * TileBox::SIDE};
    // Letters past the 20th are cut off.
    for (const char letter : table("rows"_n).get(row + 1).text().substr(0, TileBox::COLUMNS)) {
      tiles.draw(letter, at);
      at.x += TileBox::SIDE;
    }
  }
}

void TilePlan::drawTile(char letter, Point at) const {
  LetteredTiles(*this).draw(letter, at);
}

}  // namespace kirvane
