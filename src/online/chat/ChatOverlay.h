#pragma once
#include "host/graphics/Graphics.h"
#include "online/chat/ChatInput.h"
#include "online/chat/ChatLayout.h"

namespace kirvane::online {

// The chat window. It is no screen: it lies over the finished frame, in display units or on a headset's panel. It has
// the keyboard only while it is focused, and a pointer only inside its own rectangle. Each operation for an event says
// whether the window has taken it.
class ChatOverlay {
 public:
  static constexpr int DEFAULT_LINES = 5, MAX_LINES = 20;

  ChatOverlay(ChatClient& client, std::shared_ptr<SocialLayer> social);
  ~ChatOverlay() { blur(); }
  ChatOverlay(const ChatOverlay&) = delete;

  bool isFocused() const { return focused_; }
  void focus();
  void blur();
  void setLines(double lines);  // of the history

  bool keypressed(const std::string& key);
  bool keyreleased(const std::string& key);
  bool textinput(const std::string& text);
  bool mousepressed(Point at, int button);
  bool mousemoved(Point at);
  bool mousereleased();
  bool wheelmoved(double dy, Point at);
  bool touchpressed(int64_t finger, Point at);
  bool touchmoved(int64_t finger, Point at);
  bool touchreleased(int64_t finger);
  bool touchcancelled();  // nothing comes of it

  // For a headset's ray, which then drives the touches: a place in fractions of the panel that was drawn last.
  struct PanelPoint : Point {
    bool inside = false;
    Size panel;
  };
  std::optional<PanelPoint> vrPoint(Point fractions) const;

  void update() { input_.update(); }
  void draw(const ChatArea& area);

 private:
  struct Row {
    std::string text;
    Color color;
  };
  struct Resize {
    double y;  // where it began
    int lines;
  };
  struct Touch {
    int64_t finger;
    Point start;
    int scroll;
    bool sends = false, moved = false;
  };

  void submitInput();
  void scrollTo(int scroll);
  void applyResize(double y);

  // ChatOverlayDrawing.cpp
  void loadFont();
  void wrapHistory();
  void drawFrame() const;
  void drawHistory() const;
  void drawPrompt();
  void drawHint() const;
  void print(std::string_view text, const Rect& line, const Color& color) const;
  double widthOf(std::string_view text) const { return font_.width(text) / density_; }

  ChatClient& client_;
  ChatInput input_;
  bool focused_ = false, swallowsHotkeyText_ = false;
  int lines_ = DEFAULT_LINES, scroll_ = 0;  // rows up from the newest one
  std::optional<Resize> resize_;
  std::optional<Touch> touch_;

  // Of the last drawing.
  std::optional<ChatArea> area_;
  ChatLayout layout_;
  std::optional<Rect> send_;  // the button
  double density_ = 1;
  TrueTypeFont font_;
  double fontPixels_ = 0;
  std::deque<Row> rows_;
  std::deque<int> rowsOfMessage_;
  std::tuple<double, double, std::string> wrappedFor_{0, 0, ""};
  int64_t wrapped_ = -1;  // as the history counts its messages
};

}  // namespace kirvane::online
