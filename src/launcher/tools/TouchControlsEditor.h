#pragma once
#include "input/touch/TouchControls.h"
#include "launcher/tools/OverlayTool.h"

namespace kirvane::launcher {

// Arranges the built-in pad, at its true size, for the way in which the window is held. Each change goes into the
// options at once, where both generations find it.
class TouchControlsEditor : public OverlayTool {
 public:
  TouchControlsEditor(int generation, Action onClose);

 private:
  void paint() override;
  void back() override { onClose_(); }
  void stepSection(int direction) override;
  bool grab(Point at) override;
  void drag(Point to) override;
  void letGo() override;
  void toolbar(kit::Column& column);
  void store(std::optional<bool> enabled = {});

  Action onClose_;
  TouchControls pad_;
  std::string skin_;  // stays the player's choice, though it isn't shown here
  std::optional<PadControl> dragged_;
  Point grabbedAt_;  // from its middle
};

}  // namespace kirvane::launcher
