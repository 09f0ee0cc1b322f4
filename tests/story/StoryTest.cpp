/*
 * Carries a story test from one player action to the moment the player is free again. `talkTo`,
 * `stepTo` and `pressA` each start something and hand over to `playOn`, which presses buttons,
 * answers questions and gathers the text. Battles do not run: the constructor makes the world
 * store them in the Lua global `pushed`, and `endBattle` takes them from there, notes them and
 * reports `battleResult`. The destructor checks the log and the save's toggles after the test
 * body.
 */
#include "story/StoryTest.h"

#include "base/Tables.h"
#include "battle/BattleState.h"
#include "core/Flags.h"
#include "core/GameVersion.h"
#include "inventory/Bag.h"
#include "kirvane/Kirvane.h"
#include "render/font/Font.h"
#include "save/battery/SaveConvert.h"
#include "story/BaseScripts.h"
#include "support/Practice.h"
#include "ui/Screens.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

// Screens and font belong to the whole program, so they are renewed for this test's data. The
// stored battle is what `endBattle` looks for, so a test that replaces `pushBattle` must still set
// `pushed`.
StoryTest::StoryTest(const std::string& edition) : TestWorld(practice::dataset(edition)) {
  Screens::invalidate();
  Font::load(data());
  registerBaseScripts();
  lua("function ow:pushBattle(battle) pushed = battle end");
  lua("game.save.repelSteps = 1e6");
}

// The toggle check comes first, as it needs the active edition, which the last line sets back to
// "oxa" for the next test.
StoryTest::~StoryTest() {
  expectTogglesFitABatterySave();
  EXPECT_THAT(log.lines(), testing::Each(testing::Not(testing::ContainsRegex("\\[(warn|error)"))));
  Screens::invalidate();
  Font::unload();
  GameVersion::set("oxa");
}

// Compares the objects this test has shown or hidden with the battery data of the active edition.
// Toggles whose name is not among that map's objects are passed over; the others need a row.
void StoryTest::expectTogglesFitABatterySave() const {
  const auto set = battery::SaveConvert::loadData(GameVersion::active().id);
  ASSERT_TRUE(set) << set.message();
  for (const auto& [map, toggles] : Save(save()).objectToggles().entries()) {
    for (const Table& object : recordsOf((*set)->mapDef(map.text()).table("objects"_n))) {
      const std::string name = object.get("name"_n).text();
      if (Table(toggles).get(name).absent()) continue;
      EXPECT_GT(std::ranges::count((*set)->toggles, name, &battery::ToggleRow::object), 0)
          << name << " needs a row under [toggles] in ids.txt";
    }
  }
}

bool StoryTest::flag(const std::string& name) const {
  return Flags::get(save(), name);
}

void StoryTest::setFlags(std::initializer_list<const char*> names) {
  for (const char* name : names) Flags::set(save(), name);
}

int StoryTest::held(const std::string& item) const {
  return Bag(save(), data()).count(item);
}

void StoryTest::hand(const std::string& item, int count) {
  ASSERT_TRUE(Bag(save(), data()).add(item, count));
}

// Adds one made-up kind after another until the bag refuses. The common prefix lets `emptyBag`
// take out the ballast and leave real items alone.
void StoryTest::fillBag() {
  for (int kind = 0; kind < 1000 && Bag(save(), data()).add("BALLAST_" + std::to_string(kind));) kind++;
}

void StoryTest::emptyBag() {
  for (const auto& [item, count] : Save(save()).inventory().entries())
    if (item.text().starts_with("BALLAST_")) Bag(save(), data()).remove(item.text());
}

void StoryTest::fillPartyAndBoxes() {
  const Monster filler = Kirvane::make(data(), "NIBBIN", 3);
  // The boxes are tried when the party refuses, so the party fills first and the loop ends when
  // neither has room.
  for (Save own(save()); own.party().add(filler) || own.boxes().deposit(filler);) continue;
}

void StoryTest::addMonster(const std::string& species, int level) {
  const Monster monster = Kirvane::make(data(), species, level);
  stampOT(save(), monster);
  Save(save()).party().append(monster);
}

bool StoryTest::present(const std::string& name) const {
  return std::ranges::any_of(recordsOf<Entity>(world.npcs()), [&](const Entity& npc) { return npc.name() == name; });
}

std::string StoryTest::talkTo(const std::string& name, std::string_view answers) {
  // Plays the scene of the first NPC with this name. A name that is not on the map fails the test
  // and gives no text.
  for (const Entity& npc : recordsOf<Entity>(world.npcs()))
    if (npc.name() == name) {
      world.face().call("talkTo"_n, {npc});
      return playOn(answers);
    }
  ADD_FAILURE() << name << " is not on " << world.map().id();
  return "";
}

void StoryTest::endBattle() {
  const Table battle(globals.get("pushed"_n));
  if (battle.absent()) return;
  // Cleared before `onFinish` is called, so that a battle started by the callback is kept for the
  // next turn and not wiped.
  globals.set("pushed"_n, {});
  const Monster enemy = BattleBasics(battle).enemy().mon();
  battles.push_back(Course(battle).isTrainer()
                        ? battle.get("oppClass"_n).text() + " " + battle.get("partyIndex"_n).shown()
                        : enemy.species() + " " + std::to_string(enemy.level()));
  Function(battle.get("onFinish"_n))({battleResult});
}

// A move passes if its destination is land or water, or if the walker stands still or is in the
// middle of a hop.
void StoryTest::expectNobodyWalksIntoWalls() const {
  const Map map = world.map();
  for (const Table& move : recordsOf(world.scriptMoves())) {
    const Entity walker(move.get("entity"_n));
    const Cell cell = walker.destination();
    EXPECT_TRUE(map.isWalkableCell(cell) || map.isWaterCell(cell) || !walker.moving() || walker.hopHeight())
        << walker.name() << " walks into " << map.id() << " " << cell.x << "," << cell.y;
  }
}

// Each turn ends a waiting battle and checks the walkers before asking whether the player is free,
// so a battle from the last press is not left behind. A scene that has not ended after 20000 turns
// fails the test.
std::string StoryTest::playOn(std::string_view answers) {
  constexpr int LONGEST_SCENE = 20000;
  std::string said;
  Table lastBox;
  for (int steps = 0; steps < LONGEST_SCENE; steps++) {
    endBattle();
    expectNobodyWalksIntoWalls();
    if (isIdle()) return said;
    const Table top = stack().top();
    // A box stays on top for many presses; remembering it keeps its pages from being added again.
    if (objectOf<TextBox>(top) && !top.is(lastBox)) {
      lastBox = top;
      for (const Table& page : recordsOf(top.table("pages"_n)))
        for (int line = 1; line <= page.length(); line++) said += (said.empty() ? "" : " ") + page.get(line).text();
    }
    if (!objectOf<ChoiceBox>(top)) {
      press(Button::a);
      continue;
    }
    // Takes one letter per question: "yn" gives A to the first and B to the second, and anything
    // but 'n' means A. The button is pressed until the box is off the top.
    const bool no = answers.starts_with('n');
    answers.remove_prefix(answers.empty() ? 0 : 1);
    for (int tries = 0; tries < 100 && stack().top().is(top); tries++) press(no ? Button::b : Button::a);
  }
  ADD_FAILURE() << "the player is never free again at " << where() << ", after: " << said;
  return said;
}

std::string StoryTest::stepTo(Direction way, std::string_view answers) {
  // The place of the direction's first letter in "udlr" picks the button, so BUTTONS must keep
  // that order: left is 'l', index 2.
  const Button button = BUTTONS[std::string_view("udlr").find(directionName(way)[0])];
  world.player().face(way);
  hold(button);
  // Lets go as soon as something has begun, or after 10 steps if nothing does.
  stepUntil([&] { return !isIdle(); }, 10);
  release(button);
  return playOn(answers);
}

std::string StoryTest::pressA(std::string_view answers) {
  press(Button::a);
  return playOn(answers);
}

}  // namespace kirvane
