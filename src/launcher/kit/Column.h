#pragma once
#include "launcher/kit/Kit.h"

namespace kirvane::kit {

// Stacks things from the top down, one gap apart.
//
// Cards and dialogs take the height of their content, so they run it twice: once unseen, to measure it. Content
// therefore changes nothing unless a control tells it to.
class Column {
 public:
  using Content = std::function<void(Column&)>;
  Column(Kit& owner, double left, double top, double width)
      : kit(owner), x(left), w(width), gap(owner.m.px(8)), top_(top), bottom_(top) {}

  Rect take(double height);
  double next() const { return bottom_ + (bottom_ > top_ ? gap : 0); }  // where that would begin
  double height() const { return bottom_ - top_; }
  void space(double more) { bottom_ += more; }

  void line(Font font, std::string_view text, Rgb color);  // cut to one
  void text(Font font, std::string_view text, Rgb color, int mostLines = INT_MAX, Align align = Align::left);
  void rule();
  Rect card(const Content& content, Card style = Card::plain, double padding = 14);
  double measure(const Content& content) const;  // its height in a column as wide as this

  Kit& kit;
  double x, w, gap;

 private:
  double top_, bottom_;
};

Rect shareOf(const Rect& line, int index, int count, double gap);  // one of several equal parts, side by side

// A panel in the middle of the window, over a scrim. When it would be higher than there is room for, its body scrolls,
// and head and foot stay in reach. It lowers the shield for its own controls.
struct Dialog {
  std::string_view key;
  double width = 460;  // as designed
  Column::Content head, body, foot;
  double mostHeight = 720;
};
void dialog(Kit& kit, const Dialog& parts);
Column::Content titled(std::string title);

}  // namespace kirvane::kit
