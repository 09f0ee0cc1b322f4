// What a headset's pointer does to screens.
#include "support/RecordingHeadset.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Menu.h"

namespace kirvane {
namespace {

// Calls the pointer methods through Lua on whichever screen is on top, as the expected strings
// show: first the answers, then the cursor after @.
struct HeadsetPointer : WidgetTest {
  Table tenRows() {
    return Table(
        game.lua("local rows = {} for at = 1, 10 do rows[at] = {label = 'ROW', onSelect = function() tell(at) end} end "
                 "return rows"));
  }
  // What the top screen answers, then its cursor.
  std::string asked(const std::string& call) {
    // The call runs while the table is built, before the cursor is read. A method that returns
    // nothing leaves an empty list, hence answers such as " @5". Screens without an index report
    // an offset or a row and a column.
    return game
        .lua("local top = game.stack:top() local said = {top:" + call + R"(}
      for at, each in ipairs(said) do said[at] = tostring(each) end
      return table.concat(said, ' ') .. ' @' .. (top.index or top.offset or top.row .. ',' .. top.col))")
        .text();
  }
  using Steps = std::initializer_list<std::pair<const char*, const char*>>;
  void expectSteps(Steps steps) {
    for (const auto& [call, answer] : steps) EXPECT_EQ(asked(call), answer) << call;
  }
  std::string bar() {
    // The recorder has to exist before the screen is drawn, because it collects what is told
    // during the drawing.
    RecordingHeadset layer;
    TestWindow::draw([&] { top().call("draw"_n, {}); });
    return layer.told();
  }
};

TEST_F(HeadsetPointer, AimsScrollsAndClicksInAMenu) {
  game.stack().push(Held<Menu>::make(game, tenRows(), record("maxVisible = 3, noSound = true")));
  // The box covers x 80 to 159 and y 0 to 63, so 79 and 64 miss. Scrolling drags the cursor along
  // only as far as needed to keep it in view: scroll 4 shows rows 5 to 7 and moves it from 2 to 5,
  // 99 is cut to 7 and gives 8, and back at the top it lands on 3, the last row in view. The steps
  // build on each other.
  expectSteps({{"onVRPointer(79, 32)", "false @1"},
               {"onVRPointer(80, 32)", "true @2"},
               {"onVRPointer(160, 15)", "false @2"},
               {"onVRPointer(100, 64)", "false @2"},
               {"vrScrollInfo()", "false true @2"},
               {"vrScroll(4)", " @5"},
               {"vrScroll(99)", " @8"},
               {"vrScrollInfo()", "true false @8"},
               {"vrSetScroll('top')", " @3"},
               {"vrSetScroll(2)", " @3"},
               {"vrScrollState()", "2 7 @3"},
               {"onVRPointerClick(0, 0)", "false @3"}});
  // The bar gets the scroll offset, the number of rows and how many are in view.
  EXPECT_EQ(bar(), "bar 2 10 3");
  expectSteps({{"onVRPointerClick(100, 63)", "true @5"}});
  EXPECT_TRUE(told() == "5" && top().absent());
}

TEST_F(HeadsetPointer, AimsAtTheRowsOfAListAsTheyAreDrawn) {
  game.stack().push(Held<ListMenu>::make(game, "LIST", tenRows()));
  // Seven of ten rows are in view, so 9 is cut to scroll 3. The cursor on 7 is still visible and
  // stays, and the top row then is row 4.
  expectSteps({{"onVRPointer(0, 127)", "true @7"},
               {"onVRPointer(0, 128)", "true @7"},
               {"vrSetScroll(9)", " @7"},
               {"onVRPointer(0, 16)", "true @4"}});
  EXPECT_EQ(bar(), "");
  game.stack().push(Held<ListMenu>::make(game, "BAG", tenRows(), record("itemBox = true")));
  // In an item box the pointer goes no lower than the third row in view, though the bar counts
  // four.
  expectSteps({{"onVRPointer(0, 64)", "true @3"}, {"onVRPointer(0, 80)", "true @3"}, {"vrScroll(5)", " @6"}});
  EXPECT_EQ(bar(), "bar 5 10 4");
}

TEST_F(HeadsetPointer, AimsAtYesOrNoUntilOneIsChosen) {
  game.stack().push(Held<ChoiceBox>::make(game, Value(), record("tx = 2, ty = 4, tw = 6, th = 5, firstItem = 1")));
  expectSteps({{"onVRPointer(15, 56)", "false @1"},
               {"onVRPointer(16, 64)", "true @2"},
               {"onVRPointer(64, 31)", "true @2"},
               {"onVRPointer(64, 48)", "true @1"}});
  press("A");
  // After the choice the box still answers true, but its cursor no longer moves.
  expectSteps({{"onVRPointer(20, 56)", "true @1"}});
}

TEST_F(HeadsetPointer, ChangesAnOptionOnceForAClick) {
  Screens::push(game, "OptionsMenu", {Table(game.lua(R"(local rows = {}
    for at = 1, 6 do rows[at] = {label = 'ROW', step = function(_, way) tell(at, way) return true end} end
    return {rows = rows})"))});
  expectSteps({{"vrScroll(5)", " @3"},
               {"onVRPointerClick(0, 127)", "true @6"},
               {"onVRPointer(0, 128)", "true @7"},
               {"vrScroll(-1)", " @7"}});
  // One click takes one step forward and writes the options once.
  EXPECT_TRUE(told() == "6 1" && game.optionsWritten == 1);
  EXPECT_EQ(bar(), "bar 1 6 4");
  asked("onVRPointerClick(0, 140)");
  EXPECT_TRUE(top().absent());
}

TEST_F(HeadsetPointer, AimsAtLettersAndMovesAndScrollsAReport) {
  Screens::push(game, "NamingScreen");
  // Above y 40 there are no letters and the cursor stays put, while an x beyond the right edge
  // picks column 9.
  expectSteps({{"onVRPointer(24, 56)", "true @2,2"},
               {"onVRPointer(0, 39)", "true @2,2"},
               {"onVRPointer(999, 40)", "true @1,9"}});
  Screens::push(game, "QuarantineReport");
  game.lua("for at = 1, 20 do game.stack:top().lines[at] = 'LINE' end");
  expectSteps({{"vrSetScroll(99)", " @7"}, {"onVRPointer(1, 1)", "true @7"}});
  EXPECT_EQ(bar(), "bar 7 20 13");

  Screens::push(game, "MoveLearnMenu", {record("species = 'QUIB', moves = {{id = 'BUMP'}, {id = 'BUMP'}}"), "BUMP"});
  game.stack().pop();  // its question
  expectSteps({{"onVRPointer(0, 72)", "false @1"}});
  // Without its question the menu must be switched to choosing by hand; until then it refuses the
  // pointer.
  top().set("selecting"_n, true);
  expectSteps({{"onVRPointer(0, 79)", "true @2"}, {"onVRPointer(0, 80)", "true @2"}});
}

}  // namespace
}  // namespace kirvane
