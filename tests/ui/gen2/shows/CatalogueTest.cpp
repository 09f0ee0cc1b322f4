/*
 * Tests which species the catalogue lists and in what order, how its search and menu behave, and
 * how it and several cards look. The lists are computed from the game data and the save, so most
 * tests mark species or flags first and then ask again. The picture test collects its shots from
 * several screens and compares them together at the end.
 */
#include "kirvane/gen2/Equipment.h"
#include "kirvane/gen2/Glyphid.h"
#include "ui/gen2/dex/Catalogue.h"
#include "ui/gen2/shows/ShowsTest.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;
using Order = Catalogue::Order;

// Three species are marked as caught and GUSTREL only as seen, a difference the search depends on.
class Gen2Catalogue : public ShowsTest {
 protected:
  Gen2Catalogue() {
    for (const char* species : {"FERNYX", "NIBBIN", "PECKIT"}) save().markVoskdex(species);
    save().markSeen("GUSTREL");
  }
  std::vector<std::string> listed(Order order) { return Catalogue::list(game.data(), save(), order); }
};

TEST_F(Gen2Catalogue, EachOrderEndsAtTheLastSeenAndSkipsUnusedPlaces) {
  EXPECT_THAT(listed(Order::byName), ElementsAre("FERNYX", "GUSTREL", "NIBBIN", "PECKIT"));
  EXPECT_EQ(listed(Order::byNumber).back(), "FERNYX");
  // FINNOCK was never seen but comes before the last seen number, so it is listed as a gap. The
  // order by name has no such gaps.
  EXPECT_THAT(listed(Order::byNumber), testing::Contains("FINNOCK"));
  EXPECT_TRUE(save().seen().get(Value(listed(Order::regional).back())).truthy());
  for (Order order : {Order::regional, Order::byNumber})
    for (const std::string& species : listed(order)) EXPECT_TRUE(Species::of(game.data(), species).index()) << species;
}

TEST_F(Gen2Catalogue, AModsSpeciesFollowsInEveryOrder) {
  game.lua("game.data.kirvane.AARDWICK = {id = 'AARDWICK', name = 'AARDWICK', types = {'FIRE'}}");
  save().markSeen("AARDWICK");
  // Without a number it goes last even by name, where its letters would put it first; a `dex` of 1
  // moves it to the front.
  for (Order order : {Order::regional, Order::byNumber, Order::byName}) EXPECT_EQ(listed(order).back(), "AARDWICK");
  game.lua("game.data.kirvane.AARDWICK.dex = 1");
  EXPECT_EQ(listed(Order::byNumber).front(), "AARDWICK");
}

TEST_F(Gen2Catalogue, ASearchKnowsOnlyTheTypesOfWhatWasCaught) {
  EXPECT_THAT(Catalogue::search(game.data(), save(), "", "FLYING"), ElementsAre("PECKIT"));
  // Both types must fit, so PECKIT drops out once GRASS is asked for as well.
  EXPECT_THAT(Catalogue::search(game.data(), save(), "GRASS", "FLYING"), ElementsAre());
}

TEST_F(Gen2Catalogue, TheOrderIsKeptAndTheLettersNeedTheirFlag) {
  visit("Gen2VoskdexMenu");
  choose("s u A");
  EXPECT_EQ(save().get("lastDexMode"_n).text(), "A-Z");
  save().engineFlag(Glyphid::ENGINE_GLYPHID_DEX, true);
  choose("s d A");
  // The letters open as a screen of their own above the menu. They are not kept as an order, so
  // A-Z is still saved after both are closed.
  EXPECT_EQ(game.stack().count(), 2);
  choose("B B");
  EXPECT_EQ(save().get("lastDexMode"_n).text(), "A-Z");
  EXPECT_EQ(endings, 1);
}

TEST_F(Gen2Catalogue, ANewCatchShowsBothPagesAndNoList) {
  visit("Gen2VoskdexMenu", record("entry = 'NIBBIN'"));
  choose("A");
  EXPECT_EQ(endings, 0);
  choose("A");
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Gen2Catalogue, Pictures) {
  for (int letter : {8, 1, 26, 12}) Glyphid::updateDex(save(), letter);
  // A braced list in a loop needs one type, and the plus makes the first flag an int.
  for (int flag : {+ENGINE_VOSKDEX, Glyphid::ENGINE_GLYPHID_DEX}) save().engineFlag(flag, true);
  for (const char* badge : {"KITEBADGE", "HONEYBADGE", "RIMEBADGE"}) save().player().badges().set(Value(badge), true);
  save().set("lastDexMode"_n, "A-Z");
  const auto show = [&](const char* id, const char* options, std::initializer_list<const char*> steps) {
    // Drops the screen of the previous call, which is still open because these steps need not end
    // it.
    game.stack().clear();
    visit(id, record(options));
    for (const char* buttons : steps) {
      choose(buttons);
      shoot();
    }
  };
  show("Gen2VoskdexMenu", "", {"d", "uA", "ddd rA", "BB Srd", "B sdA r", "B suA ddd"});
  show("Gen2TrainerCard", "", {"", "r"});
  show("Gen2GlyphidPrinter", "", {"r"});
  show("Gen2PhotoStudio", "mon = game.save.party[1]", {""});
  show("Gen2Diploma", "", {""});
  show("Gen2TrainerCard", "limitedPlayTime = true", {""});
  // Every shot since the start is compared at once, so adding, removing or reordering a step
  // changes the reference picture.
  EXPECT_TRUE(shotsLookLike("catalogue-and-cards"));
}

}  // namespace
}  // namespace kirvane::gen2
