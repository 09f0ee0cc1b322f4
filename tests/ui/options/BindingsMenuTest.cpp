/*
 * Drives the "BindingsMenu" screen of a running game and checks how it captures a key or button
 * and what it stores afterwards. A test opens the menu on the row of A, presses A there to arm the
 * capture, plays presses and releases, and reads the result from the rows' right-hand texts, the
 * write counter and the live input. Events go either straight to the screen's handlers or through
 * the input system, and the first test expects the same outcome from both ways. Pad bindings are
 * also checked by what a pad button does once the menu has closed.
 */
#include <sstream>

#include "base/Record.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

class Rebinding : public WidgetTest {
 protected:
  // The counter goes to zero before the push, so a write made while the menu opens would count
  // too. Four steps down lead from the first row to the fifth, the one that lastRows reads first.
  void openOnA(const std::string& bindings = "nil") {
    game.lua("game.save.options.bindings = " + bindings);
    game.optionsWritten = 0;
    game.stack().init();
    Screens::push(game, "BindingsMenu");
    press("dddd");
  }
  // "+x -x" presses and releases a key; "@" before a name means a pad button, "#" a joystick's.
  void play(const std::string& events, bool handedOver) {
    // Indexed by device and then by down, so false picks the release handler and true the press
    // handler.
    constexpr const char* TO_SCREEN[3][2] = {{"onKeyReleased", "onKeyPressed"},
                                             {"onGamepadReleased", "onGamepadPressed"},
                                             {"onJoystickReleased", "onJoystickPressed"}};
    Input& input = game.input();
    std::istringstream words(events);
    for (std::string word; words >> word;) {
      const bool down = word[0] == '+';
      const int device = word[1] == '@' ? 1 : word[1] == '#' ? 2 : 0;
      const std::string name = word.substr(device ? 2 : 1);
      if (handedOver) {
        // Looked up again for each word, since a screen that has stopped listening no longer has
        // its handler; the words left over are then passed over.
        const Function member(top().get(Value(TO_SCREEN[device][down])));
        if (!member.absent()) member({top(), device == 2 ? Value(std::stoi(name)) : Value(name)});
      } else if (device == 0) {
        down ? input.keypressed(name) : input.keyreleased(name);
      } else if (device == 1) {
        down ? input.gamepadpressed(name) : input.gamepadreleased(name);
      } else {
        down ? input.rawPressed(std::stoi(name)) : input.rawReleased(std::stoi(name));
      }
    }
    game.step();
  }
  std::string lastRows() {
    const ListOf<Table> items(top().get("items"_n));
    return items.at(5).get("right"_n).text() + " " + items.at(6).get("right"_n).text() + " " +
           items.at(7).get("right"_n).text();
  }
  // Resets the input after reading it, so that the button is not still held when the next check
  // runs.
  bool padPresses(const std::string& name, Button button) {
    game.input().gamepadpressed(name);
    const bool down = game.input().isDown(button);
    game.input().reset();
    return down;
  }
};

TEST_F(Rebinding, TakesWhatIsPressedAndLetGoAndSwapsItWithItsHolder) {
  struct Case {
    std::string events, rows;
    int writes;
  };
  for (const bool handedOver : {true, false})
    for (const Case& c : {
             // A capture ends with the release of the very thing that was pressed. Here the
             // release of z is passed over, as z was not pressed since arming; then x goes to A,
             // and B gets z in exchange. Likewise -a does not end @a, nor does -#3 end #12.
             // Pressing what the row already has still writes once, while escape, or a second
             // device pressed before the first is let go, ends the capture with nothing stored.
             Case{"-z +x -x", "X/A Z/B ESC/START", 1},
             Case{"+z -z", "Z/A X/B ESC/START", 1},
             Case{"+w -w", "W/A X/B ESC/START", 1},
             Case{"+pagedown -pagedown", "PAGED/A X/B ESC/START", 1},
             Case{"+@start -@start", "Z/START X/B ESC/A", 1},
             Case{"+@a -a -@a", "Z/A X/B ESC/START", 1},
             Case{"+#12 -#3 -#12", "Z/JOY12 X/B ESC/START", 1},
             Case{"+escape -escape", "Z/A X/B ESC/START", 0},
             Case{"+q +@y -q -@y", "Z/A X/B ESC/START", 0},
         }) {
      SCOPED_TRACE(c.events + (handedOver ? ", handed over" : ", recorded"));
      openOnA();
      press("A");
      play(c.events, handedOver);
      EXPECT_EQ(lastRows(), c.rows);
      EXPECT_EQ(game.optionsWritten, c.writes);
      EXPECT_FALSE(flag(top(), "onKeyPressed"_n) || game.input().captureArmed());
    }
}

TEST_F(Rebinding, SteersByTheOldButtonsUntilItCloses) {
  openOnA("{a = 'q'}");
  press("A");
  press("BSd");  // armed, it hears none of these
  play("+@b -@b", true);
  EXPECT_EQ(lastRows(), "Q/B X/A ESC/START");
  // The row of A already shows pad b, but b goes on meaning B until the menu closes.
  EXPECT_TRUE(padPresses("b", Button::b));
  press("B");
  EXPECT_TRUE(padPresses("b", Button::a));
}

TEST_F(Rebinding, IsLeftByBOnTheScreenButHearsAKeyThatMeansB) {
  openOnA();
  press("A");
  game.input().overlayPressed(Button::a);
  game.step();
  EXPECT_TRUE(game.input().captureArmed());
  game.input().overlayPressed(Button::b);
  game.step();
  EXPECT_FALSE(game.input().captureArmed());
  press("A");
  game.step();  // the finger still lies on B
  EXPECT_TRUE(game.input().captureArmed());
  game.input().overlayReleased(Button::b);
  // x is the key of B here, yet it is captured instead of cancelling, and the binding waits for
  // the release.
  play("+x", false);
  EXPECT_TRUE(game.input().captureArmed());
  play("-x", false);
  EXPECT_EQ(lastRows(), "X/A Z/B ESC/START");
}

// The game takes some keys for itself, and a pad without names shows nowhere what it has lost.
TEST_F(Rebinding, RefusesWithAWordWhatWouldDoNothingOrTakeAButtonAway) {
  openOnA();
  press("A");
  const Function refuse(top().get("onHotkeyPressed"_n));
  ASSERT_FALSE(refuse.absent());
  // The refused key comes in as a hotkey, so its release has no captured press to complete, and q
  // can follow without arming again.
  refuse({top(), "f1"});
  play("-f1", true);
  EXPECT_TRUE(flag(top(), "onKeyPressed"_n)) << "it goes on listening";
  play("+q -q", true);
  EXPECT_EQ(lastRows(), "Q/A X/B ESC/START");

  openOnA("{a = {pad = 'joy3'}}");
  press("uA");  // with A on another button, RIGHT may have its old one
  play("+#1 -#1", true);
  EXPECT_EQ(game.optionsWritten, 1);

  openOnA();
  press("uA");  // RIGHT has no number that it could give for it
  // The refusal writes nothing and keeps the capture armed, so the one write counted below is that
  // of button 11.
  play("+#1 -#1", true);
  EXPECT_TRUE(flag(top(), "onKeyPressed"_n));
  play("+#11 -#11", true);
  EXPECT_EQ(game.optionsWritten, 1);
}

TEST_F(Rebinding, ANumberThatGoesBackToItsOldRowLeavesTheNamesAlone) {
  openOnA();
  press("dA");
  play("+#1 -#1", true);
  EXPECT_EQ(lastRows(), "Z/A X/JOY1 ESC/START");
  press("uA");
  // A takes JOY1 from B, and B falls back to its own default instead of receiving a number.
  play("+#1 -#1", true);
  EXPECT_EQ(lastRows(), "Z/JOY1 X/B ESC/START");
  press("B");
  EXPECT_TRUE(padPresses("a", Button::a) && padPresses("b", Button::b));
}

TEST_F(Rebinding, StopsListeningWhenItIsTakenOffTheStack) {
  openOnA();
  press("A");
  ASSERT_TRUE(game.input().captureArmed());
  game.stack().clear();
  EXPECT_FALSE(game.input().captureArmed());
}

TEST_F(Rebinding, ClearingARowTakesItsDefaultsBackFromWhoeverHoldsThem) {
  openOnA("{a = {key = 'x', pad = 'b'}, b = {key = 'z', pad = 'a'}}");
  // The first s puts A back to z and pad a, which B holds, so B returns to its defaults as well.
  // The second s finds nothing to clear, which is why the count stays at 1.
  press("ss");
  EXPECT_EQ(lastRows(), "Z/A X/B ESC/START");
  EXPECT_EQ(game.optionsWritten, 1);
  press("B");
  EXPECT_TRUE(padPresses("a", Button::a) && padPresses("b", Button::b));
}

TEST_F(Rebinding, ModsFeedItsCaptureAndWrapWhatItStores) {
  openOnA();
  // The wrapper appends a 0, so button 4 is pending as joy4 but ends up as JOY40: the release has
  // to go through the replaced method.
  game.lua(R"(local menu = game.stack:top()
    local store = menu.storeBinding
    menu.storeBinding = function(self, slot, value) store(self, slot, value .. '0') end
    menu:beginCapture(menu.items[5])
    menu:captureJoy(4)
    tell(menu.capture.button.key, menu.pending.slot, menu.pending.value, menu.pending.raw)
    menu:captureJoyRelease(4))");
  EXPECT_EQ(told(), "z pad joy4 true");
  EXPECT_EQ(lastRows(), "Z/JOY40 X/B ESC/START");
}

TEST_F(Rebinding, ResetsAllOnlyOnYes) {
  openOnA("{a = 'q', start = {pad = 'leftshoulder'}}");
  // The answer that the question opens on leaves the rows alone; the reset below needs one step up
  // first.
  press("SA...............");
  EXPECT_EQ(lastRows(), "Q/A X/B ESC/LB");
  press("SuA...............");
  EXPECT_EQ(lastRows(), "Z/A X/B ESC/START");
  EXPECT_TRUE(game.options().get("bindings"_n).absent());
  EXPECT_EQ(top().get("footer"_n).text(), "SELECT:CLEAR ROW\nSTART:RESET ALL");
}

}  // namespace
}  // namespace kirvane
