// What is decided before there is a game.
#include <gmock/gmock.h>

#include "app/EmergencyQuit.h"
#include "app/LaunchOptions.h"
#include "app/RunLoop.h"
#include "display/DisplayOptions.h"
#include "launcher/ProductGames.h"
#include "save/Slots.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// Checks what is settled from the command line and the environment before a game exists, and two
// small timers of the main loop. Most tests go through a table of cases, with variables that are
// set for the length of a scope. In general the command line goes first, and a value that can't be
// used gives way to the next source. The timers are handed the time as an argument, so no test has
// to wait, but their calls build on each other and must keep their order.
TEST(Configuration, OfAPackagedRunHonoursNoDevelopersSwitch) {
  const TempVariable identity("OSTREVAN_IDENTITY", "mine"), driver("OSTREVAN_DRIVER", "walk.lua");
  // The two differ only in the last argument. The packaged run ignores the variables and the
  // switch, so it falls back to its default identity and, having no driver, keeps its frame pace.
  const auto own = Configuration::read({"--developer"}, false), packaged = Configuration::read({"--developer"}, true);
  EXPECT_TRUE(own.identity == "mine" && own.developer && own.scripted() && !own.paced());
  EXPECT_TRUE(packaged.identity == "kirvane-native" && !packaged.developer && !packaged.scripted() && packaged.paced());
}

TEST(Configuration, KeepsTheLastSpeedThatIsANumber) {
  const TempVariable speed("OSTREVAN_SPEED", "3");
  // A missing or unreadable value leaves the speed that was found before, here the 3 of the
  // environment. Of 10 and 20 the later one counts, and the 30 without an option is passed over.
  const std::pair<Arguments, double> cases[] = {
      {{}, 3}, {{"--speed"}, 3}, {{"--speed", "fast"}, 3}, {{"--speed", "10", "--speed", "20", "30"}, 20}};
  for (const auto& [arguments, expected] : cases) EXPECT_EQ(Configuration::read(arguments).speedOverride, expected);
}

TEST(Configuration, TurnsVerticalSyncOffOnHandhelds) {
  // The value counts, not just the presence of the variable: yes leaves vertical sync on.
  for (const auto& [value, sync] : {std::pair("1", false), std::pair("yes", true)}) {
    const TempVariable handheld("TRIMUI", value);
    EXPECT_EQ(Configuration::read({}).window.verticalSync, sync);
  }
}

TEST(LaunchOptions, FallThroughFromTheCommandLineToTheEnvironment) {
  const TempVariable game("OSTREVAN_GAME", " Tulm "), launch("OSTREVAN_LAUNCH", "c"), slot("OSTREVAN_SLOT", " 3 ");
  // Unlike the speed, the first usable game wins: X gives oxa although v follows. An unknown or
  // empty game falls back to the environment's, which is trimmed and put in lower case. An empty
  // --slot= asks for no slot at all, while --slot without a value leaves the environment's 3.
  const std::pair<Arguments, std::string> cases[] = {
      {{}, "--game=tulm --slot=3"},
      {{"--game=X", "--game=v"}, "--game=oxa --slot=3"},
      {{"--game", "m", "--slot", "slot2"}, "--game=belmire --slot=slot2"},
      {{"--game=chess", "--slot="}, "--game=tulm"},
      {{"--game=", "--slot"}, "--game=tulm --slot=3"}};
  for (const auto& [arguments, expected] : cases) {
    const auto asked = LaunchOptions::resolve(arguments);
    ASSERT_TRUE(asked.edition) << expected;
    EXPECT_EQ(LaunchOptions::commandFor(asked.edition->id, asked.slot), expected);
  }
  EXPECT_TRUE(LaunchOptions::forceLauncher({"--game=x", "--launcher"}));
  // The switch takes no value, so this spelling doesn't count.
  EXPECT_FALSE(LaunchOptions::forceLauncher({"--launcher=1"}));
}

TEST(LaunchOptions, SelectASlotByPositionOrId) {
  const TempGameFiles files;
  SaveState::shared().reset();
  Slots slots(SaveScope::edition("tulm"));
  for (int i = 0; i < 3; i++) ASSERT_TRUE(slots.create());
  ASSERT_TRUE(slots.remove("slot1"));
  // With slot1 gone, position 2 is slot3. Position 9 doesn't exist and 1.5 is no position, so each
  // leaves the slot chosen before it.
  for (const auto& [asked, active] : {std::pair("2", "slot3"), {"9", "slot3"}, {"slot2", "slot2"}, {"1.5", "slot2"}}) {
    LaunchOptions::selectSlot(*GameVersion::info("tulm"), asked);
    EXPECT_EQ(slots.active(), active) << asked;
  }
}

TEST(ProductGames, AreNarrowedByTheEnvironment) {
  // The first switch beats the list: it leaves oxa alone even though orvo is listed. An edition
  // that has been ruled out is answered with oxa.
  const std::tuple<const char*, const char*, size_t, const char*> cases[] = {
      {"0", "", 6, "orvo"}, {"1", "orvo", 1, "oxa"}, {"0", "orvo, oxa tulm", 2, "orvo"}, {"0", "tulm", 1, "oxa"}};
  for (const auto& [only, allowed, count, forOrvo] : cases) {
    const TempVariable first("QUENVIK_VARDEL_OXA_ONLY", only), list("QUENVIK_VARDEL_ALLOWED_GAMES", allowed);
    EXPECT_EQ(ProductGames().order().size(), count) << allowed;
    EXPECT_EQ(ProductGames().productVersion("orvo").id, forOrvo) << allowed;
  }
}

TEST(FramePace, KeepsToThePlayersCapAndDoesNotRaceAfterAStall) {
  FrameCap::apply(50);
  FramePace pace(0);
  // A cap of 50 makes frames 0.02 apart, counted from the last due time and not from now. At 0.045
  // the answer 0.04 is already past, so that frame needn't wait.
  EXPECT_DOUBLE_EQ(pace.nextFrame(0.004, true), 0.02);
  EXPECT_DOUBLE_EQ(pace.nextFrame(0.045, true), 0.04) << "a late frame is made up for";
  EXPECT_DOUBLE_EQ(pace.nextFrame(0.046, true), 0.06);
  // The next due time would be 0.08, far behind, so counting starts again from now. Otherwise a
  // burst of frames would follow to catch up.
  EXPECT_DOUBLE_EQ(pace.nextFrame(2, true), 2);
  // With false the next frame is due 0.1 after the last one, not 0.02.
  EXPECT_DOUBLE_EQ(pace.nextFrame(2.001, false), 2.1);
  // The cap is shared, so it is lifted again for other tests.
  FrameCap::apply({});
}

TEST(EmergencyQuit, IsDueOnceInAnUnbrokenHold) {
  EmergencyQuit quit;
  // Letting go throws away the first 4.9 seconds. The second 4.9 and the 0.2 below make 5.1, which
  // passes the five that are needed. Each call adds its time, and all three run because each
  // returns false.
  EXPECT_FALSE(quit.due(true, 4.9) || quit.due(false, 1) || quit.due(true, 4.9));
  EXPECT_TRUE(quit.due(true, 0.2));
  // Holding on for 20 more seconds doesn't make it due again; it takes a release and a new hold of
  // five.
  EXPECT_FALSE(quit.due(true, 20) || quit.due(false, 1));
  EXPECT_TRUE(quit.due(true, 5));
}

}  // namespace
}  // namespace kirvane
