#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// A species' picture in a window over the map, for as long as a script wants it there.
class PictureWindow : public Overlay {
 public:
  PictureWindow(Game& game, const std::string& species);
  void exit() override { picture_ = {}; }
  void draw() override;

 private:
  MonPicture picture_;
};

}  // namespace kirvane::gen2
