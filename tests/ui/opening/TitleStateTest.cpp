/*
 * Tests the title screen and its menu against a save kept in memory. The shared SaveState is
 * pointed at that memory store, a test writes one of the three copies of the save into it, and the
 * menu's first row then shows whether a save was found. Choices are reported by tellers, so the
 * tests can tell an opened card from a game that is really continued.
 */
#include "audio/Music.h"
#include "render/color/PaletteFX.h"
#include "save/ProgressFile.h"
#include "support/PlainArt.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

// Lua text written with single quotes for legibility; store turns them into double ones.
constexpr const char* SAVE = R"(return {['player'] = {['name'] = 'WREN'}, ['playTime'] = 45296,
  ['voskdex'] = {['owned'] = {['PECKIT'] = true, ['NIBBIN'] = true}}})";

class Title : public WidgetTest {
 protected:
  Title() { SaveState::shared() = SaveState{&disk}; }
  ~Title() override {
    // Runs before the members are destroyed, so the shared state lets go of the disk while it
    // still exists.
    SaveState::shared() = {};
    Music::stop();
  }

  void open() {
    game.stack().init();
    Screens::push(game, "TitleState",
                  {Table::make({{"onNewGame"_n, teller("new")}, {"onContinue"_n, teller("continue")}})});
  }
  void openMenu() {
    open();
    press("SS");
    // The menu lies on top of the title, so a height of two means that it is open.
    game.stepUntil([&] { return game.stack().count() == 2; });
    // Discards the sounds of the entrance, so a test reads only what it causes itself.
    told();
  }
  void store(const std::string& copy, std::string text) {
    std::ranges::replace(text, '\'', '"');
    ASSERT_TRUE(disk.write("save.lua" + copy, text));
  }
  std::string firstRow() { return top().table("items"_n).table(1).get("label"_n).text(); }

  MemoryStore disk;
};

TEST_F(Title, StartsItsMusicAfterTheEntranceAndTheMonsterOnStageCries) {
  open();
  game.step(30);
  EXPECT_NE(Music::current(), "Music_Title");
  game.step(300);
  EXPECT_EQ(Music::current(), "Music_Title");
  told();
  press("BA");
  EXPECT_EQ(told(), "RIPPLIN");
}

TEST_F(Title, OffersToContinueFromAnyCopyAndLeavesRecoveringItToTheLoad) {
  openMenu();
  EXPECT_EQ(firstRow(), "NEW GAME");
  press("A");
  EXPECT_EQ(told(), "Press_AB, new @2");

  for (const std::string copy : {"", ".tmp", ".bak"}) {
    SCOPED_TRACE(copy);
    // Empties the same object, so the pointer in the shared state stays good.
    disk = {};
    SaveState::shared().reset();
    store(copy, SAVE);
    openMenu();
    EXPECT_EQ(firstRow(), "CONTINUE");
    // Opens the card, goes back, opens it again and confirms; only the last press may continue.
    press("ABAA");
    EXPECT_EQ(told(), "Press_AB, Press_AB, Press_AB, Press_AB, continue @2");
    // The load still reports the spare copy by its suffix, "tmp" or "bak", so the menu has not
    // repaired anything. The main copy reports nothing.
    EXPECT_EQ(ProgressFile().load()->recovered.value_or(""), copy.empty() ? "" : copy.substr(1));
  }
}

TEST_F(Title, SaysSoWhenNoCopyCanBeRead) {
  // A Lua table that breaks off, so it cannot be parsed.
  store("", "return {[");
  openMenu();
  press("A");
  ASSERT_TRUE(flag(top(), "isTextBox"_n));
  game.step(200);
  press("A");
  EXPECT_EQ(firstRow(), "CONTINUE");
  EXPECT_THAT(told(), testing::Not(testing::HasSubstr("continue")));
}

TEST_F(Title, ShowsTheCardOfASaveWhoseFieldsAreNonsense) {
  // A huge number, a negative one, a text and a table, each put into all of the fields at once.
  for (const std::string wild : {"1e300", "-1", "'soon'", "{}"}) {
    store("", "return {['player'] = {['name'] = " + wild + "}, ['playTime'] = " + wild + ", ['voskdex'] = " + wild +
                  ", ['inventory'] = " + wild + ", ['meta'] = {['savedAt'] = " + wild + "}}");
    openMenu();
    press("A");
    // The card has to be drawn here, as drawing it is what meets the odd values.
    frame();
    press("A");
    EXPECT_THAT(told(), testing::EndsWith("continue @2")) << wild;
  }
}

TEST_F(Title, HasOnePaperInEveryColourMode) {
  open();
  press("S");
  for (const std::string_view mode : PaletteFX::MODES) {
    PaletteFX::setMode(mode);
    const PixelData picture = frame();
    for (const auto& [x, y] : {std::pair{2, 64}, {2, 100}, {157, 100}})
      EXPECT_EQ(picture.at(x, y), picture.at(2, 2)) << mode;
  }
  // The mode is global, so it is put back for later tests.
  PaletteFX::setMode("gbc");
}

TEST_F(Title, LooksRight) {
  const PlainArt art;
  store("", SAVE);
  open();
  std::vector<PixelData> pictures;
  // Waits, not moments: the pictures are taken 16, 46, 76 and 280 steps after the opening.
  for (const int steps : {16, 30, 30, 204}) {
    game.step(steps);
    pictures.push_back(frame());
  }
  openMenu();
  pictures.push_back(frame());
  press("A");
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/title"));
}

}  // namespace
}  // namespace kirvane
