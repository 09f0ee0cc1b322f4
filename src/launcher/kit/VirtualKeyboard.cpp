/*
 * Edits one line of text with a pad, a keyboard or the pointer, and hands it back through the
 * request's callback. open stores the request, the input methods and draw change its text in
 * place, and finish closes the keyboard and reports. Edits happen at the end of the text, as there
 * is no caret to move. The keys are buttons of the Kit, so its focus ring does the moving between
 * them.
 */
#include "launcher/kit/VirtualKeyboard.h"

#include "base/text/Utf8Edit.h"
#include "core/Strings.h"
#include "launcher/kit/Column.h"

namespace kirvane::kit {

namespace {

constexpr int KEY_ROWS = 4, KEY_COLUMNS = 11;
constexpr std::string_view KEY_CAPS[2][KEY_ROWS] = {{"1234567890-", "qwertyuiop/", "asdfghjkl:'", "zxcvbnm,._?"},
                                                    {"!@#$%&*()+=", "QWERTYUIOP\\", "ASDFGHJKL;\"", "ZXCVBNM<>~|"}};

// The name holds the place and not the character, so the focus stays put when Shift changes the
// caps.
std::string keyAt(int row, int column) {
  return formatText("vk-%d-%d", row, column);
}

}  // namespace

void VirtualKeyboard::open(Request request) {
  request_ = std::move(request);
  active_ = kit_.ring.shown = true;
  shifted_ = false;
  // Row 1, column 0 is the q key.
  kit_.ring.moveTo(keyAt(1, 0));
}

void VirtualKeyboard::finish(bool confirmed) {
  active_ = false;
  // The request is taken out and the keyboard closed before the callback runs, so that onDone can
  // open a new request without having it wiped afterwards.
  const Request request = std::exchange(request_, {});
  // A cancelled edit reports the changed text too, with confirmed false; the receiver has to tell
  // the two apart.
  if (request.onDone) request.onDone(request.text, confirmed);
}

bool VirtualKeyboard::textinput(std::string_view text) {
  if (active_) request_.text += text;
  return active_;
}

bool VirtualKeyboard::keypressed(std::string_view key) {
  if (!active_) return false;
  if (key == "backspace") utf8Back(request_.text);
  if (key == "return" || key == "kpenter" || key == "escape") finish(key != "escape");
  if (const auto way = wayOf(key)) kit_.ring.navigate(*way);
  // Keys without a meaning here are taken as well, so that nothing behind the keyboard reacts to
  // them.
  return true;
}

bool VirtualKeyboard::gamepadpressed(std::string_view action) {
  if (!active_) return false;
  if (action == "a") kit_.ring.activateFocused();
  if (action == "x") utf8Back(request_.text);
  if (action == "y") shifted_ = !shifted_;
  if (action == "start" || action == "b") finish(action == "start");
  if (const auto way = wayOf(action)) kit_.ring.navigate(*way);
  return true;
}

void VirtualKeyboard::draw() {
  if (!active_) return;
  const Metrics& m = kit_.m;
  const double gap = m.px(4);
  const auto keys = [&](Column& column) {
    column.gap = gap;
    const Rect field = column.take(m.btnH);
    kit_.fieldFace(field, request_.text, "", true, false);
    for (int row = 0; row < KEY_ROWS; row++) {
      const Rect line = column.take(m.btnH);
      for (int at = 0; at < KEY_COLUMNS; at++) {
        // Takes one byte, so each cap must be ASCII and each row must hold KEY_COLUMNS of them.
        const std::string_view cap = KEY_CAPS[shifted_][row].substr(at, 1);
        if (kit_.button(shareOf(line, at, KEY_COLUMNS, gap), keyAt(row, at), cap, {.font = Font::button}))
          request_.text += cap;
      }
    }
    const Rect line = column.take(m.btnH);
    const auto pressed = [&](int at, const char* key, const char* label, Kind kind = Kind::plain) {
      return kit_.button(shareOf(line, at, 5, gap), key, Strings::get(label), {.kind = kind});
    };
    // Shift is a lock: typing a character doesn't release it.
    if (pressed(0, "vk-shift", Strings::source("Shift"), shifted_ ? Kind::accent : Kind::plain)) shifted_ = !shifted_;
    if (pressed(1, "vk-space", Strings::source("Space"))) request_.text += ' ';
    if (pressed(2, "vk-back", Strings::source("Erase"))) utf8Back(request_.text);
    if (pressed(3, "vk-cancel", Strings::source("Cancel"), Kind::ghost)) finish(false);
    if (pressed(4, "vk-done", Strings::source("Done"), Kind::primary)) finish(true);
  };
  dialog(kit_, {.key = "vk", .width = 600, .head = titled(request_.title), .body = keys});
}

}  // namespace kirvane::kit
