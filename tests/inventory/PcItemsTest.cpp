/*
 * Moves items between the PC and the bag and checks that both sides change together or not at all.
 */
#include "inventory/PcItems.h"

#include <gtest/gtest.h>

#include "inventory/Bag.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

TEST(PcItems, MoveAsAWholeOrNotAtAll) {
  using Move = bool (PcItems::*)(const std::string&, int);
  struct Case {
    Move move;
    const char* item;
    int count, stored, carried;  // afterwards
  };
  // A row in the bag ends at 99, so 98 + 2 is refused, while the PC takes 2 + 98. C would need a
  // third row there, and the cap is 2.
  for (const Case& c : {Case{&PcItems::withdraw, "A", 60, 90, 60}, Case{&PcItems::withdraw, "A", 100, 150, 0},
                        Case{&PcItems::withdraw, "B", 2, 2, 98}, Case{&PcItems::deposit, "B", 98, 100, 0},
                        Case{&PcItems::deposit, "C", 1, 0, 5}}) {
    const Table save = literal("{pcItems = {A = 150, B = 2}, inventory = {B = 98, C = 5}}");
    const Table data = literal("{field = {pcItemCap = 2}}");
    PcItems items(save, data);
    // Has to be worked out before the move: a case expected to be refused is one whose stored
    // count stays as it is.
    const bool fits = items.count(c.item) != c.stored;
    EXPECT_EQ((items.*c.move)(c.item, c.count), fits);
    EXPECT_EQ(items.count(c.item), c.stored);
    EXPECT_EQ(Bag(save, data).count(c.item), c.carried);
  }
}

}  // namespace
}  // namespace kirvane
