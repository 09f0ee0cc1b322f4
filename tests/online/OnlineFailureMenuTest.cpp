/*
 * Checks that the menu shown after a failed online session can be left only by quitting the game.
 * Keys and pointer are tried on it, and the outcome is read from the host's event queue, where
 * choosing to quit puts a Quit event.
 */
#include "online/launch/OnlineFailureMenu.h"

#include "host/Event.h"
#include "host/Files.h"
#include "render/font/Font.h"
#include "support/TempFolder.h"
#include "support/TestHost.h"
#include "support/WidgetTest.h"

namespace kirvane::online {
namespace {

struct FailureMenu : WidgetTest {
  // Empties the queue first, so that a Quit found later comes from this menu.
  void open() {
    while (nextEvent()) continue;
    game.stack().push(Held<OnlineFailureMenu>::make(game, std::nullopt).face());
  }
  // Takes events out as it looks, so a false answer leaves the queue empty and each Quit is found
  // once.
  bool hasQuit() {
    while (const auto event = nextEvent())
      if (std::holds_alternative<event::Quit>(*event)) return true;
    return false;
  }
};

TEST_F(FailureMenu, LeadsOutOfTheGameAndNowhereElse) {
  const TempAddresses addresses({.diagnosticsEndpoint = "https://reports.invalid/support/client-diagnostics",
                                 .issueForm = "https://forms.invalid/report/of/what/ended/an/online/game"});
  // The small letters come from the machine, and another release of it has others.
  TempFolder ownLetters;
  // Puts a font of the game's own under the name of the small one, so that the picture compared
  // below is the same on each machine. It has to be in place while open makes the menu, and can go
  // before the frame is drawn.
  ownLetters.put("assets/fonts/inter/Inter-Regular.otf", Files::game().read(Font::PLAINPIXEL).valueOr(""));
  ASSERT_TRUE(Files::game().mount(ownLetters.folder(), "", Files::Order::first));
  open();
  ASSERT_TRUE(Files::game().unmount(ownLetters.folder()));
  press("B");  // the press that led here
  press("udS");
  EXPECT_FALSE(hasQuit());
  EXPECT_EQ(game.stack().count(), 1);
  EXPECT_TRUE(looksLike(frame(), "online/failure"));
  press("A");
  EXPECT_TRUE(hasQuit());

  auto* menu = objectOf<OnlineFailureMenu>(top());
  // The row begins at y 70, so 69 just misses it; x 7 lies left of it, and button 2 doesn't count.
  for (const auto& [x, y, button] : {std::tuple{20.0, 68.0, 1}, {20.0, 69.0, 1}, {20.0, 75.0, 2}, {7.0, 75.0, 1}})
    EXPECT_FALSE(menu->pointerPressed(x, y, button));
  EXPECT_TRUE(menu->pointerPressed(20, 70, 1));
  EXPECT_TRUE(hasQuit());
}

TEST_F(FailureMenu, OffersNoReportWhereTheBuildHasNoFormForOne) {
  open();
  press("..uA");
  // Up finds no other row to go to, so A still quits.
  EXPECT_TRUE(hasQuit());
  EXPECT_FALSE(objectOf<OnlineFailureMenu>(top())->pointerPressed(20, 55, 1));
}

}  // namespace
}  // namespace kirvane::online
