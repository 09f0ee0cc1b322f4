#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/talk/ScrollList.h"

namespace kirvane::gen2 {

// How a box or the party looks in the storage system: its names in a list, and beside them the one under the cursor.
// It knows no rules.
class BoxView {
 public:
  static constexpr int VISIBLE = 6;
  struct Shown {
    std::string title;
    ListOf<Monster> monsters;
    int capacity;
    Monster inView;  // may be absent
    std::string prompt;
    bool leafs = false;  // LEFT and RIGHT lead to other boxes
    bool focused = true;
  };

  void draw(const Table& data, const Shown& shown, const ScrollList& list);

 private:
  void drawMonster(const Table& data, const Monster& monster);

  Monster pictured_;
  MonPicture picture_;
};

}  // namespace kirvane::gen2
