#pragma once
#include "app/Placard.h"
#include "core/PaletteZone.h"
#include "display/FrameRects.h"
#include "display/Surface.h"

namespace kirvane::gen2 {

class Game2;

// Brings the scene into the window. It is drawn there at once, unless something works on the finished picture: zones of
// colour, a mod that composes or presents it, a pipeline or a shader preset.
class Frame {
 public:
  explicit Frame(Game2& game) : game_(game) {}
  void draw();  // in a headset, at the console's own size and then on the field `vrPanelCanvas`
  void release();

  // Where the console's picture lies in a target of that size. Its scale counts window units.
  static FrameRects rectsOf(Size target);

 private:
  void drawPanel();
  void drawViewportFrame(const FrameRects& rects);  // into the target that is set, the HUD of mods included
  void drawWorkedOn(const FrameRects& rects);
  std::optional<PaletteZones> zonesWanted() const;
  bool composedByMod(const std::optional<PaletteZones>& zones, const FrameRects& rects);
  void drawScene(const FrameRects& rects);
  void blitZones(const PaletteZones& zones, const FrameRects& rects) const;
  Placed shadedPicture(const FrameRects& rects) const;

  Game2& game_;
  std::optional<Placard> placard_;
  Surface scene_{Surface::inWindowUnits, Filter::nearest}, present_{Surface::inWindowUnits, Filter::nearest};
  Surface vrScene_{Surface::inPixels, Filter::nearest}, vrPanel_{Surface::inPixels, Filter::nearest};
};

}  // namespace kirvane::gen2
