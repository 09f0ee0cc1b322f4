/*
 * Runs the text box through its whole life: typing glyph by glyph, waiting for a button, scrolling
 * or turning the page, asking a question and closing. The fixture's show empties the stack, opens
 * a box and publishes it to Lua as the global box, so that snippets can act on it as a mod would.
 * Most tests count logic steps, so the expected numbers follow from the text speed and the waits.
 * The last ones compare drawn frames, which drive the scrolling themselves.
 */
#include "ui/widgets/TextBox.h"

#include "base/Tables.h"
#include "core/Assets.h"
#include "support/Lua.h"
#include "support/WidgetTest.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/UIVisibility.h"

namespace kirvane {
namespace {

class Dialogue : public WidgetTest {
 protected:
  void show(const std::string& text, const Table& options = {}) {
    game.stack().init();
    // The bare pointer does not own the box, so it must not be used once the box has been closed
    // and released.
    box = TextBox::show(game, text, teller("done"), options).operator->();
    game.globals.set("box"_n, box->face());
  }
  void finished(const std::string& options) { show("Hi", record("instant = true, " + options)); }
  int stepsUntil(const std::function<bool()>& reached) {
    int steps = 0;
    // The limit turns a state that is never reached into a wrong count instead of a hang.
    for (; !reached() && steps < 1000; steps++) game.step();
    return steps;
  }
  // How many glyphs stand on each line: "3 1".
  std::string typed() const {
    std::string counts;
    for (const Table& line : ListOf<Table>(box->get("shown"_n)))
      counts += (counts.empty() ? "" : " ") + std::to_string(line.length());
    return counts;
  }
  bool isUp() { return game.stack().count() > 0; }

  TextBox* box = nullptr;
};

TEST_F(Dialogue, TakesOnePeriodForEachGlyphAndOneForEachLine) {
  struct Case {
    Value speed;
    std::string text;
    int steps;
  };
  // The count is (glyphs + lines) * period: "abc" at period 3 takes (3 + 1) * 3 = 12. A 2 behaves
  // like 3, and so does a missing speed, which gives the empty line its 3 steps. Glyphs count
  // after expansion: # is four, 's is one, so "#é's" takes 6 + 1 = 7.
  for (const Case& c :
       {Case{1, "abc", 4}, Case{3, "abc", 12}, Case{5, "abc", 20}, Case{"FAST", "abc", 4}, Case{"SLOW", "abc", 20},
        Case{2, "abc", 12}, Case{{}, "", 3}, Case{1, "a\nb\nc", 6}, Case{1, "{PLAYER}", 5}, Case{1, "#é's", 7}}) {
    SCOPED_TRACE(c.speed.shown() + " " + c.text);
    game.options().set("textSpeed"_n, c.speed);
    show(c.text);
    EXPECT_EQ(stepsUntil([&] { return box->done(); }), c.steps);
  }
}

TEST_F(Dialogue, AHeldButtonSpendsTheStoredCountAtOnceAndIntoTheNextLine) {
  game.options().set("textSpeed"_n, 5);
  show("ab\ncdefgh");
  game.step(4);
  EXPECT_EQ(typed(), "0");
  game.hold(Button::b);
  game.step();
  // A held button lowers the price to one step for each glyph or line end. The five steps stored
  // by now pay for "ab" and its end and leave 2; the next step makes that 3 and types "cde", after
  // which there is one glyph a step.
  EXPECT_EQ(typed(), "2 0");
  game.step();
  EXPECT_EQ(typed(), "2 3");
  game.step();
  EXPECT_EQ(typed(), "2 4");
}

TEST_F(Dialogue, WaitsIgnoreThreeStepsAndThenStandStill) {
  struct Case {
    std::string text, afterPress, inView;
    int still;
  };
  game.options().set("textSpeed"_n, 1);
  for (const Case& c : {Case{"a\nbb\vccc", "2 0", "{'bb', 'ccc'}", 10}, Case{"a\nbb\fccc", "0", "{'ccc'}", 20}}) {
    SCOPED_TRACE(c.text);
    show(c.text);
    // At period 1 the first line takes 1 + 1 steps and the second 2 + 1. The wait then swallows
    // three presses, and the fourth one counts.
    EXPECT_EQ(stepsUntil([&] { return box->waiting(); }), 5);
    press("ABA");
    EXPECT_TRUE(box->waiting());
    EXPECT_EQ(told(), "");
    press("B");
    EXPECT_EQ(told(), "Press_AB");
    EXPECT_EQ(spelled(game.lua("return box:visibleText()")), spelled(literal(c.inView)));
    // The first glyph of the new text comes one step after the standstill, which is 10 steps for a
    // scrolled line and 20 for a new page.
    EXPECT_EQ(stepsUntil([&] { return typed() != c.afterPress; }), c.still + 1);

    stepsUntil([&] { return box->done(); });
    press("A");
    EXPECT_EQ(told(), "Press_AB, done @0");
  }
}

TEST_F(Dialogue, AsksOverItsTextAndAnswersWhenBothBoxesAreGone) {
  struct Case {
    std::string options, buttons, told;
  };
  for (const Case& c :
       {Case{"", "A", "Press_AB, chose true @0"}, Case{"", "dA", "Press_AB, chose false @0"},
        Case{"", "B", "Press_AB, chose false @0"}, Case{"defaultNo = true, noSound = true", "A", "chose false @0"},
        Case{"defaultNo = true", "uA", "Press_AB, chose true @0"}}) {
    SCOPED_TRACE(c.options + c.buttons);
    show("Well?", with(record("instant = true, " + c.options), {{"choice"_n, teller("chose")}}));
    // The leading idle step lets the question come up. The presses after the answer must neither
    // move the cursor nor change what is told.
    press("." + c.buttons + "dAB");
    EXPECT_EQ(top().get("index"_n).integer(), c.told.ends_with("true @0") ? 1 : 2);
    // The 3 stands for the steps of "dAB", so both boxes stay up for 15 steps after the answer.
    EXPECT_EQ(3 + stepsUntil([&] { return !isUp(); }), 15);
    EXPECT_EQ(told(), c.told);
  }
}

TEST_F(Dialogue, ClosesByItselfAfterItsDelay) {
  struct Case {
    std::string ending, told;
    int steps;
  };
  // Without a delay the box waits 3 steps, and a delay of 0 still takes one. A sound without
  // isPlaying counts as over. Overlap adds its steps after the delay: tick runs twice, onOverlap
  // sees the box still up, then tick runs twice more. In the last case each tick takes one from
  // left, so the sound ends and the box closes on step 5.
  for (const Case& c : {Case{"", "done @0", 3}, Case{"delay = 0", "done @0", 1},
                        Case{"sound = function() return {} end, delay = 2", "done @0", 2},
                        Case{"delay = 2, overlap = 2, tick = function() tell 't' end,"
                             "onOverlap = function() tell('over', #game.stack.states) end",
                             "t, t, over 1, t, t, done @0", 4},
                        Case{"delay = 0, tick = function() left = left - 1 end,"
                             "sound = function() left = 5 return {isPlaying = function() return left > 0 end} end",
                             "done @0", 5}}) {
    SCOPED_TRACE(c.ending);
    finished("auto = {" + c.ending + "}");
    EXPECT_EQ(stepsUntil([&] { return !isUp(); }), c.steps);
    EXPECT_EQ(told(), c.told);
  }
}

TEST_F(Dialogue, AJingleHoldsItAndThenAPressClosesItUnlessItWasToCloseByItself) {
  show("Got it!", TextBox::soundOpts(game, "Purchase", record("instant = true")));
  press(".AB");
  hear(5);
  // This first press after the jingle closes nothing yet; it takes another one.
  press("A");
  EXPECT_EQ(told(), "Purchase");
  press("A");
  EXPECT_EQ(told(), "Press_AB, done @0");

  show("Got it!", TextBox::soundOpts(game, "Purchase", record("instant = true, auto = true")));
  game.step(10);
  hear(5);
  game.step();
  EXPECT_EQ(told(), "Purchase, done @0");
}

TEST_F(Dialogue, StaysForItsCaller) {
  finished("stay = {onShown = function() tell 'shown' end}");
  press(".AB");
  EXPECT_EQ(told(), "shown");
  finished("stay = {prompt = true, onShown = function() tell 'shown' end}");
  // With a prompt onShown waits for a button, and these three steps fall into the time in which
  // presses are ignored.
  press("...");
  EXPECT_EQ(told(), "");
  press("BA");
  EXPECT_EQ(told(), "Press_AB, shown");
  EXPECT_TRUE(isUp());
}

TEST_F(Dialogue, TypesOnlyAfterItsFirstSoundAndGivesWayToStart) {
  game.options().set("textSpeed"_n, 1);
  show("abc", record("preSound = function() end"));
  // This preSound returns no sound to wait for, so typing begins at once.
  game.step();
  EXPECT_EQ(typed(), "1");

  const Table options =
      Table::make({{"preSound"_n, TextBox::soundPlayer(game, "Purchase")}, {"onStart"_n, teller("start")}});
  show("abc", options);
  game.step(9);
  EXPECT_EQ(typed(), "0");
  hear(5);
  game.step();
  EXPECT_EQ(typed(), "1");
  show("abc", options);
  // Start works even while the first sound is still holding back the text.
  press(".S");
  EXPECT_EQ(told(), "Purchase, Purchase, start @0");
}

TEST_F(Dialogue, LeavesWhatItsCallbackPushedOnTheStack) {
  // The callback's screen now lies above the box, so closing must take out the box itself and not
  // whatever is on top.
  finished("auto = {delay = 0, onOverlap = function() game.stack:push{name = 'pushed'} end}");
  game.step();
  EXPECT_EQ(told(), "done @1");
  EXPECT_EQ(top().get("name"_n).text(), "pushed");
}

TEST_F(Dialogue, TakesNoScreenOfOursAlongWhenItsCallbackHasRemovedIt) {
  finished("auto = {delay = 0, tick = function() game.stack:pop() end}");
  const auto below = Held<TextBox>::make(game, "Below");
  // With a screen under the box, a close that popped blindly after tick had already removed the
  // box would take this one too.
  game.stack().states().insert(1, below.face());
  game.step();
  EXPECT_EQ(told(), "done @1");
}

TEST_F(Dialogue, LetsModsReadAndChangeWhereItIsInItsText) {
  game.options().set("textSpeed"_n, 1);
  show("ab\vc\fde");
  stepsUntil([&] { return box->waiting(); });
  EXPECT_EQ(spelled(game.lua("return {box.pages, box.pageIndex, box.lineIndex, box.charIndex, box.contAdvance}")),
            spelled(literal("{{{'ab', 'c'}, {'de'}, contBefore = {{false, true}, {false}}}, 1, 1, 2, true}")));

  // With preWait at 0 the very next A counts. The second line is read from pages only when it
  // begins, so the replacement is what gets typed, and the box calls the beginLine that was put on
  // it.
  game.lua(R"(box.preWait, box.pages[1][2] = 0, 'longer'
              local ours = box.beginLine
              function box:beginLine()
                ours(self)
                tell(self:currentLine())
              end)");
  press("A");
  EXPECT_EQ(told(), "Press_AB, longer");
  game.lua("box.holdFrames = 0");
  // Without the standstill, the six glyphs of "longer" and the line's end take 7 steps.
  EXPECT_EQ(stepsUntil([&] { return box->waiting(); }), 7);

  game.lua("box.pageIndex = 3");
  EXPECT_TRUE(game.lua("return box:visibleText()").absent());
}

TEST_F(Dialogue, BeginsEvenItsFirstLineAsAModHasItForAllBoxes) {
  game.options().set("textSpeed"_n, 1);
  show("");
  // The table behind the metatable is shared by the boxes, so a box must exist first to reach it,
  // and the change then applies to the next one.
  game.lua(R"(boxes = getmetatable(box).__index
              ours = boxes.currentLine
              function boxes:currentLine() return ours(self) .. '!!' end)");
  show("ab");
  game.lua("boxes.currentLine = ours");
  // The original method is back before the first step, so 4 + 1 steps prove that "ab!!" was
  // already fixed while the box was being opened.
  EXPECT_EQ(stepsUntil([&] { return box->done(); }), 5);
}

TEST_F(Dialogue, StandsWhereAModMovesIt) {
  finished("stay = {}");
  const PixelData low = TestWindow::draw([&] { box->draw(); });
  game.lua("box.boxTy, box.line1Y, box.line2Y = 0, 16, 32");
  const PixelData high = TestWindow::draw([&] { box->draw(); });
  // The box moved from row 12 to row 0, that is 12 * 8 = 96 pixels up.
  for (int y = 0; y < 48; y++)
    for (int x = 0; x < 32; x++) ASSERT_EQ(high.at(x, y), low.at(x, y + 96)) << x << ", " << y;
}

TEST_F(Dialogue, FollowsTheBattleUnderItAndAsksModsOnlyAboutTextBoxes) {
  struct Case {
    bool overBattle;
    std::string answer, asked;
    bool textShows, choiceShows;
  };
  wrap("battle.bottom_ui_visible",
       "function(_, state) tell(state.isBattle and 'battle' or 'box') return answer(state) end");
  // Each told word is one question to the hook. Over a battle both boxes ask about the battle
  // first; if it says no, the text box does not ask about itself. A choice box never asks about
  // itself, so without a battle it shows without a question.
  for (const Case& c :
       {Case{true, "not state.isBattle", "battle, battle", false, false},
        Case{true, "not state.isTextBox", "battle, box, battle", false, true},
        Case{true, "nil", "battle, box, battle", true, true}, Case{false, "false", "box", false, true}}) {
    SCOPED_TRACE(c.answer);
    game.lua("function answer(state) return " + c.answer + " end");
    game.stack().init();
    game.stack().push(Table::make({{"isBattle"_n, c.overBattle}}));
    // An empty screen in between shows that the battle need not lie directly under the box.
    game.stack().push(Table::make());
    const auto text = TextBox::show(game, "Hi");
    const auto choice = game.stack().push(Held<ChoiceBox>::make(game, Value()));
    EXPECT_EQ(TestWindow::draw([&] { text->draw(); }).at(80, 120).alpha != 0, c.textShows);
    EXPECT_EQ(TestWindow::draw([&] { choice->draw(); }).at(140, 76).alpha != 0, c.choiceShows);
    EXPECT_EQ(told(), c.asked);
  }
  EXPECT_FALSE(UIVisibility::bottomVisible(record("isBattle = true"), true));
}

TEST_F(Dialogue, ScrollsByDrawnFramesAndBlinksByLogicSteps) {
  game.options().set("textSpeed"_n, 1);
  show("One\nTwo\vThree");
  stepsUntil([&] { return box->waiting(); });
  std::vector<PixelData> pictures{frame()};
  game.step(21);
  EXPECT_TRUE(samePixels(frame(), pictures[0]));
  game.step();
  pictures.push_back(frame());
  press("A");
  game.step(12);
  // No logic step runs between these pictures, so the scrolling in them comes from drawing alone.
  for (int i = 0; i < 4; i++) pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/text-scroll"));
}

TEST_F(Dialogue, TakesItsQuestionAlongToTheBottomOfATallWindow) {
  finished("choice = print");
  game.step();
  const PixelData plain = frame(), tall = frame({160, 240});
  // The window is 240 - 144 = 96 pixels taller, and both boxes must move down by just that. One
  // column runs through the text, the other through the question.
  for (const auto& [x, top] : {std::pair{12, 96}, {132, 56}})
    for (int y = top; y < 144; y++) ASSERT_EQ(tall.at(x, y + 96), plain.at(x, y)) << x << ", " << y;
}

TEST_F(Dialogue, LooksAsItShouldWithQuestionMoneyAndTheme) {
  std::vector<PixelData> pictures;
  show("Skipped\fGone\nEighteen glyphs go here, {PLAYER}.",
       record("instant = true, choice = print, money = function() return 3000 end"));
  game.step();
  pictures.push_back(frame());
  finished(
      "choice = print, money = function() end, defaultNo = true, choiceLabels = {'HEAL', 'CANCEL'},"
      "choiceBox = {tx = 11, ty = 6, tw = 9, th = 6, firstItem = 2}");
  game.step();
  pictures.push_back(frame());

  game.lua(
      "game.data.field.theme = {cursor = 0xEC, moreArrow = 0xF1, border = {h = 0xE3},"
      "textBox = {tx = 4, tw = 12, maxCols = 10}}");
  // The theme is taken from the field data, so the data must be written first.
  Theme::load(game.data());
  Assets::invalidate();
  // Ten columns hold "A narrow" but not "A narrow box", so the text breaks after the second word.
  show("A narrow box wraps", record("instant = true"));
  game.stack().push(
      Held<ChoiceBox>::make(game, Value(), Table::make({{"box"_n, Theme::trainerSwitchBox.record()}, {"ty"_n, 1}})));
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/text-boxes"));
}

}  // namespace
}  // namespace kirvane
