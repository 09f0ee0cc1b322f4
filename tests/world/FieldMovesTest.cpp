// Field moves, tools and floors. The driver script field-moves plays them through the menus.
#include <gmock/gmock.h>

#include "render/tiles/TileAnimation.h"
#include "support/TestSession.h"
#include "support/TestWorld.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

// Puts a test world around one party member that knows four field moves, with three badges in the
// bag. The tests call the moves directly or through the menus and read the outcome as text: where
// the player stands, what was said and what the callbacks told.
class FieldMove : public testing::Test, public TestWorld {
 protected:
  FieldMove() {
    lua(R"(game.save.party = {{species = 'OX', nickname = 'OX', hp = 9, level = 9, stats = {hp = 9},
                               moves = {{id = 'CUT'}, {id = 'SURF'}, {id = 'STRENGTH'}, {id = 'FLY'}}}}
           game.save.inventory = {TIDEBADGE = 1, SOULBADGE = 1, FERNBADGE = 1}
           field = game.data.field)");
  }
  std::string shown(const std::string& expression) { return lua("return " + expression).shown(); }
};

TEST_F(FieldMove, NeedsSomeoneWhoKnowsItAndItsBadge) {
  enter("TOWN", {5, 4}, Direction::right);
  EXPECT_TRUE(world.field().partyKnows("CUT"));
  EXPECT_FALSE(world.field().partyKnows("FLY"));
  // Nobody knows FLASH, so badges alone do not help. FLY is known, and with its entry gone from
  // hmBadges it needs no badge any more.
  lua("game.save.inventory.BOULDERBADGE = 1 game.data.constants.hmBadges.FLY = nil");
  EXPECT_FALSE(world.field().partyKnows("FLASH"));
  EXPECT_TRUE(world.field().partyKnows("FLY"));
}

TEST_F(FieldMove, OnlineIsTheServersToGrant) {
  TestSession session(*this);
  enter("TOWN", {5, 4}, Direction::right);
  const auto choose = [&](const std::string& move) {
    lua("game.save.party[1].moves = {{id = '" + move + "'}}");
    Screens::push(*this, "PartyMenu");
    // The first press opens the member's rows; the second takes the topmost, which is the only
    // field move.
    press(Button::a);
    press(Button::a);
  };
  for (const auto& [move, sent] : {std::pair{"SURF", "action surf"},
                                   {"CUT", "action cut"},
                                   {"FLASH", "action flash"},
                                   {"DIG", "move dig 1"},
                                   {"TELEPORT", "move teleport 1"}}) {
    choose(move);
    EXPECT_EQ(session.sent(), sent);
    EXPECT_EQ(stack().count(), 1) << move;
  }
  choose("FLY");
  // A new member in front pushes the flier to place 2, so the number must be worked out when the
  // request is sent and not when the menu opened.
  lua("table.insert(game.save.party, 1, {species = 'OX', hp = 9}) game.stack:top().onFly('SHORE')");
  EXPECT_EQ(session.sent(), "move fly 2 SHORE") << "the server has changed the party meanwhile";
}

TEST_F(FieldMove, RowsOfThePartyMenuFollowTheMovesAndARefusalLeavesThemOpen) {
  const auto rows = [&] {
    globals.set("menu"_n, Screens::push(*this, "PartyMenu"));
    press(Button::a);
    return lua("local all = '' for _, row in ipairs(menu.subItems) do all = all .. row.label .. ' ' end return all")
        .text();
  };
  lua("game.save.party[1].hp, game.save.party[1].moves = 0, {{id = 'SURF'}, {id = 'BUMP'}, {id = 'DIG'}}");
  // Without a map no field move is offered, though the member knows two.
  EXPECT_EQ(rows(), "STATS SWITCH ");
  for (const char* action : {"cut", "surf", "flash", "strength"}) {
    // The row's action is swapped by hand to get past that filter; the handler must then refuse
    // and leave the menu open.
    lua(std::string("menu.subItems[1].action = '") + action + "'");
    press(Button::a);
    EXPECT_EQ(stack().count(), 1) << "without a map: " << action;
  }

  enter("TOWN", {5, 4}, Direction::right);
  // BUMP has no use on the map and is left out, while fainting does not take the others away.
  EXPECT_EQ(rows(), "SURF DIG STATS SWITCH ");
  lua("ow.useSurfFieldMove = function() return 'current' end game.data.text._TooSwiftText = 'No, {RAM:wNameBuffer}!'");
  press(Button::a);
  EXPECT_EQ(shown("game.stack:top().pages[1][1]"), "No, OX!");
  // Two screens are the world and the party menu, so this closes just the message.
  for (int presses = 0; presses < 100 && stack().count() > 2; presses++) press(Button::b);
  EXPECT_EQ(shown("menu.submenu"), "true");
}

TEST_F(FieldMove, TheMascotSurfsOnItsOwnBoardWhereThereIsOne) {
  const auto surfer = [&] {
    enter("TOWN", {5, 4}, Direction::right);
    lua("ow:trySurf(6, 4)");
    read();
    return shown("ow.player.spriteId");
  };
  lua("game.save.party[1].species = 'BRAMBLIT'");
  EXPECT_EQ(surfer(), "SPRITE_WATER_MONSTER");
  // The special board needs both the right species and this sprite; lacking either, the player
  // gets the common one.
  lua("game.data.sprites = game.data.sprites or {} game.data.sprites.SPRITE_SURFING_BRAMBLIT = {}");
  EXPECT_EQ(surfer(), "SPRITE_SURFING_BRAMBLIT");
  lua("game.save.party[1].species = 'FINNOCK'");
  EXPECT_EQ(surfer(), "SPRITE_WATER_MONSTER");
}

TEST_F(FieldMove, SurfTellsWhyNotAndCarriesThePlayerOutAndBack) {
  addObject("TOWN", "x = 6, y = 5");
  enter("TOWN", {5, 5}, Direction::right);
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "no_water");
  enter("TOWN", {5, 4}, Direction::right);
  lua("game.save.forcedBike, game.save.onBike = true, true");
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "forced_bike");
  // Lua fills up missing values with nil, so this clears both the forced bike and the badge. The
  // player still sits on the bike, which does not prevent surfing but is over once surfing starts.
  lua("game.save.forcedBike, game.save.inventory.SOULBADGE = nil");
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "no_badge");
  lua("game.save.inventory.SOULBADGE = 1");
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "ok");

  lua("ow:trySurf(6, 4, function() tell(ow.player.surfing) end)");
  EXPECT_THAT(read(), testing::EndsWith("got on|OX!"));
  EXPECT_EQ(told() + " " + where() + " " + shown("game.save.onBike"), "true TOWN 6,4 right false");
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "no_place");
  // At 6,4 the cell to the right offers no landing, but the one above does, so turning is enough
  // to change the answer.
  world.player().face(Direction::up);
  EXPECT_EQ(shown("ow:useSurfFieldMove()"), "dismount");
  world.field().stopSurfing({});
  settle();
  EXPECT_EQ(where() + " " + shown("ow.player.surfing"), "TOWN 6,3 up false");
}

TEST_F(FieldMove, ACutTreeIsBackAtTheNextEntryButABlockThatAScriptPutStays) {
  // Turns one block of TOWN into a tree that fills only its upper right cell: block 1,1 covers
  // cells 2 to 3 both ways, so the tree stands at 3,2 and a cut at 2,2 fails. The felled block is
  // appended to the tileset; its number is the list's length minus 1, because block numbers start
  // at 0 and Lua lists at 1.
  lua(R"(blocks = game.data.maps.TOWN.blocks
         field.trees = {OVERWORLD = {{block = blocks[7], x = 1, y = 0}}}
         table.insert(game.data.tilesets.OVERWORLD.blocks, {('.'):rep(16):byte(1, -1)})
         field.trees.OVERWORLD[1].felled = #game.data.tilesets.OVERWORLD.blocks - 1)");
  const auto cut = [&] {
    enter("TOWN", {3, 3}, Direction::up);
    EXPECT_FALSE(world.field().tryCut({2, 2}));
    EXPECT_EQ(shown("ow:useCutFieldMove()"), "ok");
    EXPECT_TRUE(world.field().tryCut({3, 2}));
    stepUntil([&] { return press(Button::a), world.face().get("cutAnim"_n).truthy(); });
    EXPECT_TRUE(world.isBusy());
    settle();
    // Walking onto the cell proves that the felled block really is open ground.
    walk("u");
    EXPECT_EQ(where(), "TOWN 3,2 up");
  };
  cut();
  world.setMap("ROUTE", {2, 2}, Direction::up, {});
  // The tree has to be back as soon as the player has left, also when the stack is cleared below
  // instead.
  EXPECT_FALSE(world.loadMap("TOWN").isWalkableCell({3, 2}));
  cut();
  stack().clear();
  EXPECT_FALSE(world.loadMap("TOWN").isWalkableCell({3, 2}));
  cut();
  // A script's block over the felled tree must survive the next entry, so putting the tree back
  // may not simply overwrite what is there.
  world.replaceBlock(1, 1, 0);
  enter("TOWN", {3, 3});
  EXPECT_EQ(shown("blocks[7]"), "0");
}

TEST_F(FieldMove, BouldersMoveOnlyByStrengthOfThisVisitAndOntoFreeGround) {
  addObject("TOWN", "sprite = 'SPRITE_BOULDER', x = 6, y = 1");
  addObject("TOWN", "sprite = 'SPRITE_BOULDER', x = 4, y = 3");
  addScripts("TOWN", "onBoulderMoved = function(_, ow, boulder) tell(boulder.cellX) tell(ow.dustAnim) end");
  enter("TOWN", {5, 1}, Direction::right);
  walk("r");
  EXPECT_EQ(told(), "");
  lua("ow:useStrengthFieldMove(game.save.party[1], function() tell 'done' end)");
  EXPECT_EQ(read(), "OX used|STRENGTH.|OX can|move boulders.");
  // The boulder goes from 6 to 7 and 8 and then no further, so five tries bring the player only to
  // 7. The nil after each cell shows that the dust is over when the hook runs.
  walk("rrrrr");
  EXPECT_EQ(told() + " " + where(), "done 7 nil 8 nil TOWN 7,1 right");

  // From here the boulder at 4,3 would be pushed to 4,2, where the door is.
  world.player().place({4, 4});
  walk("u");
  EXPECT_EQ(told(), "") << "onto the door";
  // Entering the same map again is enough to end the strength.
  world.setMap("TOWN", {5, 1}, Direction::right, {});
  walk("r");
  EXPECT_EQ(told(), "");
}

TEST_F(FieldMove, FlashLastsUntilAnotherMapAndACheckpointWritesNothing) {
  lua("field.darkMaps = {'HOUSE', 'ATTIC'} field.cyclingRoads = {}");
  enter("HOUSE", {5, 1});
  EXPECT_EQ(shown("ow.dark"), "true");
  lua("ow:useFlashFieldMove(function() tell(ow.dark) end)");
  step(20);
  // The light comes only when the message has been read, not while it is up.
  EXPECT_EQ(shown("ow.dark"), "true");
  read();
  EXPECT_EQ(told(), "false");
  enter("HOUSE", {5, 1}, Direction::up, Table::make({{"via"_n, "boot"}}));
  EXPECT_EQ(shown("ow.dark"), "false");

  // No map is on a cycling road here, so an ordinary entry would drop the forced bike and the
  // light; a checkpoint must leave both as they were saved.
  lua("game.save.forcedBike = true ow:setMap('ATTIC', 1, 1, 'up', {checkpoint = true})");
  EXPECT_EQ(shown("game.save.forcedBike and game.save.flashLit"), "true");
  walk("lu");
  // Leaving by the door is an ordinary entry: the light is gone, and the true comes from ow.dark,
  // as the next line shows.
  EXPECT_EQ(where() + " " + shown("game.save.flashLit or ow.dark"), "HOUSE 5,0 up true");
  EXPECT_EQ(shown("game.save.flashLit"), "nil");
}

TEST_F(FieldMove, JourneysEndInATownAndHoldThePlayerAllTheWay) {
  struct Case {
    const char *before, *call, *flag, *landing;
  };
  // The cases build on each other, since some change only part of the lastHeal set before. An
  // outdoor place with coordinates lands one cell below them, so 4,2 gives 4,3. Without
  // coordinates the landings in turn are TOWN 4,2 and HOUSE 5,0, and an entry in field.landings
  // leads to its own cell, 8,6.
  const Case cases[] = {
      {"field.landings = {ROUTE = {x = 1, y = 2}}", "flyTo('ROUTE')", "flyAnim", "ROUTE 1,2 down"},
      {"game.save.lastHeal = {map = 'HOUSE', x = 1, y = 1, outdoor = {id = 'TOWN', x = 4, y = 2}}",
       "beginTeleportOut()", "teleportOut", "TOWN 4,3 down"},
      {"game.save.lastHeal.outdoor = {id = 'TOWN'}", "beginTeleportOut()", "teleportOut", "TOWN 4,2 down"},
      {"game.save.lastHeal = {map = 'ATTIC', x = 1, y = 1, outdoor = {id = 'HOUSE'}}", "beginTeleportOut()",
       "teleportOut", "HOUSE 5,0 down"},
      {"game.save.lastHeal.outdoor.id = 'TOWN' field.landings.TOWN = {x = 8, y = 6}", "beginTeleportOut()",
       "teleportOut", "TOWN 8,6 down"}};
  for (const Case& each : cases) {
    enter("TOWN", {6, 4}, Direction::left);
    lua(std::string(each.before) + " game.save.onBike = true ow:" + each.call);
    EXPECT_TRUE(lua(std::string("return ow.") + each.flag).truthy());
    EXPECT_TRUE(stepUntil([&] { return world.face().get("transitioning"_n).truthy(); }));
    // Journeys fade with a first colour component of 1, an ordinary warp with 0.
    EXPECT_EQ(shown("game.stack:top().color[1]"), "1");
    // Stopping at the first idle step would reveal a gap between the fade and the arrival in which
    // the player could walk off.
    EXPECT_TRUE(stepUntil([&] { return isIdle() || world.face().get("flyArrive"_n).truthy(); }));
    EXPECT_FALSE(isIdle());
    settle();
    EXPECT_EQ(where(), each.landing);
    EXPECT_EQ(shown("game.save.onBike or ow.player.surfing"), "false");
  }
  lua("ow:startWarpTo('TOWN', 1, 1)");
  EXPECT_EQ(shown("game.stack:top().color[1]"), "0");
  settle();
  // The first has a landing but no map, the second a map but no landing; neither may start
  // anything.
  lua("field.landings.NOWHERE = {x = 1, y = 1} ow:flyTo('NOWHERE') ow:flyTo('HOUSE')");
  EXPECT_TRUE(isIdle());

  lua("ow:flyTo('ROUTE')");
  step(10);
  enter("TOWN", {1, 1});
  lua("ow:beginTeleportOut()");
  collectAllGarbage();
  // Lua compares before it applies or, so a flyAnim left over from the broken-off flight would be
  // shown instead of true. The teleport begun afterwards must also survive the collection.
  EXPECT_EQ(shown("ow.flyAnim or ow.teleportOut ~= nil"), "true");
}

TEST_F(FieldMove, SpinnersHandThePlayerOnUntilNoneIsLeftOrTheWayIsShut) {
  // The first spinner takes the player from 2,1 over 6,1 to 6,3, where the second one sends him
  // right until the way is shut at 8,3. The spinner there points the same way and can move him no
  // more, so the spinning must end.
  lua(R"(field.spinners = {TOWN = {{x = 2, y = 1, moves = {{dir = 'right', cells = 4}, {dir = 'down', cells = 2}}},
                                   {x = 6, y = 3, moves = {{dir = 'right', cells = 9}}},
                                   {x = 8, y = 3, moves = {{dir = 'right', cells = 1}}}}})");
  enter("TOWN", {1, 1}, Direction::right);
  press(Button::right, 20);
  EXPECT_EQ(shown("ow.player.spinning"), "true");
  // The held button must not steer the player while the spinners have him.
  hold(Button::left);
  stepUntil([&] { return !world.isBusy(); });
  EXPECT_EQ(where() + " " + shown("ow.player.spinning"), "TOWN 8,3 right nil");
  EXPECT_FALSE(TileAnimation::spinBlurActive());
}

TEST_F(FieldMove, SpinnersThatPointAtEachOtherLetThePlayerGo) {
  // Each one throws the player onto the other. After going to 4,1 and back to 2,1 the first
  // spinner must not start again, or the world would stay busy forever.
  lua(R"(field.spinners = {TOWN = {{x = 2, y = 1, moves = {{dir = 'right', cells = 2}}},
                                   {x = 4, y = 1, moves = {{dir = 'left', cells = 2}}}}})");
  enter("TOWN", {1, 1}, Direction::right);
  press(Button::right, 20);
  stepUntil([&] { return !world.isBusy(); });
  EXPECT_EQ(where() + " " + shown("ow.player.spinning"), "TOWN 2,1 left nil");
}

TEST_F(FieldMove, ACyclingRoadKeepsThePlayerInTheSaddleToItsLastMap) {
  // In TOWN only the cell 4,1 puts the player on the bike. ROUTE has no such cell but is on the
  // list, so the bike stays forced there, and HOUSE, which is not listed, ends it.
  lua("field.cyclingRoads = {TOWN = {{x = 4, y = 1}}, ROUTE = {}}");
  enter("TOWN", {3, 1}, Direction::right);
  EXPECT_EQ(shown("game.save.forcedBike"), "nil");
  walk("ruu");
  EXPECT_EQ(where() + " " + shown("game.save.forcedBike and game.save.onBike"), "ROUTE 2,3 up true");
  world.setMap("HOUSE", {1, 1}, Direction::up, {});
  EXPECT_EQ(shown("game.save.forcedBike or game.save.onBike"), "false");

  enter("TOWN", {4, 1});
  // Flying ends the forced ride even though the landing is on a listed map.
  lua("field.landings = {TOWN = {x = 8, y = 6}} ow:flyTo('TOWN')");
  settle();
  EXPECT_EQ(where() + " " + shown("game.save.forcedBike"), "TOWN 8,6 down nil");
}

TEST_F(FieldMove, AGateTurnsBackWhoLacksItsBadgeAndAsksOnlyOnce) {
  // The inner guard has only its badge and place, so its texts come from the gate around it.
  lua(R"(game.data.text._No = 'No {RAM:wNameBuffer}, no way.'
         field.badgeGates = {TOWN = {badge = 'X', coords = {{x = 2, y = 1}}, text = 'Halt!', failText = '_No',
                                     passText = 'Go.', guards = {{badge = 'Y', coords = {{x = 3, y = 1}}}}}})");
  enter("TOWN", {1, 1}, Direction::right);
  const auto goOn = [&] {
    press(Button::right, 8);
    const std::string said = read();
    return said + " " + where();
  };
  EXPECT_EQ(goOn(), "Halt!|No X, no way. TOWN 1,1 left");
  lua("game.save.inventory.X = 1");
  EXPECT_EQ(goOn(), "Halt!|Go. TOWN 2,1 right");
  // Passing the first guard left the player on 2,1, so this step meets the second one at 3,1 and
  // is sent back by a cell.
  EXPECT_EQ(goOn(), "Halt!|No Y, no way. TOWN 2,1 left");
  walk("l");
  // The leading blank means nothing was said: the guard who has let the player through does not
  // ask again.
  EXPECT_EQ(goOn() + " " + shown("game.save.flags.PASSED_TOWN"), " TOWN 2,1 right true");
}

TEST_F(FieldMove, TheTwigKnowsWhatIsStillHiddenAndTheFluteRunsTheSleepersScript) {
  lua("field.hiddenItems = {TOWN = {{x = 1, y = 2, item = 'POTION'}}}");
  addObject("TOWN", "x = 8, y = 1");
  addScripts("TOWN", "dozmundWake = {script = {{'face_player'}}}");
  enter("TOWN", {1, 1});
  EXPECT_TRUE(world.field().hasHiddenItemLeft());
  press(Button::a);
  read();
  EXPECT_FALSE(world.field().hasHiddenItemLeft());
  world.field().wakeSleeper("TOWN", world.npcByIndex(1));
  // The player stands at 1,1 and the sleeper at 8,1, so facing him means left, which proves that
  // the script ran.
  EXPECT_EQ(world.npcByIndex(1).facing(), Direction::left);
}

}  // namespace
}  // namespace kirvane
