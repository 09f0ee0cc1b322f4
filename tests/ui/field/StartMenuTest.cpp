/*
 * Opens the start menu under different saves, mods and sessions, and checks which rows it offers
 * and where they lead. open() replaces the whole stack and returns the labels, so a test may call
 * it again after each change; pointAt() then moves the cursor to a row by its id. The saving tests
 * run against a store in memory, which the fixture lends to the shared SaveState.
 */
#include "base/Logger.h"
#include "base/Record.h"
#include "save/ProgressText.h"
#include "support/TestSession.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

class Start : public WidgetTest {
 protected:
  Start() {
    SaveState::shared() = SaveState{&disk};
    game.lua("game.save.startMenuIndex = 1");
  }
  // The shared state outlives the fixture and points to its `disk`, so it has to let go before
  // that member is destroyed.
  ~Start() override { SaveState::shared() = {}; }

  std::string open() {
    game.stack().init();
    std::string labels;
    for (const Table& item : ListOf<Table>(Screens::push(game, "StartMenu").get("items"_n)))
      labels += item.get("label"_n).text() + " ";
    return labels;
  }
  // Gives up after nine presses without failing, so an id that isn't there leaves the cursor on
  // some other row.
  void pointAt(const std::string& id) {
    for (int row = 0; row < 9 && !top().table("items"_n).table(top().get("index"_n)).get("id"_n).is(id); row++)
      press("d");
  }
  MemoryStore disk;
};

TEST_F(Start, ShowsARowOnceItsScreenExistsAndThePlayerHasUseForIt) {
  open();
  // Menus opened later take their rows from this same table. The extra row therefore shows up in
  // the next open(), were its screen known, and has to be removed again below.
  Table rows(top().look("ITEMS"_n));
  rows.append(record("label = 'LATER', screen = 'NotBuilt'"));
  EXPECT_THAT(open(), testing::EndsWith("ARLO SAVE OPTION QUIT BACK "));
  rows.remove(rows.length());
  game.lua(R"(local screen = {new = function() return {} end}
    game.data.screens = {VoskdexMenu = screen, PartyMenu = screen, BagMenu = screen, TrainerCard = screen})");
  // Has to follow a change of `game.data.screens`, before the next menu is opened.
  Screens::invalidate();
  EXPECT_EQ(open(), "ITEM ARLO SAVE OPTION QUIT BACK ");
  game.lua("game.save.flags.EVENT_HAS_VOSKDEX = true game.save.party = {{}}");
  EXPECT_EQ(open(), "VOSKDEX KIRVANE ITEM ARLO SAVE OPTION QUIT BACK ");
  press("dA");
  EXPECT_EQ(top().get("screenId"_n).text(), "PartyMenu");
  EXPECT_EQ(game.stack().count(), 2);
  open();
  pointAt("bag");
  press("A");
  EXPECT_EQ(game.stack().count(), 2);
}

TEST_F(Start, OnlineHasNothingToSaveAndLeadsToOtherPlayers) {
  TestSession session(game);
  game.lua("game.data.screens = {FriendsMenu = {new = function() return {} end}}");
  Screens::invalidate();
  const std::string rows = open();
  EXPECT_THAT(rows, testing::HasSubstr("FRIENDS GO HOME OPTION QUIT BACK "));
  EXPECT_THAT(rows, testing::Not(testing::HasSubstr("SAVE")));
  pointAt("home");
  press("A");
  ASSERT_TRUE(game.stepUntil([&] { return !objectOf<TextBox>(top()); }));
  press("uA" + std::string(15, '.'));
  EXPECT_EQ(session.sent(), "move home 0");
}

TEST_F(Start, TakesTheRowsOfModsAndRemembersItsCursor) {
  wrap("ui.start_menu.items", R"(function(next, game, items)
    table.insert(items, {label = 'WAVE', onSelect = function() tell('waved') end})
    return next(game, items)
  end)");
  open();
  const int last = top().table("items"_n).length();
  // Up from row 1 wraps to the mod's row at the end, and Start closes the menu there. A remembered
  // 40 is later brought back to that last row.
  press("uS");
  EXPECT_EQ(game.save().get("startMenuIndex"_n).integer(), last);
  open();
  press("A");
  EXPECT_EQ(told(), "Press_AB, waved");
  game.lua("game.save.startMenuIndex = 40");
  open();
  EXPECT_EQ(top().get("index"_n).integer(), last);
}

TEST_F(Start, ShowsAllOtherRowsWhereAModLeavesAHoleOrWhatIsNoRow) {
  const std::string rows = open();
  wrap("ui.start_menu.items", R"(function(next, game, items)
    local theirs = {[2] = 'no row', [9] = false}
    for at, row in ipairs(items) do theirs[at + 3] = row end
    return theirs
  end)");
  EXPECT_EQ(open(), rows);
  EXPECT_THAT(Logger::history().back(), testing::HasSubstr("ui.start_menu.items has "));
}

TEST_F(Start, TellsWhetherSavingWorked) {
  for (const bool works : {true, false}) {
    game.writesSucceed = works;
    open();
    pointAt("save");
    press("A");
    // The question is recognised by its `labels`; an A pressed earlier would go to the text before
    // it.
    game.stepUntil([&] { return flag(top(), "labels"_n); });
    press("A");
    game.step(200);
    ASSERT_EQ(game.stack().count(), 1);
    EXPECT_EQ(objectOf<TextBox>(top())->currentLine(), works ? "the game." : "not be saved!");
    EXPECT_THAT(told(), testing::EndsWith(works ? "Save" : "Denied"));
  }
  // The failed attempt is counted too.
  EXPECT_EQ(game.savesWritten, 2);
}

TEST_F(Start, AsksOnceMoreBeforeItErasesWhatMayBeAnotherGame) {
  const char* const OURS = R"(return {["player"] = {}, ["meta"] = {["playthroughId"] = "ours"}})";
  // In the first case the first answers lead to a save. With another id, or a text that breaks
  // off, one more question comes whose first answer writes nothing, however often A is pressed.
  for (const auto& [stored, writes] :
       {std::pair{OURS, 1},
        {R"(return {["player"] = {["name"] = "BO"}, ["meta"] = {["playthroughId"] = "theirs"}})", 0},
        {R"(return {["meta"] = {["play)", 0}}) {
    // The store is emptied in place, so the pointer held by SaveState stays good; reset() then
    // makes it forget the round before.
    disk = {};
    SaveState::shared().reset();
    ASSERT_TRUE(disk.write("save.lua", stored));
    ProgressText(game.save(), SaveState::shared()).isAsIn(OURS);
    game.savesWritten = 0;
    open();
    pointAt("save");
    for (int step = 0; step < 600; step++) press("A");  // takes whichever answer is offered first
    EXPECT_EQ(game.savesWritten, writes) << stored;
  }
}

}  // namespace
}  // namespace kirvane
