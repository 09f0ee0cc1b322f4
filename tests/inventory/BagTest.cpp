/*
 * Checks how a bag counts, orders and limits what the save's inventory holds. A Bag works directly
 * on the tables it is given, so results are read both from it and from the save. Dataset constants
 * set the limits, with defaults where they are unusable.
 */
#include "inventory/Bag.h"

#include <gtest/gtest.h>

#include "inventory/Badges.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

std::string rows(Bag& bag) {
  std::string ids;
  for (const Value& id : bag.order()) ids += id.text();
  return ids;
}

TEST(Bag, RefusesWhatDoesNotFitAndChangesNothing) {
  const Table save = literal("{inventory = {A = 95, B = 1}}");
  // A size of 2.5 gives two rows, so C is refused, and 95 + 5 passes the 99 a row may hold. K
  // still fits because key items have a pocket of their own, and the badge takes no row.
  Bag bag(save, literal("{constants = {bagSize = 2.5}, items = {K = {pocket = 'KEY_ITEM'}}}"));
  EXPECT_FALSE(bag.add("A", 5));
  EXPECT_FALSE(bag.add("C"));
  EXPECT_EQ(spelled(save), spelled(literal("{inventory = {A = 95, B = 1}}")));
  EXPECT_TRUE(bag.add("A", 4));
  EXPECT_TRUE(bag.add("K"));
  EXPECT_TRUE(bag.add("TIDEBADGE"));
  EXPECT_EQ(bag.slots(), 3);
  EXPECT_EQ(rows(bag), "ABK");
  EXPECT_EQ(bag.capacity("BALL"), 12);
  EXPECT_EQ(Bag(save, literal("{constants = {bagSize = 0}}")).capacity(), 20);
}

TEST(Bag, KeepsItsOrderInStepWithTheInventory) {
  const Table data = literal("{items = {B = {index = 1}, C = {index = 2}}}");
  Bag unordered(literal("{inventory = {A = 1, B = 1, C = 1, D = 1}}"), data);
  EXPECT_EQ(rows(unordered), "BCAD");
  // GONE is not held and drops out, the later of the two As counts, and B is appended: CAB.
  const Table save = literal("{inventory = {A = 2, B = 1, C = 1}, bagOrder = {'A', 'GONE', 'C', 'A'}}");
  Bag bag(save, data);
  EXPECT_EQ(rows(bag), "CAB");
  bag.remove("A");
  bag.remove("C", 5);
  EXPECT_EQ(spelled(save), spelled(literal("{inventory = {A = 1, B = 1}, bagOrder = {'A', 'B'}}")));
}

TEST(Bag, MovesARowWithinItsPocket) {
  // Targets count rows of the pocket from 0, before the move: A to 2 lands in front of C, and 9
  // means the end. The k of another pocket keeps its place, and a move that changes nothing
  // returns false.
  for (const auto& [id, to, expected] :
       {std::tuple{"C", 0, "CkAB"}, {"A", 9, "BkCA"}, {"A", 2, "BkAC"}, {"B", 2, "AkBC"}, {"k", 3, "AkBC"}}) {
    Bag bag(literal("{inventory = {A = 1, B = 1, C = 1, k = 1}, bagOrder = {'A', 'k', 'B', 'C'}}"),
            literal("{items = {k = {pocket = 'BALL'}}}"));
    EXPECT_EQ(bag.move(id, "ITEM", to), expected != std::string("AkBC"));
    EXPECT_EQ(rows(bag), expected);
  }
}

TEST(Badges, AreCountedByTheirKeysInTheInventory) {
  const Table save = literal("{inventory = {BOULDERBADGE = 1, CLAYBADGE = 1, PIN = 1}}");
  // Without a list of badges, held keys ending in BADGE count; with one, only its own entries do.
  EXPECT_EQ(Badges::count(literal("{constants = {badges = {}}}"), save), 2);
  EXPECT_EQ(Badges::count(literal("{constants = {badges = {{id = 'OWN', item = 'PIN'}, {id = 'X'}}}}"), save), 1);
  EXPECT_EQ(Badges::count({}, {}), 0);
}

}  // namespace
}  // namespace kirvane
