#pragma once
#include "map/gen2/Context.h"
#include "support/WidgetTest.h"

namespace kirvane::gen2 {

// The same for the second generation: its dataset, the save of a new game and the default options. It has no world.
class Gen2Test : public WidgetTest {
 protected:
  explicit Gen2Test(const std::string& edition = "orvo");
  ~Gen2Test() override;

  Save save() { return context.save(); }
  Table open(const std::string& id, const Table& options = Table::make());
  std::string topId() { return top().get("screenId"_n).text(); }
  PixelData frame();  // the stack on white, at the console's size

  Context context{game};
};

}  // namespace kirvane::gen2
