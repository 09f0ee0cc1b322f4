/*
 * Repeats the hideout's key scene and the game hall's coin gifts in the "corsel" edition, where
 * other characters play these parts. The base fixture is built with that edition, and battleResult
 * is set before the talk that leads to a fight.
 */
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using ::testing::HasSubstr;

class ThirdEditionsBigCity : public StoryTest {
 public:
  ThirdEditionsBigCity() : StoryTest("corsel") { addMonster("KINDLORN", 30); }
};

TEST_F(ThirdEditionsBigCity, TheCrankDropsInTheFightThatIsWon) {
  battleResult = "lose";
  enter("HIDEOUT_B4F", {13, 7});
  talkTo("HIDEOUT_KEY_KEEPER");
  EXPECT_FALSE(flag("EVENT_ELEVATOR_KEY_DROPPED"));
  battleResult = "win";
  enter("HIDEOUT_B4F", {13, 7});
  talkTo("HIDEOUT_KEY_KEEPER");
  EXPECT_TRUE(present("HIDEOUT_KEY_BALL"));

  // A fight that went on from a checkpoint ends without its scene.
  lua("game.save.flags.EVENT_ELEVATOR_KEY_DROPPED, game.save.objectToggles = nil, {}");
  // The keeper is already beaten but no key has dropped, so one more talk must make up for it.
  enter("HIDEOUT_B4F", {13, 7});
  EXPECT_FALSE(present("HIDEOUT_KEY_BALL"));
  talkTo("HIDEOUT_KEY_KEEPER");
  EXPECT_TRUE(present("HIDEOUT_KEY_BALL"));
}

TEST_F(ThirdEditionsBigCity, OtherPeopleSellAndGiveTheSameCoins) {
  enter("TESSOCH_GAME_HALL", {10, 5});
  hand("COIN_CASE");
  Save(save()).money(1000);
  // An underscore would mean that a text's key was shown in place of the text itself.
  for (const char* name : {"GAME_HALL_CASHIER", "GAME_HALL_OLD_SALT", "GAME_HALL_FATHER", "GAME_HALL_DECKHAND"})
    EXPECT_THAT(talkTo(name), testing::Not(HasSubstr("_"))) << name;
  // The cashier's sale and the three gifts together.
  EXPECT_EQ(Save(save()).coins(), 100);
  talkTo("GAME_HALL_POSTER_GUARD");
  EXPECT_FALSE(present("GAME_HALL_POSTER_GUARD"));
}

}  // namespace
}  // namespace kirvane
