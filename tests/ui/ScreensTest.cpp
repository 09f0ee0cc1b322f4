/*
 * Checks how Screens turns an id into a screen. A builder that a mod puts under `screens` in the
 * game's data comes first; if it fails, or there is none, the built-in or provided builder gets
 * the same arguments, and an id without either raises. build() returns the screen, while push()
 * also puts it on the stack.
 */
#include "ui/Screens.h"

#include "base/Logger.h"
#include "core/Assets.h"
#include "support/WidgetTest.h"
#include "ui/NamingScreen.h"
#include "ui/widgets/Dialogue.h"

namespace kirvane {
namespace {

using testing::ThrowsMessage;

class Registry : public WidgetTest {
 protected:
  void modsHave(const std::string& screens) {
    // Setting the data alone isn't enough, since entries already looked up are remembered; the
    // last test shows a new one ignored until Assets::invalidate().
    game.data().set("screens"_n, record(screens));
    Assets::installLoader();
  }
};

TEST_F(Registry, BuildsTheScreensOfModsAndStampsWhatTheyLeaveOpen) {
  struct Case {
    std::string entry, stamps;
  };
  // An entry is a function or a table with `new`. A screen without a screenId gets the id it was
  // asked for, and isModOptions is taken from the entry unless the screen sets it itself, even to
  // false.
  for (const Case& c :
       {Case{"function(game, a, b) return {screenId = game.save.player.name .. a .. b} end", "ARLO12 nil"},
        Case{"{new = function() return {} end, isModOptions = true}", "ShopMenu true"},
        Case{"{new = function() return {isModOptions = false} end, isModOptions = true}", "ShopMenu false"}}) {
    SCOPED_TRACE(c.entry);
    modsHave("ShopMenu = " + c.entry);
    const Table screen = Screens::build(game, "ShopMenu", {1, 2});
    EXPECT_EQ(screen.get("screenId"_n).shown() + " " + screen.get("isModOptions"_n).shown(), c.stamps);
    EXPECT_EQ(game.stack().count(), 0);
  }
}

TEST_F(Registry, FallsBackEachTimeAModsScreenFails) {
  for (const auto& [body, why] : {std::pair<std::string, std::string>{"error('no luck', 0)", "no luck"}, {"", "nil"}}) {
    modsHave("NamingScreen = function() tell 'tried' " + body + " end, Own = function() end");
    // The second round shows that a failure isn't remembered: the mod's function is tried again.
    // told() empties its record, so each round expects a single 'tried'.
    for (int i = 0; i < 2; i++) {
      Screens::push(game, "NamingScreen", {record("maxLen = 3")});
      EXPECT_TRUE(objectOf<NamingScreen>(top()));
      EXPECT_EQ(top().get("maxLen"_n).integer(), 3);
      EXPECT_EQ(told(), "tried");
      EXPECT_EQ(Logger::history().back(), "[error] mod screen 'NamingScreen' failed: " + why + " -- using builtin");
    }
  }
  EXPECT_THAT([&] { Screens::push(game, "Own"); }, ThrowsMessage<Error>("unknown engine screen 'Own'"));
}

TEST_F(Registry, NothingFollowsAModsScreenThatHasAnsweredAndThenFails) {
  // The mod's screen answers through onChoose and raises in the same update, once still on the
  // stack and once after popping itself. The fallback must not open then, or the player would be
  // asked twice; the dialogue's text has to be on top.
  for (const char* leaves : {"", "game.stack:pop()"}) {
    modsHave(
        formatText("Gen2PartyMenu = function(game, options) return {update = function() "
                   "%s options.onChoose(2) error('late') end} end",
                   leaves));
    int picked = 0;
    Dialogue::run(game, {}, [&](Dialogue& then) {
      then.browse("Gen2PartyMenu", {}, [&](const Values& answer) {
        picked = answer[0].integer();
        then.say("That one can't.");
        return true;
      });
    });
    game.step(2);
    EXPECT_EQ(picked, 2);
    EXPECT_TRUE(flag(top(), "isTextBox"_n)) << leaves;
    game.step(60);
    press("A");
    EXPECT_EQ(game.stack().count(), 0) << leaves;
  }
}

TEST_F(Registry, KnowsOnlyWhatRoomsAndModsHaveGivenIt) {
  EXPECT_FALSE(Screens::exists(game, "OfALowerRoom"));
  EXPECT_THAT([&] { Screens::get(game, "OfALowerRoom"); },
              ThrowsMessage<Error>("unknown engine screen 'OfALowerRoom'"));
  Screens::provide("OfALowerRoom", [](Game&, const Values& given) { return Table::make({{"from"_n, given[0]}}); });
  EXPECT_TRUE(Screens::exists(game, "OfALowerRoom"));
  EXPECT_EQ(Screens::build(game, "OfALowerRoom", {"room"}).get("from"_n).text(), "room");

  game.data().set("screens"_n, record("OfALowerRoom = function() return {from = 'mod'} end"));
  EXPECT_EQ(Screens::build(game, "OfALowerRoom", {"room"}).get("from"_n).text(), "room");
  Assets::invalidate();
  EXPECT_EQ(Screens::build(game, "OfALowerRoom", {"room"}).get("from"_n).text(), "mod");
}

}  // namespace
}  // namespace kirvane
