/*
 * Declares the step between the host's events and a running game. deliver picks the handler that
 * fits the event, and most handlers forward its values at once through call, under the operation's
 * name. Those that depend on the chat, on key repeats or on the mouse setting are defined apart
 * from the class.
 */
#pragma once
#include "host/Event.h"
#include "input/JoystickHandle.h"

namespace kirvane {

class GameOwner;

// Turns the host's events into calls of a game's operations: keypressed, gamepadaxis, touchmoved, focus and so on. What
// a game has no operation for is dropped, and so is a finger on the chat window, whatever mods have made of touches.
class GameEvents {
 public:
  // Keeps a reference, so the game must outlive this object. The choice about the mouse is made
  // once, for good.
  GameEvents(GameOwner& game, bool mouseTouch) : game_(game), mouseTouch_(mouseTouch) {}
  void deliver(const Event& event);

 private:
  void call(const Name& operation, const Values& arguments) const;
  // Passes on id, position, movement and pressure, in this order, for all three phases of a touch.
  void touch(const Name& operation, const event::Touch& touch) const;
  // A game gets a table for the controller in place of the host's own object.
  static Table handle(const Joystick& joystick) { return JoystickHandle::of(joystick); }

  void on(const event::KeyPressed& key);
  void on(const event::KeyReleased& key) { call("keyreleased"_n, {key.key}); }
  void on(const event::TextInput& text) { call("textinput"_n, {text.text}); }
  // What the three mouse handlers call depends on mouseTouch_: mouse operations without it, touch
  // operations with it.
  void on(const event::MousePressed& mouse);
  void on(const event::MouseReleased& mouse);
  void on(const event::MouseMoved& mouse);
  void on(const event::WheelMoved& wheel) { call("wheelmoved"_n, {wheel.x, wheel.y}); }
  void on(const event::TouchPressed& finger);
  void on(const event::TouchMoved& finger);
  void on(const event::TouchReleased& finger);
  void on(const event::GamepadPressed& pad) { call("gamepadpressed"_n, {handle(pad.joystick), pad.button}); }
  void on(const event::GamepadReleased& pad) { call("gamepadreleased"_n, {handle(pad.joystick), pad.button}); }
  void on(const event::GamepadAxis& pad) { call("gamepadaxis"_n, {handle(pad.joystick), pad.axis, pad.value}); }
  void on(const event::JoystickPressed& raw) { call("joystickpressed"_n, {handle(raw.joystick), raw.button}); }
  void on(const event::JoystickReleased& raw) { call("joystickreleased"_n, {handle(raw.joystick), raw.button}); }
  void on(const event::JoystickAxis& raw) { call("joystickaxis"_n, {handle(raw.joystick), raw.axis, raw.value}); }
  void on(const event::JoystickHat& raw) { call("joystickhat"_n, {handle(raw.joystick), raw.hat, raw.direction}); }
  void on(const event::JoystickAdded& added) { call("joystickadded"_n, {handle(added.joystick)}); }
  void on(const event::JoystickRemoved& removed) { call("joystickremoved"_n, {handle(removed.joystick)}); }
  void on(const event::FocusChanged& focus) { call("focus"_n, {focus.focused}); }
  void on(const event::VisibilityChanged& change) { call("visible"_n, {change.visible}); }
  void on(const event::LowMemory&) { call("onResume"_n, {}); }
  void on(const event::Resized&);
  // The empty handlers drop events that the game isn't told of. They have to exist, because the
  // visit in deliver must compile for each type of event.
  void on(const event::FileDropped&) {}
  void on(const event::FolderDropped&) {}
  void on(const event::AudioSuspend&) {}
  void on(const event::AudioReset&) {}
  void on(const event::Quit&) {}

  GameOwner& game_;
  bool mouseTouch_;
  // Changes only while the mouse stands in for a finger, and then follows the left button alone.
  bool mouseIsDown_ = false;
};

}  // namespace kirvane
