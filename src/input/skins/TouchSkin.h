#pragma once
#include <functional>

#include "input/skins/SkinGeometry.h"

namespace kirvane {

// A skin as it is shown: which of its pages, and on what. The pad has one, and the studio one of its own.
class TouchSkin {
 public:
  void setActive(std::shared_ptr<const SkinRecord> skin);  // at its first page; none takes it off
  const std::shared_ptr<const SkinRecord>& active() const { return active_; }
  void setSurface(const Rect& surface);  // an empty one stands for the window
  Rect surfaceRect() const;

  // Null without a skin. A page for the other way of holding the window first gives way to one for this way.
  const SkinPage* page();
  int pageIndex() const { return pageIndex_; }      // from 1
  void setPage(const SkinControl::Target& target);  // positions go round; a name that no page has changes nothing
  void nextPage(const std::optional<SkinControl::Target>& target = std::nullopt);

  // Where the game goes on a screen of this size, which may be counted in pixels.
  std::optional<Playfield::Cutout> viewport(Size screen);
  // The page's picture, and over it those of its controls. False without a skin.
  bool draw(double opacity, const std::function<bool(const SkinControl&)>& pressed = {});

  bool autoOrient = true;

 private:
  void syncOrientation();

  std::shared_ptr<const SkinRecord> active_;
  int pageIndex_ = 1;
  Rect surface_;
};

}  // namespace kirvane
