/*
 * Checks how device events become buttons and which page may take them. The fixture puts one page
 * on the stack and shows it; a test then feeds an event or a press to the hand and asks a page
 * what it can take. Showing, pressing and taking must come in that order, because a press counts
 * for the page that the last finished picture had on top.
 */
#include "input/PlayersHand.h"

#include <gtest/gtest.h>

#include "base/text/DataText.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

struct PlayersHandTest : testing::Test {
  TestGame game;
  // Refers into game, which therefore has to be declared first.
  PlayersHand& hand = game.input().hand;
  const Table page = Table::make(), other = Table::make();

  PlayersHandTest() {
    game.stack().push(page);
    show(page);
  }
  // Draws a whole picture in two steps: the page reports itself as drawn, then endPicture closes
  // the picture against the stack as it is at that moment.
  void show(const Table& drawnLast) {
    hand.show(drawnLast);
    hand.endPicture(game.stack());
  }
  std::string taken(const Table& by) {
    const auto button = hand.take(by);
    return button ? buttonName(*button) : "";
  }
};

TEST_F(PlayersHandTest, KnowsTheControlsOfEveryDeviceByThePlayersBindings) {
  const Joystick pad(nullptr);
  // Select gets a new key and a new pad button, start a numbered joystick button. Controls not
  // named here keep their usual meaning, as z and the pad's b show below.
  hand.bind(*DataText::read("return {select = {key = 'k', pad = 'x'}, start = {pad = 'joy5'}}"));
  for (const auto& [event, pressed] :
       std::vector<std::pair<Event, const char*>>{{event::KeyPressed{"z"}, "a"},
                                                  {event::KeyPressed{"z", true}, ""},
                                                  {event::KeyReleased{"z"}, ""},
                                                  {event::KeyPressed{"k"}, "select"},
                                                  {event::KeyPressed{"j"}, ""},
                                                  {event::GamepadPressed{pad, "b"}, "b"},
                                                  {event::GamepadPressed{pad, "x"}, "select"},
                                                  {event::JoystickPressed{pad, 5}, "start"},
                                                  {event::JoystickHat{pad, 1, "r"}, "right"},
                                                  {event::JoystickHat{pad, 1, "c"}, ""},
                                                  {event::GamepadAxis{pad, "leftx", -0.9}, "left"},
                                                  {event::GamepadAxis{pad, "leftx", -0.4}, ""},
                                                  {event::JoystickAxis{pad, 2, 0.9}, "down"}}) {
    // The page is shown anew before the next event, since a press made before that would count for
    // nothing. Taking twice afterwards proves that a press is used up by the first take.
    show(page);
    hand.feel(event);
    EXPECT_EQ(taken(page), pressed) << event.index();
    EXPECT_EQ(taken(page), "") << event.index();
  }
}

TEST_F(PlayersHandTest, APressCountsForThePageThatWasShownOnTopWhenItWasMade) {
  hand.press(Button::a);
  // The operands may be evaluated in either order; the sum is "a" only if the other page gets
  // nothing.
  EXPECT_EQ(taken(other) + taken(page), "a");
  hand.press(Button::a);  // before he has seen what has come of it
  EXPECT_EQ(taken(page), "");
  game.stack().push(other);
  show(other);
  hand.press(Button::down);
  EXPECT_EQ(taken(page), "");
  show(page);  // below the other one
  hand.press(Button::start);
  EXPECT_EQ(taken(page) + taken(other), "");
  game.stack().pop();
  hand.press(Button::start);  // before it is seen again
  EXPECT_EQ(taken(page), "");
}

}  // namespace
}  // namespace kirvane
