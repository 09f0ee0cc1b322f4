#pragma once
#include "display/Renderer.h"

namespace kirvane {

// One frame on its way from the renderer's canvases into the window, layer by layer.
class Composition {
 public:
  Composition(Renderer& renderer, std::optional<PaletteZones> zones, std::optional<PaletteZones> worldZones);
  FrameGeometry draw();

 private:
  bool composedByMod() const;
  void drawSurround() const;
  void drawBorderArt() const;
  Placed drawWorld() const;  // gives where the game's picture lies
  Placed drawOverride(const Canvas& world) const;
  Placed drawWorldForEachEye() const;
  Placed drawWorldPass() const;
  void drawBattleBackdrop() const;
  void drawInterface() const;
  void drawWipeAndVeil() const;

  Canvas worldOverride() const;
  Table decidingScreen() const;
  Color paper() const;
  Rect interfaceColumn() const;

  Renderer& renderer_;
  const Table fields_;  // of its face
  const FrameRects rects_;
  const bool locked_;  // to the faithful scale: nothing but black shows round the picture
  std::optional<PaletteZones> zones_, worldZones_;
};

}  // namespace kirvane
