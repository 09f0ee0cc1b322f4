#pragma once
#include <string>

#include "ui/widgets/Widget.h"

namespace kirvane {

// A framed picture, such as an exhibit. A or B closes it; then its text, if it has one, is shown in a dialogue box.
class PicBox : public Widget {
 public:
  PicBox(Game& game, const std::string& imagePath, const Value& text = {});
  void update(double) override;
  void draw() override;
  static const ObjectClass& type();
};

}  // namespace kirvane
