#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/talk/ScrollList.h"

namespace kirvane::gen2 {

// The boxes by their names, with a look into the one under the cursor. Options: save, onChoose(box), onClose.
class BoxPicker : public Page {
 public:
  BoxPicker(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  ScrollList list_{7};
};

}  // namespace kirvane::gen2
