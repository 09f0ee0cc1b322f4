#pragma once
#include <array>

#include "display/FrameRects.h"
#include "display/Surface.h"
#include "display/headset/OpenXR.h"

namespace kirvane {

// What becomes of a first-generation frame while a headset shows it: the surfaces that it takes as panels and depths,
// and a flat picture for each eye in the window.
class HeadsetCapture {
 public:
  static constexpr int PANEL_SCALE = 4;
  static constexpr Size BATTLE_FIELD{160, 96};
  using Zones = OpenXR::Zones;

  explicit HeadsetCapture(Renderer& renderer);
  void release();

  // Draws the handheld's screen, and gives what the headset makes of the world round it.
  Value renderWorld(const Zones& zones, const Zones& worldZones);
  void drawWorldForEachEye(const FrameRects& rects, const Zones& zones) const;
  void captureInterface(const FrameRects& rects, const Zones& zones);

 private:
  Table battle() const;
  void blitInterface(const Zones& zones, double scale, Point origin, const Rect& box, Point dpi = {1, 1}) const;
  void drawInterfaceWithSprites(const Zones& zones, int scale, Size size) const;
  bool captureBattle();
  bool capturePanel(const Zones& zones, bool chatOnly);
  void drawPanelForEachEye(const FrameRects& rects, const Zones& zones, bool overBattle) const;

  Renderer& renderer_;
  Surface device_, panel_, field_;
  std::array<Surface, 4> depths_;
};

}  // namespace kirvane
