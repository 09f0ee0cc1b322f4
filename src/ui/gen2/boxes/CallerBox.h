#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// Who is on the phone, at the top of the screen for as long as the call lasts. A trainer has their class under the
// name.
class CallerBox : public Overlay {
 public:
  CallerBox(Game& game, const std::string& name, const std::string& className);
  void draw() override;
};

}  // namespace kirvane::gen2
