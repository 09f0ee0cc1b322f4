#pragma once
#include "app/Placard.h"
#include "display/FrameRects.h"
#include "ui/gen2/Fit.h"

namespace kirvane::gen2 {

class Game2;
class World;

// One frame's layers: what fills the playfield around the console's picture, and the screens over it. Pages paint their
// own surround, and the world goes from edge to edge.
class Scene {
 public:
  Scene(Game2& game, const FrameRects& rects, std::optional<Placard>& placard);  // that is made when it is needed
  void drawContained();

  static Value textboxPaper(Game2& game);  // of the page that a box stands on; absent for white

 private:
  void drawScene();
  bool drawOverSurround();  // false when no screen has one
  void drawOverPaper();
  void drawOverWorld(World& world);
  void drawFailure() const;
  void paintBattleSurround() const;
  void letterbox(bool worldActive) const;
  void drawStack() const;

  Game2& game_;
  const FrameRects& rects_;
  std::optional<Placard>& placard_;
  double width_, height_;
  Fit fit_;
};

}  // namespace kirvane::gen2
