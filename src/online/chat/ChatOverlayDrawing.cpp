/*
 * Draws the chat window over a finished frame and leaves behind what the input handlers test
 * against: the area, the layout, the wrapped rows and the send button. A drawing lays the window
 * out, loads the font if its size in pixels has changed, wraps new messages into rows, and then
 * paints the frame, the history and either the prompt or a hint. The layout is in the area's
 * units, but text is wrapped and set in display pixels; density_ converts between them.
 */
#include "core/Strings.h"
#include "host/Clock.h"
#include "host/Files.h"
#include "host/Window.h"
#include "host/graphics/Smooth.h"
#include "host/system/Platform.h"
#include "online/chat/ChatOverlay.h"
#include "online/wire/PlainText.h"
#include "render/font/UiFont.h"

namespace kirvane::online {

namespace {

constexpr const char* CHAT_FONT = "assets/fonts/inter/Inter-Regular.otf";
constexpr double ALPHA_IDLE = 0.38, ALPHA_FOCUSED = 0.72;

constexpr Color GLOBAL{0.94, 0.95, 0.97}, WHISPER{0.85, 0.62, 0.95}, SYSTEM{0.98, 0.83, 0.42}, OWN{0.62, 0.86, 1},
    PROMPT{0.55, 0.85, 0.6}, OFFLINE{0.95, 0.55, 0.5}, HINT{0.62, 0.66, 0.72}, GRIP{0.75, 0.8, 0.86};

constexpr Color faded(Color color, double alpha) {
  color.alpha = static_cast<float>(alpha);
  return color;
}

std::string nameOr(const std::string& name) {
  return name.empty() ? "?" : plainText(name);
}

std::string formatMessage(const ChatMessage& message) {
  // Messages are kept as their senders wrote them, so text and names are made plain here, before
  // they are measured or drawn.
  const std::string text = plainText(message.text);
  if (message.channel == ChatChannel::system) return text;
  if (message.channel == ChatChannel::global) return nameOr(message.from) + ": " + text;
  return message.self ? Strings::get("to %s: %s", nameOr(message.to), text)
                      : Strings::get("%s whispers: %s", nameOr(message.from), text);
}

Color messageColor(const ChatMessage& message, const std::string& ownName) {
  if (message.channel == ChatChannel::system) return SYSTEM;
  if (message.channel == ChatChannel::whisper) return WHISPER;
  // The player's lines to all are told by name, so until the service has given the name they look
  // like anyone's.
  return !ownName.empty() && message.from == ownName ? OWN : GLOBAL;
}

}  // namespace

// The glyphs are made for the display's own pixels.
void ChatOverlay::loadFont() {
  // Pixels to a unit: a window 800 high with 1600 pixels gives 2, and a font of 17 is loaded at
  // 34. On a headset's panel a unit is a pixel.
  density_ = area_->kind == ChatArea::Kind::headset ? 1 : 1.0 * Window::pixelSize().height / Window::size().height;
  const double pixels = std::round(layout_.fontSize * density_);
  // The new size is noted before the loading, so a font that fails is not read again every frame,
  // but at the next change of size.
  if (std::exchange(fontPixels_, pixels) == pixels) return;
  const auto loaded = TrueTypeFont::load(Files::game().read(CHAT_FONT).valueOr(""), pixels);
  font_ = loaded ? UiFont::attach(*loaded, pixels) : TrueTypeFont();
}

// Only what is new, unless all of it looks different now.
void ChatOverlay::wrapHistory() {
  const double width = layout_.history.width * density_;
  const ChatHistory& history = client_.history();
  // What the rows depend on: font size and width decide the breaks, and the player's name the
  // colours. If one of them changes, wrapped_ falls below any possible oldest number and the rows
  // are made anew.
  const auto made = std::tuple(fontPixels_, width, client_.name());
  if (std::exchange(wrappedFor_, made) != made) wrapped_ = -1;
  // Messages are numbered by recorded(), which clear() doesn't wind back. With 250 recorded and
  // 200 held, the oldest is number 50 and lies at index 0.
  const int64_t oldest = history.recorded() - std::ssize(history.messages());
  // Some messages came and went without being wrapped, or all must be wrapped again, so the old
  // rows can't be continued.
  if (wrapped_ < oldest) {
    rows_.clear();
    rowsOfMessage_.clear();
    wrapped_ = oldest;
  }
  for (; wrapped_ < history.recorded(); wrapped_++) {
    const ChatMessage& message = history.messages()[wrapped_ - oldest];
    std::vector<std::string> rows = font_.wrap(formatMessage(message), width);
    rowsOfMessage_.push_back(static_cast<int>(rows.size()));
    for (std::string& row : rows) rows_.push_back({std::move(row), messageColor(message, client_.name())});
  }
  // Messages that left the history take just their own rows with them. After a clear() this
  // removes all the old rows, though wrapped_ stays as it is.
  for (; std::ssize(rowsOfMessage_) > std::ssize(history.messages()); rowsOfMessage_.pop_front())
    rows_.erase(rows_.begin(), rows_.begin() + rowsOfMessage_.front());
}

// The order matters: the font size comes from the layout, wrapping needs the font, and the scroll
// can be clamped only when the rows are there, since there may now be fewer of them.
void ChatOverlay::draw(const ChatArea& area) {
  area_ = area;
  layout_ = ChatLayout(area, lines_);
  loadFont();
  if (!font_) return;
  wrapHistory();
  scrollTo(scroll_);
  const Graphics::Scope scope;
  // The frame below may have left a transform, shader or scissor that would shift, recolour or cut
  // the window.
  Graphics::setTransform({});
  Graphics::setShader({});
  Graphics::setScissor(std::nullopt);
  Graphics::setBlend(Blend::alpha);
  drawFrame();
  drawHistory();
  focused_ ? drawPrompt() : drawHint();
}

void ChatOverlay::drawFrame() const {
  constexpr double CORNER = 6, GRIP_SHARE = 0.12, GRIP_THICKNESS = 3, BELOW_TOP = 4, ABOVE_BOTTOM = 6;
  const Rect& box = layout_.bounds;
  // The size of one display pixel in layout units: 0.5 at a density of 2.
  const double pixel = 1 / density_;
  const auto corners = roundedRectangle(box, CORNER);
  Smooth::fill(corners, faded(BLACK, focused_ ? ALPHA_FOCUSED : ALPHA_IDLE), pixel);
  if (focused_) Smooth::line(corners, 1, faded(PROMPT, 0.55), pixel, true);
  const double width = std::floor(GRIP_SHARE * box.width);
  const double top = layout_.gripAtTop ? box.y + BELOW_TOP : box.bottom() - ABOVE_BOTTOM;
  Smooth::fill(roundedRectangle({box.x + (box.width - width) / 2, top, width, GRIP_THICKNESS}, 1),
               faded(GRIP, resize_ ? 0.9 : 0.35), pixel);
}

void ChatOverlay::print(std::string_view text, const Rect& line, const Color& color) const {
  // Rounded in pixels, so that the glyphs sit on whole ones. At a density of 2, an x of 10.3
  // becomes pixel 21, and the scale below puts it at 10.5.
  const double x = std::round(line.x * density_);
  const double y = std::round((line.y + line.height / 2) * density_ - font_.height() / 2);
  const Graphics::Scope scope;
  Graphics::scale(1 / density_, 1 / density_);
  Graphics::setColor(color);
  Graphics::print(font_, text, x, y);
}

void ChatOverlay::drawHistory() const {
  // With 12 rows, a scroll of 3 and 5 lines, rows 4 to 8 are drawn. Fewer rows than lines start at
  // the top and leave the room below empty.
  const int last = static_cast<int>(std::ssize(rows_)) - scroll_;
  const int first = std::max(0, last - layout_.lines);
  Rect line = layout_.history;
  line.height = layout_.lineHeight;
  for (int row = first; row < last; row++, line.y += line.height)
    print(rows_[row].text, line, faded(rows_[row].color, focused_ ? 1 : 0.75));
}

void ChatOverlay::drawPrompt() {
  constexpr double SMALLEST_BUTTON = 52, SMALLEST_INPUT = 24, BUTTON_CORNER = 4;
  const double inset = layout_.inset, pixel = 1 / density_;
  Rect line = layout_.input;
  // Set anew with each prompt, so that a touch finds the button where it was last drawn, and none
  // where the area has no pointer.
  send_.reset();
  if (area_->hasPointer()) {
    const std::string label = Strings::get("SEND");
    const double labelWidth = widthOf(label), width = std::max(SMALLEST_BUTTON, std::floor(labelWidth + 2.4 * inset));
    send_ = {line.right() - width, line.y - 2, width, line.height + 4};
    const auto corners = roundedRectangle(*send_, BUTTON_CORNER);
    Smooth::fill(corners, faded(PROMPT, 0.22), pixel);
    Smooth::line(corners, 1, faded(PROMPT, 0.9), pixel, true);
    print(label, {send_->x + (width - labelWidth) / 2, send_->y, labelWidth, send_->height}, PROMPT);
    line.width = std::max(SMALLEST_INPUT, line.width - width - inset);
  }
  layout_.input = line;

  using State = ChatClient::State;
  const State state = client_.state();
  const std::string prompt = state == State::online       ? "> "
                             : state == State::connecting ? Strings::get("(connecting) ")
                                                          : Strings::get("(offline) ");
  const Color color = state == State::online ? PROMPT : OFFLINE;
  print(prompt, line, color);
  const double promptWidth = widthOf(prompt);
  line.x += promptWidth;
  line.width -= promptWidth;
  // Of a line that is too long the end is seen, where the player types.
  constexpr const char* CARET = "_";
  // The caret is measured even while it is blinked off, or a long line would jump at each blink.
  const double typed = widthOf(input_.text() + CARET);
  const Graphics::Scope scope;
  // Must be set before the line is shifted, as it marks the part that is seen. A text 250 wide in
  // a room of 200 then starts 50 further left, and its beginning is cut off.
  Graphics::setScissor(line);
  const bool blinks = std::fmod(monotonicSeconds(), 1) < 0.5;
  line.x -= std::max(0.0, typed - line.width);
  print(input_.text() + (blinks ? CARET : ""), line, color);
}

void ChatOverlay::drawHint() const {
  using State = ChatClient::State;
  const State state = client_.state();
  // Trouble with the connection comes first; how to open the chat is told only while it is online.
  std::string hint = state == State::connecting               ? Strings::get("Chat: connecting")
                     : state == State::failed                 ? Strings::get("Chat: failed")
                     : state == State::idle                   ? Strings::get("Chat: idle")
                     : area_->kind == ChatArea::Kind::headset ? Strings::get("Point to chat")
                     : Platform::detect().mobile              ? Strings::get("Tap to chat")
                                                              : Strings::get("Press T to chat");
  // Tells a player who has scrolled back how many newer rows lie below the view.
  if (scroll_ > 0) hint = Strings::get("%s   (%d below)", hint, scroll_);
  print(hint, layout_.input, faded(HINT, 0.8));
}

}  // namespace kirvane::online
