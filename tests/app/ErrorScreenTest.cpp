/*
 * Holds the error screen and the page it draws to account with scripted events and a test window.
 * The two screen tests empty the event queue, fill it with chosen input and let the screen run
 * until it returns; the event still queued afterwards tells which input ended it. The page's test
 * compares pixels of its bottom strip instead.
 */
#include "app/ErrorScreen.h"

#include <gtest/gtest.h>

#include "app/Placard.h"
#include "app/Plugged.h"
#include "host/Event.h"
#include "host/Window.h"
#include "support/TempFolder.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

TEST(ErrorScreen, StaysThroughThePressesThatLedToIt) {
  TestWindow::open();
  const TempGameFiles files;
  while (nextEvent()) continue;
  // Neither "z" nor the escape flagged true may end the screen. The plain escape does, so "later"
  // is still queued afterwards.
  for (const auto& key : {event::KeyPressed{"z"}, {"escape", true}, {"escape"}, {"later"}}) pushEvent(key);
  showErrorScreen("out of tea", "");
  EXPECT_EQ(std::get<event::KeyPressed>(nextEvent().value()).key, "later");
}

TEST(ErrorScreen, CanBeReadAndLeftWithATinyWindowAndAPlainJoystick) {
  constexpr int START = 9;
  TestWindow::resize({160, 144});
  const TempGameFiles files;
  const Plugged joystick(SDL_JOYSTICK_TYPE_FLIGHT_STICK);
  while (nextEvent()) continue;
  // The button is down before the screen opens, and the Quit found afterwards shows that the
  // button ended it.
  joystick.set(START, true);
  pushEvent(event::Quit{});
  showErrorScreen("out of tea", "");
  EXPECT_TRUE(std::holds_alternative<event::Quit>(nextEvent().value())) << "it has ended before this one";
  EXPECT_EQ(Window::size(), Placard::SMALLEST_PAGE);
}

TEST(Placard, KeepsItsFooterClearOfAnyLengthOfText) {
  TestWindow::open();
  const TempGameFiles files;
  const auto footerUnder = [](const std::string& smallPrint) {
    const PixelData window = TestWindow::frame({480, 360}, [&] {
      Placard().draw({"Headline", "Some text", smallPrint, "Press Escape"});
    });
    PixelData footer(480, 36);
    // The strip begins at row 324 and is 36 high, which reaches exactly to the bottom of the 360
    // rows.
    footer.paste(window, 0, 0, 0, 324, 480, 36);
    return footer;
  };
  const PixelData alone = footerUnder("");
  // Two blank strips would be equal too, so the footer must first differ from a plain area of its
  // corner's colour.
  EXPECT_NE(alone, PixelData(480, 36, alone.at(0, 0)));
  EXPECT_TRUE(samePixels(footerUnder(std::string(5000, 'W')), alone));
}

}  // namespace
}  // namespace kirvane
