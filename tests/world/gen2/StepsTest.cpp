/*
 * Checks what a finished step sets off: scene triggers, poison, repel, waiting calls, hatching
 * eggs and the phone. The tests bring a counter, a flag or the clock right up to its threshold,
 * walk the last step and compare the texts in the order they appear. Several things may fall on
 * one step, and then both their order and the place where the player ends up matter.
 */
#include "world/gen2/Steps.h"

#include "kirvane/gen2/Breeding.h"
#include "support/Gen2WorldTest.h"
#include "systems/gen2/phone/PhoneBook.h"
#include "world/gen2/Calls.h"
#include "world/gen2/Scripts.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using testing::StartsWith;
using Gen2Steps = Gen2WorldTest;

TEST_F(Gen2Steps, ATriggerAnswersOnlyInItsSceneAndAChainLeavesThePlayerNoGap) {
  addMap("YARD", {"......", "......"}, R"(
    sceneScripts = {[0] = {scriptKey = {say 'Here at last.'}}},
    coordEvents = {{x = 1, y = 0, sceneId = 0, scriptKey = {row('setscene', 1), {op = 'sdefer', script = {say 'Later.'}}}},
                   {x = 2, y = 0, sceneId = 0, scriptKey = {say 'Never.'}},
                   {x = 3, y = 0, sceneId = 1, scriptKey = {say 'Next.'}}})");
  game.events->on("world.stepped", game.lua("return function(e) stepped = (stepped or '') .. e.x end"));
  begin("YARD", {0, 0}, Direction::right);
  EXPECT_EQ(settle(), "Here at last.");
  // Forty frames would be enough for a second step, but the deferred script follows the first
  // without a free frame, so the player stays at 1, 0.
  hold(Button::right, 40);
  EXPECT_EQ(where(), "YARD 1 0");
  EXPECT_EQ(settle(), "Later.");
  // The scene is 1 by now, so the trigger at x = 2 keeps silent and the one at x = 3 speaks. The
  // walk passes 2, 3, 2 and 1, which after the first step makes 12321.
  EXPECT_EQ(walk("rrll"), "Next.");
  EXPECT_EQ(game.lua("return stepped").text(), "12321");
}

TEST_F(Gen2Steps, PoisonTakesAPointEveryFourStepsAndTheLastFaintEndsAtTheSpawn) {
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  Monster first = addToParty("PECKIT"), second = addToParty("NIBBIN");
  // One point is lost every fourth step, toxic or not: the first four take PECKIT to 0 and NIBBIN
  // to 1, the next four finish NIBBIN.
  first.hp(1), first.status("poison"), second.hp(2), second.status("toxic");
  save().player().money(301);
  save().set("blackoutMap"_n, "ARDMOOR_CITY");
  EXPECT_EQ(walk("rlr"), "");
  EXPECT_EQ(walk("l"), "PECKIT fainted!");
  EXPECT_FALSE(first.status());
  // The two began alike, and only PECKIT has fainted so far, which costs it happiness.
  EXPECT_LT(first.happiness(), second.happiness());

  EXPECT_THAT(walk("rlrl"), HasSubstr("NIBBIN fainted! / ORVO is out of"));
  EXPECT_EQ(world->map().id(), "ARDMOOR_CITY");
  EXPECT_EQ(first.hp(), first.maxHp());
  // Half of 301 is rounded down to 150.
  EXPECT_EQ(save().player().money(), 150);
}

TEST_F(Gen2Steps, WhatFallsOnAStepThatWarpsComesAfterIt) {
  addMap("YARD", {".S", ".."}, "warps = {{x = 1, y = 0, destMap = 'LOFT', destWarp = 1}}");
  addMap("LOFT", {"S.", ".."}, "warps = {{x = 0, y = 0, destMap = 'YARD', destWarp = 1}}");
  begin("YARD", {0, 0});
  // Repel's last step and the waiting call both fall on the step into the warp; their texts must
  // neither stop the warp nor get lost in it.
  save().repelSteps(1);
  PhoneState(save()).queueSpecialCall(PhoneContacts::SPECIALCALL_VOSKRUS);
  const std::string said = walk("r");
  EXPECT_THAT(said, StartsWith("REPEL's effect wore off. / RING!"));
  EXPECT_THAT(said, HasSubstr("Click!"));
  EXPECT_EQ(where(), "LOFT 0 0");
  EXPECT_FALSE(PhoneState(save()).hasSpecialCall());
}

TEST_F(Gen2Steps, AnEggHatchesOnTheWayAndAfterATriggerOnTheSameStep) {
  addMap("YARD", {"..", ".."}, "coordEvents = {{x = 1, y = 0, scriptKey = {say 'Halt.'}}}");
  begin("YARD", {0, 0});
  addToParty("NIBBIN");
  addToParty("PECKIT").makeEgg(1);
  // The step count stands one short of the phase at which eggs are counted, and the egg has one
  // cycle left, so the very next step hatches it.
  save().stepCount(Breeding::EGG_STEP_PHASE - 1);
  // The name is changed when the animation's screen closes, which is before egg.hatched is sent,
  // so the event has to carry SPRIG and not a name read earlier.
  game.events->on("screen.popped", game.lua(R"(return function(event)
      if event.state.screenId == 'Gen2EggHatchAnim' then game.save.party[2].nickname = 'SPRIG' end end)"));
  game.events->on("egg.hatched", game.lua("return function(e) heard = e.slot .. e.nickname .. e.egg.species end"));
  EXPECT_THAT(walk("r", "n"), StartsWith("Halt. / Huh?"));
  EXPECT_EQ(game.lua("return heard").text(), "2SPRIGPECKIT");
  EXPECT_FALSE(save().party().at(2).isEgg());
  EXPECT_TRUE(save().caught().get("PECKIT"_n).truthy());
}

TEST_F(Gen2Steps, SomebodyRingsInTheEndWithTheirNameAboveTheCall) {
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  constexpr int PIP = 5;
  PhoneBook(world->calls().contacts(), save()).addContact(PIP);
  // Whether somebody rings is up to chance, hence up to a hundred tries. The 21 minutes are more
  // than the delay of 20 that follows a map entry, and the 20 frames cover a turn of 4 and a step
  // of 16.
  for (int tries = 0; tries < 100 && !world->isBusy(); tries++) {
    HostTime::pass(21 * HostTime::MINUTE);
    step();
    hold(tries % 2 ? Button::left : Button::right, 20);
  }
  step(5);
  EXPECT_EQ(world->scripts().state().curPhoneCaller(), PIP);
  EXPECT_EQ(top().get("name"_n).text(), "PIP");
  EXPECT_THAT(settle(), HasSubstr("Click!"));
}

TEST_F(Gen2Steps, TheNextDayTheFruitIsBack) {
  addMap("YARD", {"..", ".."},
         "objects = {{x = 1, y = 0, sprite = 'SPRITE_FRUIT_TREE', scriptKey = {row('fruittree', 1)}}}");
  begin("YARD", {0, 0});
  EXPECT_THAT(talk(Direction::right), HasSubstr("Obtained"));
  EXPECT_THAT(talk(Direction::right), HasSubstr("nothing"));
  // The tree is picked bare until the day changes, so a whole day makes the result independent of
  // the hour at which the test starts.
  HostTime::pass(HostTime::DAY);
  EXPECT_THAT(talk(Direction::right), HasSubstr("Obtained"));
}

}  // namespace
}  // namespace kirvane::gen2
