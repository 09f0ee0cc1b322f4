/*
 * Sets up a game with a fresh save and default options, and draws its screen stack at a fixed
 * size. The options are put on the game's face before the context is asked for them, and the save
 * gets what the context answers.
 */
#include "support/Gen2Test.h"

#include "render/color/GbcPalette.h"
#include "save/gen2/NewGame.h"
#include "ui/Screens.h"
#include "ui/gen2/Fit.h"

namespace kirvane::gen2 {

Gen2Test::Gen2Test(const std::string& edition) : WidgetTest(edition) {
  game.face().set("save"_n, newGame());
  game.face().set("options"_n, OptionsBlock::defaultOptions());
  game.save().set("options"_n, context.options());
  // Asks the lowest visible screen anew at each call; one that has no answer gives no values.
  game.face().set("textboxPaper"_n, Function([this](const Values&) {
                    return ask(game.stack().at(game.stack().visibleBase()), "paperColor"_n).value_or(Values{});
                  }));
}

Gen2Test::~Gen2Test() {
  // The palette's options are not part of the game object, so they would outlast it and colour the
  // next test.
  GbcPalette::applyOptions({});
}

Table Gen2Test::open(const std::string& id, const Table& options) {
  return Screens::push(game, id, {options});
}

PixelData Gen2Test::frame() {
  return TestWindow::frame({Fit::WIDTH, Fit::HEIGHT}, [&] {
    Graphics::clear(WHITE);
    game.stack().draw();
  });
}

}  // namespace kirvane::gen2
