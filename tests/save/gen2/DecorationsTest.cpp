/*
 * Checks bedroom decorating from ownership to what the room shows. Event flags decide which rows
 * the menu offers, a choice goes through the fixture's choose into the placement, and the
 * placement decides the map blocks and figures. The placement is a live view of the save, so a
 * change made through it can be read back from the save. A row that a mod puts into the data takes
 * part in the same steps.
 */
#include "save/gen2/Decorations.h"

#include "support/Lua.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;
using Slot = Decorations::Slot;
using Side = Decorations::Side;

class Bedroom : public testing::Test {
 protected:
  // What the menu prints, after a star if the room has changed.
  std::string choose(int id, std::optional<Side> side = {}) {
    const auto [changed, pages] = decorations.apply(placed, id, side);
    // Runs after apply, so the ornament already stands on its new side when its old copy is taken
    // off the other.
    if (side) Decorations::clearOtherSide(placed, id, *side);
    std::string told = changed ? "*" : "";
    for (const std::string& page : pages) told += page + "|";
    return told;
  }

  // SPARKY must show up in the poster and doll names, while WRONG must not: item 23 keeps its own
  // spelling, TWIDDLER, whatever the species is called.
  Table data = literal("{ kirvane = { BRAMBLIT = { name = 'SPARKY' }, TWIDDLER = { name = 'WRONG' } } }");
  Decorations decorations{data};
  Save save{Table::make()};
  EventFlags events{save};
  Decorations::Placement placed = Decorations::state(save);
};

TEST_F(Bedroom, NamesAreSpelledByType) {
  for (const auto& [id, name] : {std::pair{2, "QUILTED BED"},
                                 {8, "TARN CARPET"},
                                 {16, "MAP OF NEVRA"},
                                 {17, "SPARKY POSTER"},
                                 {23, "TWIDDLER"},
                                 {26, "BIG DOZMUND"},
                                 {30, "SPARKY DOLL"},
                                 {53, ""},
                                 {-1, ""}})
    EXPECT_EQ(decorations.name(id), name);
}

TEST_F(Bedroom, TheMenuListsWhatIsOwned) {
  EXPECT_TRUE(decorations.rows(events, Decorations::CATEGORIES[1]).empty());
  for (int flag : {6, 7, 40, Decorations::SECOND_TROPHY_FLAG}) EXPECT_TRUE(decorations.giveFlag(events, flag));
  EXPECT_FALSE(decorations.giveFlag(events, 45) || decorations.giveFlag(events, -1) || decorations.give(events, 53));
  EXPECT_TRUE(events.get(682) && events.get(719) && events.get(718));

  std::vector<std::pair<std::string, std::vector<int>>> menus;
  for (const auto& category : decorations.ownedCategories(events))
    menus.emplace_back(category.label, decorations.rows(events, category));
  // Owned items come first and two closing rows follow, such as 6, which puts the carpet away, and
  // 0. Categories with nothing owned are left out.
  EXPECT_EQ(menus, (decltype(menus){{"CARPET", {9, 10, 6, 0}}, {"ORNAMENT", {52, 29, 0}}, {"BIG DOLL", {26, 25, 0}}}));
}

TEST_F(Bedroom, ASlotHoldsOneThing) {
  EXPECT_EQ(spelled(save), spelled(literal("{ decorations = { bed = 2, poster = 16 } }")));
  EXPECT_EQ(choose(2), "That's already set\nup.|");
  EXPECT_EQ(choose(6), "There's nothing to\nput away.|");
  EXPECT_EQ(choose(7), "*Set up the\nROWAN CARPET.|");
  EXPECT_EQ(choose(8), "*Put away the\nROWAN CARPET|and set up the\nTARN CARPET.|");
  EXPECT_EQ(choose(1), "*Put away the\nQUILTED BED.|");
  EXPECT_EQ(choose(Decorations::CANCEL) + choose(99), "");
  // An emptied slot holds 0 and is not removed, as the bed shows.
  EXPECT_EQ(spelled(Decorations::state(save)), spelled(literal("{ bed = 0, carpet = 8, poster = 16 }")));
}

TEST_F(Bedroom, AnOrnamentStandsOnOneSideOnly) {
  EXPECT_TRUE(decorations.asksForSide(30) && decorations.asksForSide(29) && !decorations.asksForSide(26));
  EXPECT_EQ(choose(30), "");
  choose(30, Side::right);
  choose(30, Side::left);
  EXPECT_EQ(std::pair(placed.in(Slot::leftOrnament), placed.in(Slot::rightOrnament)), std::pair(30, 0));
  // Only the same ornament is cleared from the other side, so 30 stays on the left when 51 goes to
  // the right.
  choose(51, Side::right);
  EXPECT_EQ(std::pair(placed.in(Slot::leftOrnament), placed.in(Slot::rightOrnament)), std::pair(30, 51));
}

TEST_F(Bedroom, TheMapShowsWhatIsPlaced) {
  using Block = Decorations::Block;
  using Figure = Decorations::Figure;
  for (int id : {7, 13, 26}) choose(id);
  choose(31, Side::left);
  // No decoration has id 77, so the console must get a figure without a sprite, just like the
  // empty right side.
  placed.put(Slot::console, 77);
  // The carpet covers four blocks, here 8, 9, 10 and 9, listed after the single blocks of the
  // other items.
  EXPECT_THAT(decorations.tiles(placed), ElementsAre(Block{0, 2, 0x1b}, Block{3, 2, 0x21}, Block{3, 0, 0x1f},
                                                     Block{0, 0, 8}, Block{0, 1, 9}, Block{1, 1, 10}, Block{2, 1, 9}));
  EXPECT_THAT(decorations.visibility(placed),
              ElementsAre(Figure{0, 1857, {}}, Figure{1, 1858, 0x34}, Figure{2, 1859, {}}, Figure{3, 1860, 0x33}));
  EXPECT_TRUE(Decorations::posterVisible(placed));
  for (int id : {1, 6, 11, 15}) choose(id);
  EXPECT_TRUE(decorations.tiles(placed).empty());
  EXPECT_FALSE(Decorations::posterVisible(placed));
}

TEST_F(Bedroom, AModsRowCountsEverywhereAndTheOthersStayOurs) {
  // The row is added after decorations was built, so the lookup has to read the shared table at
  // the time of the call.
  data.set("gen2Decorations"_n,
           literal("{ ['deco:3'] = { type = 1, name = 'HAMMOCK', action = 'SET_UP_PLANT', flag = 9, sprite = 5 } }"));
  decorations.give(events, 3);
  EXPECT_TRUE(events.get(9));
  EXPECT_EQ(choose(3), "*Set up the\nHAMMOCK.|");
  // The action decides the place, not the type: the hammock takes block 3, 2, where item 13 stands
  // in the test above.
  EXPECT_EQ(decorations.tiles(placed)[1], (Decorations::Block{3, 2, 5}));
  EXPECT_EQ(decorations.name(2), "QUILTED BED");
}

}  // namespace
}  // namespace kirvane::gen2
