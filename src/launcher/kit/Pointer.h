#pragma once
#include "host/Event.h"
#include "launcher/kit/Kit.h"

namespace kirvane::kit {

// Turns the events of mouse and fingers into what a frame of the kit takes: at most one click, the wheel, and drags
// that scroll. A press that travels far is a drag, and no click.
class Pointer {
 public:
  explicit Pointer(Kit& kit) : kit_(kit) {}

  void handle(const Event& event, double now);
  void wheelmoved(double notches) { wheel_ += notches; }
  void clickAt(Point at) { click_ = at; }
  // In this rectangle a press of the mouse clicks at once and drags nothing. It holds for one frame.
  void markNoDrag(const Rect& rect);
  bool echoesDrag(double now) const { return now < suppressClickUntil_; }  // what acts now was not meant to
  Point position() const { return position_; }
  FrameInput take(double now, std::optional<Point> inPlaceOfMouse = std::nullopt);

 private:
  struct Press {
    Point at;
    double lastY = at.y;
    bool dragged = false;
  };
  void mousepressed(Point at, double now);
  void follow(Press& press, Point to);

  Kit& kit_;
  Point position_{-1, -1};
  bool down_ = false;
  double wheel_ = 0;
  std::optional<Point> click_;
  std::optional<Press> mouseAt_;
  std::map<int64_t, Press> touchAt_;
  std::vector<Rect> noDragRects_;
  double suppressMouseUntil_ = -1, suppressClickUntil_ = -1;
};

}  // namespace kirvane::kit
