/*
 * Loading, warps, scripts, fades, decorations and gifts are tried on small drawn maps, and at the
 * end every map in the data is entered. `begin()` places the player on a map and `resume()` builds
 * the world from the save, while `run()` plays script rows to their end and returns the texts. The
 * world keeps its own state beside the save until `captureSave()` writes it back. Tests about
 * lasting effects therefore depend on when a map is entered, a script ends or the world is
 * captured.
 */
#include "audio/Music.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "kirvane/gen2/Badges.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Breeding.h"
#include "save/gen2/Decorations.h"
#include "save/gen2/HallOfFame.h"
#include "support/Gen2WorldTest.h"
#include "support/Logged.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/wild/Swarm.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Variables.h"
#include "world/gen2/Warps.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using Gen2Maps = Gen2WorldTest;

// The first event is cleared by hand after the first start. If a later load applied the list
// again, it would be set once more.
TEST_F(Gen2Maps, ANewGameBeginsAtHomeAndSetsItsFirstEventsOnlyOnce) {
  resume();
  EXPECT_EQ(world->map().id(), "PLAYERS_HOUSE_2F");
  const int first = game.data().table("gen2InitialEvents"_n).table("flags"_n).get(1).integer();
  EXPECT_TRUE(world->events().get(first));
  EXPECT_TRUE(world->engineFlags().get("ENGINE_FLYPOINT_FERNWICK"));
  world->events().set(first, false);
  resume();
  EXPECT_FALSE(world->events().get(first));
}

TEST_F(Gen2Maps, ASavedWorldComesBackAsItWas) {
  addMap("GROTTO", {".~", ".."},
         "environment = 'CAVE', palette = 'PALETTE_DARK', objects = {{x = 0, y = 1, sprite = 250}}");
  // The cell (1, 0) is water, so the player has to come back surfing.
  begin("GROTTO", {1, 0}, Direction::left);
  EXPECT_EQ(world->daytime(), Daytime::dark);
  run(R"(row('setscene', 3), row('variablesprite', 10, 12), row('loadmem', 0x10, 0xD0, 7), row('loadvar', 0x18, 9),
         row('warpmod', 2, 26, 1), {op = 'callasm', label = 'BlindingFlash'})");
  // What the script changed is held by the world alone until it is captured.
  EXPECT_TRUE(save().table("mapScenes"_n).empty());
  world->captureSave(save());
  // A deep copy shares no table with the running world, so whatever comes back below must have
  // been stored in the save.
  game.face().set("save"_n, Merge::deepCopy(save()));
  resume();
  EXPECT_EQ(where(), "GROTTO 1 0");
  EXPECT_EQ(world->player().facing(), Direction::left);
  EXPECT_EQ(world->playerState(), "surf");
  EXPECT_EQ(world->daytime(), Daytime::night);
  EXPECT_EQ(world->entry().scene("GROTTO"), 3);
  EXPECT_EQ(world->npcs().length(), 1);
  // The address is given low byte first: 0x10 and 0xD0 make 0xD010.
  EXPECT_EQ(world->scripts().state().mem().get(0xD010).integer(), 7);
  EXPECT_EQ(world->variables().read(0x18), 9);
  EXPECT_EQ(world->warps().backupMap(), "GROTTO");
}

TEST_F(Gen2Maps, ALoadEndsAtASpawnAfterTheCreditsOrOnALostMapAndFailsWithoutAny) {
  // Once the credits have been seen, the place in the save is passed over in favour of a spawn.
  HallOfFame::induct(save(), {}, {});
  begin("HERON_WAY", {5, 5});
  EXPECT_EQ(world->map().id(), "FERNWICK_TOWN");
  begin("A_MODS_MAP", {5, 5});
  EXPECT_EQ(world->map().id(), "PLAYERS_HOUSE_2F");

  // With no maps at all there isn't even a spawn to fall back on. The load reports that through
  // its result and status, and a step afterwards must still be harmless.
  game.data().set("gen2Maps"_n, {});
  World without(game);
  EXPECT_FALSE(without.load());
  EXPECT_THAT(without.status(), HasSubstr("no maps"));
  without.step();
}

// Only somebody standing in something solid is moved, and only if no step on foot leads out. A
// ledge counts as a way out if there is ground behind it: with floor at (0, 2) the player stays,
// with a wall there they don't. Water beside a sapling is no way out, while floor or water
// underfoot is left alone even between walls.
TEST_F(Gen2Maps, ALoadMovesOnlyWhoeverNoStepLeadsOutOfAWall) {
  struct Case {
    const char* what;
    std::vector<std::string> plan;
    bool stays;
  };
  for (const auto& [what, plan, stays] :
       std::vector<Case>{{"a wall", {"##", "##"}, false},
                         {"a sapling that has grown again on the way", {"t.", "##"}, true},
                         {"one before a ledge", {"t#", "_#", ".#", "##"}, true},
                         {"one before a ledge that ends at a wall", {"t#", "_#", "##", "##"}, false},
                         {"one at the water", {"t~", "##"}, false},
                         {"floor between walls", {".#", "##"}, true},
                         {"water between walls", {"~#", "##"}, true}}) {
    addMap("YARD", plan);
    begin("YARD", {0, 0});
    EXPECT_EQ(where() == "YARD 0 0", stays) << what;
  }
}

TEST_F(Gen2Maps, DoorsMatsHolesAndLiftsLeadWhereTheySay) {
  addMap("STREET", {".D", ".."}, "warps = {{x = 1, y = 0, destMap = 'HALL', destWarp = 1}}");
  addMap("HALL", {"SO", "mP"}, R"(environment = 'INDOOR', warps = {{x = 0, y = 1, destMap = 'STREET', destWarp = 1},
    {x = 0, y = 0, destMap = 'LIFT', destWarp = 1}, {x = 1, y = 0, destMap = 'LIFT', destWarp = 2},
    {x = 1, y = 1, destMap = 'STREET', destWarp = 1}})");
  // Warp 255 names no goal and leads back to where the lift was entered from. Landmark 0 names no
  // place either, so the one from before is kept.
  addMap("LIFT", {"..", "m."},
         "environment = 'INDOOR', landmark = 0, warps = {{x = 0, y = 1, destWarp = 255}, {x = 1, y = 0}}");
  begin("STREET", {1, 1});
  // The rounds follow on from each other. Coming back to STREET lands on the door at (1, 0), and a
  // step out of it ends at (1, 1). Going `uu` passes the mat at (0, 1) to the stairs at (0, 0) and
  // into the lift, whose mat then leads back to those stairs.
  for (const auto& [ways, end] : {std::pair{"u", "HALL 0 1"},
                                  {"d", "STREET 1 1"},
                                  {"ur", "STREET 1 1"},
                                  {"uu", "LIFT 0 1"},
                                  {"d", "HALL 0 0"},
                                  {"r", "LIFT 1 0"}}) {
    walk(ways);
    EXPECT_EQ(where(), end) << ways;
    EXPECT_EQ(world->landmark(), 1);
    EXPECT_EQ(world->player().spriteYOffset(), 0);
  }
}

TEST_F(Gen2Maps, AScriptsWarpGoesOnOverThereAndANotedWarpWaitsForItsEnd) {
  // Added maps are numbered from 1 in group 26 in the order they are added, so the script reaches
  // THERE as 26, 2.
  addMap("HERE", {"..", ".."}, "warps = {{x = 1, y = 1, destMap = 'THERE', destWarp = 1}}");
  addMap("THERE", {"..", ".."}, R"(warps = {{x = 0, y = 0, destMap = 'HERE', destWarp = 1}},
    sceneScripts = {[0] = {scriptKey = {say 'A scene.'}}})");
  begin("HERE", {0, 0});
  // The warp sets the player down at (0, 1) and the movement goes on to (0, 0). The new map's
  // scene waits until the script that brought the player has finished.
  EXPECT_EQ(run("row('warpfacing', 1, 26, 2, 0, 1), move(0, 0x0d, 0x47), say 'Arrived.'"), "Arrived. / A scene.");
  EXPECT_EQ(where(), "THERE 0 0");
  // The player stands on the warp at (0, 0), and `warpcheck` only notes it. While the text is open
  // nothing may move, and the warp follows when the script ends.
  world->startScript(record("row 'warpcheck', say 'Off you go.'"));
  step(50);
  EXPECT_EQ(where(), "THERE 0 0");
  settle();
  EXPECT_EQ(where(), "HERE 1 1");
}

TEST_F(Gen2Maps, AFadeIsSeenBeforeTheNextTextAndNeverOutlastsItsScript) {
  resume();
  // Specials are numbered from 0, while the position in a Lua list counts from 1.
  const int special = positionIn(world->data().constants().table("specialOrder"_n), "FadeOutToBlack") - 1;
  const std::string fade = "{op = 'special', id = " + std::to_string(special) + "}, ";
  // With nothing in between, the text appears over a screen that is fully faded. A `reloadmap` row
  // brings the map back first.
  for (const auto& [between, level] : {std::pair{"", 1}, {"row 'reloadmap', ", 0}}) {
    world->startScript(record(fade + between + "say 'Good night.'"));
    step(60);
    EXPECT_EQ(world->effects().fadeLevel(), level) << between;
    settle();
    // A fade that a script leaves behind is taken back by itself, and this is the time that may
    // take.
    step(MapEffects::FADE_FRAMES);
    EXPECT_EQ(world->effects().fadeLevel(), 0) << between;
  }
}

// A changed block lasts until the map is entered again, and so does STRENGTH. Flash outlasts a new
// entry into the same cave and ends only on leaving it for YARD.
TEST_F(Gen2Maps, BlocksFlashAndStrengthLastAsLongAsTheyShould) {
  const MapDef cave = addMap("CAVE", {"..##", "S.##"},
                             "environment = 'CAVE', warps = {{x = 0, y = 1, destMap = 'YARD', destWarp = 1}}");
  addMap("YARD", {"..", ".."}, "warps = {{x = 0, y = 0}}");
  begin("CAVE", {0, 0});
  Routines& routines = world->routines();
  routines.flashUsed = routines.strengthActive = true;
  run("row('changeblock', 2, 0, 1), row 'reloadmap'");
  EXPECT_TRUE(world->map().isWalkableCell({2, 0}));
  // The change must go into the loaded map's own blocks. The definition is shared by later entries
  // and has to keep its 2.
  EXPECT_EQ(cave.blocks().get(2).integer(), 2);
  run("row('warp', 0, 0, 0, 0)");
  EXPECT_FALSE(world->map().isWalkableCell({2, 0}));
  EXPECT_TRUE(routines.flashUsed);
  EXPECT_FALSE(routines.strengthActive);
  walk("d");
  EXPECT_FALSE(routines.flashUsed);
}

TEST_F(Gen2Maps, TheBedroomShowsWhatIsPlacedInIt) {
  resume();
  const Decorations decorations(game.data());
  const Decorations::Category& dolls = Decorations::CATEGORIES[5];
  EXPECT_EQ(world->npcs().length(), 0);
  // The blocks of the loaded map are changed in place, so the old ones have to be copied first.
  const Table furnished = Merge::shallowCopy(world->map().blocks());
  // Replaces the PC's menu: it puts a doll on the left side, takes the bed away and answers the
  // waiting script with true, as a player who changed something would.
  world->scripts().state().specials().set("playersHousePc"_n, Function([&](const Values& given) {
                                            decorations.apply(Decorations::state(save()), dolls.first,
                                                              Decorations::Side::left);
                                            Decorations::state(save()).put(Decorations::Slot::bed, 0);
                                            return Function(given[0])({true});
                                          }));
  world->player().place({2, 2});
  talk(Direction::up);
  EXPECT_EQ(world->npcs().length(), 1);
  // `blockAt` counts from 0 and the table from 1, so column 0 of row 2 is found at 2 * width + 1.
  EXPECT_NE(world->map().blockAt(0, 2), furnished.get(2 * world->map().def().width() + 1).integer());
}

// These flags have no bit of their own but are read from badges, day care, swarm and contest. The
// two badges go to different regions, and the variable counts both together.
TEST_F(Gen2Maps, EngineFlagsThatLiveElsewhereAreJoined) {
  resume();
  EngineFlags& flags = world->engineFlags();
  flags.set("ENGINE_HONEYBADGE");
  flags.set("ENGINE_TIDEBADGE");
  EXPECT_TRUE(Badges::hasNevra(save(), 2) && Badges::hasAmbrel(save(), 2));
  EXPECT_EQ(world->variables().read(scriptVariable("VAR_BADGES")), 2);

  Breeding::dayCare(save()).lady().mon(addToParty("PECKIT"));
  run("row('swarm', 1, 5)");
  BugContest(save()).start();
  for (const int flag : {7, 81, 16}) EXPECT_TRUE(flags.get(flag)) << flag;
  // Only the lady has been given a Monster, so the neighbouring flag stays down.
  EXPECT_FALSE(flags.get(6));
  // Writing has to reach the real state as well: clearing the two flags ends the swarm and the
  // contest.
  for (const int flag : {81, 16}) flags.set(flag, false);
  EXPECT_FALSE(Swarm(save()).active() || BugContest(save()).isActive());
}

TEST_F(Gen2Maps, AGiftWithAFullPartyGoesIntoABoxButAnEggDoesNot) {
  resume();
  run("row('giveegg', 12, 5)");
  EXPECT_TRUE(save().party().at(1).isEgg());
  EXPECT_GT(save().party().at(1).eggSteps(), 0);
  EXPECT_EQ(save().party().at(1).happiness(), Breeding::HATCH_HAPPINESS);
  while (!save().party().full()) addToParty("NIBBIN");
  // With the party full, the Monster goes into the box with its item and its owner's number. The
  // egg after it is refused, which leaves 0 in the script variable and the box at one.
  run("row('givevosk', 12, 7, 1, 0), row('giveegg', 12, 5)", "n");
  EXPECT_EQ(world->scripts().state().scriptVar(), 0);
  ASSERT_EQ(Boxes::count(save()), 1);
  EXPECT_EQ(Boxes::box(save()).at(1).item(), "POTION");
  EXPECT_EQ(Boxes::box(save()).at(1).otId(), save().player().id());
  EXPECT_TRUE(save().caught().get("PECKIT"_n).truthy());
}

TEST_F(Gen2Maps, AFlaggedSongIsFoundByTheRestOfItsNumber) {
  addMap("HALL", {"..", ".."}, "music = 0x85");
  begin("HALL", {});
  // 0x85 is 0x80 and 5. Without the flag, song 5 remains, which is entry 6 of a list that counts
  // from 1.
  EXPECT_EQ(Music::mapSong(), game.lua("return game.data.audio.musicOrder[6]").text());
}

// The world of online play has no machine.
TEST_F(Gen2Maps, AMapIsShownWithItsPeopleWithoutAScriptMachine) {
  // A world built this way gets no `vm`. People and picture must still appear, and nothing may be
  // written into the save's events.
  world = std::make_unique<World>(game);
  const LogWatch log;
  world->entry().setMap({"FERNWICK_TOWN", {8, 8}}, EntryMethod::boot);
  EXPECT_GT(world->npcs().length(), 1);
  // Two points on one line of the picture differ, which a blank picture could not give.
  EXPECT_NE(picture().at(72, 68), picture().at(40, 68));
  EXPECT_TRUE(world->get("vm"_n).absent());
  EXPECT_TRUE(save().table("events"_n).empty());
  EXPECT_TRUE(log.lines().empty());
}

TEST_F(Gen2Maps, EveryMapOfTheCartridgeIsEnteredAndDrawnWithoutComplaint) {
  resume();
  // Created after the first load, so it holds only the complaints of the maps entered below.
  const LogWatch log;
  for (const auto& [id, def] : world->data().maps().entries()) {
    // Entering at the first warp gives a cell that belongs to the map without a list of places to
    // keep. It does require every map to have a warp.
    world->entry().setMap({id.text(), MapDef(def).warps().at(1).cell()}, EntryMethod::warp);
    for (const Npc& npc : world->npcs()) EXPECT_FALSE(npc.spriteDef().absent()) << npc.id();
    picture();
  }
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

}  // namespace
}  // namespace kirvane::gen2
