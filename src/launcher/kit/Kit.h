#pragma once
#include <functional>
#include <optional>

#include "launcher/kit/FocusRing.h"
#include "launcher/kit/Layout.h"
#include "launcher/kit/Picture.h"
#include "launcher/kit/Typesetter.h"
#include "launcher/kit/VirtualKeyboard.h"

namespace kirvane::kit {

enum class Kind { plain, primary, accent, good, warn, danger, ghost };
enum class Face { plain, invert, tab };  // the last two light up when they are hot
enum class Card { plain, highlighted, selected, muted, mutedHot, row, rowHover, hairline, warn, badge };

struct ButtonLook {
  Kind kind = Kind::plain;
  Font font = Font::strong;
  bool enabled = true;
  Face face = Face::plain;
  bool active = false;  // the current one of several
  bool glow = false;    // asks for attention
  Rgb color = PAL::ink;
  std::string_view letter;  // of a tab, before its label
  Picture* image = nullptr;
  std::function<void(const Rect& box, Rgb ink)> drawFn;
};

struct FrameInput {
  Point pointer{-1, -1};
  bool down = false, clicked = false;
  double wheel = 0;  // notches, upwards
  double time = 0;
};

// One page of a list. Pages count from 1, `first` from 0; `end` is behind the last item.
struct PageBounds {
  int first = 0, end = 0, page = 1, pages = 1;
};

// Controls in immediate mode: each call draws one at its rectangle and tells whether the pointer or the focus ring
// acted on it. What is drawn later lies on top; `blockClicks` keeps what lies beneath from answering.
//
//   kit.beginFrame(input);
//   Theme::field();
//   if (kit.button({x, y, 120, kit.m.btnH}, "save", "Save", {.kind = Kind::primary})) ...
//   kit.endFrame();
//
// Column.h stacks things, and has cards and dialogs that take the height of what they hold.
class Kit : public Typesetter {
 public:
  static constexpr double WIDEST_CONTENT = 1200;
  Kit() = default;
  Kit(const Kit&) = delete;

  void beginFrame(const FrameInput& given);
  void endFrame();
  void clearCaches() { clearText(); }

  Metrics m;
  FrameInput input;  // whoever scrolls with the wheel sets it to 0
  bool blockClicks = false;
  FocusRing ring;
  VirtualKeyboard keyboard{*this};

  bool hit(const Rect& rect) const { return rect.contains(input.pointer) && Theme::clip().contains(input.pointer); }
  bool hover(const Rect& rect) const { return !shielded() && hit(rect); }
  bool press(const Rect& rect) const { return input.clicked && hover(rect); }
  bool shielded() const { return blockClicks || inert_ > 0; }
  // Nothing that this draws answers, whatever it does with `blockClicks`.
  void inertly(const std::function<void()>& draw);
  void unseen(const std::function<void()>& draw);  // nor is it shown: for measuring
  bool measuring() const { return unseen_; }

  // For a control that is drawn by hand: enters it for the ring, and tells what happens to it.
  struct Touch {
    bool hovered = false, focused = false;  // focused only while the ring is shown
    bool clicked = false, activated = false;
    bool acted() const { return clicked || activated; }
    bool hot() const { return hovered || focused; }
  };
  Touch control(const Rect& rect, std::string_view key) { return control(rect, key, rect); }
  // `own` is the part of it that no other control lies in.
  Touch control(const Rect& rect, std::string_view key, const Rect& own);
  void focusOutline(const Rect& rect, double radius = Theme::controlRadius());
  // Hears of every control that can be used in a frame, with the part of it that shows. For checks of the layout.
  std::function<void(std::string_view key, const Rect& rect, const Rect& showing)> audit;

  bool button(const Rect& rect, std::string_view key, Text label, const ButtonLook& look = {});
  double buttonWidth(Text label, Font font = Font::strong) { return std::ceil(textWidth(font, label)) + m.px(24); }
  bool row(const Rect& rect, std::string_view key, bool selected, const Rect& own);
  bool chip(const Rect& rect, std::string_view key, Text label, bool selected, Rgb outline = PAL::lineStrong);
  bool toggle(const Rect& rect, std::string_view key, bool on);  // true when it was flipped
  void card(const Rect& rect, Card style = Card::plain);
  void tag(const Rect& rect, Text text, Rgb color, bool filled = false);
  double tagWidth(Text text) { return std::ceil(textWidth(Font::caption, text)) + m.px(14); }
  double tagHeight() const { return m.px(20); }
  void caption(const Rect& box, Text text) { textIn(Font::caption, text, box, PAL::muted); }
  void emptyBox(const Rect& rect, Text text);
  void spinner(Point middle, double radius, Rgb color = PAL::ink);
  void progress(const Rect& rect, double fraction);
  // A text field's looks: the end of its text, with a caret while it is typed into.
  void fieldFace(const Rect& rect, Text text, Text placeholder, bool typing, bool hovered);

  // A region whose content may be higher than itself. `content` draws from the y it is given and answers its height.
  // The wheel, a drag and the ring move it; where several lie in each other, the innermost has the first turn.
  struct Scroll {
    double offset = 0, extent = 0;
    double take(double movement);  // moves as far as it can, and gives the rest
  };
  void scrolled(const Rect& rect, Scroll& scroll, const std::function<double(double top)>& content);
  Scroll& scrollOf(std::string_view key);  // kept for as long as it is asked for in each frame
  double scrollStep() const { return m.px(48); }
  double scrollGutter() const { return m.px(10); }  // its bar lies in this much of its right side
  void dragBegin(Point at) { dragFrom_ = at, swiped_ = 0; }
  void dragAdd(double upwards) { drag_ += upwards; }

  static PageBounds pageBounds(int page, int items, int perPage);
  static int rowsThatFit(double height, double rowHeight, double gap, int least, int most);
  int wheelPage(const Rect& rect, const PageBounds& bounds);  // a swipe turns pages as well
  int pager(const Rect& rect, std::string_view key, int page, int pages);

 private:
  struct KeptScroll {
    Scroll scroll;
    bool asked = false;
  };
  int inert_ = 0, region_ = 0, regions_ = 0;
  bool unseen_ = false;
  Point dragFrom_;
  double drag_ = 0, swiped_ = 0, notches_ = 0;
  std::map<std::string, KeptScroll, std::less<>> scrolls_;
};

std::optional<Way> wayOf(std::string_view keyOrButton);  // "up" or "dpup", and so on

}  // namespace kirvane::kit
