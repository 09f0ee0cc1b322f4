/*
 * Tries the small boxes that come up over a screen: one that asks for a count, and one that shows
 * a picture and then gives way to its text. Both are pushed on the stack and driven by buttons.
 */
#include "base/Tables.h"
#include "kirvane/Sprites.h"
#include "support/WidgetTest.h"
#include "ui/widgets/PicBox.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

using PopUps = WidgetTest;

TEST_F(PopUps, ACountRollsOverAndIsToldWithoutASound) {
  struct Case {
    std::string options, buttons, count;
  };
  // Counting down from 1 rolls over to 99, and up from 99 to 1. A start beyond max is cut to it, a
  // max of 0 leaves only the count 1, and B hands over nil.
  for (const Case& c : {Case{"", "dA", "99"}, Case{"start = 99", "uuA", "2"}, Case{"max = 0", "uddA", "1"},
                        Case{"max = 5, start = 9", "A", "5"}, Case{"", "uB", "nil"}}) {
    SCOPED_TRACE(c.options + c.buttons);
    game.stack().push(Held<QuantityBox>::make(game, with(record(c.options), {{"onDone"_n, teller("count")}})));
    press(c.buttons);
    EXPECT_EQ(told(), "count " + c.count + " @0");
  }
}

TEST_F(PopUps, ABoxGrowsWithItsCount) {
  const auto borderWith = [&](const char* options) {
    game.stack().clear();
    game.stack().push(Held<QuantityBox>::make(game, record(options)));
    PixelData border(8, 24);
    // Only the strip at the screen's right edge is compared, since a count of three digits may
    // widen the box but must not shift that border.
    border.paste(frame(), 0, 0, 152, 72, 8, 24);
    return border;
  };
  EXPECT_EQ(borderWith("start = 120, max = 500"), borderWith("start = 7"));
}

TEST_F(PopUps, APictureGivesWayToItsTextAlsoWhenItIsMissing) {
  game.stack().push(Held<PicBox>::make(game, "no/such.png"));
  // Drawing must get by without the picture file.
  frame();
  press("B");
  EXPECT_EQ(game.stack().count(), 0);
  game.stack().push(Held<PicBox>::make(game, "no/such.png", "A plaque."));
  press("A");
  EXPECT_EQ(game.stack().count(), 1);
  EXPECT_EQ(objectOf<TextBox>(top())->currentLine(), "A plaque.");
}

TEST_F(PopUps, LookAsTheyShould) {
  game.stack().push(Held<PicBox>::make(game, *Sprites::playerPath(game.data(), Side::front).path));
  game.stack().push(Held<QuantityBox>::make(game, record("start = 7")));
  EXPECT_TRUE(looksLike(frame(), "ui/pop-ups"));
}

}  // namespace
}  // namespace kirvane
