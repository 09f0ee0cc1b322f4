#pragma once
#include "host/Geometry.h"

namespace kirvane::online {

// What the chat window is drawn on: the window of a desktop, one with the pad on it, or a headset's panel.
struct ChatArea {
  enum class Kind { desktop, touch, headset };
  Size size;
  Kind kind = Kind::desktop;
  bool hasPointer() const { return kind != Kind::desktop; }  // the line is then sent by a button
  bool operator==(const ChatArea&) const = default;
};

// Where the chat window lies and what it holds: lines of the history, and below them the one that is typed. Its height
// depends on the number of lines, never on the history. The edge away from the window's has a grip.
struct ChatLayout {
  ChatLayout() = default;  // nothing has been drawn yet
  ChatLayout(const ChatArea& area, int preferredLines);

  bool onGrip(double y) const;

  int fontSize = 0;
  double lineHeight = 16, inset = 0, gripHeight = 10;
  int lines = 0;
  Rect bounds, history, input;
  bool gripAtTop = true;
};

}  // namespace kirvane::online
