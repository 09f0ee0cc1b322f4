/*
 * Plays scenes, whose bodies are plain C++ functions that wait in the middle for texts, walks,
 * pauses and menus, against a small world. The fixture makes a body the talk of one object and
 * opens it with a callback that notes 'done', so told() shows when, and how often, the talk was
 * handed back. Meanwhile read(), step() and settle() move the world on. The last tests look up
 * text lines: the dataset goes first, then a built-in copy, then the label itself.
 */
#include "script/Scene.h"

#include <gmock/gmock.h>

#include "core/Data.h"
#include "script/Lines.h"
#include "script/MapScripts.h"
#include "support/Logged.h"
#include "support/Practice.h"
#include "support/TestWorld.h"
#include "ui/widgets/Menu.h"

namespace kirvane {
namespace {

struct SceneTest : testing::Test, TestWorld {
  SceneTest() {
    // The girl stands at (2,3), right in front of a player at (3,3) who looks left, so a press of
    // A reaches her.
    addObject("TOWN", "name = 'GIRL', text = 'TEXT_GIRL', x = 2, y = 3");
    enter("TOWN", {3, 3}, Direction::left);
  }
  void talk(Scene::Body body) {
    MapScripts::attachBase("TOWN", Table::make({{"talk"_n, Table::make({{"TEXT_GIRL"_n, Scene::talk(body)}})}}));
    world.showMapText("TEXT_GIRL", world.npcByIndex(1), Function(lua("return function() tell('done') end")));
  }
};

TEST_F(SceneTest, ThePlayerIsNotFreeForOneStepBetweenItsWaits) {
  bool over = false;
  talk([&](Scene& scene) {
    scene.say("One");
    scene.walk(scene.npc(), walkOf({{Direction::left}, {Direction::down, 2}}));
    scene.pause(3);
    scene.warp("HOUSE", {3, 3});
    scene.say("Two");
    over = true;
  });
  EXPECT_EQ(read(), "One|Two");
  EXPECT_TRUE(over);
  EXPECT_EQ(told(), "done");
}

TEST_F(SceneTest, AFailureIsLoggedClosesWhatWasOpenAndEndsTheTalkOnce) {
  talk([](Scene& scene) {
    scene.open(Table::make());
    scene.say("One");
    throw Error("the girl has tripped");
  });
  // The body throws once "One" has been read. A single 'done' shows that the talk is not ended
  // twice, and isIdle() that the opened screen is gone.
  EXPECT_EQ(read(), "One");
  EXPECT_EQ(timesLogged("scene on TOWN: the girl has tripped"), 1);
  EXPECT_EQ(told(), "done");
  EXPECT_TRUE(isIdle());
  EXPECT_FALSE(world.inScene());
}

TEST_F(SceneTest, ItGoesOnBehindATalkThatItHasEndedAndTheRunnerStaysIdle) {
  talk([](Scene& scene) {
    scene.endTalk();
    scene.choose({"TEA"});
  });
  EXPECT_EQ(told(), "done");
  EXPECT_FALSE(world.runner().isRunning());
  EXPECT_TRUE(world.inScene());
  read();
  // The body returns only after its menu closes. Nothing new is told then, since endTalk() has
  // already called back.
  EXPECT_EQ(told(), "");
  EXPECT_FALSE(world.inScene());
}

TEST_F(SceneTest, AModsTalkThatShowsOnlyAMenuCountsAsAScene) {
  globals.set("menu"_n, Held<Menu>::make(*this, Table::list({MenuItem::make("TEA")})).face());
  addScripts("TOWN", "talk = {TEXT_GIRL = function(game) game.stack:push(menu) end}");
  press(Button::a);
  EXPECT_TRUE(world.inScene());
  read();
  step();
  EXPECT_FALSE(world.inScene()) << "though it never said that it was done";
}

TEST_F(SceneTest, LeavingTheOverworldEndsItAtOnce) {
  const auto held = std::make_shared<int>();
  // The body captures a weak pointer because the attached talk keeps the body alive. The only
  // second owner is then the local `mine`, which lives as long as the body waits.
  talk([weak = std::weak_ptr(held)](Scene& scene) {
    const auto mine = weak.lock();
    scene.say("One");
    scene.setFlag("WENT_ON");
  });
  const Function close(stack().top().get("onDone"_n));
  enter("HOUSE", {3, 3});
  // Down from 2 to 1: leaving the map has destroyed the waiting body's locals at once.
  EXPECT_EQ(held.use_count(), 1);
  // A late close of the old box must not wake the body, or WENT_ON would be set.
  close({});
  EXPECT_TRUE(lua("return game.save.flags.WENT_ON").absent());
  EXPECT_FALSE(world.inScene());
}

TEST_F(SceneTest, AMenuGivesItsRowOrNothing) {
  std::vector<std::optional<int>> chosen;
  talk([&](Scene& scene) {
    for (int round = 0; round < 2; round++) chosen.push_back(scene.choose({"TEA", "MILK"}));
  });
  // Rows count from 0: down and A give row 1, and B in the second round gives nothing.
  for (Button button : {Button::down, Button::a, Button::b}) press(button);
  EXPECT_THAT(chosen, testing::ElementsAre(1, std::nullopt));
}

TEST_F(SceneTest, APauseLetsTheOneBeforeItRunOut) {
  world.showBubble(world.player(), 5, Function(lua("return function() tell('bubble') end")));
  talk([](Scene& scene) { scene.pause(5); });
  // 5 steps of bubble and then 5 of pause; side by side they would take just 5.
  EXPECT_EQ(settle(), 10);
  EXPECT_EQ(told(), "bubble done");
}

TEST_F(SceneTest, AStepHookThatWaitsHasTakenTheStep) {
  const Function hook = Scene::cellHook([](Scene& scene, Cell cell) {
    if (cell.x == 2) scene.say("One");
    return cell.x == 1;
  });
  // At x = 2 the body is still waiting in say() when the hook must answer, so the step counts as
  // taken, though the body would return false later.
  for (int x : {0, 1, 2}) EXPECT_EQ(hook({face(), world.face(), x, 0})[0].truthy(), x > 0);
}

TEST(Lines, TheBuiltInCopiesAreTheCartridgesOwnLines) {
  const Table data = practice::dataset(), empty = Table::make();
  for (const char* label : {"_NurseWelcomeText", "_LabTulmText", "_WaitsInBoxText", "_LabScientist1Text"})
    EXPECT_EQ(Lines::get(empty, label), Data(data).text().get(Value(label)).text());
  EXPECT_EQ(Lines::get(empty, "_NoSuchText"), "_NoSuchText");
}

TEST(Lines, AnyLabelOfTheDatasetGoesBeforeACopy) {
  practice::mount();
  const Table data = Table::make({{"text"_n, Table::make({{"_OtherText"_n, "Theirs, {NUM}"}})}});
  // The second label wins although the first has a built-in copy: the dataset is searched for each
  // label before a copy is used.
  EXPECT_EQ(Lines::first(data, {"_NurseAskText", "_OtherText"}), "Theirs, {NUM}");
  EXPECT_THAT(Lines::first(data, {"_NoSuchText", "_NurseAskText"}), testing::HasSubstr("tuck"));
  EXPECT_EQ(Lines::get(data, "_OtherText", {7}), "Theirs, 7");
}

}  // namespace
}  // namespace kirvane
