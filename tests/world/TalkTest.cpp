/*
 * Checks what pressing A or start does in the world: which of the things before the player
 * answers, what is read, and what the save remembers. The fixture gives TOWN and HOUSE the same
 * texts, plus a sign and hidden items. Most tests add an object, enter the map beside it and
 * compare the text that pressAAt() returns, using told() to see which hooks were asked. Several
 * let a mod's function take over or fail, and then check that the game's own answer or the release
 * of the character follows.
 */
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "support/TestWorld.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

struct TalkTest : testing::Test, TestWorld {
  TalkTest() {
    // The sign and the first hidden item share cell 2,2, so a press there shows which comes first.
    // HOUSE uses the same table of texts as TOWN, so GIRL speaks on both maps.
    lua(R"(game.data.text = {_Hello = 'Hello!', _Sign = 'TOWN', _Fight = 'Fight me!', _After = 'You won.'}
           game.data.text_pointers.TOWN = {GIRL = {text = '_Hello'}, SIGN = {text = '_Sign'}}
           game.data.text_pointers.HOUSE = game.data.text_pointers.TOWN
           game.data.items = {POTION = {name = 'Potion'}}
           game.data.maps.TOWN.signs = {{x = 2, y = 2, text = 'SIGN'}}
           game.data.field.hiddenItems = {TOWN = {{x = 2, y = 2, item = 'REPEL'}, {x = 3, y = 2, item = 'POTION'}}})");
  }
  // Screens are kept between tests, so the menu that one test puts in must be dropped again.
  ~TalkTest() override { Screens::invalidate(); }

  std::string pressA() {
    press(Button::a);
    return read();
  }
  std::string pressAAt(const std::string& mapId, Cell cell, Direction facing) {
    enter(mapId, cell, facing);
    return pressA();
  }
  // A frozen character is held in place by a talk that isn't over yet. This looks at the first
  // object of the map.
  bool frozen() { return world.npcByIndex(1).get("frozen"_n).truthy(); }
};

// The order is object, hook, sign, hidden item. The girl answers before the hook is asked. Once
// she is hidden, the hook is asked on each press, and it keeps the sign from being read only when
// it returns true.
TEST_F(TalkTest, APressTriesAnObjectTheMapsHookASignAndWhatIsHidden) {
  addScripts("TOWN", "onInteract = function(_, _, x, y) tell(x .. ',' .. y) return takes end");
  addObject("TOWN", "name = 'GIRL', text = 'GIRL', x = 2, y = 2");
  EXPECT_EQ(pressAAt("TOWN", {2, 1}, Direction::down), "Hello!");
  EXPECT_EQ(world.npcByIndex(1).facing(), Direction::up);
  EXPECT_FALSE(frozen());
  EXPECT_EQ(told(), "");
  run("{'hide_object', 'TOWN', 'GIRL'}");
  EXPECT_EQ(pressA(), "TOWN");
  lua("takes = true");
  EXPECT_EQ(pressA(), "");
  EXPECT_EQ(told(), "2,2 2,2");
  lua("takes = false");
  EXPECT_EQ(pressAAt("TOWN", {3, 1}, Direction::down), "ARLO dug out|Potion!");
  // The item is found once. Its cell is remembered as TOWN_3_2, so the second press turns up
  // nothing.
  EXPECT_EQ(pressA(), "");
  EXPECT_TRUE(lua("return game.save.hiddenTaken.TOWN_3_2 and game.save.inventory.POTION == 1").isTrue());
}

TEST_F(TalkTest, ItReachesAcrossACounterButNotAcrossTheFloor) {
  addObject("HOUSE", "text = 'GIRL', x = 1, y = 1");
  // The press reaches 1,1 from 1,3 because the cell between is a counter. From 3,1 the girl is
  // just as far away, but plain floor lies between.
  EXPECT_EQ(pressAAt("HOUSE", {1, 3}, Direction::up), "Hello!");
  EXPECT_EQ(pressAAt("HOUSE", {3, 1}, Direction::left), "");
  EXPECT_EQ(pressAAt("HOUSE", {0, 1}, Direction::up), "Rows of books on|KIRVANE.");
}

TEST_F(TalkTest, APressDuringAStepCountsAtItsEndIfItIsStillHeld) {
  for (bool held : {false, true}) {
    enter("TOWN", {1, 3}, Direction::right);
    // Four frames bring the player into a step towards 2,3, where turning up means facing the sign
    // at 2,2. A is pressed on the fifth frame, and the twelve after it outlast the step.
    press(Button::right, 4);
    world.player().face(Direction::up);
    press(Button::a);
    if (held) hold(Button::a);
    step(12);
    // Two on the stack are the world and the sign's text. With A let go early, the world is alone.
    EXPECT_EQ(stack().count(), held ? 2 : 1);
  }
}

TEST_F(TalkTest, SuchAPressIsForgottenWhenTheStepBeginsAScene) {
  addScripts("TOWN", "onStep = function(_, ow) ow.runner:run({{'face_player_dir', 'up'}, {'wait', 2}}) end");
  enter("TOWN", {1, 3}, Direction::right);
  press(Button::right, 4);
  // The step ends on 2,3, and the scene turns the player to the sign. A is down through all of it,
  // yet no text opens, so the press made during the step isn't carried past the scene.
  press(Button::a, 30);
  EXPECT_EQ(where(), "TOWN 2,3 up");
  EXPECT_TRUE(isIdle());
}

TEST_F(TalkTest, AModMayTakeTheTalkUnlessItFails) {
  addObject("TOWN", "text = 'GIRL', x = 2, y = 1");
  lua("function ow:talkTo(npc) tell(npc.id) end");
  EXPECT_EQ(pressAAt("TOWN", {1, 1}, Direction::right), "");
  EXPECT_EQ(told(), "TOWN_obj_1");
  // The mod's interact now raises an error. The press must then go on to the game's own talk
  // instead of being lost.
  lua("ow.talkTo = nil ow.interact = error");
  EXPECT_EQ(pressA(), "Hello!");
}

TEST_F(TalkTest, AFunctionHoldsItsCharacterUntilItsFirstDone) {
  addObject("TOWN", "text = 'GIRL', x = 2, y = 1");
  // First keeps the done of the first talk alone. Calling it again during the second talk must not
  // free the character, because each done counts once and only for its own talk.
  addScripts("TOWN", "talk = {GIRL = function(_, _, npc, done) tell(npc.id) first = first or done end}");
  pressAAt("TOWN", {1, 1}, Direction::right);
  EXPECT_EQ(told(), "TOWN_obj_1");
  EXPECT_TRUE(frozen());
  lua("first()");
  EXPECT_FALSE(frozen());
  pressA();
  lua("first()");
  EXPECT_TRUE(frozen());
}

TEST_F(TalkTest, AModsTalkThatFailsIsBlamedAndLetsItsCharacterGo) {
  addObject("TOWN", "text = 'GIRL', x = 2, y = 1");
  // Three ways to fail: at once, in rows after a wait, and in a script that the talk starts
  // itself. In each the character must be let go and the error put down to the mod, which makes
  // three errors in all.
  for (const char* script : {"function() error('broken') end", "{{'wait', 3}, {'jump', 'nowhere'}}",
                             "function(_, ow, _, done) ow.runner:run({{'wait', 3}, {'jump', 0}}, {onDone = done, "
                             "source = {modId = 'demo'}}) end"}) {
    lua(std::string("game.data.map_scripts = {TOWN = {owners = {{modId = 'demo'}}, {talk = {GIRL = ") + script +
        "}}}}");
    pressAAt("TOWN", {1, 1}, Direction::right);
    step();
    EXPECT_FALSE(frozen());
    EXPECT_THAT(Logger::history().back(), testing::HasSubstr("[demo"));
  }
  EXPECT_EQ(modErrors.length(), 3);
}

TEST_F(TalkTest, AnItemBallStaysUntilThereIsRoomForIt) {
  addObject("TOWN", "item = 'POTION', x = 2, y = 1");
  // A stack holds 99, so the first press finds no room and the ball stays. With 98 there is room
  // for one, and the ball then leaves its cell free to walk on.
  lua("game.save.inventory.POTION = 99");
  EXPECT_EQ(pressAAt("TOWN", {1, 1}, Direction::right), "This will have to|wait here.");
  lua("game.save.inventory.POTION = 98");
  EXPECT_EQ(pressA(), "ARLO picked up|Potion!");
  walk("r");
  EXPECT_EQ(where(), "TOWN 2,1 right");
  EXPECT_TRUE(lua("return game.save.itemsTaken.TOWN_obj_1 and game.save.inventory.POTION == 99").isTrue());
}

TEST_F(TalkTest, ATrainerSaysOneLineUntilBeatenAndAnotherAfter) {
  addObject("TOWN", "text = 'GIRL', trainerClass = 'OPP_RASCAL', x = 2, y = 1");
  lua("game.data.trainer_headers = {TOWN = {{event = 'BEATEN', battle = '_Fight', after = '_After'}}}");
  EXPECT_EQ(pressAAt("TOWN", {1, 1}, Direction::right), "Fight me!");
  lua("game.save.flags.BEATEN = true");
  EXPECT_EQ(pressA(), "You won.");
  // Either record will do: the trainer's event flag or the object's own entry among the beaten
  // trainers.
  lua("game.save.flags = {} game.save.defeatedTrainers = {TOWN_obj_1 = true}");
  EXPECT_EQ(pressA(), "You won.");

  // The mod's word outweighs the save, so a trainer recorded as beaten wants to fight again.
  lua("function ow:trainerDefeated(npc) tell(npc and npc.id) return false end");
  EXPECT_EQ(pressA(), "Fight me!");
  EXPECT_EQ(pressAAt("TOWN", {1, 2}, Direction::right), "TOWN");
  EXPECT_EQ(told(), "TOWN_obj_1") << "nobody is asked whether a sign was beaten";
}

TEST_F(TalkTest, StartOpensItsMenuOnlyWhenThePlayerIsFree) {
  lua("game.data.screens = {StartMenu = function() tell('menu') return {} end}");
  // The screens are kept once built, so the new menu counts only after they are dropped.
  Screens::invalidate();
  enter("TOWN", {1, 1});
  // Start is pressed while the script waits. It is ignored and not saved up, since nothing opens
  // after the script ends.
  run("{'wait', 2}");
  press(Button::start);
  settle();
  EXPECT_EQ(told(), "");
  press(Button::start);
  EXPECT_EQ(told(), "menu");
}

TEST_F(TalkTest, EveryoneButTheCaptainTurnsToThePlayer) {
  addObject("TOWN", "text = 'GIRL', x = 2, y = 1");
  addObject("TOWN", "text = 'TEXT_SS_CORVELLE_CAPTAIN', x = 5, y = 1");
  // Empty talks say nothing, so what is left to see is whether the character turned.
  addScripts("TOWN", "talk = {GIRL = {}, TEXT_SS_CORVELLE_CAPTAIN = {}}");
  pressAAt("TOWN", {1, 1}, Direction::right);
  EXPECT_EQ(world.npcByIndex(1).facing(), Direction::left);
  pressAAt("TOWN", {4, 1}, Direction::right);
  EXPECT_EQ(world.npcByIndex(2).facing(), Direction::down);
}

TEST_F(TalkTest, APressCatchesAWandererWhoWasAboutToSetOut) {
  addObject("TOWN", "text = 'GIRL', x = 2, y = 1, movement = 'WALK', range = 'LEFT_RIGHT'");
  addScripts("TOWN", "talk = {GIRL = function() tell('hello') end}");
  for (int tries = 0; tries < 20; tries++) {  // her way is drawn by lot
    enter("TOWN", {1, 1}, Direction::right);
    // With one frame left on her timer she would set out in the same frame as the press. The press
    // has to win, and 20 tries cover the different ways she might choose.
    world.npcByIndex(1).set("timer"_n, 1);
    press(Button::a);
    ASSERT_EQ(told(), "hello");
    ASSERT_FALSE(world.npcByIndex(1).moving());
  }
}

TEST_F(TalkTest, PeopleTurnToThePlayerAsAModHasIt) {
  addObject("TOWN", "name = 'GIRL', text = 'GIRL', x = 2, y = 2");
  enter("TOWN", {2, 1}, Direction::down);
  // The mod turns her left, where the game would turn her up to the player on 2,1, so the facing
  // tells whose function ran. Both a press and the face_player row must go through it.
  lua("girl = ow:npcByIndex(1) function girl:facePlayer(player) tell(player.cellY) self.facing = 'left' end");
  pressA();
  lua("ow.runner:run({{'face_player'}}, {npc = girl})");
  EXPECT_EQ(told(), "1 1");
  EXPECT_EQ(world.npcByIndex(1).facing(), Direction::left);
  // When the mod's function fails, the game turns her itself and the talk goes on.
  lua("function girl:facePlayer() error('too shy') end");
  EXPECT_EQ(pressA(), "Hello!");
  EXPECT_EQ(world.npcByIndex(1).facing(), Direction::up);
}

}  // namespace
}  // namespace kirvane
