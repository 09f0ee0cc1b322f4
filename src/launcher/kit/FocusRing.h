#pragma once
#include <string>
#include <vector>

#include "host/Geometry.h"

namespace kirvane::kit {

enum class Way { up, down, left, right };

// Which control keys and pads work on. Controls enter themselves anew in each frame; the ring moves among those of the
// last one.
class FocusRing {
 public:
  struct Target {
    std::string key;
    Rect rect;
    int region = 0;  // the scrolling region that it lies in
    bool visible = true;
    Rect fromOutside;  // as far into that region's view as it can be scrolled
  };

  void beginFrame();
  bool add(std::string_view key, const Rect& rect, int region, const Rect& view);  // true when the ring is on it
  // When its control is gone, the ring returns to where it was before, or else goes to the first one.
  void endFrame();

  void navigate(Way way);
  void moveTo(std::string_view key);
  void activateFocused() { toActivate_ = focusId_; }
  bool activated(std::string_view key) const { return !activateId_.empty() && key == activateId_; }
  const std::string& focusId() const { return focusId_; }  // empty without any control
  // The control that the ring has just moved to, when it is among those entered since there were this many.
  Target* justReached(size_t since);
  size_t count() const { return count_; }
  int pushed() const { return pushed_; }  // how often it has just been sent down, or up (below 0), where nothing is

  bool shown = false;

 private:
  const Target* find(std::string_view key) const;

  std::vector<Target> targets_;  // kept from frame to frame, with the room of their keys
  size_t count_ = 0;
  std::string focusId_, activateId_, toActivate_;
  std::vector<std::string> visited_;
  bool moved_ = false;
  int pushed_ = 0;
};

}  // namespace kirvane::kit
