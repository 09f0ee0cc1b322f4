#pragma once
#include <functional>
#include <map>

#include "input/skins/TouchSkin.h"
#include "input/touch/PadLayout.h"

namespace kirvane {

// The fingers that have landed on the pad or on a skin's controls, and what each of them holds. A finger is captured
// when it lands or never. Whatever is told of a press may reset us or change the skin, so each press is noted before it
// is told, and nothing is kept across the telling.
class PadFingers {
 public:
  struct Outlets {
    std::function<void(Button, bool down)> button;  // at the first finger on it, and the last one off
    std::function<void(const std::string&, bool down)> key, hotkey;
    std::function<void()> buzz;
  };
  PadFingers(TouchSkin& skin, Outlets outlets) : skin_(skin), outlets_(std::move(outlets)) {}

  bool landOnPad(const Value& id, Point point, const PadLayout& layout);  // true when it is captured
  bool landOnSkin(const Value& id, Point point);
  void move(const Value& id, Point point, const PadLayout& layout);
  void lift(const Value& id);
  void reset();  // lets go of everything, and forgets them all

  bool isHeld(Button button) const { return held_.contains(button); }
  bool isHeld(const SkinControl& control) const;
  std::optional<Button> dpadDirection() const;

 private:
  using Control = std::shared_ptr<const SkinControl>;  // keeps its skin
  struct Press {
    enum class Kind { button, key, hotkey } kind;
    std::string name;
    Control from;  // none on the built-in pad
  };
  struct PadTouch {
    Value id;
    std::optional<PadControl> control;  // none on a skin
    std::vector<Control> set;
    std::vector<Press> presses;
    bool gone = false;
  };
  using Touch = std::shared_ptr<PadTouch>;

  Touch find(const Value& id) const;
  Touch dpadTouch() const;
  Touch capture(const Value& id, std::optional<PadControl> control);
  void steer(PadTouch& touch, std::optional<Button> direction);
  std::vector<Control> hitSet(Point point, const std::vector<Control>& before);
  void apply(PadTouch& touch, const std::vector<Control>& set);
  bool enter(PadTouch& touch, const Control& control);  // true when it has turned the page
  bool turnPage(const std::string& action, const SkinControl& control);
  void press(PadTouch& touch, const Press& press);
  void releaseAllBut(PadTouch& touch, const std::vector<Control>& kept = {});
  void release(const Press& press);

  TouchSkin& skin_;
  Outlets outlets_;
  std::vector<Touch> touches_;
  std::map<Button, int> held_;
  std::map<std::string, int> hotkeysHeld_;
};

}  // namespace kirvane
