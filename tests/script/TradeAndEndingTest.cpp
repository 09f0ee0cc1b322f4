// The verbs that swap a monster and that end the story.
#include <gmock/gmock.h>

#include "core/Flags.h"
#include "kirvane/Kirvane.h"
#include "save/NewGame.h"
#include "save/ProgressFile.h"
#include "save/SaveState.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/TestWorld.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

using testing::EndsWith;
using testing::HasSubstr;

// Puts a PECKIT and a QUIB, both level 17, into the party. Trade 1 takes the PECKIT, so slot 2
// serves as the wrong choice.
struct TradeTest : testing::Test, TestWorld {
  TradeTest() : TestWorld(practice::dataset()) {
    Screens::invalidate();
    enter("SORVALE_MART", {7, 5});
    for (const char* species : {"PECKIT", "QUIB"}) party().append(Kirvane::make(data(), species, 17));
  }
  Party party() { return Save(save()).party(); }
  std::string screen() { return stack().top().get("screenId"_n).text(); }
  // Presses through the offer until the party list opens; the limit keeps a trade that never opens
  // it from looping forever.
  void sayYes() {
    for (int presses = 0; presses < 2000 && screen() != "PartyMenu"; presses++) press(Button::a);
  }
};

TEST_F(TradeTest, SwapsOnceAndAtTheSameLevel) {
  run("{'trade', 1, 'DONE'}");
  EXPECT_THAT(read(), EndsWith("COBBIN!|Best day ever!"));
  ASSERT_EQ(party().length(), 2);
  // The received monster goes to the end of the party, so QUIB moves up to slot 1.
  const Monster received = party().at(2);
  EXPECT_EQ(party().at(1).species(), "QUIB");
  EXPECT_EQ(std::tuple(received.species(), received.level(), received.nickname(), received.ot(), received.traded()),
            std::tuple("COBBIN", 17, "DOORSTOP", "TRAINER", true));
  EXPECT_TRUE(Save(save()).owned().get("COBBIN"_n).isTrue());
  // DONE is set by now, so the same row only talks.
  run("{'trade', 1, 'DONE'}");
  EXPECT_THAT(read(), HasSubstr("pillow"));
}

TEST_F(TradeTest, StaysOnOfferWhenItDoesNotComeAbout) {
  struct Case {
    std::string change;
    Button inTheList;
    std::string said;
  };
  // The changes pile up, since each edits the same offer in the game data; the third case
  // therefore clears the dialogset of the first. The empty text of the last case matches anything,
  // so that case rests on the flag, the party and the log.
  for (const Case& c :
       {Case{"offer.dialogset = 2", Button::b, "No hurry."},
        Case{"offer.texts = {wrongMon = '_BrowseText'}", Button::down, "Rows of books"},
        Case{"offer.dialogset = nil game.data.text._SwapChildSighText = nil", Button::b, "What a pity."},
        Case{"offer.get = 'NOBODY'", Button::up, ""}}) {
    SCOPED_TRACE(c.change);
    lua("local offer = game.data.field.trades[1] " + c.change);
    run("{'trade', 1, 'DONE'}");
    sayYes();
    press(c.inTheList);
    EXPECT_THAT(read(), testing::StartsWith(c.said));
    EXPECT_FALSE(Flags::get(save(), "DONE"));
    EXPECT_EQ(party().at(1).species(), "PECKIT");
  }
  EXPECT_GE(timesLogged("NOBODY"), 1);
  // An unknown trade number is logged and the script goes on to its next row.
  run("{'trade', 99}, {'set_flag', 'WENT_ON'}");
  EXPECT_EQ(timesLogged("trade: no trade 99"), 1);
  EXPECT_TRUE(Flags::get(save(), "WENT_ON"));
}

// Points the shared save state at an in-memory store. The fainted first monster lets the tests see
// that the party is healed before it is saved.
struct HallOfFameTest : TradeTest {
  HallOfFameTest() {
    SaveState::shared() = SaveState{&disk};
    party().at(1).hp(0);
    lua("game.data.field.credits.screens = {} game.save.version = 'oxa'");
  }
  // The shared state outlives the fixture, so it must let go of disk before that member is
  // destroyed.
  ~HallOfFameTest() override { SaveState::shared() = {}; }
  void toTheEndCard() {
    run("{'record_hall_of_fame'}");
    // Looks at the phase before pressing, so the press that would dismiss the end card is left to
    // the test.
    const auto reached = [&] {
      const bool isUp = stack().top().get("phase"_n).is("end_wait");
      if (!isUp) press(Button::a);
      return isUp;
    };
    ASSERT_TRUE(stepUntil(reached, 5000));
  }
  bool writeSave() override {
    // Judges the live save at the moment of writing, before the base class handles the write.
    continuesAtHome = needsPostGameRescue(Save(save()));
    return TestWorld::writeSave();
  }
  Save stored() { return ProgressFile().peek("oxa"); }
  bool continuesAtHome = false;
  MemoryStore disk;
};

TEST_F(HallOfFameTest, SavesForHomeWhileTheEndCardIsUp) {
  toTheEndCard();
  EXPECT_TRUE(savesWritten == 1 && continuesAtHome);
  EXPECT_EQ(Save(save()).hallOfFame().table(1).table(2).get("species"_n).text(), "QUIB");
  EXPECT_EQ(stored().player().spot().map, "WISKET_TOWN");
  EXPECT_FALSE(stored().party().at(1).isFainted() || needsPostGameRescue(stored()));
  press(Button::a);
  // Leaving the card returns to the title without writing a second time.
  EXPECT_EQ(std::pair(savesWritten, returnsToTitle), std::pair(1, 1));
}

TEST_F(HallOfFameTest, EndsWithoutASaveThatAModForbids) {
  writesSucceed = false;
  // A vetoed save is attempted once and not retried, unlike the plain failure in the next test,
  // which is tried again when the card is left.
  SaveState::shared().wasVetoed = true;
  toTheEndCard();
  press(Button::a);
  EXPECT_EQ(std::pair(savesWritten, returnsToTitle), std::pair(1, 1));
  EXPECT_TRUE(stored().absent());
}

TEST_F(HallOfFameTest, TriesAgainAfterTheCredits) {
  writesSucceed = false;
  toTheEndCard();
  writesSucceed = true;
  press(Button::a);
  EXPECT_EQ(std::pair(savesWritten, returnsToTitle), std::pair(2, 1));
}

TEST_F(HallOfFameTest, PlaysOnAtHomeWhenNothingIsSaved) {
  // In the first round both attempts fail. In the second, a different game is already stored under
  // the same version, so no write is attempted although it would succeed. Both rounds show the
  // message and continue at home instead of going to the title.
  for (const bool anotherIsSaved : {false, true}) {
    if (anotherIsSaved) {
      ASSERT_TRUE(ProgressFile().save(Save(literal("{version = 'oxa', player = {}}"))));
    }
    writesSucceed = anotherIsSaved;
    savesWritten = 0;
    // The previous round ended in WISKET_TOWN, so each round has to start away from home again.
    enter("SORVALE_MART", {7, 5});
    toTheEndCard();
    press(Button::a);
    EXPECT_EQ(read(), "The game could|not be saved!");
    EXPECT_EQ(std::pair(savesWritten, returnsToTitle), std::pair(anotherIsSaved ? 0 : 2, 0));
    EXPECT_THAT(where(), testing::StartsWith("WISKET_TOWN 5,6"));
    EXPECT_FALSE(party().at(1).isFainted() || needsPostGameRescue(Save(save())));
  }
}

}  // namespace
}  // namespace kirvane
