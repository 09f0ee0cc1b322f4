/*
 * Opens the item computer over a save with chosen stored and carried items, presses buttons, and
 * reads the list on top, its footer and both inventories. The fixture's data knows just TONIC and
 * KEY and lets the computer hold two kinds of item, so ODD and HM_CUT are unknown ids and the
 * limit is quickly reached.
 */
#include "base/Tables.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {
namespace {

class ItemStorage : public WidgetTest {
 protected:
  const std::string ANSWER = std::string(15, '.');

  ItemStorage() {
    game.data().set("items"_n, record("TONIC = {name = 'Tonic'}, KEY = {name = 'Key', keyItem = true}"));
    game.data().table("field"_n).set("pcItemCap"_n, 2);
  }
  void open(const std::string& stored, const std::string& carried, const std::string& options = "") {
    with(game.save(), {{"pcItems"_n, record(stored)}, {"inventory"_n, record(carried)}, {"bagOrder"_n, record("")}});
    game.stack().init();
    Screens::push(game, "PlayerPC", {record(options)});
  }
  std::string rows() {
    std::string all;
    for (const ListMenuItem& row : objectOf<ListMenu>(top())->items()) all += row.label() + " " + *row.right() + ";";
    return all;
  }
  int tonics(const Name& place) { return game.save().table(place).get("TONIC"_n).integer(); }
};

TEST_F(ItemStorage, ItemsMoveOnlyWhereThereIsRoom) {
  struct Case {
    std::string stored, carried, presses, rows, message;
    int tonicsStored, tonicsCarried;
  };
  // u raises the quantity from 1 to 2, so 3 stored become 1, with 2 carried. KEY asks for no
  // quantity and gives one. The limit of two counts kinds, not pieces: TONIC joins the 99 already
  // stored, but is refused where KEY and ODD take both places.
  for (const Case& c : {
           Case{"TONIC = 3, ODD = 1", "", "AdAuA", "ODD x1;Tonic x1;", "Withdrew\nTonic.", 1, 2},
           Case{"TONIC = 3", "", "AAB", "Tonic x3;", "", 3, 0},
           Case{"TONIC = 150", "", "AAdA", "Tonic x150;", "You can't carry\nany more items.", 150, 0},
           Case{"KEY = 2", "", "AA", "Key x1;", "Withdrew\nKey.", 0, 0},
           Case{"KEY = 1, TONIC = 99", "TONIC = 1", "dAAA", "", "Tonic was\nstored via PC.", 100, 0},
           Case{"KEY = 1, ODD = 1", "TONIC = 1", "dAAA", "Tonic x1;", "No room left to\nstore items.", 0, 1},
           Case{"TONIC = 3", "", "ddAAuAA" + ANSWER, "Tonic x1;", "Threw away Tonic.", 1, 0},
           Case{"TONIC = 3", "", "ddAAAB" + ANSWER, "Tonic x3;", "", 3, 0},
           Case{"HM_CUT = 1", "", "ddAA", "HM_CUT x1;", "That's too impor-\ntant to toss!", 0, 0},
       }) {
    SCOPED_TRACE(c.stored + " " + c.presses);
    open(c.stored, c.carried);
    press(c.presses);
    // rows() takes the top to be the ListMenu, so the test stops here if a question is still open
    // or the list has closed.
    ASSERT_EQ(game.stack().count(), 2);
    EXPECT_EQ(rows(), c.rows);
    EXPECT_EQ(top().get("footer"_n).text(), c.message);
    EXPECT_EQ(tonics("pcItems"_n), c.tonicsStored);
    EXPECT_EQ(tonics("inventory"_n), c.tonicsCarried);
  }
}

TEST_F(ItemStorage, TheRowOfTheItemThatMovedGoesWhereverTheCursorStands) {
  open("KEY = 1, TONIC = 3", "");
  press("Ad");
  // Calls onChoose with row 1, KEY, while the cursor is on row 2; the row that goes must be that
  // of the item passed in.
  Function(top().get("onChoose"_n))({top().table("items"_n).get(1), top()});
  EXPECT_EQ(rows(), "Tonic x3;");
  EXPECT_EQ(top().get("index"_n).integer(), 1);
}

TEST_F(ItemStorage, ButtonsAreSilentAndOnlyTheComputerAtHomeIsSwitchedOff) {
  open("TONIC = 1", "", "direct = true");
  press("AAABB");
  EXPECT_EQ(told(), "Withdraw_Deposit, Turn_Off_PC");
  // The last piece takes its entry with it; no zero stays behind.
  EXPECT_TRUE(game.save().table("pcItems"_n).entries().empty());
  open("", "");
  press("dddA");
  EXPECT_EQ(told(), "");
  EXPECT_EQ(game.stack().count(), 0);
}

}  // namespace
}  // namespace kirvane
