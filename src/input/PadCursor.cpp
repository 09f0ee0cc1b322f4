/*
 * Turns controller events into a pointer on the screen, wheel notches and a few actions. Events go
 * through `handle`, which either returns an action or leaves what is held in the steering;
 * `update` then moves the cursor by that once a frame and gathers the wheel, which `takeWheel`
 * empties. Controller input makes the cursor active, and the mouse or a finger makes it yield.
 * Being active implies that it has a position, since `activate` sets both.
 */
#include "input/PadCursor.h"

#include <algorithm>

#include "display/SafeArea.h"
#include "host/graphics/Graphics.h"
#include "input/GamepadMap.h"

namespace kirvane {

namespace {

constexpr double PAD_WHEEL_RATE = 2, MOUSE_YIELD = 3;
// Fractions of the safe area: one of 1000 by 600 at the origin puts the cursor at (500, 270).
constexpr Point FIRST_PLACE{0.5, 0.45};
constexpr Color ARROW_SHADOW{0, 0, 0, 0.45f}, ARROW_EDGE{0.05f, 0.07f, 0.12f, 1};

// The tip is at the origin, so moving the arrow to the cursor puts the tip on it. `fillArrow`
// picks corners by index, so their order matters there as well as for the outline.
const std::vector<Point> ARROW{{0, 0}, {0, 20}, {6, 14}, {12, 24}, {16, 22}, {9, 12}, {18, 12}};

// In convex pieces: the two barbs and the shaft.
void fillArrow(const Color& color) {
  Graphics::setColor(color);
  Graphics::fill(std::vector{ARROW[0], ARROW[1], ARROW[2], ARROW[5]});
  Graphics::fill(std::vector{ARROW[0], ARROW[5], ARROW[6]});
  Graphics::fill(std::vector{ARROW[2], ARROW[3], ARROW[4], ARROW[5]});
}

}  // namespace

void PadCursor::activate() {
  const Rect safe = SafeArea::rect();
  // Placed just once: after the mouse has had its turn, the cursor goes on from where it was.
  if (!cursor_) cursor_ = {safe.x + FIRST_PLACE.x * safe.width, safe.y + FIRST_PLACE.y * safe.height};
  active_ = true;
}

std::optional<PadCursor::Action> PadCursor::handle(const Event& event) {
  const auto counts = [](const auto* raw) { return raw && GamepadMap::countsByNumber(raw->joystick); };
  const auto named = [](int index) { return GamepadMap().mapRawToGamepadButton(index); };
  if (const auto* press = std::get_if<event::GamepadPressed>(&event)) return pressed(press->joystick, press->button);
  if (const auto* release = std::get_if<event::GamepadReleased>(&event))
    steering_.release(release->joystick, release->button);
  if (const auto* axis = std::get_if<event::GamepadAxis>(&event)) tilted(axis->joystick, axis->axis, axis->value);
  if (const auto* press = std::get_if<event::JoystickPressed>(&event); counts(press) && named(press->button))
    return pressed(press->joystick, *named(press->button));
  // Axes beyond the first two have no agreed meaning by number, so a numbered device cannot
  // scroll.
  if (const auto* axis = std::get_if<event::JoystickAxis>(&event); counts(axis) && axis->axis <= 2)
    tilted(axis->joystick, axis->axis == 1 ? "leftx" : "lefty", axis->value);
  if (const auto* hat = std::get_if<event::JoystickHat>(&event); counts(hat)) {
    steering_.turnHat(hat->joystick, hat->hat, hat->direction);
    // A hat that returns to its centre is let go, which is no reason to wake the cursor.
    if (hat->direction != "c") activate();
  }
  if (std::holds_alternative<event::MousePressed>(event) || std::holds_alternative<event::TouchPressed>(event))
    yieldToPointer();
  if (const auto* gone = std::get_if<event::JoystickRemoved>(&event)) steering_.forget(gone->joystick);
  return std::nullopt;
}

// The mapping decides what counts as a and b, while the shoulders go by their own names. The rest
// is kept as held, though only the d-pad moves anything.
std::optional<PadCursor::Action> PadCursor::pressed(const Joystick& pad, const std::string& button) {
  activate();
  const auto mapped = GamepadMap().mapGamepadButton(button);
  if (mapped == Button::a) return Action::a;
  if (mapped == Button::b) return Action::b;
  if (button == "leftshoulder") return Action::tabPrev;
  if (button == "rightshoulder") return Action::tabNext;
  steering_.press(pad, button);
  return std::nullopt;
}

void PadCursor::tilted(const Joystick& pad, const std::string& axis, double value) {
  if (axis != "leftx" && axis != "lefty" && axis != "righty") return;
  steering_.tilt(pad, axis, value);
  // Asks for the tilt after the dead zone, so a drifting stick doesn't take over from the mouse.
  if (steering_.axis(axis) != 0) activate();
}

void PadCursor::update(double seconds, Point mouse) {
  const auto last = std::exchange(lastMouse_, mouse);
  // The first call has nothing to compare with. After that a step from x 100 to 103 is still
  // tolerated, and one to 104 yields. Steering comes later, so it wins when both move in the same
  // frame.
  if (last && std::max(std::abs(mouse.x - last->x), std::abs(mouse.y - last->y)) > MOUSE_YIELD) yieldToPointer();

  if (const Point way = steering_.travel(seconds); way != Point{}) {
    activate();
    const Rect safe = SafeArea::rect();
    cursor_ = {std::clamp(cursor_->x + way.x, safe.x, safe.right()),
               std::clamp(cursor_->y + way.y, safe.y, safe.bottom())};
  }
  if (steering_.axis("righty") == 0) return;
  activate();
  // The stick is positive downwards and the wheel upwards, hence the minus: half a second fully
  // down adds -1.
  wheelAcc_ -= steering_.axis("righty") * PAD_WHEEL_RATE * seconds;
}

int PadCursor::takeWheel() {
  // The cast cuts towards zero, so -1.7 gives -1 and leaves -0.7 for the next call, in either
  // direction alike.
  const int notches = static_cast<int>(wheelAcc_);
  wheelAcc_ -= notches;
  return notches;
}

void PadCursor::draw() const {
  if (!active_) return;
  const Graphics::Scope scope;
  Graphics::setTransform(Transform().translated(cursor_->x + 2, cursor_->y + 2));
  fillArrow(ARROW_SHADOW);
  // Back from the shadow's offset to the cursor itself.
  Graphics::translate(-2, -2);
  fillArrow(WHITE);
  Graphics::setColor(ARROW_EDGE);
  Graphics::setLineWidth(1);
  Graphics::outline(ARROW);
}

}  // namespace kirvane
