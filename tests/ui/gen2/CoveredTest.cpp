
/*
 * Draws a line of text with a menu above it and checks that a letter the menu touches disappears
 * whole, and a number with all its digits. Each case compares two pictures under the same menu:
 * the full text, and just the part that should be left.
 */
#include "support/Gen2Test.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/Panel.h"
#include "ui/widgets/Menu.h"

namespace kirvane::gen2 {
namespace {

constexpr double LEFT = 0.25, TOP = 1.5;  // between two tiles, where many lists have their lines

struct CoveredTexts : Gen2Test {
  // A page with a line of text below whatever is pushed.
  class Line : public Page {
   public:
    Line(Game& game, std::string text) : Page(game, {}), text_(std::move(text)) {}
    void draw() override {
      Chrome::clear();
      Chrome::print(text_, LEFT, TOP);
    }

   private:
    std::string text_;
  };

  PixelData pictureOf(const std::string& text, const TileBox& menu) {
    game.stack().clear();
    game.stack().push(Held<Line>::make(game, text));
    Table options = Table::make();
    menu.writeTo(options);
    if (menu.tw > 0) game.stack().push(Menu::make(game, Table::list({MenuItem::make("A")}), options));
    return frame();
  }
};

TEST_F(CoveredTexts, LoseWholeLettersAndNumbersToAMenuAboveThem) {
  constexpr TileBox BESIDE{4, 0, 6, 4}, OVER_THE_FEET{0, 2, 20, 4}, BELOW{0, 3, 20, 4};
  struct Case {
    const char* text;
    TileBox menu;
    const char* left;
  };
  // The text starts at 0.25, so the fourth letter of NIBBIN spans 3.25 to 4.25 and meets the menu
  // at 4, leaving NIB.
  for (const auto& [text, menu, left] : {Case{"NIBBIN", BESIDE, "NIB"},
                                         {"268/268", BESIDE, ""},
                                         {"12", BESIDE, "12"},
                                         {"NIBBIN", OVER_THE_FEET, ""},
                                         {"NIBBIN 12", BELOW, "NIBBIN 12"}}) {
    EXPECT_TRUE(samePixels(pictureOf(text, menu), pictureOf(left, menu))) << text;
    // Guards the check above: text that was never drawn would match there, but here it would look
    // like the empty line.
    EXPECT_EQ(pictureOf(text, menu) == pictureOf("", menu), std::string_view(left).empty()) << text;
  }
}

}  // namespace
}  // namespace kirvane::gen2
