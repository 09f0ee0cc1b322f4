/*
 * Works the start, save, main and options menus with buttons and checks their rows, the callbacks
 * they call and how they treat a stored game. openTelling() gives a menu callbacks that record
 * themselves, press() and reply() operate it, and calls() returns the record without the sounds.
 * Some state outlives a menu, such as the start menu's last row, the shared save state and the
 * text frame, so the fixture sets it at the start or puts it back at the end.
 */
#include "base/Merge.h"
#include "base/Tables.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Equipment.h"
#include "kirvane/gen2/Mon.h"
#include "render/color/GbcPalette.h"
#include "render/font/Font.h"
#include "save/gen2/SaveFile.h"
#include "support/Gen2Test.h"
#include "support/TempFolder.h"
#include "support/TempTime.h"
#include "systems/gen2/BugContest.h"
#include "ui/gen2/system/StartMenu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {
namespace {

// As the first base, TempGameFiles is built before Gen2Test and destroyed after it.
class SystemMenus : protected TempGameFiles, public Gen2Test {
 protected:
  SystemMenus() {
    // The last row is kept on the type, not on one menu, so without this a test would start where
    // an earlier one stopped.
    StartMenu::type().methods().set("lastIndex"_n, 1);
    save().player().set("id"_n, 7);
  }
  ~SystemMenus() override {
    SaveState::shared().endGame();
    Font::setFrame(1);
  }

  Table openTelling(const std::string& id, std::initializer_list<const char*> callbacks,
                    Table options = Table::make()) {
    for (const char* callback : callbacks) options.set(Value(callback), teller(callback));
    return open(id, options);
  }
  // Splits the record at its commas and cuts each entry at " @": "Press_AB, onChoose kirvane @1,
  // onClose @0" gives "onChoose kirvane;onClose;".
  std::string calls() {  // without the sounds
    std::string said;
    std::istringstream all(told());
    for (std::string one; std::getline(all >> std::ws, one, ',');)
      if (one.starts_with("on") || one.starts_with("writer")) said += one.substr(0, one.find(" @")) + ";";
    return said;
  }
  // Names a row by its id, or by its label if it has none, as with a row that a mod adds.
  std::string rows() {
    return game
        .lua(
            "local ids = '' for _, row in ipairs(game.stack:top().items) do ids = ids .. (row.id or row.label) .. ' ' "
            "end return ids")
        .text();
  }
  // Runs until something other than a text box is on top. There is no limit on the steps, so a box
  // that never closes would hang the test.
  void readOn() {
    for (const TextBox* box; (box = objectOf<TextBox>(top())); hear(0.05))
      press(box->waiting() || (box->done() && box->get("choice"_n).absent()) ? "A." : ".");
  }
  // Reads up to the question, answers it and reads what follows, so the next reply can start at
  // the next question.
  void reply(std::string_view buttons) {
    readOn();
    press("...."), press(buttons);
    game.step(30);
    readOn();
  }
  void earnEverything() {
    save().party().append(Mon::make(game.data(), "DOELET"));
    for (const int flag : {ENGINE_DOZIRIVE, ENGINE_VOSKDEX}) save().engineFlag(flag, true);
  }
};

TEST_F(SystemMenus, StartRowsComeAsTheyAreEarnedAndModsAddTheirOwn) {
  openTelling("Gen2StartMenu", {});
  EXPECT_EQ(rows(), "pack status save option quit ");
  earnEverything();
  wrap("ui.start_menu.items", R"(function(next, game, rows)
    table.insert(rows, {label = 'MINE', onSelect = function() tell('onMine') end}) return next(game, rows) end)");
  openTelling("Gen2StartMenu", {"onChoose", "onClose"});
  EXPECT_EQ(rows(), "voskdex kirvane pack dozirive status save option quit MINE ");
  // From voskdex, down and A choose kirvane. Two ups then pass voskdex and wrap round to MINE, the
  // ninth row, which closes the menu before its own function runs.
  press("dAu.uA");
  EXPECT_EQ(calls(), "onChoose kirvane;onClose;onMine;");
  EXPECT_EQ(openTelling("Gen2StartMenu", {}).table("list"_n).get("index"_n).integer(), 9)
      << "it opens where it was left";
}

TEST_F(SystemMenus, OnlineStartDoesNotSaveAndShowsWhatTheServerKeeps) {
  earnEverything();
  openTelling("Gen2StartMenu", {}, record("onlineProfileReady = true"));
  // Teleport stands where save was. Below, a profile that is not ready also hides the voskdex and
  // dozirive rows.
  EXPECT_EQ(rows(), "voskdex kirvane pack dozirive status teleport option quit ");
  openTelling("Gen2StartMenu", {}, record("onlineProfileReady = false"));
  EXPECT_EQ(rows(), "kirvane pack status teleport option quit ");
}

TEST_F(SystemMenus, QuittingIsAskedAboutAndStartsOnNo) {
  openTelling("Gen2StartMenu", {"onChoose"});
  // Up from the first row wraps round to quit, the last one.
  press("uA");
  // A alone takes the answer the cursor starts on, which is no. The second round moves up to yes
  // first.
  reply("A");
  EXPECT_EQ(game.returnsToTitle, 0);
  press("A");
  reply("uA");
  EXPECT_EQ(game.returnsToTitle, 1);
  EXPECT_EQ(calls(), "");
}

TEST_F(SystemMenus, SavingAsksOnceMoreBeforeItReplacesAnotherGame) {
  struct Case {
    const char* storedId;
    std::vector<const char*> replies;
    const char* calls;
  };
  // The writer just records its call, so the stored file changes only through the lines below. In
  // the last two cases another game is stored and a second question comes: A alone declines it, uA
  // accepts.
  for (const Case& each :
       {Case{nullptr, {"B"}, "onDone;"}, Case{nullptr, {"A"}, "writer;onDone;"}, Case{"ours", {"A"}, "writer;onDone;"},
        Case{"theirs", {"A", "A"}, "onDone;"}, Case{"another's", {"A", "uA"}, "writer;onDone;"}}) {
    if (each.storedId) {
      // For "ours" the running save itself receives the id, so both agree. The others are deep
      // copies, which keeps their id and name out of the running game.
      const bool isOurs = std::string_view(each.storedId) == "ours";
      Save stored(isOurs ? save() : Merge::deepCopy(save()));
      stored.ensure("meta"_n).set("playthroughId"_n, each.storedId);
      if (!isOurs) stored.ensure("player"_n).set("name"_n, each.storedId);
      ASSERT_TRUE(SaveFile().save(stored));
    }
    openTelling("Gen2SaveMenu", {"writer", "onDone"});
    game.step();
    for (const char* buttons : each.replies) reply(buttons);
    EXPECT_EQ(calls(), each.calls);
    // The menu stays on the stack after onDone, so it is taken off here before the next case.
    EXPECT_EQ(game.stack().pop().get("screenId"_n).text(), "Gen2SaveMenu");
  }
}

TEST_F(SystemMenus, TheMainMenuGoesOnOnlyWithASaveThatCanBeRead) {
  const auto callbacks = {"onContinue", "onNewGame", "onOption", "onExit"};
  openTelling("Gen2MainMenu", callbacks);
  press("AdAdA");
  EXPECT_EQ(calls(), "onNewGame;onOption;onExit;");

  ASSERT_TRUE(SaveFile().save(save()));
  openTelling("Gen2MainMenu", callbacks);
  // With a save the first row is continue: A shows the card, B puts it away and A shows it again.
  // The A further down then goes on.
  press("ABA");
  EXPECT_EQ(calls(), "") << "the card comes first";
  press(".A");
  EXPECT_THAT(calls(), testing::StartsWith("onContinue table"));

  saves.put(SaveFile().filename(), "rubbish");
  openTelling("Gen2MainMenu", callbacks);
  press("A");
  EXPECT_TRUE(objectOf<TextBox>(top()));
  readOn();
  EXPECT_EQ(calls(), "");
}

TEST_F(SystemMenus, OptionsTakeEffectAtOnceAndAreHandedBackAtTheEnd) {
  const Table menu = openTelling("Gen2OptionsMenu", {"onDone"});
  // Steps down until the row is reached, so an id that is not in the list would loop for ever.
  const auto goTo = [&](const char* id) {
    while (!menu.table("rows"_n).table(menu.get("index"_n)).get("id"_n).is(id)) press("d.");
  };
  press("r");
  EXPECT_EQ(context.options().textSpeed(), "SLOW");
  goTo("palette");
  press("A");
  game.lua("game.stack:top().opts.set('m:00ff00')");
  // The ramp has to survive the closing of the palette screen, but not the change of color mode
  // that follows.
  game.stack().pop();
  EXPECT_TRUE(GbcPalette::customRamp());
  goTo("color");
  press("r");
  EXPECT_EQ(GbcPalette::mode(), "dmg");
  EXPECT_FALSE(GbcPalette::customRamp());
  goTo("cancel");
  press("A");
  EXPECT_THAT(calls(), testing::StartsWith("onDone table"));
  // The menu hands the options to onDone and does not write them itself.
  EXPECT_EQ(game.optionsWritten, 0);
}

TEST_F(SystemMenus, Pictures) {
  // Holds the clock still, so the pictures do not depend on when the test runs.
  const TempTime noon(HostTime::at(2024, 1, 1, 12));
  earnEverything();
  Clock::setTime(save(), 21, 5);
  with(save().playTime(), {{"hours"_n, 12}, {"minutes"_n, 3}});
  ASSERT_TRUE(SaveFile().save(save()));
  std::vector<PixelData> pictures;
  const auto shot = [&](const char* id, std::string_view buttons = "") {
    game.stack().clear();
    open(id);
    press(buttons);
    // Gives the text time to appear before the picture is taken.
    if (objectOf<TextBox>(top())) game.step(200);
    pictures.push_back(frame());
  };
  shot("Gen2MainMenu");
  shot("Gen2MainMenu", "A");
  shot("Gen2OptionsMenu");
  shot("Gen2StartMenu");
  shot("Gen2SaveMenu", ".");
  // Started last, so that the contest shows in the final picture and not in the earlier ones.
  BugContest(save()).start();
  shot("Gen2StartMenu", "u.u.u");
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/gen2-system-menus"));
}

}  // namespace
}  // namespace kirvane::gen2
