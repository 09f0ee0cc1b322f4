#pragma once
#include <string>
#include <vector>

#include "ui/gen2/Chrome.h"
#include "ui/gen2/talk/Repeat.h"

namespace kirvane::gen2 {

struct ListRow {
  std::string label;
  std::string detail{};  // at the right end
  std::string prefix{};  // before the label
};

// A cursor over rows that scroll, with CANCEL behind the last. It is told their number anew in each step. From 1.
class ScrollList {
 public:
  enum class Press { none, row, cancel };
  struct Look {
    double tx, ty, tw;  // of the cursor in the first row, and from there to the right end, where the arrows are
    bool focused = true;
    double rowStep = 2;
    bool twoLines = false;  // a row's detail stands below a long label, and its prefix left of the cursor
    int marked = 0;         // a row that is being moved
    ShadePalette cursor = Chrome::DEFAULT_BOX_PALETTE;
  };

  explicit ScrollList(int visible) : visible_(visible) {}
  Press steer(const Input& input, int count);
  void moveTo(int row, int count);
  void keepWithin(int count) { moveTo(index_, count); }
  int index() const { return index_; }
  void draw(const std::vector<ListRow>& rows, const Look& look) const;

 private:
  int visible_, index_ = 1, scroll_ = 0;
  Repeat repeat_;
};

}  // namespace kirvane::gen2
