#include "world/gen2/field/Field.h"

#include "base/text/SaveSerializer.h"
#include "core/gen2/FlyPoints.h"
#include "inventory/Bag.h"
#include "save/gen2/Decorations.h"
#include "systems/gen2/wild/Nests.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Routines.h"
#include "world/gen2/StandInBattles.h"
#include "world/gen2/Warps.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

// Starts with both badges held, so a test has to teach only the move. Tests about refusal take the
// badges away again.
class FieldWork : public StandInBattles {
 protected:
  FieldWork() { badges(true); }
  void badges(bool held) {
    for (const char* badge : {"KITEBADGE", "HONEYBADGE"}) save().player().badges().set(Value(badge), held);
  }
  // Replaces the whole move list, so the lead forgets what an earlier call taught it.
  void knows(const char* move) { lead.set("moves"_n, Table::list({MoveEntry::fresh(context.data().moves(), move)})); }
  // Goes straight to the field as a menu would, without the question that `talk()` brings up at an
  // obstacle.
  std::string useMove(const char* move) {
    knows(move);
    world->field().useMove(move, 1);
    return settle();
  }
  // Adds the item only if it is missing. Whether the bag still has it afterwards therefore tells
  // if the use consumed it.
  std::string useItem(const char* item) {
    if (!bag().has(item)) bag().add(item);
    EXPECT_TRUE(world->field().useItem(item));
    return settle();
  }
  Bag bag() { return {save(), game.data()}; }
  int groundAt(Cell cell) { return world->map().cellCollision(cell); }
};

// On bare floor every move is turned down for its place. At the water SURF is turned down for its
// badge, and talking to the water offers nothing.
TEST_F(FieldWork, AMoveWantsItsBadgeAndItsPlace) {
  for (const char* move : {"CUT", "FLASH", "SURF", "WHIRLPOOL", "WATERFALL", "ROCK_SMASH", "HEADBUTT", "DIG"}) {
    beginWild({"..", ".."});
    EXPECT_THAT(useMove(move), testing::EndsWith("here.")) << move;
  }
  badges(false);
  beginWild({".~", ".."});
  EXPECT_THAT(useMove("SURF"), HasSubstr("BADGE"));
  EXPECT_EQ(talk(Direction::right), "") << "nor is it offered";
  badges(true);
  // The badges are back and the lead still has SURF in its list, so the egg flag alone is what
  // withholds the offer.
  lead.set("isEgg"_n, true);
  EXPECT_EQ(talk(Direction::right), "") << "an egg knows nothing";
}

// Without CUT the sapling only gives a hint, and with it the answer decides: "n" leaves the
// collision as it was, "y" turns it into floor. The cut belongs to the loaded map and not to the
// save, so `resume()` brings the sapling back.
TEST_F(FieldWork, ASaplingFallsUntilTheMapIsEnteredAnew) {
  beginWild({".t..", "...."});
  EXPECT_THAT(talk(Direction::right), HasSubstr("could be cut"));
  knows("CUT");
  talk(Direction::right, "n");
  EXPECT_EQ(groundAt({1, 0}), collision("SAPLING"));
  EXPECT_THAT(talk(Direction::right, "y"), HasSubstr("used"));
  EXPECT_EQ(groundAt({1, 0}), collision("FLOOR"));
  resume();
  EXPECT_EQ(groundAt({1, 0}), collision("SAPLING"));
}

TEST_F(FieldWork, TheWayLeadsOverTheWaterThroughTheWhirlpoolAndUpTheFalls) {
  // Keeps wild Monsters from breaking into the walk across the water.
  luck = 255;
  // The start (1, 4) is the only floor. SURF leads up to (1, 3), `rrruu` to (4, 1) below the
  // whirlpool at (4, 0), and `ddlll` back to (1, 3). From there WATERFALL climbs over (1, 2) and
  // (1, 1) to the water at (1, 0).
  beginWild({"#~##@~~~", "#W##~~~~", "#W##~###", "#~~~~###", "#.######", "########"}, "", {1, 4});
  knows("SURF");
  talk(Direction::up, "y");
  EXPECT_EQ(where(), "WILD 1 3");
  EXPECT_TRUE(world->isSurfing());
  EXPECT_THAT(useMove("SURF"), HasSubstr("already"));
  walk("rrruu");
  knows("WHIRLPOOL");
  talk(Direction::up, "y");
  EXPECT_EQ(groundAt({4, 0}), collision("WATER"));
  walk("ddlll");
  knows("WATERFALL");
  talk(Direction::up, "y");
  EXPECT_EQ(where(), "WILD 1 0");
}

TEST_F(FieldWork, BouldersAndRocksOfferTheirMovesToWhoeverKnowsThem) {
  // Gives the map a set of rock encounters, without which the smashed rock would have nobody to
  // bring out.
  game.lua("game.data.gen2Encounters.rocks.WILD = 'TREEMON_SET_ROCKS'");
  beginWild({"....", "...."}, R"(objects = {
    {x = 1, y = 0, sprite = 'SPRITE_BOULDER', movement = 0x19, scriptKey = {say 'Heavy.'}},
    {x = 0, y = 1, sprite = 'SPRITE_ROCK', movement = 0x18, scriptKey = {say 'Cracked.'}}})");
  // As long as nobody knows the move, the objects' own scripts answer.
  EXPECT_EQ(talk(Direction::right), "Heavy.");
  EXPECT_EQ(talk(Direction::down), "Cracked.");
  knows("STRENGTH");
  talk(Direction::right, "y");
  // Agreeing to STRENGTH moves nothing yet. The step to the right pushes the boulder from (1, 0)
  // to (2, 0).
  walk("r");
  EXPECT_EQ(object(1).cell(), (Cell{2, 0}));
  knows("ROCK_SMASH");
  talk(Direction::down, "y");
  EXPECT_TRUE(world->npcAt({0, 1}).absent());
  EXPECT_NE(met(), "");
}

TEST_F(FieldWork, TreesScentsAndRodsBringSomebodyOutOrSaySo) {
  game.lua("game.data.gen2Encounters.trees.WILD = 'TREEMON_SET_BIRCHES'");
  beginWild({"\"T", "~."});
  // A repel holds off encounters met by walking, but not those called out by a move or a rod, as
  // the battles below show.
  save().repelSteps(50);
  EXPECT_THAT(useMove("HEADBUTT"), testing::EndsWith("!"));
  EXPECT_NE(met(), "");
  world->player().face(Direction::down);
  EXPECT_THAT(useItem("OLD_ROD"), HasSubstr("bite"));
  EXPECT_EQ(game.lua("return battle.battleType").text(), "fish");
  // Clears the fished battle away, so that the next `met()` speaks of the scent alone.
  met();

  // With the worst roll the rod catches nothing, yet SWEET_SCENT still brings somebody, since it
  // doesn't depend on that roll.
  luck = 255;
  useMove("SWEET_SCENT");
  EXPECT_EQ(met(), "NIBBIN 3");
  EXPECT_THAT(useItem("GOOD_ROD"), HasSubstr("nibble"));
  // A rod that fails must end the fishing pose too, or the player would stay in it.
  EXPECT_FALSE(world->routines().fishing);
  world->player().face(Direction::right);
  // A tree on a map without a tree set answers like an empty one.
  game.lua("game.data.gen2Encounters.trees.WILD = nil");
  EXPECT_THAT(useMove("HEADBUTT"), HasSubstr("Only leaves"));
  EXPECT_THAT(useItem("SUPER_ROD"), StartsWith("TOBRIN"));
  EXPECT_EQ(met(), "");
}

TEST_F(FieldWork, ACaveIsLitAndLeftByTheWayIn) {
  luck = 255;
  addMap("OUTSIDE", {"..", ".."}, "warps = {{x = 1, y = 1}}");
  // The cave is left once by DIG and once by the rope, and both must end at the same warp.
  for (const bool byRope : {false, true}) {
    beginWild({"..", ".."}, "environment = 'CAVE', palette = 'PALETTE_DARK'");
    // The cave was entered without a door, so the way back has to be noted by hand. Warp 1 of
    // OUTSIDE lies at (1, 1).
    world->warps().setBackupWarp("OUTSIDE", 1);
    useMove("FLASH");
    EXPECT_EQ(world->daytime(), Daytime::night);
    EXPECT_THAT(useMove("TELEPORT"), HasSubstr("can't"));
    byRope ? useItem("DOZUZE_VARE") : useMove("DIG");
    EXPECT_EQ(where(), "OUTSIDE 1 1");
  }
  // The second round used the rope up. Outside, `useItem()` puts a new one into the bag, and being
  // refused there doesn't cost it.
  EXPECT_FALSE(bag().has("DOZUZE_VARE"));
  EXPECT_THAT(useItem("DOZUZE_VARE"), StartsWith("TOBRIN"));
  EXPECT_TRUE(bag().has("DOZUZE_VARE"));
  useMove("TELEPORT");
  EXPECT_EQ(world->map().id(), world->warps().healPoint()->map);
}

TEST_F(FieldWork, AFlightGoesToAPlaceThatWasVisited) {
  // Stands in for the map screen by handing its options back as the screen itself. The test can
  // then read the list of goals and call `onClose` or `onFly` as a player's choice would.
  game.lua("game.data.screens.Gen2Dozirive = function(_, options) options.update = function() end return options end");
  save().engineFlag(FLYPOINTS[1].flag, true);
  // All water, so the player starts out surfing and the landing has to put an end to that.
  beginWild({"~~", "~~"});
  const Table menu = Table::make();
  game.stack().push(menu);
  // The first round closes the screen without choosing and must uncover the menu again, which the
  // assertion at the start of the second round checks. The second round flies to row 2, the town
  // whose flag was set above.
  for (const char* answer : {"onClose()", "onFly(game.stack:top().fly[2].spawn)"}) {
    ASSERT_TRUE(top().is(menu));
    world->field().useMove("FLY", 1);
    EXPECT_EQ(top().table("fly"_n).length(), 2) << "with the town in which it all began";
    game.lua(std::string("game.stack:top().") + answer);
  }
  settle();
  EXPECT_EQ(world->map().id(), "ARDMOOR_CITY");
  EXPECT_FALSE(world->isSurfing() || world->player().hidden());
}

// The second flight starts where the first one ended. Row 2 is the plateau as seen from WILD, and
// row 1 leads back from there.
TEST_F(FieldWork, ThePlateauIsFlownToFromTheFirstRegionAndBack) {
  game.lua("game.data.screens.Gen2Dozirive = function(_, options) options.update = function() end return options end");
  save().engineFlag(63, true);
  beginWild({"..", ".."});
  for (const auto& [row, goal] : {std::pair{"2", "VALDRA_PLATEAU"}, {"1", "FERNWICK_TOWN"}}) {
    world->field().useMove("FLY", 1);
    game.lua(std::string("game.stack:top().onFly(game.stack:top().fly[") + row + "].spawn)");
    settle();
    EXPECT_EQ(world->map().id(), goal);
  }
}

// Holds the built-in table against the game's data: the flag number by its name, and the landmark
// by the map on which the spawn lies.
TEST_F(FieldWork, TheFlyPointsAreThoseOfTheCartridge) {
  beginWild({"..", ".."});
  for (const FlyPoint& point : FLYPOINTS) {
    // `std::size` counts the terminator as well, so it gives 6 for "SPAWN". That cuts off the
    // underscore too and leaves the bare town name for the flag.
    const std::string town = std::string(point.spawn).substr(std::size("SPAWN"));
    EXPECT_EQ(world->engineFlags().names().engineFlag("ENGINE_FLYPOINT_" + town), point.flag) << town;
    const auto place = world->warps().spawn(point.spawn);
    // For a point whose spawn the data doesn't have, only the flag can be compared.
    if (!place) continue;
    EXPECT_EQ(Nests::landmarkId(game.data(), Map::load(game.data(), place->map).def().landmark()), point.landmark);
  }
}

TEST_F(FieldWork, SelectUsesWhatIsRegisteredAndStillThere) {
  beginWild({"..", ".."});
  // `held` only decides whether one is added, and false takes nothing away. The first BICYCLE is
  // therefore missing from the bag, while the last one is still there from the call before and
  // ends the ride.
  const auto select = [&](const char* item, bool held) {
    save().set("registeredItem"_n, item);
    if (held) bag().add(item);
    const std::string outcome = world->field().useSelectItem().outcome;
    settle();
    return outcome;
  };
  EXPECT_EQ(select("BICYCLE", false), "not_registered");
  EXPECT_EQ(select("POTION", true), "cant_use");
  EXPECT_EQ(select("OLD_ROD", true), "nowhere");
  select("BICYCLE", true);
  EXPECT_TRUE(world->isCycling());
  select("BICYCLE", false);
  EXPECT_FALSE(world->isCycling());
  EXPECT_EQ(select("SUPER_REPEL", true), "repel_used");
  // The SUPER_REPEL is used up and leaves 200 steps. While those last, the REPEL is refused, stays
  // in the bag and doesn't change the count.
  EXPECT_EQ(select("REPEL", true), "repel_active");
  EXPECT_EQ(save().repelSteps(), 200);
  EXPECT_TRUE(bag().has("REPEL") && !bag().has("SUPER_REPEL"));
  EXPECT_EQ(select("LIGHT_CRATE", true), "trophy_sent");
  EXPECT_TRUE(Decorations(game.data()).owns(world->events(), *Decorations::idForFlag(Decorations::SECOND_TROPHY_FLAG)));
  // The rod is in the bag as well, but there is no water here to use it on.
  EXPECT_THAT(world->field().available(), testing::ElementsAre(Field::Id::bike));
}

TEST_F(FieldWork, TheFinderKnowsOnlyWhatIsStillHidden) {
  beginWild({"..", ".."}, "bgEvents = {{x = 1, y = 1, kind = 7, hiddenItem = {event = 2000, item = 1}}}");
  EXPECT_THAT(useItem("ITEMFINDER"), HasSubstr("near"));
  // This is the event that marks the hidden item as taken. The item stays in the map's data, so
  // the finder has to ask for the event.
  world->events().set(2000);
  EXPECT_THAT(useItem("ITEMFINDER"), HasSubstr("quiet"));
}

TEST_F(FieldWork, EveryActionCanBeShownWithoutHappening) {
  beginWild({".t..", "...."});
  // Joins the encoded save with the map's revision, so a change to either shows up as a
  // difference. The world has to be captured first, because it keeps its own state until then.
  const auto everything = [&] {
    world->captureSave(save());
    return SaveSerializer::encode(save()) + std::to_string(world->map().revision());
  };
  const std::string before = everything();
  for (const FieldMoves::Action& action : FieldMoves::ACTIONS) {
    // Drops what was told before, so that the check below counts only this action's sounds.
    hear(3), told();
    world->play([&](Sequence& then) { world->field().show().play(then, action.id, lead); });
    settle();
    EXPECT_NE(told(), "") << action.word << " is heard";
    EXPECT_FALSE(world->player().hidden() || world->routines().fishing) << action.word;
    // The direction is part of the captured save, and a show may turn the player. Facing right
    // again, only a real effect can make a difference.
    world->player().face(Direction::right);
    EXPECT_EQ(everything(), before) << action.word;
  }
}

}  // namespace
}  // namespace kirvane::gen2
