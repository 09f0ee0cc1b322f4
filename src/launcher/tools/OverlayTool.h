#pragma once
#include "input/PadCursor.h"
#include "launcher/Action.h"
#include "launcher/Notices.h"
#include "launcher/kit/Column.h"
#include "launcher/kit/Pointer.h"

namespace kirvane::launcher {

// A tool that takes the whole window from the launcher, and in which things are dragged about. Mouse, fingers and a
// controller's pointer all come to the same here; with a controller one press picks a thing up and the next puts it
// down.
class OverlayTool {
 public:
  virtual ~OverlayTool() = default;
  void handle(const Event& event);
  void update(double seconds);
  void draw();
  virtual bool holdsQuitBack() { return false; }  // it has a question first

  kit::Kit kit;
  std::vector<Notice> told;  // each step of the player's ends them

 protected:
  virtual void paint() = 0;
  virtual void back() = 0;
  virtual void stepSection(int direction) = 0;  // by the shoulder buttons
  virtual bool grab(Point at) = 0;              // true when something there is dragged from now on
  virtual void drag(Point to) = 0;
  virtual void letGo() {}
  virtual void take(const std::string& /*dropped*/, bool /*amongOthers*/) {}  // files that came together, one by one
  virtual bool asks() const { return false; }                                 // then they wait for the answer

  // Its action waits for the next update, so nothing changes under a frame that is being drawn.
  void button(const Rect& rect, std::string_view key, const std::string& label, Action action,
              const kit::ButtonLook& look = {});
  void later(Action action) { due_ = std::move(action); }
  void tell(Notice notice) {
    if (!notice.text.empty()) told.push_back(std::move(notice));
  }
  void showNotices(kit::Column& column);

 private:
  enum class Hand { mouse, finger, controller };
  struct Grip {
    Hand hand;
    int64_t finger = 0;
    bool operator==(const Grip&) const = default;
  };
  bool takesForDrag(const Event& event);
  bool takeUp(Grip grip, Point at);
  bool moveWith(Grip grip, Point to);
  bool putDown(Grip grip);
  void act(PadCursor::Action action);
  void keypressed(const std::string& key);

  kit::Pointer pointer_{kit};
  PadCursor cursor_;
  std::optional<Grip> grip_;
  Action due_;
  std::vector<std::string> dropped_;
  double time_ = 0;
};

}  // namespace kirvane::launcher
