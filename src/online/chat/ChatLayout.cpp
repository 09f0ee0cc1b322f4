/*
 * Works out from the size and kind of the surface where the chat window and its parts lie. The
 * font size comes first, and line height and inset follow from it. The number of lines that fit
 * then gives the window's height, and the height gives its place down.
 */
#include "online/chat/ChatLayout.h"

#include <algorithm>

namespace kirvane::online {

namespace {

constexpr double LEADING = 4, RESIZE_HANDLE_HEIGHT = 10;

int fontSizeOn(const ChatArea& area) {
  if (area.kind == ChatArea::Kind::headset) return std::clamp(area.size.height / 24, 18, 32);
  return std::clamp(area.size.height / 42, 11, 22);
}

// Without its place down, since that follows from its height.
Rect columnOn(const ChatArea& area, double inset) {
  constexpr double DESKTOP_SHARE = 0.52, WIDEST = 620, BEHIND_DPAD = 0.26, BEFORE_BUTTONS = 0.72;
  const double width = area.size.width;
  // A width of 1000 gives a column of 520, and 1280 is held at 620.
  if (area.kind == ChatArea::Kind::desktop) return {inset, 0, std::min(std::floor(width * DESKTOP_SHARE), WIDEST), 0};
  if (area.kind == ChatArea::Kind::touch && area.size.width > area.size.height) {
    // Held sideways, a width of 1000 gives a column from 260 to 720.
    const double left = std::floor(width * BEHIND_DPAD);
    return {left, 0, std::floor(width * BEFORE_BUTTONS) - left, 0};
  }
  return {inset, 0, std::max(1.0, width - 2 * inset), 0};
}

}  // namespace

ChatLayout::ChatLayout(const ChatArea& area, int preferredLines)
    : fontSize(fontSizeOn(area)), lineHeight(fontSize + LEADING), inset(std::floor(fontSize * 0.6)) {
  if (area.kind == ChatArea::Kind::headset) gripHeight = std::max(RESIZE_HANDLE_HEIGHT, std::floor(fontSize * 0.65));
  const double frame = 2 * inset + lineHeight + 0.5 * inset + gripHeight;
  const double room = area.size.height - 2 * inset - frame;
  lines = std::min(preferredLines, std::max(0, static_cast<int>(room / lineHeight)));

  // The pad fills the bottom of a window that is held upright.
  gripAtTop = area.kind != ChatArea::Kind::touch || area.size.width > area.size.height;
  bounds = columnOn(area, inset);
  bounds.height = lines * lineHeight + frame;
  bounds.y = gripAtTop ? area.size.height - bounds.height - inset : inset;

  const double top = bounds.y + (gripAtTop ? gripHeight : 0);
  const double bottom = bounds.bottom() - (gripAtTop ? 0 : gripHeight);
  const double left = bounds.x + inset, width = bounds.width - 2 * inset;
  input = {left, bottom - lineHeight - 0.5 * inset, width, lineHeight};
  history = {left, top + inset, width, lines * lineHeight};
}

// Looks at the height alone and is also true beyond the window's edge, so callers test the bounds
// first.
bool ChatLayout::onGrip(double y) const {
  return gripAtTop ? y <= bounds.y + gripHeight : y >= bounds.bottom() - gripHeight;
}

}  // namespace kirvane::online
