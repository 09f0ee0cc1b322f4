/*
 * Fills the game with long names, large numbers and full lists, opens each listed screen, presses
 * its buttons and checks that the letters drawn have room. The fixture lengthens the names in the
 * data and fills the save; the test's table then says which screens to open, with which arguments
 * and in which state.
 */
#include "support/Crowding.h"
#include "support/PartyTest.h"

namespace kirvane {
namespace {

class LongestNames : public PartyTest {
 protected:
  LongestNames() {
    lengthenNames(game.data());
    Table all = Table::make(), stored = Table::make();
    for (const char* species : {"KINDLORN", "SPRIGGLE", "PECKIT", "FINNOCK", "BRAMBLIT", "COBBIN"}) {
      all.append(monster(species, 100, "nickname = 'WWWWWWWWWW', status = 'PSN'"));
      stored.append(monster(species, 100, "nickname = 'WWWWWWWWWW'"));
    }
    // The shots give their arguments as Lua source, so `party[1]` there needs this global.
    game.globals.set("party"_n, all);
    with(game.save(), {{"party"_n, all}, {"boxes"_n, Table::list({stored})}, {"currentBox"_n, 1}});
    // The bag stops at 20 items taken from pairs(), whose order isn't defined, so which ones are
    // carried can differ. Each map counts as visited and each species as seen and owned, so that
    // lists drawn from them come out long.
    game.lua(R"(local save = game.save
      save.player.name, save.player.rival, save.player.id, save.money = 'WWWWWWW', 'WWWWWWW', 65535, 999999
      save.inventory, save.bagOrder, save.pcItems = {}, {}, {}
      for id in pairs(game.data.items) do
        if #save.bagOrder < 20 then
          save.inventory[id], save.pcItems[id], save.bagOrder[#save.bagOrder + 1] = 99, 99, id
        end
      end
      save.visited, save.voskdex = {}, {seen = {}, owned = {}}
      for id in pairs(game.data.maps) do save.visited[id] = true end
      for id in pairs(game.data.kirvane) do save.voskdex.seen[id], save.voskdex.owned[id] = true, true end)");
  }
};

TEST_F(LongestNames, FitIntoEveryScreen) {
  constexpr int LONG_ENOUGH = 150;  // for a text to be written out
  // `arguments` is the inside of a Lua table: "party[1], 'SLASH'" gives two arguments, "{}" one
  // empty table.
  struct Shot {
    const char *id, *arguments = "", *buttons = "";
  };
  // Several rows take the same screen further: BagMenu is drawn as opened, after A and after AdA,
  // since a deeper state can show texts of its own.
  for (const Shot& shot : {Shot{"StartMenu"},
                           {"PartyMenu", "{}", "A"},
                           {"PartyMenu", "{tmhm = {move = 'CUT', kind = 'HM'}}"},
                           {"PartyMenu", "{evoStone = 'THUNDER_STONE', itemUse = true}"},
                           {"SummaryMenu", "party[1]"},
                           {"SummaryMenu", "party[1]", "r"},
                           {"BagMenu", "{}"},
                           {"BagMenu", "{}", "A"},
                           {"BagMenu", "{}", "AdA"},
                           {"ShopMenu", "{'POTION', 'ANTIDOTE', 'REPEL'}"},
                           {"ShopMenu", "{'POTION', 'ANTIDOTE', 'REPEL'}", "A"},
                           {"ShopMenu", "{'POTION', 'ANTIDOTE', 'REPEL'}", "AAd"},
                           {"ShopMenu", "{'POTION', 'ANTIDOTE', 'REPEL'}", "AAdA"},
                           {"ShopMenu", "{'POTION', 'ANTIDOTE', 'REPEL'}", "dAAd"},
                           {"BoxMenu"},
                           {"BoxMenu", "", "A"},
                           {"BoxMenu", "", "AA"},
                           {"BoxMenu", "", "dddA"},
                           {"PlayerPC", "{}", "A"},
                           {"PlayerPC", "{}", "AA"},
                           {"PlayerPC", "{}", "dA"},
                           {"VoskdexMenu", "{}"},
                           {"VoskdexMenu", "{}", "A"},
                           {"DexEntryMenu", "'KINDLORN'"},
                           {"TrainerCard"},
                           {"TownMap", "{}"},
                           {"TownMap", "{nestSpecies = 'QUIB'}"},
                           {"FlyMenu"},
                           {"MoveLearnMenu", "party[1], 'SLASH'", "AAAAAAAA"},
                           {"NamingScreen", "{}"},
                           {"OptionsMenu", "{}"},
                           {"OptionsMenu", "{}", "A"},
                           {"BindingsMenu"},
                           {"BindingsMenu", "", "A"},
                           {"PaletteScreen"},
                           {"PaletteScreen", "", "A"},
                           {"ShaderFXScreen", "'main'"},
                           {"HallOfFame"}}) {
    SCOPED_TRACE(std::string(shot.id) + " " + shot.arguments + " " + shot.buttons);
    Values arguments;
    for (const Value& argument : ListOf<Value>(record(shot.arguments))) arguments.push_back(argument);
    open(shot.id, arguments);
    // The wait comes after the buttons, because a text box opened by the last one still has to
    // write itself out; a half-written text would pass too easily.
    press(shot.buttons + std::string(LONG_ENOUGH, '.'));
    // Draws the whole stack, so that boxes lying over the screen are judged along with it.
    EXPECT_TRUE(hasRoomForItsLetters(game.data(), [&] { game.stack().draw(); }));
  }
}

}  // namespace
}  // namespace kirvane
