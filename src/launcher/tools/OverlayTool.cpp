/*
 * Turns mouse, touch, keyboard and controller events into drags, clicks and postponed actions for
 * a tool that fills the window. handle() offers an event to the pad cursor first, then to text,
 * keys, file drops and dragging; what is left goes to the pointer. grip_ records which hand holds
 * something, and the movements of other hands don't drag it. Buttons leave their action in due_,
 * which has room for one, and update() runs it.
 */
#include "launcher/tools/OverlayTool.h"

#include "core/Strings.h"

namespace kirvane::launcher {

void OverlayTool::handle(const Event& event) {
  if (const auto action = cursor_.handle(event)) return act(*action);
  if (const auto* typed = std::get_if<event::TextInput>(&event); typed && kit.keyboard.textinput(typed->text)) return;
  if (const auto* key = std::get_if<event::KeyPressed>(&event)) return keypressed(key->key);
  if (const auto* file = std::get_if<event::FileDropped>(&event)) return dropped_.push_back(file->path);
  if (!takesForDrag(event)) pointer_.handle(event, time_);
}

bool OverlayTool::takesForDrag(const Event& event) {
  // Mouse events made from a touch are passed over, as the touch events do the dragging.
  if (const auto* mouse = std::get_if<event::MousePressed>(&event))
    return mouse->button == 1 && !mouse->fromTouch && takeUp({Hand::mouse}, {mouse->x, mouse->y});
  if (const auto* mouse = std::get_if<event::MouseMoved>(&event)) return moveWith({Hand::mouse}, {mouse->x, mouse->y});
  if (const auto* mouse = std::get_if<event::MouseReleased>(&event))
    return mouse->button == 1 && putDown({Hand::mouse});
  if (const auto* touch = std::get_if<event::TouchPressed>(&event))
    return takeUp({Hand::finger, touch->id}, {touch->x, touch->y});
  if (const auto* touch = std::get_if<event::TouchMoved>(&event))
    return moveWith({Hand::finger, touch->id}, {touch->x, touch->y});
  if (const auto* touch = std::get_if<event::TouchReleased>(&event)) return putDown({Hand::finger, touch->id});
  // Its release may never come.
  if (grip_ && std::holds_alternative<event::FocusChanged>(event)) putDown(*grip_);
  return false;
}

// Whatever was held is put down first, so the result is true only if grab() accepted the new
// thing.
bool OverlayTool::takeUp(Grip grip, Point at) {
  if (grip_) putDown(*grip_);
  kit.ring.shown = false;
  if (grab(at)) grip_ = grip, told.clear();
  return grip_.has_value();
}

bool OverlayTool::moveWith(Grip grip, Point to) {
  if (grip_ == grip) drag(to);
  return grip_ == grip;
}

// Takes the grip by value, because callers pass *grip_ itself and it is cleared before letGo()
// runs.
bool OverlayTool::putDown(Grip grip) {
  if (grip_ != grip) return false;
  grip_.reset();
  letGo();
  return true;
}

void OverlayTool::act(PadCursor::Action action) {
  using enum PadCursor::Action;
  // Any pad action puts down what is held. A section step still happens after that, but another
  // button is used up by it, so b doesn't also leave.
  const bool carried = grip_ && putDown(*grip_);
  if (action == tabPrev || action == tabNext) return later([=, this] { stepSection(action == tabNext ? 1 : -1); });
  if (carried || (action == b && kit.keyboard.gamepadpressed("b"))) return;
  if (action == b) return later([this] { back(); });
  if (!takeUp({Hand::controller}, cursor_.pointer())) pointer_.clickAt(cursor_.pointer());
}

void OverlayTool::keypressed(const std::string& key) {
  if (grip_ || kit.keyboard.keypressed(key)) return;
  if (key == "escape") return later([this] { back(); });
  const auto way = kit::wayOf(key);
  if (!way && key != "return" && key != "kpenter" && key != "space") return;
  // The first key only shows where the ring is.
  if (std::exchange(kit.ring.shown, true)) way ? kit.ring.navigate(*way) : kit.ring.activateFocused();
}

void OverlayTool::update(double seconds) {
  time_ += seconds;
  cursor_.update(seconds);
  pointer_.wheelmoved(cursor_.takeWheel());
  cursor_.isActive() ? moveWith({Hand::controller}, cursor_.pointer()) : putDown({Hand::controller});
  if (due_) {
    if (grip_) putDown(*grip_);
    told.clear();
    // due_ is emptied before the call, so the action may set another, and nothing here touches the
    // tool afterwards.
    return std::exchange(due_, {})();  // which may close the tool
  }
  if (dropped_.empty() || asks()) return;
  told.clear();
  const std::vector<std::string> paths = std::exchange(dropped_, {});
  for (const std::string& path : paths) take(path, paths.size() > 1);
}

void OverlayTool::draw() {
  kit.beginFrame(pointer_.take(time_, cursor_.isActive() ? std::optional(cursor_.pointer()) : std::nullopt));
  kit::Theme::field();
  paint();
  kit.endFrame();
  cursor_.draw();
}

void OverlayTool::button(const Rect& rect, std::string_view key, const std::string& label, Action action,
                         const kit::ButtonLook& look) {
  // Translates the label itself, so callers pass the untranslated text.
  if (kit.button(rect, key, Strings::get(label), look)) later(std::move(action));
}

void OverlayTool::showNotices(kit::Column& column) {
  for (const Notice& one : told) column.text(kit::Font::small, one.text, one.ok ? kit::PAL::green : kit::PAL::red, 4);
}

}  // namespace kirvane::launcher
