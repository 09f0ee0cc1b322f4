/*
 * Drives the species catalogue from the list through its choices to the data pages, and checks
 * what is listed, offered, told and printed. The fixture fills the save with one species that is
 * seen, one that is owned and one that is both, which the tests then look up by row. Presses go in
 * as strings of buttons, and results are read from the top screen, the stack's size and the told
 * log. The edition and the screen overrides outlive a test, so the destructor puts them back.
 */
#include "core/GameVersion.h"
#include "support/PartyTest.h"
#include "support/PlainArt.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {
namespace {

class Catalogue : public PartyTest {
 protected:
  Catalogue() {
    // RIPPLIN is owned without being marked as seen, so the counts must cope with that. The map is
    // replaced by a stub that tells which species' nest was asked for.
    game.lua(
        R"(game.save.voskdex = {seen = {KINDLET = true, SPRIGGLE = true}, owned = {SPRIGGLE = true, RIPPLIN = true}}
      game.data.screens = {TownMap = function(game, options) tell('nest', options.nestSpecies) return {} end})");
    // Comes after the stub is set, so that a screen looked up earlier cannot stand in for it.
    Screens::invalidate();
  }
  ~Catalogue() override {
    GameVersion::set("oxa");
    Screens::invalidate();
  }
  std::string rows(int count) {
    std::string all;
    for (int row = 1; row <= count; row++) {
      // Rows count from 1, and the list must be the top screen. A star stands for the ball of an
      // owned species.
      const ListMenuItem item = objectOf<ListMenu>(top())->items().at(row);
      all += item.label() + (item.ball() ? "*;" : ";");
    }
    return all;
  }
};

TEST_F(Catalogue, ListsWhatIsKnownByItsNumber) {
  // Without its number KINDLORN drops out altogether: 0005 is missing and 7 numbers give 6 rows,
  // while unseen species that have a number keep a row of dashes.
  game.lua("game.data.kirvane.KINDLORN.dex = nil game.data.constants.dexDigits = 4 game.data.constants.dexSize = 7");
  const Table list = open("VoskdexMenu");
  EXPECT_EQ(list.table("items"_n).length(), 6);
  EXPECT_EQ(rows(6), "0001 SPRIGGLE*;0002 -----;0003 -----;0004 KINDLET;0006 -----;0007 RIPPLIN*;");
  // SEEN counts whoever is seen or owned: KINDLET, SPRIGGLE and RIPPLIN make 3.
  EXPECT_EQ(list.get("footer"_n).text(), "SEEN   3  OWN   2");
}

TEST_F(Catalogue, OffersItsChoicesOnKnownSpeciesOnly) {
  struct Case {
    std::string presses, top, told;
    int screens;
  };
  // An unknown row opens nothing. On a known one the choices run data, cry, nest, and up from the
  // first wraps to the last, which leaves the catalogue. The cry keeps its choices open, so a
  // second A cries again, and B shuts just the choices.
  for (const Case& c :
       {Case{"dA", "VoskdexMenu", "", 1}, Case{"AA", "DexEntryMenu", "SPRIGGLE", 2},
        Case{"dddAdAA", "", "KINDLET, Press_AB, KINDLET", 2}, Case{"AddA", "TownMap", "nest SPRIGGLE", 2},
        Case{"AB", "VoskdexMenu", "", 1}, Case{"AuA", "", "left @0", 0}, Case{"B", "", "left @0", 0}}) {
    SCOPED_TRACE(c.presses);
    open("VoskdexMenu", {Table::make({{"onCancel"_n, teller("left")}})});
    press(c.presses);
    EXPECT_EQ(top().get("screenId"_n).text(), c.top);
    EXPECT_EQ(game.stack().count(), c.screens);
    EXPECT_THAT(told(), testing::EndsWith(c.told));
  }
}

TEST_F(Catalogue, TheThirdEditionPrintsAPage) {
  GameVersion::set("corsel");
  open("VoskdexMenu");
  press("A");
  // The box of choices must end exactly at the bottom edge of the screen, however many rows this
  // edition gives it.
  EXPECT_EQ(top().get("ty"_n).integer() + top().get("th"_n).integer(), TileBox::ROWS);
  press("uuA");
  EXPECT_THAT(readText(), testing::StartsWith("Printed SPRIGGLE's data! Saved as prints/dex_SPRIGGL"));
  EXPECT_EQ(top().get("screenId"_n).text(), "VoskdexMenu");
}

TEST_F(Catalogue, APageTellsAllOnlyOfWhatIsOwned) {
  // The count is that of the pages: 2 for an owned species, 1 for one merely seen, unless
  // forceOwned asks for the full entry.
  for (const auto& [argument, pages] : {std::pair{"'SPRIGGLE'", 2},
                                        {"'KINDLET'", 1},
                                        {"{'KINDLET', forceOwned = true}", 2},
                                        {"{species = 'KINDLET'}", 1}}) {
    SCOPED_TRACE(argument);
    open("DexEntryMenu", {game.lua(std::string("return ") + argument), teller("done")});
    told();
    // B turns to the last page without closing the entry; the A after it closes.
    press(std::string(pages - 1, 'B'));
    EXPECT_EQ(game.stack().count(), 1);
    press("A");
    EXPECT_EQ(told(), "done @0");
  }
  // Forcing the full entry must not enter KINDLET as owned in the save.
  EXPECT_TRUE(Save(game.save()).owned().get("KINDLET"_n).absent());
}

TEST_F(Catalogue, Looks) {
  const PlainArt art;
  // The raw string leaves the escapes to Lua, so the text holds real control characters and ends
  // in blank lines and a page with nothing on it.
  game.lua(R"(local entry = game.data.kirvane.KINDLORN.dexEntry
    entry.heightM, entry.weightKg, entry.text = 0.7, 12, 'OWN_TEXT'
    game.data.text.OWN_TEXT = 'One\vtwo\n\n\f\n')");
  open("VoskdexMenu");
  std::vector<PixelData> pictures{frame()};
  press("dddA");
  pictures.push_back(frame());
  for (const char* argument : {"'SPRIGGLE'", "'KINDLET'", "{'KINDLORN', forceOwned = true}"}) {
    open("DexEntryMenu", {game.lua(std::string("return ") + argument)});
    pictures.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/catalogue"));
}

}  // namespace
}  // namespace kirvane
