/*
 * Holds the event handlers that do more than pass their values on. Fingers are offered to the chat
 * first, and reach the game only when it doesn't take them. With mouseTouch_ the left button plays
 * a finger with the id "mouse", from press through move to release.
 */
#include "app/GameEvents.h"

#include "app/game/GameOwner.h"
#include "display/Pipelines.h"

namespace kirvane {

using online::ChatOverlay;

namespace {

constexpr int LEFT_BUTTON = 1;

}  // namespace

void GameEvents::call(const Name& operation, const Values& arguments) const {
  game_.face().call(operation, arguments);
}

void GameEvents::deliver(const Event& event) {
  // The overload is chosen by the event's type at compile time, so a new kind of event needs its
  // own handler before this builds.
  std::visit([this](const auto& happened) { on(happened); }, event);
}

void GameEvents::touch(const Name& operation, const event::Touch& touch) const {
  call(operation, {touch.id, touch.x, touch.y, touch.dx, touch.dy, touch.pressure});
}

void GameEvents::on(const event::TouchPressed& finger) {
  if (!game_.chat().takes(&ChatOverlay::touchpressed, finger.id, Point{finger.x, finger.y}))
    touch("touchpressed"_n, finger);
}

void GameEvents::on(const event::TouchMoved& finger) {
  if (!game_.chat().takes(&ChatOverlay::touchmoved, finger.id, Point{finger.x, finger.y}))
    touch("touchmoved"_n, finger);
}

void GameEvents::on(const event::TouchReleased& finger) {
  if (!game_.chat().takes(&ChatOverlay::touchreleased, finger.id)) touch("touchreleased"_n, finger);
}

// A key that is held is one press: its repeats would press A again and again, or save. Only who types wants them.
void GameEvents::on(const event::KeyPressed& key) {
  if (!key.repeated || game_.chat().isFocused()) call("keypressed"_n, {key.key});
}

void GameEvents::on(const event::MousePressed& mouse) {
  if (!mouseTouch_) return call("mousepressed"_n, {mouse.x, mouse.y, mouse.button, mouse.fromTouch});
  if (mouse.button != LEFT_BUTTON) return;
  // Remembered so that moves count as a drag only between press and release; a mouse that merely
  // hovers touches nothing.
  mouseIsDown_ = true;
  call("touchpressed"_n, {"mouse", mouse.x, mouse.y});
}

void GameEvents::on(const event::MouseReleased& mouse) {
  if (!mouseTouch_) return call("mousereleased"_n, {mouse.x, mouse.y, mouse.button, mouse.fromTouch});
  // Letting go of another button must not lift the finger while the left one is still down.
  if (mouse.button != LEFT_BUTTON) return;
  mouseIsDown_ = false;
  call("touchreleased"_n, {"mouse", mouse.x, mouse.y});
}

void GameEvents::on(const event::MouseMoved& mouse) {
  if (!mouseTouch_) return call("mousemoved"_n, {mouse.x, mouse.y, mouse.dx, mouse.dy, mouse.fromTouch});
  if (mouseIsDown_) call("touchmoved"_n, {"mouse", mouse.x, mouse.y});
}

void GameEvents::on(const event::Resized&) {
  // The game itself is not told of a new size here.
  Pipelines::invalidate();
}

}  // namespace kirvane
