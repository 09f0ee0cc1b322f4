/*
 * Collects the player's presses and ties them to the page that he saw at the time. `feel`
 * translates events by his own bindings into `press`, which files them under the page shown;
 * `show` and then `endPicture` settle which page that is, and `take` hands a press over to that
 * page alone. Presses for any other page are dropped.
 */
#include "input/PlayersHand.h"

#include "base/Merge.h"
#include "core/StateStack.h"

namespace kirvane {

PlayersHand::PlayersHand() : pages_(Table::make()) {
  // Weak values, so that remembering a page doesn't keep a closed one alive.
  pages_.meta(Table::make({{"__mode"_n, "v"}}));
}

void PlayersHand::bind(const Table& bindings) {
  // A copy, so later writes to the given table change nothing here until it is bound again.
  bindings_ = Merge::deepCopy(bindings);
  map_ = ButtonMap::of(bindings_);
}

Table PlayersHand::bindings() const {
  return Merge::deepCopy(bindings_);
}

void PlayersHand::feel(const Event& event) {
  const auto pressBound = [this](const auto& bindings, const auto& control) {
    if (const auto bound = bindings.find(control); bound != bindings.end()) press(bound->second);
  };
  if (const auto* key = std::get_if<event::KeyPressed>(&event)) {
    if (!key->repeated) pressBound(map_.keys, key->key);
  } else if (const auto* pad = std::get_if<event::GamepadPressed>(&event)) {
    // While "back" is held, a button that stands for a digit belongs to the chord and is no press.
    const bool isChord = pad->joystick.isDown("back") && GamepadMap().displayChordDigit(pad->button);
    if (!isChord) pressBound(map_.pads, pad->button);
  } else if (const auto* axis = std::get_if<event::GamepadAxis>(&event)) {
    tilt(axis->joystick, axis->axis, axis->value);
  } else if (const auto* numbered = std::get_if<event::JoystickPressed>(&event)) {
    if (GamepadMap::countsByNumber(numbered->joystick)) pressBound(map_.numbers, numbered->button);
  } else if (const auto* numberedAxis = std::get_if<event::JoystickAxis>(&event)) {
    if (GamepadMap::countsByNumber(numberedAxis->joystick))
      tilt(numberedAxis->joystick, Stick::axisNumbered(numberedAxis->axis), numberedAxis->value);
  } else if (const auto* hat = std::get_if<event::JoystickHat>(&event)) {
    if (GamepadMap::countsByNumber(hat->joystick))
      for (const Button button : GamepadMap::buttonsOfHat(hat->direction)) press(button);
  }
}

void PlayersHand::tilt(const Joystick& joystick, std::string_view axis, double value) {
  Stick& stick = sticks_[joystick.id()];
  const auto before = stick.held;
  stick.tilt(axis, value);
  // A stick held in place sends many events but counts once. Going from right straight to down is
  // a second press.
  if (stick.held && stick.held != before) press(*stick.held);
}

void PlayersHand::press(Button button, const Table& page) {
  // Presses belong to one page at a time. With no page shown, the old ones go and the new one
  // isn't kept.
  if (!pages_.get(PRESSED).is(page)) presses_.clear();
  pages_.set(PRESSED, page);
  if (!page.absent()) presses_.insert(button);
}

void PlayersHand::endPicture(const StateStack& stack) {
  const Table top = stack.at(stack.count());
  pages_.set(SHOWN, pages_.get(DRAWN).is(top) ? top : Table());
  // A page has to be drawn again for every picture, or it stops being the shown one.
  pages_.set(DRAWN, {});
}

std::optional<Button> PlayersHand::take(const Table& page) {
  if (presses_.empty() || !pages_.get(PRESSED).is(page)) return std::nullopt;
  const Button first = *presses_.begin();
  // The others are dropped with it, so one decision can't be followed by another from the same
  // batch.
  presses_.clear();
  pages_.set(SHOWN, {});  // what follows from it, he has yet to see
  return first;
}

}  // namespace kirvane
