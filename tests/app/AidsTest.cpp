// The developer's aids: console, hot reload and autopilot.
#include <filesystem>

#include "app/Booted.h"
#include "app/Home.h"
#include "display/transitions/WipeOrder.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

class Aids : public Booted {
 protected:
  void playAs(const Configuration& configuration) {
    boot(configuration);
    lua("game:startNewGame({intro = false})");
    frames(1);
  }
  // Reads the answer from the top of the stack, so the console must be open and still on top.
  std::string type(const std::string& line) {
    shell->handle(event::TextInput{line});
    key("return");
    return lua("return game.stack:top().answer").text();
  }
};

TEST_F(Aids, TheConsoleRunsLinesUntilItIsClosed) {
  playAs({.developer = true});
  key("`");
  // The key that opens the console also arrives as text. Were it taken into the line, the one
  // typed next would not be valid Lua.
  shell->handle(event::TextInput{"`"});
  EXPECT_EQ(type("gift = 7; game.save.money = gift"), "");
  // Here `gift` was 7, so 7 + 7 makes 14: globals and changes to the save last from line to line.
  // A table inside a table is cut down to {...}.
  EXPECT_EQ(type("game.save.money + gift, {a = 'b', {}}"), "14, {1 = {...}, a = \"b\"}");
  EXPECT_THAT(type("game.no.such"), HasSubstr("attempt to index field 'no'"));
  EXPECT_THAT(type("1 +"), HasSubstr("console:1:"));
  // Up brings back `1 +` and backspace takes off the plus, so the line becomes `1 - 3`.
  key("up");
  key("backspace");
  EXPECT_EQ(type("- 3"), "-2");
  EXPECT_EQ(type("os.execute"), "nil");
  key("`");
  EXPECT_TRUE(lua("return game.stack:top() == game.overworld").truthy());
}

TEST_F(Aids, TheConsolesLineShowsOverASkin) {
  TestWindow::resize({200, 400});
  playAs({.developer = true});
  ASSERT_TRUE(lua("return game.touchControls:selectSkin('tidepool')").truthy());
  const auto picture = [this] { return TestWindow::frame({200, 400}, [this] { shell->draw(); }).encodePng(); };
  key("`");
  const std::string blank = picture();
  // Two pictures of the empty line must be the same, or the difference below could come from
  // something that moves.
  ASSERT_TRUE(picture() == blank);
  shell->handle(event::TextInput{"game"});
  EXPECT_FALSE(picture() == blank);
}

TEST_F(Aids, APackagedBuildIgnoresBothKeys) {
  playAs({.packaged = true, .developer = true});
  // Compared by identity, so a reload that put another table in its place would show. The
  // developer flag is on as well, which must not count in a packaged build.
  lua("before = game.mods");
  key("`");
  key("f5");
  EXPECT_TRUE(lua("return game.stack:top() == game.overworld and game.mods == before").truthy());
}

TEST_F(Aids, AReloadAsksTransitionsForTheirOrderAnew) {
  playAs({.developer = true});
  const auto first = [this] {
    return WipeOrder::gridOrder("spiralin", WipeOrder::CLASSIC_GRID, Table(lua("return game.data")))->front();
  };
  lua("game.data.transitions.spiralin.order = {{3, 4}}");
  // Asking once before the reload matters: an order that was remembered from here would still say
  // (3, 4) afterwards.
  ASSERT_EQ(first(), (WipeCell{3, 4}));
  key("f5");
  EXPECT_EQ(first(), (WipeCell{0, 0}));
}

TEST(AidsProcess, AReloadBringsTheModsNewWordsAndNothingOfTheOld) {
  Home home;
  DiskFiles sample("samples/field-notes");
  // Both changes add up if they are made on top of old ones: a second round on the same data would
  // raise the price by 2, and a second wrapper would count 10 for 5 steps.
  const std::string patches = R"(
    mod.events:on("game.ready", function(event)
      local game, step = event.game, event.game.step
      game.data.items.POTION.price = game.data.items.POTION.price + 1
      function game:step(seconds) self.stepped = (self.stepped or 0) + 1 return step(self, seconds) end
    end))";
  ASSERT_TRUE(home.saves.createFolder("mods/field-notes"));
  ASSERT_TRUE(home.saves.write("mods/field-notes/manifest.json", *sample.read("manifest.json")));
  ASSERT_TRUE(home.saves.write("mods/field-notes/main.lua", *sample.read("main.lua") + patches));
  // The first f5 comes while the start menu is open and must leave it there; the second must keep
  // place, facing and save. DIARY is as long as NOTES, so writing over the file from its start
  // leaves no old end behind.
  const ProcessEnd end = home.drive(R"lua(
    package.path = os.getenv("DRIVERS") .. "/?.lua;" .. package.path
    local drive, menus = require("lib.drive"), require("lib.menus")
    drive.script(function()
      drive.newGame()
      drive.walk("right")
      local save, price = game.save, game.data.items.POTION.price
      assert(menus.labels(menus.start()):find("NOTES, SAVE"))
      local file = io.open(os.getenv("ENTRY"), "r+")
      local source = file:read("*a"):gsub('"NOTES"', '"DIARY"')
      file:seek("set") file:write(source) file:close()
      drive.key("f5")
      drive.expect(drive.screen(), "StartMenu", "what a reload that came too early has left")
      drive.press("b")
      drive.key("f5")
      drive.expect(drive.where() .. game.overworld.player.facing, "OXAS_ATTIC 4 6right")
      drive.expect(drive.screen(), "Overworld")
      drive.expect(game.save, save)
      drive.expect(game.data.items.POTION.price, price)
      game.stepped = 0
      drive.wait(5)
      drive.expect(game.stepped, 5)
      local labels = menus.labels(menus.start())
      assert(labels:find("DIARY, SAVE") and not labels:find("NOTES"), labels)
    end)(game))lua",
                                    {{"OSTREVAN_DEV", "1"},
                                     {"DRIVERS", std::filesystem::absolute("tests/app/drivers")},
                                     {"ENTRY", home.saves.folder() + "/mods/field-notes/main.lua"}},
                                    {"--speed", "200"});
  EXPECT_EQ(end.status, 0) << end.output;
  EXPECT_THAT(end.output, testing::Not(HasSubstr("[error]")));
}

TEST(AidsProcess, TheAutopilotWalksIntoTheTownAndEnds) {
  // The script's last loop never ends, so the end with status 0 has to come from the autopilot
  // itself.
  const ProcessEnd end = Home().drive(R"(
    while game.overworld.map.id ~= "WISKET_TOWN" do coroutine.yield() end
    print("in town")
    while true do coroutine.yield() end)",
                                      {{"OSTREVAN_AUTOPILOT", ""}}, {"--speed", "200"});
  EXPECT_EQ(end.status, 0);
  EXPECT_THAT(end.output, HasSubstr("in town"));
}

}  // namespace
}  // namespace kirvane
