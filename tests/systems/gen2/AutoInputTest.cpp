/*
 * Tests that a button stream plays on the controller in place of the player and gives it back when
 * it ends. The fixture steps stream and input together and spells the presses it sees, so a test
 * compares a single string. The last tests cover the catching lesson, which swaps its streams
 * while it holds the controller and borrows the player's name and the text speed.
 */
#include "systems/gen2/AutoInput.h"

#include "input/Input.h"
#include "support/Lua.h"
#include "systems/gen2/CatchTutorial.h"

namespace kirvane::gen2 {
namespace {

class Streams : public testing::Test {
 protected:
  // The presses that the logic sees in so many steps, as "STEP:BUTTON", and from which step on it is the player's turn.
  std::string play(int steps) {
    std::string seen;
    for (int step = 1; step <= steps; step++) {
      // The stream steps before the input so that its presses are seen in the same step. The
      // presses of the step that gives the controller back are still spelled, as in "1:b player
      // from 1".
      const bool streamed = streams.step();
      input.step();
      for (Button button : BUTTONS)
        if (input.wasPressed(button)) seen += std::to_string(step) + ":" + buttonName(button) + " ";
      if (!streamed) return seen + "player from " + std::to_string(step);
    }
    return seen + "stream";
  }

  Input input;
  AutoInput streams{input};
};

TEST_F(Streams, TheBuiltInOnesPressTheirButtonsAndKeepTheController) {
  for (const auto& [name, atFramePace, atPollPace] :
       {std::tuple{"CATCH_TUTORIAL", "stream", "stream"},
        {"DEMO_A", "82:a stream", "1:a stream"},
        {"DEMO_RIGHT_A", "10:right 20:a stream", "1:right 2:a stream"},
        {"DEMO_DOWN_A", "1021:down 2042:a stream", "1:down 2:a stream"}}) {
    ASSERT_TRUE(streams.start(name));
    EXPECT_EQ(play(2400), atFramePace);
    // Starting again replaces the running stream. Without the idle time the presses move to the
    // first steps, 1 and 2 instead of 1021 and 2042.
    streams.start(name);
    streams.skipIdle();
    EXPECT_EQ(play(600), atPollPace);
  }
}

// Bytes come in pairs, the buttons as bits and the number of further steps they last: 0x01 with 2
// presses a on steps 1 to 3. The end takes step 4 without a press, so the player is back on step
// 5. A last byte without its partner ends a stream as well.
TEST_F(Streams, ControlComesBackOnTheStepAfterAnyEnd) {
  for (const auto& [bytes, wanted] : std::vector<std::pair<std::vector<uint8_t>, std::string>>{
           {{0x01, 2, 0xFF}, "1:a 2:a 3:a player from 5"},
           {{0x4C, 0, 0xA2, 0}, "1:up 1:start 1:select 2:down 2:left 2:b player from 4"},
           {{0x10, 0, 0x01}, "1:right player from 3"}}) {
    streams.start(bytes);
    EXPECT_EQ(play(9), wanted);
    EXPECT_FALSE(streams.stop());
  }
}

TEST_F(Streams, WhatOthersPressMeanwhileIsLost) {
  input.sourcePress(Button::start, "mod");
  ASSERT_TRUE(streams.startPointer(0x08, 0x79fc));
  EXPECT_FALSE(input.isDown(Button::start));
  input.sourcePress(Button::b, "mod");
  EXPECT_EQ(play(1), "stream");

  // Each of the three starts has to fail for the whole to be false. They leave the running stream
  // alone, which is why stop() still finds one.
  EXPECT_FALSE(streams.start("DEMO_B") || streams.start(std::vector<uint8_t>()) || streams.startPointer(0, 0));
  EXPECT_EQ(streams.unknownPointer(), "00:0000");
  EXPECT_TRUE(streams.stop());
  input.sourcePress(Button::b, "mod");
  EXPECT_EQ(play(1), "1:b player from 1");
}

TEST_F(Streams, WhatThePlayerStillHoldsIsAskedForWhenTheStreamIsOver) {
  int asked = 0;
  input.face().set("reconcile"_n, Function([&](const Values&) {
                     asked++;
                     return Values{};
                   }));
  streams.start(std::vector<uint8_t>{0x01, 0});
  play(2);
  EXPECT_EQ(asked, 0);
  play(1);
  play(1);
  EXPECT_EQ(asked, 1);
  streams.start("DEMO_A");
  streams.stop();
  EXPECT_EQ(asked, 2);
}

TEST_F(Streams, TheLessonAnswersPromptsOnlyWhileItHoldsTheController) {
  EXPECT_FALSE(CatchTutorial::rearm(streams, CatchTutorial::PROMPT_STREAM));
  EXPECT_EQ(play(1), "player from 1");
  streams.start(CatchTutorial::BATTLE_STREAM);
  EXPECT_FALSE(CatchTutorial::rearm(streams, "DEMO_B"));
  EXPECT_TRUE(CatchTutorial::rearm(streams, CatchTutorial::MENU_STREAM, true));
  EXPECT_EQ(play(9), "1:down 2:a stream");
  EXPECT_TRUE(CatchTutorial::rearm(streams, CatchTutorial::PROMPT_STREAM));
  EXPECT_EQ(play(90), "82:a stream");
}

TEST(CatchingLesson, LendsTheNameAndThePaceAndGivesThemBack) {
  const Save save(literal("{ player = { name = 'ADA' } }"));
  const Table options = literal("{ textSpeed = 'SLOW' }");
  const auto bracket = CatchTutorial::begin(save, options);
  EXPECT_EQ(save.player().name(), CatchTutorial::DEMONSTRATOR_NAME);
  EXPECT_EQ(options.get("textSpeed"_n).text(), "MID");
  CatchTutorial::finish(save, options, bracket);
  EXPECT_EQ(spelled(save), spelled(literal("{ player = { name = 'ADA' } }")));
  EXPECT_EQ(options.get("textSpeed"_n).text(), "SLOW");

  // With no player and no options there is nothing to lend, and the round trip must not leave an
  // empty record behind.
  const Save nobody(Table::make());
  CatchTutorial::finish(nobody, {}, CatchTutorial::begin(nobody, {}));
  EXPECT_TRUE(nobody.empty());

  // Empties the bag of one demonstrator and asks for another, which must come with a full one.
  CatchTutorial::demonstratorSave().inventory().set("POTION"_n, 0);
  EXPECT_EQ(spelled(CatchTutorial::demonstratorSave().inventory()), spelled(literal("{ POTION = 1, VOSK_BALL = 5 }")));
}

}  // namespace
}  // namespace kirvane::gen2
