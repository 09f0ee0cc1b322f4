#include "app/GameEvents.h"

#include "app/game/GameOwner.h"
#include "display/Pipelines.h"

namespace kirvane {

using online::ChatOverlay;

namespace {

constexpr int LEFT_BUTTON = 1;
constexpr const char* MOUSE = "mouse";

}  // namespace

void GameEvents::call(const Name& operation, const Values& arguments) const {
  game_.face().call(operation, arguments);
}

void GameEvents::feel(const Event& event) const {
  TouchControls& pad = game_.pad();
  if (game_.chat().isFocused()) return;
  if (const auto* landed = std::get_if<event::TouchPressed>(&event))
    pad.feelPress(landed->id, {landed->x, landed->y});
  else if (const auto* slid = std::get_if<event::TouchMoved>(&event))
    pad.feelMove(slid->id, {slid->x, slid->y});
  else if (const auto* lifted = std::get_if<event::TouchReleased>(&event))
    pad.feelRelease(lifted->id);
  else if (const auto* clicked = std::get_if<event::MousePressed>(&event);
           clicked && mouseTouch_ && clicked->button == LEFT_BUTTON)
    pad.feelPress(MOUSE, {clicked->x, clicked->y});
  else if (const auto* moved = std::get_if<event::MouseMoved>(&event); moved && mouseTouch_)
    pad.feelMove(MOUSE, {moved->x, moved->y});
  else if (const auto* released = std::get_if<event::MouseReleased>(&event);
           released && released->button == LEFT_BUTTON)
    pad.feelRelease(MOUSE);
  else
    game_.input().hand.feel(event);
}

void GameEvents::deliver(const Event& event) {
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
  mouseIsDown_ = true;
  call("touchpressed"_n, {MOUSE, mouse.x, mouse.y});
}

void GameEvents::on(const event::MouseReleased& mouse) {
  if (!mouseTouch_) return call("mousereleased"_n, {mouse.x, mouse.y, mouse.button, mouse.fromTouch});
  if (mouse.button != LEFT_BUTTON) return;
  mouseIsDown_ = false;
  call("touchreleased"_n, {MOUSE, mouse.x, mouse.y});
}

void GameEvents::on(const event::MouseMoved& mouse) {
  if (!mouseTouch_) return call("mousemoved"_n, {mouse.x, mouse.y, mouse.dx, mouse.dy, mouse.fromTouch});
  if (mouseIsDown_) call("touchmoved"_n, {MOUSE, mouse.x, mouse.y});
}

void GameEvents::on(const event::Resized&) {
  Pipelines::invalidate();
}

}  // namespace kirvane
