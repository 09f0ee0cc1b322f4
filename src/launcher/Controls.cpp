/*
 * Turns keyboard, gamepad, raw joystick and mouse events into launcher actions. handle sorts the
 * events; key and pad presses are offered to the on-screen keyboard first, then to text fields,
 * the focus ring or the pad's pointer. padCursorActive_ decides which of the last two a pad works,
 * and real mouse use switches it off. Held directions and sticks live in steering_, which
 * updatePadCursor turns into movement and scrolling with the time that has passed.
 */
#include "launcher/Controls.h"

#include "core/Strings.h"
#include "display/SafeArea.h"
#include "host/system/Desktop.h"
#include "input/GamepadMap.h"
#include "launcher/Launcher.h"
#include "launcher/view/View.h"

namespace kirvane::launcher {

void Controls::handle(const Event& event) {
  constexpr double MOUSE_YIELD = 3, WARP_ECHO = 0.25;
  if (std::holds_alternative<event::KeyPressed>(event) || std::holds_alternative<event::GamepadPressed>(event))
    launcher_.notices.beginStep();
  if (const auto* key = std::get_if<event::KeyPressed>(&event)) {
    // Recorded before the key is handled, so that keypressed sees the modifiers that are down.
    heldKeys_.insert(key->key);
    keypressed(*key);
  } else if (const auto* released = std::get_if<event::KeyReleased>(&event)) {
    heldKeys_.erase(released->key);
  } else if (const auto* typed = std::get_if<event::TextInput>(&event)) {
    if (!launcher_.view().kit.keyboard.textinput(typed->text)) launcher_.text.type(typed->text);
  } else if (const auto* button = std::get_if<event::GamepadPressed>(&event)) {
    padPressed(button->joystick, button->button);
  } else if (const auto* lifted = std::get_if<event::GamepadReleased>(&event)) {
    steering_.release(lifted->joystick, lifted->button);
  } else if (const auto* stick = std::get_if<event::GamepadAxis>(&event)) {
    padTilted(stick->joystick, stick->axis, stick->value);
  } else if (std::holds_alternative<event::MousePressed>(event)) {
    padCursorActive_ = false;
  } else if (const auto* moved = std::get_if<event::MouseMoved>(&event)) {
    // Our own moves of the pointer come back as events, a little later.
    if (launcher_.traits.isNX || launcher_.pulse - steeredAt_ < WARP_ECHO) return;
    const auto last = std::exchange(lastMouse_, Point{moved->x, moved->y});
    // The first move only sets the reference. After that, a step of 3 units is ignored and one of
    // 4 hands over to the mouse; each event is measured from the one before, so small steps don't
    // add up.
    if (last && std::max(std::abs(moved->x - last->x), std::abs(moved->y - last->y)) > MOUSE_YIELD)
      padCursorActive_ = false;
  } else if (const auto* gone = std::get_if<event::JoystickRemoved>(&event)) {
    steering_.forget(gone->joystick);
  } else if (std::holds_alternative<event::FocusChanged>(event)) {
    // Losing or gaining the focus drops what is held, as its release may go to another window, but
    // the pointer stays visible if it was.
    const bool shown = padCursorActive_;
    park();
    padCursorActive_ = shown;
  } else {
    handleRaw(event);
  }
}

void Controls::handleRaw(const Event& event) {
  const auto named = [](const auto& raw) {
    return GamepadMap::countsByNumber(raw.joystick) ? GamepadMap().mapRawToGamepadButton(raw.button) : std::nullopt;
  };
  if (const auto* pressed = std::get_if<event::JoystickPressed>(&event)) {
    if (const auto button = named(*pressed)) padPressed(pressed->joystick, *button);
  } else if (const auto* axis = std::get_if<event::JoystickAxis>(&event)) {
    // Axis 1 is passed on as leftx and axis 2 as lefty; higher ones are ignored.
    if (GamepadMap::countsByNumber(axis->joystick) && axis->axis <= 2)
      padTilted(axis->joystick, axis->axis == 1 ? "leftx" : "lefty", axis->value);
  } else if (const auto* hat = std::get_if<event::JoystickHat>(&event)) {
    if (GamepadMap::countsByNumber(hat->joystick)) hatTurned(*hat);
  }
}

void Controls::keypressed(const event::KeyPressed& pressed) {
  View& view = launcher_.view();
  const std::string& key = pressed.key;
  const bool confirms = key == "return" || key == "kpenter" || key == "space";
  // Holding a confirming key or escape acts once, while arrows and text keys may repeat.
  if (pressed.repeated && (confirms || key == "escape")) return;
  const bool withCommandKey = std::ranges::any_of(std::array{"lctrl", "rctrl", "lgui", "rgui"},
                                                  [&](auto* held) { return heldKeys_.contains(held); });
  if (view.kit.keyboard.keypressed(key)) return;
  const bool waiting = launcher_.waits.any();
  if (!waiting && launcher_.text.keypressed(key, withCommandKey)) return;
  // Until an arrow key has been used, confirming starts the shown edition instead of whatever the
  // ring is on. Once armed, the ring stays armed.
  if (const auto way = kit::wayOf(key)) {
    ringArmed_ = true;
    view.kit.ring.navigate(*way);
  } else if (confirms && ringArmed_) {
    view.kit.ring.activateFocused();
  } else if (confirms) {
    startShown();
  } else if (key == "escape" && !waiting) {
    closeTopModal(launcher_);
  }
}

void Controls::startShown() {
  if (!launcher_.tabs.edition() || launcher_.waits.any() || modalUp(launcher_)) return;
  const std::string edition = launcher_.tabs.shown();
  // Plays the edition if its ROM is there, otherwise asks for the ROM.
  launcher_.roms.ready(edition) ? launcher_.play(edition) : launcher_.roms.choose(edition);
}

void Controls::padPressed(const Joystick& pad, const std::string& button) {
  View& view = launcher_.view();
  const std::string action = GamepadMap().mapLauncherButton(button);
  if (view.kit.keyboard.gamepadpressed(action)) return;
  // action is the button as the launcher maps it, button the one reported by the pad. Either being
  // y switches the navigation.
  if (action == "y" || button == "y") return switchNavigation();
  if (action == "select") return view.openKeyboardForShownField();
  if (button == "leftshoulder" || button == "rightshoulder") return cycleTab(button == "leftshoulder" ? -1 : 1);
  if (button == "start") return startShown();
  // Doesn't return: after closing the prompt, the press goes on through the code below.
  if (action == "b") launcher_.text.closePrompt();
  const auto way = kit::wayOf(button);
  if (!padCursorActive_ && !launcher_.traits.isNX) {
    view.kit.ring.shown = true;
    if (action == "a") view.kit.ring.activateFocused();
    if (way) view.kit.ring.navigate(*way);
    return;
  }
  // Places the pointer if it has no position yet, which the click below relies on. The console
  // always gets here, as it has no ring mode for pads.
  activatePadCursor();
  if (action == "a") view.pointer.clickAt(*padCursor_);
  if (way) steering_.press(pad, button);
}

void Controls::switchNavigation() {
  if (padCursorActive_)
    padCursorActive_ = false;
  else
    activatePadCursor();
  // A direction held during the switch would otherwise go on steering the pointer.
  steering_.releaseCrosses();
  launcher_.view().kit.ring.shown = !padCursorActive_;
  toast = Strings::get(padCursorActive_ ? "Cursor Navigation [Y]" : "Controller Menu Navigation [Y]");
  toastAt = launcher_.pulse;
}

void Controls::padTilted(const Joystick& pad, const std::string& axis, double value) {
  steering_.tilt(pad, axis, value);
  // Stays true once the left stick has read zero vertically; steer uses it to tell a real push
  // from a badly centred stick.
  padStickCentered_ |= axis == "lefty" && steering_.axis(axis) == 0;
}

void Controls::hatTurned(const event::JoystickHat& hat) {
  kit::VirtualKeyboard& keyboard = launcher_.view().kit.keyboard;
  for (const std::string& button : steering_.turnHat(hat.joystick, hat.hat, hat.direction))
    keyboard.gamepadpressed(button);
  if (hat.direction != "c" && !keyboard.active()) activatePadCursor();
}

void Controls::cycleTab(int delta) {
  if (launcher_.waits.any() || modalUp(launcher_)) return;
  const std::vector<std::string> tabs = launcher_.tabs.all();
  // A shown tab that isn't in the list counts as the first one. Adding count keeps the remainder
  // from going negative: with 5 tabs, going left from 0 gives (0 - 1 + 5) % 5 = 4. The list must
  // not be empty.
  const auto count = std::ssize(tabs), shown = (std::ranges::find(tabs, launcher_.tabs.shown()) - tabs.begin()) % count;
  launcher_.tabs.show(tabs[(shown + delta + count) % count]);
}

void Controls::activatePadCursor() {
  const Rect safe = SafeArea::windowRect();
  // Only the first time; later the pointer reappears where it was. In a safe area of 1280 by 720
  // at the origin it starts at 640, 324.
  if (!padCursor_) padCursor_ = {safe.x + 0.5 * safe.width, safe.y + 0.45 * safe.height};
  padCursorActive_ = true;
  launcher_.view().kit.ring.shown = launcher_.view().kit.keyboard.active();
}

void Controls::updatePadCursor(double seconds) {
  constexpr double CONSOLE_STEP = 1.0 / 30, STICK_NOTCHES = 8;
  if (launcher_.view().kit.keyboard.active()) return;
  // A slow frame on the console counts as 1/30 s at most, so the pointer doesn't leap after a
  // hitch.
  if (launcher_.traits.isNX) seconds = std::min(seconds, CONSOLE_STEP);
  if (const Point way = steering_.travel(seconds); way != Point{}) steer(way);
  const double scroll = steering_.axis("righty");
  if (scroll == 0) return;
  activatePadCursor();
  // Pushing the stick to 0.5 for a tenth of a second scrolls by 0.4 of a notch; the sign is turned
  // because a positive tilt scrolls the other way.
  launcher_.view().pointer.wheelmoved(-scroll * STICK_NOTCHES * seconds);
}

void Controls::steer(Point way) {
  constexpr double UNITS_PER_NOTCH = 48;
  activatePadCursor();
  const Rect safe = SafeArea::windowRect();
  const Point wanted{padCursor_->x + way.x, padCursor_->y + way.y};
  padCursor_ = {std::clamp(wanted.x, safe.x, safe.right()), std::clamp(wanted.y, safe.y, safe.bottom())};
  // A stick that has never been seen at rest may just be badly centred.
  if (padStickCentered_ || steering_.axis("lefty") == 0)
    launcher_.view().pointer.wheelmoved((padCursor_->y - wanted.y) / UNITS_PER_NOTCH);
  if (launcher_.traits.isNX) return;  // there, moving the real pointer is slow
  movePointer(*padCursor_);
  lastMouse_ = padCursor_;
  steeredAt_ = launcher_.pulse;
}

void Controls::followRay(std::optional<Point> at) {
  if (at) padCursor_ = at;
  // The exchange stands first so that the ownership is recorded on every call. When the ray
  // leaves, the pointer is hidden once; without a ray before, a pointer steered by the pad is left
  // alone.
  if (std::exchange(vrPointerOwned_, at.has_value()) || at) padCursorActive_ = at.has_value();
}

void Controls::clickWithRay(Point at) {
  launcher_.view().pointer.clickAt(at);
}

void Controls::park() {
  padCursorActive_ = false;
  steering_.clear();
  heldKeys_.clear();
}

void Controls::resume() {
  if ((launcher_.traits.os == "Linux" || launcher_.traits.isNX) && !Joystick::connected().empty()) activatePadCursor();
}

}  // namespace kirvane::launcher
