/*
 * Checks which picture file is chosen for a species, the player and a party icon. The dataset or
 * the caller supplies a path, then a mod's hook may replace it. The tests install one hook at a
 * time and put its context fields into the answer, which shows what the hook was given.
 */
#include "kirvane/Sprites.h"

#include <gmock/gmock.h>

#include "support/Lua.h"
#include "support/TempFolder.h"
#include "support/TestMods.h"

namespace kirvane {
namespace {

class Pictures : public testing::Test {
 protected:
  // Removes the previous wrapper first; otherwise answers would stack up from one loop step to the
  // next.
  void modAnswers(const char* hook, const std::string& body) {
    mods.hooks->removeOwner("mod");
    mods.hooks->wrap(hook, mods.lua("return function(next, path, ctx) " + body + " end"), {}, "mod");
  }

  Table data = literal(R"({kirvane = {PIP = {spriteFront = 'f.png', spriteBack = 'b.png'}, FLAT = {trueColor = 1}},
                           field = {playerPics = {back = 'me.png', demoBack = 'old.png', tobrinBack = 'prof.png'}}})");
  TestMods mods;
};

TEST_F(Pictures, OfASpeciesAreTheDatasetsUnlessAModNamesAnother) {
  EXPECT_EQ(Sprites::path(data, "PIP", Side::back), SpritePath{"b.png"});
  const Table mon = literal("{look = 'shiny'}");
  // An empty string or a number is no path, so the dataset's picture stays. A trueColor that the
  // hook writes into its context is carried into the result.
  for (const auto& [body, expected] :
       {std::pair<std::string, SpritePath>{"return ''", {"f.png"}},
        {"return 5", {"f.png"}},
        {"ctx.trueColor = true return ctx.species .. ctx.side .. ctx.kind .. ctx.mon.look",
         {"PIPfrontdexshiny", true}}}) {
    modAnswers("kirvane.sprite", body);
    EXPECT_EQ(Sprites::path(data, "PIP", Side::front, "dex", mon), expected) << body;
  }
  modAnswers("kirvane.sprite", "return 'asked'");
  // The hook still answers 'asked', yet a species without a picture gets no path from it. FLAT
  // keeps its colour flag all the same.
  EXPECT_EQ(Sprites::path(data, "NO_SUCH", Side::front), SpritePath{});
  EXPECT_EQ(Sprites::path(data, "FLAT", Side::back), (SpritePath{std::nullopt, true}));
}

TEST_F(Pictures, OfThePlayerShowWhoeverStandsInForThem) {
  const TempFolder package;
  const TempGameFiles files(package.folder());
  EXPECT_EQ(Sprites::playerPath(data, Side::front, {.demo = true}).path, "assets/generated/trainer_card/oxa.png");
  EXPECT_EQ(Sprites::playerPath(data, Side::back).path, "me.png");
  EXPECT_EQ(Sprites::playerPath(data, Side::back, {.demo = true}).path, "old.png");
  // prof.png is not among the game files yet, so the ordinary demo picture stands in. Once written
  // below, it is preferred even when both flags are set.
  EXPECT_EQ(Sprites::playerPath(data, Side::back, {.tobrinDemo = true}).path, "old.png");
  ASSERT_TRUE(Files::game().write("prof.png", "there"));
  EXPECT_EQ(Sprites::playerPath(data, Side::back, {.demo = true, .tobrinDemo = true}).path, "prof.png");

  modAnswers("player.sprite", "return path .. ctx.side .. ctx.kind .. tostring(ctx.demo)");
  // With no options given, the hook sees the front side, the battle kind and no demo.
  EXPECT_EQ(Sprites::playerPic("own:").path, "own:frontbattlefalse");
  EXPECT_EQ(Sprites::playerPath(data, Side::back, {.kind = "hof", .demo = true}).path, "old.pngbackhoftrue");
}

TEST_F(Pictures, OfThePartyMayBeHiddenByAMod) {
  const Table mon = literal("{species = 'PIP'}");
  EXPECT_EQ(Sprites::iconPath(data, mon, "own.png"), "own.png");
  // false hides the icon altogether, while an empty string leaves the caller's path in place.
  for (const auto& [answer, expected] : {std::pair<std::string, std::optional<std::string>>{"false", std::nullopt},
                                         {"''", "own.png"},
                                         {"ctx.species .. ctx.name .. ctx.kind", "PIPbugicon"}}) {
    modAnswers("kirvane.icon", "return " + answer);
    EXPECT_EQ(Sprites::iconPath(data, mon, "own.png", "bug"), expected) << answer;
  }
}

}  // namespace
}  // namespace kirvane
