// Healing houses, shops, computers and the counters of steps, in the practice world.
#include <gmock/gmock.h>

#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "support/Practice.h"
#include "support/TestWorld.h"
#include "ui/Screens.h"
#include "ui/widgets/Menu.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::Not;

// Walks a player through the practice world by button presses and checks what healing, poison,
// repel, shops, computers and slot machines leave behind. Tests set up the state through the save
// and Lua, enter a map, press buttons, and then compare texts, menu labels or the save itself.
// Some put fake screens into game.data.screens that report through tell, so what Screens holds is
// dropped both before and after a test, and no fake reaches the next one.
struct FieldTest : testing::Test, TestWorld {
  FieldTest() : TestWorld(practice::dataset()) { Screens::invalidate(); }
  ~FieldTest() override { Screens::invalidate(); }

  // The returned Monster and the party's entry share their state, so a test can go on reading hp
  // and status from it after the game has healed or poisoned the party.
  Monster poisoned(const char* species, int hp) {
    Monster monster = Kirvane::make(data(), species, 10);
    monster.hp(hp);
    monster.status("PSN");
    Save(save()).party().append(monster);
    return monster;
  }
  // Presses this until a menu is on top, and gives its labels.
  std::string menuAfter(Button button) {
    // The limit of 500 keeps a menu that never opens from hanging the test; the Lua below then
    // fails or gives other labels.
    for (int i = 0; i < 500 && !objectOf<Menu>(stack().top()); i++) press(button);
    return lua("local all = {} for i, item in ipairs(game.stack:top().items) do all[i] = item.label end "
               "return table.concat(all, '|')")
        .text();
  }
  // A step that may end in a text.
  std::string pace() {
    // The column picks the side, so the player goes to and fro between two cells: from x = 8 right
    // to 9, then from 9 left to 8.
    world.player().face(world.player().cell().x % 2 ? Direction::left : Direction::right);
    press(world.player().facing() == Direction::left ? Button::left : Button::right, 16);
    return read();
  }
};

TEST_F(FieldTest, TheNurseHealsAndWhoeverBlacksOutWakesAtHerCounter) {
  Monster first = poisoned("PECKIT", 3), second = poisoned("NIBBIN", 0);
  enter("SORVALE_VOSKCENTER", {7, 3}, Direction::up);
  world.rememberOutdoor("SORVALE_CITY", {7, 8});
  // The player is idle before the first press, so i == 0 lets that one through. A starts the talk
  // and B turns the offer down, which is why the 3 hp stay as they are.
  for (int i = 0; i < 1000 && (i == 0 || !isIdle()); i++) press(i == 0 ? Button::a : Button::b);
  EXPECT_EQ(first.hp(), 3);

  press(Button::a);
  for (int i = 0; i < 1000 && world.face().get("healAnim"_n).absent(); i++) press(Button::a);
  step(31);
  // Two balls for a party of two: the fainted NIBBIN is counted as well.
  EXPECT_EQ(lua("return ow.healAnim.balls").integer(), 2);
  EXPECT_THAT(read(), HasSubstr("Take care"));
  EXPECT_EQ(second.hp(), second.maxHp());
  EXPECT_EQ(first.status(), std::nullopt);

  enter("WISKET_TOWN", {8, 7});
  world.rememberOutdoor("WISKET_TOWN", {5, 5});
  // Three poison steps are already counted, so the next one is the fourth and takes the last hit
  // point of the last monster standing.
  lua("game.save.party[1].hp = 0 game.save.party[2].hp = 1 game.save.party[2].status = 'PSN' game.save.poisonSteps = "
      "3");
  EXPECT_THAT(pace(), HasSubstr("ran|for help"));
  EXPECT_EQ(where(), "SORVALE_VOSKCENTER 7,3 down");
  // WISKET_TOWN was remembered in the meantime, yet waking at the counter brings back the town
  // that belongs to this healing house. Otherwise its door would lead out to the wrong place.
  EXPECT_EQ(lua("return ow.lastOutdoor.id").text(), "SORVALE_CITY");
  EXPECT_EQ(Save(save()).money(), 1500);
  EXPECT_EQ(first.hp(), first.maxHp());
}

TEST_F(FieldTest, PoisonBitesEveryFourthStepAndRepelAndDayCareCountEach) {
  const Monster weak = poisoned("PECKIT", 1), strong = poisoned("NIBBIN", 9);
  lua("game.save.repelSteps = 2 game.save.daycare = {mon = {}, steps = 5}");
  enter("WISKET_TOWN", {8, 7});
  EXPECT_EQ(pace(), "");
  EXPECT_THAT(pace(), HasSubstr("spray"));
  EXPECT_EQ(pace(), "");
  // The fourth step takes PECKIT from 1 to 0, which also clears its status, and NIBBIN from 9 to
  // 8. As NIBBIN still stands, nobody blacks out.
  EXPECT_THAT(pace(), testing::AllOf(HasSubstr("PECKIT"), Not(HasSubstr("ran for"))));
  EXPECT_EQ(weak.status(), std::nullopt);
  EXPECT_EQ(strong.hp(), 8);
  EXPECT_TRUE(
      lua("return game.save.daycare.steps == 9 and game.save.repelSteps == 0 and ow.poisonFlash ~= nil").isTrue());
}

TEST_F(FieldTest, ADoorStillOpensAfterANoticeOnItsStep) {
  // With one step left, the repel wears off on the very step that reaches the door, so the notice
  // and the warp fall together.
  lua("game.save.repelSteps = 1");
  enter("WISKET_TOWN", {5, 6}, Direction::up);
  press(Button::up);
  EXPECT_THAT(read(), HasSubstr("spray"));
  EXPECT_EQ(world.map().id(), "OXAS_HOUSE");
}

TEST_F(FieldTest, TheSafariClockRunsOnlyInThePark) {
  lua("game.data.field.safari = {stepMaps = {'CRESS_LANE'}, exit = {map = 'WISKET_TOWN', x = 9, y = 7}}"
      "game.save.safari = {balls = 3, steps = 2}");
  enter("WISKET_TOWN", {8, 7});
  // This step must not count: if it did, the whistle would already come on the first step in
  // CRESS_LANE instead of the second.
  pace();
  enter("CRESS_LANE", {10, 4});
  EXPECT_EQ(pace(), "");
  EXPECT_THAT(pace(), HasSubstr("A whistle"));
  EXPECT_EQ(where(), "WISKET_TOWN 9,7 down");
  EXPECT_TRUE(save().get("safari"_n).absent());
}

TEST_F(FieldTest, TheClerkOpensTheShopAcrossTheCounter) {
  enter("SORVALE_MART", {8, 6});
  const Entity clerk = world.npcByIndex(1);
  for (Direction side : DIRECTIONS) {
    // Picks a side where the counter borders the clerk and puts the player two cells away, with
    // the counter between them.
    if (!world.map().isCounterCell(clerk.cell().toward(side))) continue;
    world.player().place(clerk.cell().toward(side, 2));
    world.player().faceToward(clerk);
  }
  EXPECT_EQ(menuAfter(Button::a), "BUY|SELL|QUIT");
  press(Button::b);
  read();
  EXPECT_FALSE(clerk.get("frozen"_n).truthy());
}

TEST_F(FieldTest, AHealingHousesComputerOffersMoreThanThePlayersOwn) {
  lua(R"(local function screen(name) return function(_, options) tell(name .. tostring(options and options.direct)) return {} end end
         game.data.screens = {BoxMenu = screen('boxes '), PlayerPC = screen('items ')}
         game.save.flags.EVENT_HAS_VOSKDEX = true)");
  auto standBefore = [&](const std::string& mapId) {
    // The computer's cell comes from the data, so the test holds wherever the map has it; the
    // player stands below and looks up at it.
    const Cell computer = Cell::of(Table(lua("return game.data.field.hiddenExtras.pcTiles." + mapId + "[1]")));
    enter(mapId, computer.toward(Direction::down), Direction::up);
  };
  standBefore("SORVALE_VOSKCENTER");
  EXPECT_EQ(menuAfter(Button::a), "KIRVANE BOXES|ARLO's PC|TOBRIN's PC|LOG OFF");
  press(Button::a);
  EXPECT_EQ(told(), "boxes nil");
  standBefore("OXAS_ATTIC");
  for (int i = 0; i < 100; i++) press(Button::a);
  // At home the player's own screen opens without a menu in between, and is told so by direct =
  // true.
  EXPECT_EQ(told(), "items true");

  // The hook changes the list before it hands it on, so MAIL ends up above the entries that the
  // game lists.
  hooks->wrap("ui.pc.items", lua(R"(return function(next, game, items)
    table.insert(items, 1, {label = 'MAIL'})
    return next(game, items)
  end)"));
  standBefore("SORVALE_VOSKCENTER");
  EXPECT_EQ(menuAfter(Button::a), "MAIL|KIRVANE BOXES|ARLO's PC|TOBRIN's PC|LOG OFF");
}

TEST_F(FieldTest, ASlotMachineTakesCoinsFromTheCaseAndOneSeatIsLucky) {
  lua(R"(game.data.screens = {SlotMachine = function(_, options) tell(tostring(options.lucky)) return {} end}
         game.data.field.slotMachines = {SORVALE_VOSKCENTER = {{x = 4, y = 3}, {x = 5, y = 3}}})");
  Screens::invalidate();
  auto playAt = [&](int x) {
    enter("SORVALE_VOSKCENTER", {x, 4}, Direction::up);
    // Counts from 1 in the order of the list above: the seat at x = 4 is the first and gets false,
    // the one at x = 5 the second and gets true.
    lua("ow.luckySlot = 2");
    press(Button::a);
    return read();
  };
  EXPECT_THAT(playAt(4), testing::HasSubstr("It eats coins"));
  lua("game.save.inventory.COIN_CASE = 1");
  EXPECT_THAT(playAt(4), testing::HasSubstr("rattle"));
  lua("game.save.coins = 1");
  playAt(4);
  playAt(5);
  EXPECT_EQ(told(), "false true");
}

}  // namespace
}  // namespace kirvane
