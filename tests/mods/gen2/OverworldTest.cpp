/*
 * Drives the old overworld controller, taken as Ow, on a second-generation world, first by asking
 * it questions and then by having it move people, change maps and open texts. Acts mostly return
 * at once with true, or with a refusal, and the world finishes them in later frames, so positions
 * are read after step or settle. The last test turns the direction round: the world calls
 * functions that a mod has put on the controller, falls back on its own when they fail, and
 * forgets them when the session ends.
 */
#include "audio/Music.h"
#include "mods/gen2/Facaded.h"
#include "world/gen2/Routines.h"

namespace kirvane::gen2 {
namespace {

// Lays out two joined maps and takes the controller, but begins no world, so that a test can
// choose the starting cell or do without a world.
class OldOverworld : public Facaded {
 protected:
  OldOverworld() {
    // The maps join with opposite offsets, 1 and -1. An offset counts blocks of two cells, so
    // column 1 in YARD meets column 3 in HILL: 1 - 2 * -1 = 3.
    addMap("HILL", {"....", "...."}, "connections = {south = {mapId = 'YARD', offset = 1}}");
    addMap("YARD", {"...#", "....", ".~..", "...."}, R"(
      connections = {north = {mapId = 'HILL', offset = -1}},
      bgEvents = {{x = 3, y = 3, kind = 7, hiddenItem = {event = 910, item = 1}}},
      objects = {{x = 0, y = 1, sprite = 'SPRITE_BOY', scriptKey = {say 'Hello'}},
                 {x = 3, y = 2, sprite = 'SPRITE_BOY', movement = 0x19}})");
    take({"src.world.OverworldController"});
    game.lua("Ow = OverworldController");
  }
};

// A question gives nil and a warning here, an act a refusal. Ow.player = 1 is not stored, because
// a value kept on the table would hide the live player from later reads.
TEST_F(OldOverworld, WithoutAWorldEachMemberSaysSoOnce) {
  expect({{"Ow.npcAtCell(1, 1)", "nil", "[old] src.world.OverworldController.npcAtCell: no world is up yet"},
          {"Ow:canCollisionWarp(), Ow.queueScript{}", "false nil no overworld"},
          {"Ow.player = 1 return Ow.player, rawget(Ow, 'player')", "nil nil"}});
}

// The call forms differ in what comes first: nothing, the facade or the world. A leading table of
// that kind has to be dropped before the coordinates are read, or they would all be shifted by
// one.
TEST_F(OldOverworld, QuestionsAreAnsweredInEveryFormOfTheCall) {
  begin("YARD", {1, 1});
  // The player at (1, 1) faces the water at (1, 2). HILL lies two rows of 16 pixels higher and one
  // block of 32 to the left, which gives -32 -32. An unknown text must leave nothing on the stack,
  // hence the 0.
  expect(
      {{"Ow.npcAtCell(0, 1).id, Ow:npcAtCell(0, 1).id, Ow.npcAtCell(world, 0, 1).id, Ow.npcAtCell(2, 2)",
        "YARD_obj_1 YARD_obj_1 YARD_obj_1 nil"},
       {"Ow.npcByIndex(1).id, Ow.pushableAtCell(3, 2).id, Ow.pushableAtCell(0, 1)", "YARD_obj_1 YARD_obj_2 nil"},
       {"Ow.npcByIndex(0)", "nil", "OverworldState.npcByIndex(0): object indices start at 1"},
       {"Ow.player == world.player, Ow.pushBattle", "true nil"},
       {"Ow.isOverworld", "true", "OverworldController.isOverworld exists on this facade"},
       {"Ow.neighbors", "nil", "OverworldState.neighbors has no Gen 2 backing"},
       {"local def, _, x, y, way = Ow.connectionLanding('up') return def.id, x, y, way.offset", "HILL 3 1 -1"},
       {"Ow.connectionLanding('north').id, Ow.connectionLanding('left')", "HILL nil"},
       {"local other = Ow.computeNeighbors(world.maps, 'YARD')[1] return other.id, other.ox, other.oy", "HILL -32 -32"},
       {"Ow.timeOfDay(), Ow.bikeAllowed('YARD'), Ow.bikeAllowed('NOWHERE')", "DAY true false"},
       {"Ow.facingIsShoreOrWater(), Ow.facingIsLandDismount(), Ow.partyKnows('CUT')", "true false false"},
       {"Ow.hasHiddenItemLeft(), Ow.tryHiddenObject(3, 3).event, Ow.tryHiddenObject(0, 0)", "true 910 nil"},
       {"Ow.goFishing('OLD_ROD')", "nil", "not a Gen 1 rod name like OLD_ROD"},
       {"Ow.flyTo('YARD')", "nil", "OverworldState.flyTo(YARD): no landmark spawn"},
       {"Ow.showMapText('TEXT_SIGN'), #game.stack.states", "nil 0", "OverworldState.showMapText(TEXT_SIGN)"}});
}

TEST_F(OldOverworld, OneScriptedWalkRunsAtATimeAndOneThatCollidesStopsShort) {
  begin("YARD", {1, 0});
  // Asked for 4 cells with collide on, the player gets from column 1 to 2 and stops before the
  // solid cell, and the callback still runs. By then the walk counts as over, so a new one can be
  // started from inside it, which takes the boy from (0, 1) to (0, 3).
  expect({{"Ow.scriptMove(Ow.player, 'north')", "nil unknown direction: north"},
          {"(select(2, Ow.scriptMove({def = {}}, 'up'))):sub(1, 17)", "no Gen 2 objectId"},
          {"Ow:scriptMove(Ow.player, 'right', 4, function() Ow.updateScriptMoves() "
           "Ow.scriptMove(Ow.npcByIndex(1), 'down', 2) end, {collide = true})",
           "true"},
          {"Ow.scriptMove(Ow.player, 'down')", "nil a movement is already running"}});
  settle();
  EXPECT_EQ(where(), "YARD 2 0");
  EXPECT_EQ(object(1).cell(), (Cell{0, 3}));
}

TEST_F(OldOverworld, MapsAreChangedAndLeft) {
  begin("YARD", {1, 0});
  // Attached after begin, so the first entry into YARD is not told. Entries tell how the map was
  // reached and replaced blocks their column; the 9 is told too, although that replacement returns
  // false.
  for (const char* event : {"map.entered", "world.block_replaced"})
    game.events->on(event, game.lua("return function(event) tell(event.mapId, event.via or event.bx) end"));
  // Block (0, 1) covers columns 0 to 1 and rows 2 to 3, and with them the water at (1, 2).
  // Reloading HILL returns true but leaves YARD as altered, while reloading without a name brings
  // the water back. The second exit upwards is refused because the first is under way.
  expect({{"Ow.replaceBlock(0, 1, 1), Ow.replaceBlock(9, 9, 1), Ow.map:isWaterCell(1, 2)", "true false false"},
          {"Ow.reloadMap('HILL'), Ow.map:isWaterCell(1, 2)", "true false"},
          {"Ow.reloadMap(), Ow.map:isWaterCell(1, 2)", "true true"},
          {"Ow.checkEdgeExit('left'), Ow.checkEdgeExit('up'), Ow.checkEdgeExit('up')", "false true false"}});
  step(Npc::STEP_FRAMES);
  EXPECT_EQ(where(), "HILL 3 1");
  game.lua("Ow:setMap('YARD', 2, 3, 'up', {via = 'mine'})");
  EXPECT_EQ(told(), "YARD 0, YARD 9, YARD reload, HILL connection, YARD mine");

  // The callback is dropped with a warning, but the warp itself still goes through.
  game.lua("Ow.startWarpTo('HILL', 0, 0, nil, function() tell('never') end)");
  settle();
  EXPECT_EQ(where(), "HILL 0 0");
  EXPECT_EQ(timesLogged("startWarpTo drops onDone"), 1);

  Monster member = addToParty("PECKIT");
  member.hp(1);
  // The callback notes the map of the heal point in Ow.home, which flyTo is given below.
  game.lua("Ow.nurseHeal(function() Ow.home = Ow.healPoint().map end)");
  step(120);
  // Shows that the healing waits, since a heal that came at once would pass the later check as
  // well.
  EXPECT_EQ(member.hp(), 1);
  Music::stop();  // the machine waits for its jingle
  settle();
  EXPECT_EQ(member.hp(), member.maxHp());
  expect({{"Ow.flyTo(Ow.home)", "true"}});
  settle();
  EXPECT_EQ(world->map().id(), answer("Ow.home"));
}

// An act starts where the one before it ended, so the order of the calls is part of the test.
TEST_F(OldOverworld, LedgesBouldersAndWarpsActAsUnderThePlayersOwnFeet) {
  // The two warps lead to each other: (0, 3) comes out at (3, 0), and the other way round. The
  // ledge at (0, 1) is hopped downwards, and the boulder lies at (1, 2).
  addMap("PASS", {"....", "_...", "....", "m..."}, R"(
    warps = {{x = 0, y = 3, destMap = 'PASS', destWarp = 2}, {x = 3, y = 0, destMap = 'PASS', destWarp = 1}},
    objects = {{x = 1, y = 2, sprite = 'SPRITE_BOY', movement = 0x19}})");
  begin("PASS", {0, 0});
  world->routines().strengthActive = true;
  // A hop covers two cells, so frames for two steps go by before settle, and the answer is joined
  // with the cell reached.
  const auto after = [&](const char* source) {
    const std::string said = answer(source);
    step(2 * Npc::STEP_FRAMES);
    settle();
    return said + ", " + where();
  };
  EXPECT_EQ(after("Ow.checkLedgeHop('right'), Ow.checkLedgeHop('down')"), "false true, PASS 0 2");
  EXPECT_EQ(after("Ow.checkBoulderPush('up'), Ow.checkBoulderPush('right')"), "false true, PASS 0 2");
  EXPECT_EQ(object(1).cell(), (Cell{2, 2}));
  // Stepping onto the warp cell (0, 3) does not yet take the warp; checkForcedMovement does so
  // once the player stands there.
  EXPECT_EQ(after("Ow.checkForcedMovement(), Ow.stepForwardOrCrossEdge('down')"), "nil true, PASS 0 3");
  EXPECT_EQ(after("Ow.checkForcedMovement()"), "true, PASS 3 0");
  EXPECT_EQ(after("Ow.takeWarp{destMap = 'NOWHERE', destWarp = 1}, Ow.takeWarp{destMap = 'PASS', destWarp = 1}"),
            "nil true, PASS 0 3");
}

TEST_F(OldOverworld, OnlyATrainerWhoSeesThePlayerApproaches) {
  addMap("ROAD", {"....", "....", "....", "...."}, R"(
    objects = {{x = 0, y = 1, sprite = 'SPRITE_BOY', scriptKey = {say 'Hello'}},
               {x = 3, y = 3, sprite = 'SPRITE_BOY', movement = 7, sight = 3, trainer = {event = 200}}})");
  begin("ROAD", {0, 0});
  // Wins the battle at once, so that the defeat can be checked without fighting.
  game.lua("world.vm.startBattleFn = function(_, _, done) done('win') end");
  talk(Direction::down);
  walk("rr");
  // From (2, 0) the trainer in column 3 does not see the player. A call that names a person is
  // turned down with a warning, and so the boy must stay at (0, 1).
  expect({{"Ow.startTrainerApproach(Ow.npcByIndex(1))", "nil", "startTrainerApproach drops its npc"},
          {"Ow.checkTrainerSight(), Ow.trainerDefeated(Ow.npcByIndex(2))", "false false"}});
  settle();
  EXPECT_EQ(object(1).cell(), (Cell{0, 1}));

  // Row 0 of the trainer's column is 3 cells from (3, 3), just within the sight of 3. The trainer
  // walks 2 cells and stops next to the player, at (3, 1).
  world->player().place({3, 0});
  expect({{"Ow.startTrainerApproach()", "true"}});
  settle();
  EXPECT_EQ(object(2).cell(), (Cell{3, 1}));
  expect({{"Ow.trainerDefeated(Ow.npcByIndex(2))", "true"}});
}

TEST_F(OldOverworld, WhatOpensATextOrAScreenGivesThePlayerBackAfterwards) {
  addMap("SHORE", {".t..", "..~_", "m...", "...."}, R"(
    warps = {{x = 0, y = 2, destMap = 'LEDGE', destWarp = 1}},
    objects = {{x = 3, y = 3, sprite = 'SPRITE_BOY', scriptKey = {say 'Fight?'}}})");
  addMap("LEDGE", {"..", ".."}, "warps = {{x = 1, y = 1, destMap = 'SHORE', destWarp = 1}}");
  addToParty("PECKIT").hp(0);  // so that nobody bites
  // done sets ended when called with nothing or with a true value. Called with false it leaves
  // ended false, and a row that expects the callback fails.
  game.lua("game.data.gen2Text.sign = 'A sign' function done(started) ended = started == nil or started end");
  struct Act {
    Cell from;
    Direction facing;
    // A null said means that the text is not compared, whereas an empty one demands that nothing
    // is said.
    const char *call, *said, *place;
    bool callsBack = false;
  };
  for (const Act& each :
       {Act{{0, 0}, Direction::right, "Ow.tryCut()", "This sapling could be cut.", "SHORE 0 0"},
        {{0, 0}, Direction::down, "Ow.showMapText('sign', nil, done)", "A sign", "SHORE 0 0", true},
        {{0, 0}, Direction::down, "Ow.engageTrainer(Ow.npcs[1], done)", "Fight?", "SHORE 0 0", true},
        {{0, 0}, Direction::down, "Ow.openPC(done)", nullptr, "SHORE 0 0", true},
        {{0, 0}, Direction::up, "Ow.stepForwardOrCrossEdge('down')", "", "SHORE 0 1"},
        {{0, 0}, Direction::down, "Ow.takeWarp(Ow.map.warps[1])", "", "LEDGE 1 1"},
        {{3, 0}, Direction::down, "Ow.checkLedgeHop('down')", "", "SHORE 3 2"},
        {{0, 2}, Direction::down, "Ow.checkForcedMovement()", "", "LEDGE 1 1"},
        {{2, 2}, Direction::up, "Ow.goFishing(game.data.items.OLD_ROD.index)", nullptr, "SHORE 2 2"}}) {
    SCOPED_TRACE(each.call);
    // Lua globals last from one row to the next, so without this a callback from an earlier row
    // would count for the present one.
    game.lua("ended = false");
    begin("SHORE", each.from, each.facing);
    EXPECT_EQ(answer(each.call), "true");
    const std::string said = settle();
    if (each.said) {
      EXPECT_EQ(said, each.said);
    }
    EXPECT_EQ(where(), each.place);
    EXPECT_EQ(game.lua("return ended").truthy(), each.callsBack);
  }
}

TEST_F(OldOverworld, TheWorldCallsTheSeamsAndGoesOnWhenTheyFail) {
  begin("YARD", {1, 1});
  // update gets the seconds of a frame, a sixtieth, so 3 frames add up to 3 ticks; with another
  // self the sum would raise an error. talkTo and interact take over by returning something true.
  // silent is nil at first, so the world's own talk follows.
  game.lua(R"(ticks = 0
    function Ow.update(self, seconds) ticks = ticks + (self == world and seconds * 60) end
    function Ow.talkTo(self, npc) talkedTo = npc.id return silent end
    local interact = Ow.interact
    function Ow.interact(self) return deaf or interact(self) end)");
  step(3);
  EXPECT_EQ(answer("ticks"), "3");
  EXPECT_EQ(talk(Direction::left), "Hello");
  // With silent the talk ends in talkTo; with deaf it ends earlier, in interact, before the
  // original is called.
  for (const char* wish : {"silent = true", "silent, deaf = false, true"}) {
    game.lua(wish);
    EXPECT_EQ(talk(Direction::left), "") << wish;
  }
  EXPECT_EQ(answer("talkedTo"), "YARD_obj_1");

  // update fails again in later frames, yet the log must hold 3 messages, one for each seam, and
  // the boy still speaks.
  game.lua(
      "for _, seam in ipairs{'update', 'talkTo', 'interact'} do Ow[seam] = function() error('at ' .. seam) end end");
  EXPECT_EQ(talk(Direction::left), "Hello");
  EXPECT_EQ(timesLogged("a mod's OverworldController."), 3);

  // Would silence the boy if it outlived the session.
  game.lua("function Ow.talkTo() return true end");
  Gen2Compat::endSession();
  EXPECT_EQ(talk(Direction::left), "Hello");
}

}  // namespace
}  // namespace kirvane::gen2
