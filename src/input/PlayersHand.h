#pragma once
#include <set>

#include "host/Event.h"
#include "input/ButtonMap.h"
#include "input/Stick.h"

namespace kirvane {

class StateStack;

// What the player presses himself, for what he alone decides. Mods may press buttons, translate keys and work any
// screen. So this hears of the host's events before they do, goes by the player's own bindings, and nothing leads here
// from a face. A press counts once, and for the page that he was shown when he made it.
class PlayersHand {
 public:
  PlayersHand();
  void bind(const Table& bindings);  // as he has chosen them himself
  Table bindings() const;            // to be stored; mods may write to those among the options
  void feel(const Event& event);     // of keys and controllers
  void press(Button button) { press(button, pages_.table(SHOWN)); }
  void press(Button button, const Table& page);  // by a script that plays for him, and looks at no picture
  void forget(Button button) { presses_.erase(button); }

  void show(const Table& page) { pages_.set(DRAWN, page); }  // while it is drawn
  void endPicture(const StateStack& stack);                  // he sees it if it's on top of all others
  // What he has pressed there since it was last asked; the first of `Button` when it was more.
  std::optional<Button> take(const Table& page);

 private:
  static constexpr Name DRAWN{"drawn"}, SHOWN{"shown"}, PRESSED{"pressed"};
  void tilt(const Joystick& joystick, std::string_view axis, double value);

  Table bindings_;
  ButtonMap map_ = ButtonMap::of({});
  std::map<int, Stick> sticks_;  // by their pad
  Table pages_;                  // weakly, those that were DRAWN last, that are SHOWN, and that were PRESSED
  std::set<Button> presses_;
};

}  // namespace kirvane
