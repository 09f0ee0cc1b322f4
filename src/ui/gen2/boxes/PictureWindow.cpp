/*
 * Loads the species' overworld picture once, when the window is built, and paints it over a framed
 * box at every draw.
 */
#include "ui/gen2/boxes/PictureWindow.h"

#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

PictureWindow::PictureWindow(Game& game, const std::string& species)
    : Overlay(game, Table::make({{"species"_n, species}})),
      picture_(MonPicture::ofSpecies(game.data(), species, "overworld", {})) {}

void PictureWindow::draw() {
  constexpr TileBox WINDOW{5, 3, 9, 9};
  Chrome::box(WINDOW);
  // Starting one tile in from the corner keeps the picture off the frame.
  picture_.draw(picture_.standingIn({1.0 * WINDOW.x(1), 1.0 * WINDOW.y(1)}));
}

}  // namespace kirvane::gen2
