/*
 * Passes keys, text, the wheel and controller events on to whoever should have them. A press is
 * offered to one taker after another and stops at the first that accepts it, while a release goes
 * to the input whether or not the chat or a screen captures it. Controller events also tell the
 * touch pad that a controller is in use.
 */
#include "app/game/Controls.h"

#include "app/GameEvents.h"
#include "app/game/GameOwner.h"
#include "app/game/Hotkeys.h"
#include "host/Event.h"

namespace kirvane {

using online::ChatOverlay;

namespace {

// A gamepad reports each press a second time by number, and a phone's motion sensor is no controller.
bool countsByNumber(const Value& joystick) {
  // An event without a device has only its number to go by, so it counts.
  const Joystick* device = JoystickHandle::in(joystick);
  return !device || GamepadMap::countsByNumber(*device);
}

int idOf(const Value& joystick) {
  const Joystick* device = JoystickHandle::in(joystick);
  return device ? device->id() : 0;
}

int speedDirection(const std::string& button) {
  if (button == "rightshoulder" || button == "righttrigger") return 1;
  if (button == "leftshoulder" || button == "lefttrigger") return -1;
  return 0;
}

}  // namespace

// Asks the top screen alone. What counts is that there is an answer, not what it says.
bool Controls::captured(const Name& operation, const Value& what) const {
  return ask(game_.stack().top(), operation, {what}).has_value();
}

bool Controls::keyCaptured(const Name& operation, const Value& what) const {
  return game_.handsKeysTo(game_.stack().top()) && captured(operation, what);
}

void Controls::noteUseOf(const Value& joystick) {
  const Joystick* device = JoystickHandle::in(joystick);
  if (!device || !GamepadMap::isAccelerometer(*device)) pad_.noteGamepad();
}

void Controls::keypressed(const std::string& key) {
  if (game_.chat().takes(&ChatOverlay::keypressed, key)) return;
  // A hotkey is offered to the screen twice, as a hotkey and as a plain key. "f1" reaches `take`
  // only if neither call captures it.
  if (game_.hotkeys().has(key) && keyCaptured("onHotkeyPressed"_n, key)) return;
  if (!keyCaptured("onKeyPressed"_n, key) && !game_.hotkeys().take(key)) game_.input().keypressed(key);
}

void Controls::keyreleased(const std::string& key) {
  // The chat's answer is ignored, or a key pressed before the chat took over would stay down in
  // the input.
  game_.chat().takes(&ChatOverlay::keyreleased, key);
  game_.input().keyreleased(key);
  keyCaptured("onKeyReleased"_n, key);
}

void Controls::textinput(const std::string& text) {
  if (!game_.chat().takes(&ChatOverlay::textinput, text)) keyCaptured("onTextInput"_n, text);
}

void Controls::wheelmoved(double, double dy) {
  // Each event is one step whatever its size: a dy of 3 turns by 1, one of -0.5 by -1.
  if (dy != 0 && !game_.chat().takes(&ChatOverlay::wheelmoved, dy, mousePosition()))
    game_.hotkeys().turnWheel(dy > 0 ? 1 : -1);
}

void Controls::gamepadpressed(const Value& joystick, const std::string& button) {
  pad_.noteGamepad();
  const Joystick* device = JoystickHandle::in(joystick);
  const bool selectHeld = game_.input().isDown(Button::select) || (device && device->isDown("back"));
  // Without select, a shoulder or trigger ends here, captured or not, and is no press for the
  // input.
  if (const int direction = speedDirection(button); direction && !selectHeld) {
    if (!captured("onHotkeyPressed"_n, button)) game_.hotkeys().cycleSpeed(direction);
    return;
  }
  if (captured("onGamepadPressed"_n, button)) return;
  const auto digit = selectHeld ? GamepadMap().displayChordDigit(button) : std::nullopt;
  if (!digit) return game_.input().gamepadpressed(button, idOf(joystick));
  // Going through the face gives the tap the same way as a real key, with whatever mods have
  // wrapped around it. The release follows at once, so the digit isn't left held.
  for (const Name& tapped : {"keypressed"_n, "keyreleased"_n}) game_.face().call(tapped, {*digit});
}

void Controls::gamepadreleased(const Value& joystick, const std::string& button) {
  game_.input().gamepadreleased(button, idOf(joystick));
  captured("onGamepadReleased"_n, button);
}

void Controls::gamepadaxis(const Value& joystick, const std::string& axis, double value) {
  // Small values still reach the input, but a stick resting slightly off centre doesn't make the
  // touch pad step aside.
  if (std::abs(value) > Stick::ON) pad_.noteGamepad();
  game_.input().gamepadaxis(axis, value, idOf(joystick));
}

void Controls::joystickpressed(const Value& joystick, int button) {
  noteUseOf(joystick);
  if (countsByNumber(joystick) && !captured("onJoystickPressed"_n, button))
    game_.input().rawPressed(button, idOf(joystick));
}

void Controls::joystickreleased(const Value& joystick, int button) {
  if (!countsByNumber(joystick)) return;
  game_.input().rawReleased(button, idOf(joystick));
  captured("onJoystickReleased"_n, button);
}

void Controls::joystickaxis(const Value& joystick, int axis, double value) {
  // By number, a gamepad's triggers rest at one end.
  if (!countsByNumber(joystick)) return;
  if (std::abs(value) > Stick::ON) pad_.noteGamepad();
  game_.input().rawAxis(axis, value, idOf(joystick));
}

void Controls::joystickhat(const Value& joystick, int hat, const std::string& direction) {
  if (direction != "c") noteUseOf(joystick);
  if (countsByNumber(joystick)) game_.input().rawHat(hat, direction, idOf(joystick));
}

void Controls::attend(bool attended) {
  // Everything held is dropped either way; only when attention is back is the input reconciled.
  game_.input().reset();
  if (attended) game_.input().reconcile();
  pad_.reset();
  pointers_.cancelPointers();
}

}  // namespace kirvane
