// The machine on the imported practice cartridges.
#include <random>

#include "core/gen2/Data.h"
#include "core/gen2/FlagNames.h"
#include "host/Files.h"
#include "kirvane/gen2/EventFlags.h"
#include "kirvane/gen2/Mon.h"
#include "mods/content/RegistrySpec.h"
#include "save/gen2/NewGame.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/ScriptWorld.h"
#include "support/TempTime.h"

namespace kirvane::gen2 {
namespace {

// The edition name picks the dataset, so one test body covers both dialects listed in the
// instantiation below.
class PracticeScripts : public testing::TestWithParam<std::string> {
 protected:
  TempTime monday;
  Table data = practice::dataset(GetParam());
};

// Plays the keyed scripts four times over with random answers, flags, money and coins, and expects
// them to end without a log line. A script that never finishes or stumbles over a byte shows up
// under its key in the trace.
TEST_P(PracticeScripts, EachEndsWhateverThePlayerAnswersAndWhenever) {
  const LogWatch log;
  // The fixed seed makes a failure repeat with the same answers.
  std::mt19937 luck(19);
  for (int round = 0; round < 4; round++) {
    ScriptWorld world(data, newGame());
    world.serveAll();
    // Rounds 1 and 3 answer late, rounds 0 and 2 do not, so both ways of waiting are played.
    world.late = round % 2;
    world.player = [&](int count) { return static_cast<int>(luck() % count); };
    // Rolls and menu answers draw on the same generator, so changing one shifts the whole sequence
    // of the other.
    world.vm->dice = Dice(world.player);
    world.save.party().append(Mon::make(data, "PECKIT", 9));
    int played = 0;
    for (const std::string& key : textKeys(world.vm->state().scripts())) {
      if (key.find(':') == key.npos) continue;
      SCOPED_TRACE(key);
      // Byte 0 of the events is left as the new game has it; bytes 1 to 79 get any value from 0 to
      // 255.
      for (int byte = 1; byte < 80; byte++) world.save.block("events"_n).set(byte, world.player(256));
      // Money is either 0 or 20000, so price checks go both ways.
      world.save.player().money(world.player(2) * 20'000);
      world.save.player().coins(world.player(2) * 5'000);
      world.play(key);
      played++;
    }
    // Guards against a pass in which the key filter let next to nothing through.
    EXPECT_GT(played, 400);
    EXPECT_THAT(world.pages(), testing::Not(testing::Contains("...")));
    EXPECT_TRUE(world.vm->state().badBytes().empty());

    int callbacks = 0;
    for (const auto& [id, map] : Data(data).maps().entries())
      for (const Table& callback : ListOf<Table>(Table(map).get("callbacks"_n))) {
        EXPECT_TRUE(world.vm->runCallback(callback.get("scriptKey"_n))) << spelled(callback);
        callbacks++;
      }
    EXPECT_GT(callbacks, 0);
  }
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

TEST_P(PracticeScripts, MotherAsksTheTimeUntilItIsRightAndKeepsMoneyOnceTheErrandIsRun) {
  const auto flags = FlagNames::read(Files::game());
  ASSERT_TRUE(flags) << flags.message();
  const Table home = Data(data).maps().table("PLAYERS_HOUSE_1F"_n);
  ScriptWorld world(data, newGame());
  world.serveAll();
  world.late = true;
  world.layOut("yesorno", {{false}, {false}, {true}, {true}});
  world.play(home.table("sceneScripts"_n).table(0).get("scriptKey"_n));
  // The day has to be asked for at least twice before the question that accepts it.
  EXPECT_THAT(world.asked(), testing::ContainsRegex("setDayOfWeek.*setDayOfWeek.*Is that so\\?,true"));
  EXPECT_TRUE(world.save.rtc().get("dst"_n).isTrue());

  const Value mother = home.table("objects"_n).table(1).get("scriptKey"_n);
  // With the starter alone, a visit must not open the bank; the second flag is what turns the talk
  // to savings.
  EventFlags(world.save).set(*flags->event("EVENT_GOT_STARTER"));
  world.play(mother);
  EXPECT_FALSE(world.save.mom().active());
  EventFlags(world.save).set(*flags->event("EVENT_FERRAND_THANKED"));
  // The two visits below share these four answers, while the menu row and the amount are laid out
  // once. The savings must therefore come to exactly 120.
  world.layOut("yesorno", {{false}, {true}, {false}, {true}});
  world.layOut("openMenu", {{2}});
  world.layOut("bankOfMomAmount", {{120}});
  world.play(mother);
  world.play(mother);
  EXPECT_EQ(world.save.mom().savedMoney(), 120);
}

INSTANTIATE_TEST_SUITE_P(Dialects, PracticeScripts, testing::Values("orvo", "belmire"),
                         [](const auto& each) { return each.param; });

}  // namespace
}  // namespace kirvane::gen2
