#include "app/GameEvents.h"

#include "base/Method.h"
#include "display/Pipelines.h"

namespace kirvane {

namespace {

constexpr int LEFT_BUTTON = 1;

template <class Answer>
ObjectClass::Method asking(Answer (Joystick::*question)() const) {
  return [question](Object& handle, const Values&) {
    return Values{(static_cast<JoystickHandle&>(handle).device.*question)()};
  };
}

const ObjectClass& joystickType() {
  static thread_local const ObjectClass shown{{"name"_n, asking(&Joystick::name)},
                                              {"isGamepad"_n, asking(&Joystick::isGamepad)}};
  return shown;
}

}  // namespace

JoystickHandle::JoystickHandle(Joystick joystick) : Object(joystickType()), device(std::move(joystick)) {}

const Joystick* JoystickHandle::in(const Value& face) {
  const auto* handle = objectOf<JoystickHandle>(face);
  return handle ? &handle->device : nullptr;
}

void GameEvents::deliver(const Event& event) {
  std::visit([this](const auto& happened) { on(happened); }, event);
}

Table GameEvents::handle(const Joystick& joystick) {
  for (const auto& known : joysticks_)
    if (known->device == joystick) return known.face();
  return joysticks_.emplace_back(Held<JoystickHandle>::make(joystick)).face();
}

void GameEvents::touch(const Name& operation, const event::Touch& touch) const {
  call(operation, {touch.id, touch.x, touch.y, touch.dx, touch.dy, touch.pressure});
}

// A key that is held is one press: its repeats would press A again and again, or save.
void GameEvents::on(const event::KeyPressed& key) {
  if (!key.repeated) call("keypressed"_n, {key.key});
}

void GameEvents::on(const event::MousePressed& mouse) {
  if (!mouseTouch_) return call("mousepressed"_n, {mouse.x, mouse.y, mouse.button, mouse.fromTouch});
  if (mouse.button != LEFT_BUTTON) return;
  mouseIsDown_ = true;
  call("touchpressed"_n, {"mouse", mouse.x, mouse.y});
}

void GameEvents::on(const event::MouseReleased& mouse) {
  if (!mouseTouch_) return call("mousereleased"_n, {mouse.x, mouse.y, mouse.button, mouse.fromTouch});
  if (mouse.button != LEFT_BUTTON) return;
  mouseIsDown_ = false;
  call("touchreleased"_n, {"mouse", mouse.x, mouse.y});
}

void GameEvents::on(const event::MouseMoved& mouse) {
  if (!mouseTouch_) return call("mousemoved"_n, {mouse.x, mouse.y, mouse.dx, mouse.dy, mouse.fromTouch});
  if (mouseIsDown_) call("touchmoved"_n, {"mouse", mouse.x, mouse.y});
}

void GameEvents::on(const event::JoystickRemoved& removed) {
  call("joystickremoved"_n, {handle(removed.joystick)});
  std::erase_if(joysticks_, [&](const auto& known) { return known->device == removed.joystick; });
}

void GameEvents::on(const event::Resized&) {
  Pipelines::invalidate();
}

}  // namespace kirvane
