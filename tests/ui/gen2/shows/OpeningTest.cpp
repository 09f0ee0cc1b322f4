/*
 * Runs the opening of the second generation: its short movies, the title, the professor's speech
 * and the screens for name, clock and weekday. Callbacks made by teller leave a note that told
 * gives back, which shows both that a screen ended and with what result. What the player entered
 * is read from the save, and the moment it is written matters as much as the value.
 */
#include "audio/Music.h"
#include "core/gen2/Clock.h"
#include "render/color/GbcPalette.h"
#include "support/Lua.h"
#include "ui/gen2/shows/ShowsTest.h"

namespace kirvane::gen2 {
namespace {

using Gen2Opening = ShowsTest;
using Gen2ThirdOpening = ThirdEditionShowsTest;

TEST_F(Gen2Opening, EachMovieEndsOnceAndTellsWhetherItWasCutShort) {
  for (const char* id :
       {"Gen2CopyrightSplash", "Gen2HarbekPresents", "Gen2BelmireSplash", "Gen2OrvoNuvrinIntro", "Gen2BelmireIntro"}) {
    for (const char* buttons : {"udlrs", ".A.A", ".B.B", ".S.S"}) {
      open(id, with(optionsOf(), {{"onDone"_n, teller("done")}}));
      press(buttons);
      // The arrows and select must not cut a movie short, so that row waits for the natural end;
      // the other rows get a single step more.
      game.step(buttons[0] == 'u' ? 2500 : 1);
      // The pattern has to match the whole text: sounds may come before a natural end, but after a
      // skip nothing except the one "done" is allowed.
      EXPECT_THAT(told(), testing::MatchesRegex(buttons[0] == 'u' ? "([A-Za-z_]+, )*done false @1" : "done true @1"))
          << id;
      game.stack().clear();
    }
  }
}

TEST_F(Gen2Opening, TheTitleWaitsAsLongAsItsRecordSays) {
  const Table options = with(optionsOf(), {{"onContinue"_n, teller("on")}, {"onTimeout"_n, teller("out")}});
  open("Gen2TitleState", options);
  press("Budlrs");
  EXPECT_EQ(Music::current(), "Music_NevraTitle");
  // The six presses above took six steps, so this stops at 5055, one before the title gives up.
  game.step(5056 - 7);
  EXPECT_EQ(told(), "");
  game.step(100);
  EXPECT_EQ(told(), "out @1");
  game.stack().clear();
  open("Gen2TitleState", options);
  press("S.A");
  EXPECT_EQ(told(), "on @1");
}

TEST_F(Gen2Opening, TheSpeechSetsTheClockAndTheName) {
  visit("Gen2TobrinSpeech", optionsOf());
  awaitChoice();
  // An hour back and five minutes short of the next; then NO, B on the minutes, and all once more.
  choose("dA ddddd A");
  choose("dA");
  awaitChoice();
  choose("A B");
  // Still noon: neither the time that was refused nor the one left by B has been written. The
  // refused minutes are remembered, though, for the next presses turn only the hour and the result
  // still ends in 55.
  EXPECT_EQ(Clock::minutes(save()), 12 * 60);
  choose("dA A A");
  EXPECT_THAT(awaitChoice(), testing::HasSubstr("name?"));
  EXPECT_EQ(Clock::minutes(save()), 10 * 60 + 55);
  choose("B ddA");
  awaitChoice();
  EXPECT_EQ(save().player().name(), "ANSEL");
  EXPECT_EQ(endings, 1);
  EXPECT_EQ(game.stack().count(), 0);

  open("Gen2NamePick", with(optionsOf(), {{"onDone"_n, teller("name")}}));
  awaitChoice();
  choose("A");
  // Types one letter, jumps to the end with start and confirms, so the callback gets "A".
  choose("ASA");
  EXPECT_THAT(told(), testing::HasSubstr("name A @1"));
}

TEST_F(Gen2ThirdOpening, AGirlWhoTypesNoNameGetsTheUsualOne) {
  visit("Gen2TobrinSpeech", optionsOf());
  awaitChoice();
  shoot();
  choose("B dA.");
  shoot();
  choose("A A A");
  awaitChoice();
  shoot();
  choose("A");
  ASSERT_EQ(topId(), "Gen2NamingScreen");
  // Start and A with nothing typed, so the default name for a girl is taken.
  choose("SA");
  awaitChoice();
  EXPECT_TRUE(save().isFemale());
  EXPECT_EQ(save().player().name(), "MIRVA");
  EXPECT_EQ(endings, 1);
  EXPECT_TRUE(shotsLookLike("speech"));
}

TEST_F(Gen2ThirdOpening, APrologueAsksAndWritesNothing) {
  const std::string before = spelled(save());
  visit("Gen2TobrinSpeech", optionsOf("authoritativePresentation = true"));
  // One wait reaches the end only because no question comes up to stop it.
  awaitChoice();
  EXPECT_EQ(endings, 1);
  EXPECT_EQ(spelled(save()), before);
}

TEST_F(Gen2Opening, TheWeekdayWheelAnchorsTheDayThatIsConfirmed) {
  visit("Gen2InitClock", record("weekday = true"));
  // Down counts backwards and wraps: from 1 to 0, then to 6. The save keeps its day until the
  // second A.
  choose("B dd A");
  EXPECT_EQ(Clock::weekday(save()), 1);
  choose("A");
  awaitChoice();
  EXPECT_EQ(answer.integer(), 6);
  EXPECT_EQ(Clock::weekday(save()), 6);
}

TEST_F(Gen2Opening, Pictures) {
  const auto show = [&](const char* id, std::initializer_list<int> frames) {
    // A movie is still running after its last picture and has to go before the next one opens.
    game.stack().clear();
    open(id, optionsOf());
    shootAt(frames);
  };
  show("Gen2CopyrightSplash", {60});
  show("Gen2HarbekPresents", {75, 120, 240});
  show("Gen2OrvoNuvrinIntro", {150, 340, 560, 860, 1050, 1200, 1370, 1470, 1710, 1800});
  show("Gen2TitleState", {100});
  GbcPalette::setMode("dmg");
  // Taken without a step in between, so the last two pictures show the same moment in two colour
  // modes.
  shoot();
  EXPECT_TRUE(shotsLookLike("opening"));
}

TEST_F(Gen2ThirdOpening, Pictures) {
  const auto show = [&](const char* id, std::initializer_list<int> frames) {
    game.stack().clear();
    open(id, optionsOf());
    shootAt(frames);
  };
  show("Gen2BelmireSplash", {90, 180, 300});
  show("Gen2BelmireIntro", {70, 215, 420, 690, 860, 1070, 1240, 1340, 1620, 1790});
  show("Gen2TitleState", {18, 100});
  GbcPalette::setMode("dmg");
  shoot();
  EXPECT_TRUE(shotsLookLike("third-opening"));
}

}  // namespace
}  // namespace kirvane::gen2
