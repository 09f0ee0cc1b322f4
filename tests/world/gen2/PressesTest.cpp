/*
 * Checks what a press of the action button reaches, in which order, and how the script it starts
 * ends, even when something in it raises. The tests place objects, signs and items around the
 * player, press towards them with talk and compare the joined texts, or start rows directly and
 * step through them. World::seams(), the pack and the event flags are changed between presses to
 * show that the same press then goes elsewhere.
 */
#include "world/gen2/Presses.h"

#include "base/ModCode.h"
#include "inventory/Bag.h"
#include "support/Gen2WorldTest.h"
#include "support/Logged.h"
#include "ui/widgets/Callback.h"
#include "world/gen2/Scripts.h"

namespace kirvane::gen2 {
namespace {

using testing::Contains;
using testing::HasSubstr;
using Gen2Presses = Gen2WorldTest;

TEST_F(Gen2Presses, AnObjectComesBeforeASignAndThatBeforeTheFurniture) {
  addMap("SHOP", {".B..", "B.=.", ".B..", "...."}, R"(
    objects = {{x = 3, y = 1, sprite = 'SPRITE_CLERK', scriptKey = {row 'faceplayer', say 'Welcome.'}}},
    bgEvents = {{x = 2, y = 1, kind = 0, scriptKey = {say 'A counter.'}},
                {x = 1, y = 0, kind = 1, scriptKey = {say 'From above.'}},
                {x = 1, y = 0, kind = 2, scriptKey = {say 'From below.'}},
                {x = 0, y = 1, kind = 5, event = 100, scriptKey = {say 'A lever.'}}})");
  // From 1, 1 the counter lies to the right with its own sign, yet the press reaches over it to
  // the clerk at 3, 1.
  begin("SHOP", {1, 1});
  EXPECT_EQ(talk(Direction::right), "Welcome.");
  EXPECT_EQ(object(1).facing(), Direction::left);
  EXPECT_TRUE(world->scripts().state().lastTalked().is(2));
  // Two signs share the cell above, and only the one meant for a player standing below it may
  // answer.
  EXPECT_EQ(talk(Direction::up), "From below.");
  // Until event 100 is set the lever keeps silent, and the press falls through to the text of the
  // furniture itself.
  EXPECT_THAT(talk(Direction::left), testing::Not(testing::AnyOf("", "A lever.")));
  world->events().set(100);
  EXPECT_EQ(talk(Direction::left), "A lever.");
}

TEST_F(Gen2Presses, ABallOrAHiddenItemIsTakenOnceAndStaysWhenThePackIsFull) {
  addMap("YARD", {"..", ".."}, R"(
    objects = {{x = 1, y = 0, sprite = 'SPRITE_VOSK_BALL', eventFlag = 100, itemball = {item = 1, quantity = 2}}},
    bgEvents = {{x = 0, y = 1, kind = 7, hiddenItem = {event = 101, item = 1}}})");
  begin("YARD", {0, 0});
  Bag bag(save(), game.data());
  // A full stack of the very item on offer leaves no room for one more, so both finds are refused
  // and must keep their flags clear.
  bag.add("POTION", Bag::STACK);
  for (const Direction way : {Direction::right, Direction::down}) EXPECT_THAT(talk(way), HasSubstr("is full"));
  // Only the hidden item is counted here; the ball is an object and is not in this list.
  EXPECT_EQ(world->presses().unfoundItems().size(), 1u);

  bag.remove("POTION", Bag::STACK);
  for (const Direction way : {Direction::right, Direction::down}) {
    EXPECT_EQ(talk(way), "ORVO found POTION! / ORVO put the POTION in the ITEM POCKET.");
    EXPECT_EQ(talk(way), "");
  }
  // The ball holds two and the hidden item one, so 3 also shows that the second presses added
  // none.
  EXPECT_EQ(bag.count("POTION"), 3);
  EXPECT_TRUE(world->events().get(100) && world->events().get(101));
}

TEST_F(Gen2Presses, TheSeamsTakeAPressAndOneThatRaisesCostsOnlyThatPress) {
  addMap("YARD", {"..", ".."}, "objects = {{x = 1, y = 0, sprite = 'SPRITE_BOY', scriptKey = {say 'Hello.'}}}");
  begin("YARD", {0, 0});
  int ticks = 0;
  // The seams are set on the class and not on this world, and the tick hook holds a reference to
  // the local ticks, so they have to be replaced before the test ends.
  World::seams() = {.worldTick = [&](World&) { ticks++; },
                    .talkTo = [&](World&, const Npc& npc) { return npc.is(object(1)); }};
  EXPECT_EQ(talk(Direction::right), "");
  EXPECT_EQ(ticks, 2);
  // The error must not leave the press: it is used up without a text, and the next one works again
  // once the seams are emptied.
  World::seams() = {.interact = [](World&) -> bool { throw Error("no"); }};
  EXPECT_EQ(talk(Direction::right), "");
  World::seams() = {};
  EXPECT_EQ(talk(Direction::right), "Hello.");
}

TEST_F(Gen2Presses, AQuestionStandsOverItsTextAndTheBoxesGoWithTheScript) {
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  // The branch of iffalse does not return to the rows below it, so after n the texts end with
  // Pity. and Good. is not reached.
  const std::string rows = R"({op = 'voskpic', species = 12}, say 'This one?', row 'yesorno',
    {op = 'iffalse', script = {say 'Pity.'}}, row 'waitbutton', say 'Good.')";
  EXPECT_EQ(run(rows, "n"), "This one? / Pity.");
  EXPECT_EQ(run(rows, "y"), "This one? / Good.");
  game.lua("world.vm:start{" + rows + "}");
  step(60);
  // The picture, the text and the question are all open at once, since the question has had no
  // answer yet.
  EXPECT_EQ(game.stack().count(), 3);
  EXPECT_EQ(settle("n"), "Pity.");
}

TEST_F(Gen2Presses, AScriptThatRaisesBehindATextIsLoggedAndFreesThePlayer) {
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  // The cry comes only after a text has been closed, so the error rises while the script is being
  // resumed and not in the call that started it.
  Table(game.lua("return world.vm")).set("cryFn"_n, ModCode::ours([](const Values&) -> Values {
                                           throw Error("hoarse");
                                         }));
  const LogWatch log;
  EXPECT_EQ(run("{op = 'voskpic', species = 12}, say 'Listen.', row('cry', 1, 0), say 'Never.'"), "Listen.");
  EXPECT_THAT(log.lines(), Contains(HasSubstr("hoarse")));
  // A script that was left running would still hold the player in place.
  walk("r");
  EXPECT_EQ(where(), "YARD 1 0");
}

TEST_F(Gen2Presses, AWorldThatIsReleasedFromInsideAHookRunsNoFurtherRow) {
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  // The release happens while the script machine is in the middle of a row, so the machine must
  // stop by itself when the hook returns.
  world->scripts().vm()->face().set("cryFn"_n, action([&] { world->release(); }));
  const Function keptByAMod(game.lua("return world.vm.readVarFn"));
  world->startScript(record("row('pause', 1), row('cry', 1, 0), say 'Never.'"));
  world->play([&](Sequence& then) {
    world->wait(then, 10);
    then.say("Nor this.");
  });
  // Twenty frames outlast both the pause of 1 and the wait of 10, so either text would be on the
  // stack by now if the release had not stopped it.
  step(20);
  world.reset();
  EXPECT_EQ(game.stack().count(), 0);
  // A mod may hold on to a function longer than the world lives; calling it then has to raise an
  // error and not reach into the destroyed world.
  EXPECT_THROW(keptByAMod({1}), Error);
}

}  // namespace
}  // namespace kirvane::gen2
