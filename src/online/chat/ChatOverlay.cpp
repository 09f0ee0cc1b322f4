/*
 * Takes keys, mouse and touches for the chat window and answers whether the game should still see
 * them. Pointers are tested against layout_ and send_ as the last drawing left them. A drag is
 * measured from its beginning, kept in resize_ or touch_, and the release ends it. Typed text goes
 * through ChatInput, and scrolling counts wrapped rows up from the newest.
 */
#include "online/chat/ChatOverlay.h"

#include "host/system/Desktop.h"
#include "host/system/Platform.h"

namespace kirvane::online {

namespace {

constexpr int LEFT_BUTTON = 1, ROWS_OF_A_NOTCH = 2;
constexpr double TAP_SLOP = 8;
constexpr const char* HOTKEY = "t";

}  // namespace

ChatOverlay::ChatOverlay(ChatClient& client, std::shared_ptr<SocialLayer> social)
    : client_(client), input_(client, std::move(social)) {}

void ChatOverlay::focus() {
  if (!std::exchange(focused_, true)) setTextInput(true, layout_.input);
}

void ChatOverlay::blur() {
  // On a desktop typed text stays on for the whole process.
  if (std::exchange(focused_, false) && Platform::detect().mobile) setTextInput(false);
  // Left behind, the button would still send at a touch after the prompt has gone from view.
  send_.reset();
}

void ChatOverlay::setLines(double lines) {
  lines_ = static_cast<int>(std::clamp(std::floor(lines + 0.5), 0.0, 1.0 * MAX_LINES));
}

void ChatOverlay::scrollTo(int scroll) {
  // With 12 rows and 5 lines the scroll runs from 0 to 7.
  scroll_ = std::clamp(scroll, 0, std::max(0, static_cast<int>(std::ssize(rows_)) - std::max(1, layout_.lines)));
}

void ChatOverlay::submitInput() {
  if (input_.submit()) scroll_ = 0;
}

bool ChatOverlay::keypressed(const std::string& key) {
  if (!focused_) {
    if (key != HOTKEY || Platform::detect().mobile) return false;
    // The same key press also brings a text event, which would put a `t` into the line.
    swallowsHotkeyText_ = true;
    focus();
    return true;
  }
  // One row of the old page stays in view: 5 lines turn by 4.
  const int page = std::max(1, lines_ - 1);
  if (key == "escape") blur();
  if (key == "backspace") input_.erase();
  if (key == "pageup") scrollTo(scroll_ + page);
  if (key == "pagedown") scrollTo(scroll_ - page);
  if (key == "return" || key == "kpenter") {
    submitInput();
    scroll_ = 0;
  }
  return true;
}

bool ChatOverlay::keyreleased(const std::string& key) {
  // If the press brought no text, a `t` typed later must not be lost.
  if (key == HOTKEY) swallowsHotkeyText_ = false;
  return false;
}

bool ChatOverlay::textinput(const std::string& text) {
  if (!focused_) return false;
  const bool isHotkeys = std::exchange(swallowsHotkeyText_, false) && (text == "t" || text == "T");
  if (!isHotkeys) input_.type(text);
  return true;
}

bool ChatOverlay::mousepressed(Point at, int button) {
  if (button != LEFT_BUTTON || !area_) return false;
  if (!layout_.bounds.contains(at)) return blur(), false;  // the game gets the click
  layout_.onGrip(at.y) ? void(resize_ = {at.y, lines_}) : focus();
  return true;
}

bool ChatOverlay::mousemoved(Point at) {
  if (resize_) applyResize(at.y);
  return resize_.has_value();
}

bool ChatOverlay::mousereleased() {
  return std::exchange(resize_, std::nullopt).has_value();
}

bool ChatOverlay::wheelmoved(double dy, Point at) {
  if (!layout_.bounds.contains(at)) return false;
  scrollTo(scroll_ + (dy > 0 ? ROWS_OF_A_NOTCH : -ROWS_OF_A_NOTCH));
  return true;
}

// Dragged away from the edge at which the window stands, the grip makes it larger.
void ChatOverlay::applyResize(double y) {
  const double up = resize_->y - y;
  // At a line height of 21, a pull of 50 from 5 lines gives 7.38, which setLines rounds to 7.
  // Counting from the start keeps roundings from adding up.
  setLines(resize_->lines + (layout_.gripAtTop ? up : -up) / layout_.lineHeight);
}

bool ChatOverlay::touchpressed(int64_t finger, Point at) {
  if (!layout_.bounds.contains(at)) return blur(), false;
  touch_ = {finger, at, scroll_, send_ && send_->contains(at)};
  if (!touch_->sends && layout_.onGrip(at.y)) resize_ = {at.y, lines_};
  return true;
}

bool ChatOverlay::touchmoved(int64_t finger, Point at) {
  if (!touch_ || touch_->finger != finger) return false;
  const double right = at.x - touch_->start.x, down = at.y - touch_->start.y;
  if (touch_->sends) {
    touch_->moved |= std::hypot(right, down) > TAP_SLOP;
  } else if (resize_) {
    applyResize(at.y);
  } else {
    touch_->moved |= std::abs(down) > TAP_SLOP;
    // Pulling down by 50 at a line height of 21 goes 2 rows back to older ones.
    scrollTo(touch_->scroll + static_cast<int>(std::floor(down / layout_.lineHeight)));
  }
  return true;
}

bool ChatOverlay::touchreleased(int64_t finger) {
  if (!touch_ || touch_->finger != finger) return false;
  const Touch ended = *touch_;
  // Ends a resize as well, and its answer keeps a touch on the grip from counting as a tap that
  // focuses the line.
  const bool resized = mousereleased();
  touch_.reset();
  if (ended.moved || resized) return true;
  ended.sends ? submitInput() : focus();
  return true;
}

bool ChatOverlay::touchcancelled() {
  // Called by itself, since behind the `||` it would be skipped when a touch was under way, and
  // the resize would go on.
  const bool resized = mousereleased();
  return std::exchange(touch_, std::nullopt).has_value() || resized;
}

std::optional<ChatOverlay::PanelPoint> ChatOverlay::vrPoint(Point fractions) const {
  if (!area_ || area_->kind != ChatArea::Kind::headset) return std::nullopt;
  const Size panel = area_->size;
  // A ray beyond the panel is held at its edge: 1.2 of a width of 1000 becomes 999.
  const Point at{std::clamp(fractions.x * panel.width, 0.0, panel.width - 1.0),
                 std::clamp(fractions.y * panel.height, 0.0, panel.height - 1.0)};
  return PanelPoint{at, layout_.bounds.contains(at), panel};
}

}  // namespace kirvane::online
