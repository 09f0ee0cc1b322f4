#include "ui/ModUI.h"

#include "base/text/Format.h"
#include "support/PartyTest.h"
#include "support/Raised.h"
#include "ui/field/party/PartyIcons.h"

namespace kirvane {
namespace {

class Facade : public PartyTest {
 protected:
  Facade() { game.globals.set("ui"_n, ModUI::face()); }
};

TEST_F(Facade, EditsListsInPlace) {
  for (const auto& [call, result] : {std::pair{"insertBefore(list, 'b', new)", "aXbb"},
                                     {"insertAfter(list, 'b', new)", "abXb"},
                                     {"insertAfter(list, 'STATS', new)", "abbX"},
                                     {"insertBefore(list, 1, new)", "abbX"},
                                     {"removeLabel(list, 'b')", "a"},
                                     {"insertStepBefore(list, 1, new)", "Xabb"},
                                     {"insertStepAfter(list, 3, new)", "abbX"},
                                     {"removeStep(list, 2)", "ab"}})
    EXPECT_EQ(game.lua(formatText(R"(
      local list, new = {{label = 'a', id = 1}, {label = 'b', id = 2}, {label = 'b', id = 3}}, {label = 'X'}
      assert(ui.%s == list)
      for at, row in ipairs(list) do list[at] = row.label end
      return table.concat(list))",
                                  call))
                  .text(),
              result)
        << call;
}

TEST_F(Facade, AsksForAWidgetUntilItHasIt) {
  game.lua(R"(local loads
    local facade = ui.newFacade(setmetatable({}, {__call = function(_, path) tell(path) return loads end}))
    assert(facade.Theme == nil and facade.Screens == nil)
    loads = {}
    assert(facade.Theme == loads and facade.Theme == loads and facade.Font == loads))");
  EXPECT_EQ(told(), "src/ui/Theme, src/ui/Theme, src/render/Font");
  EXPECT_THAT(raised([] { ModUI::newFacade(Table::make()); }), "ModUI.newFacade needs an engine resolver");
}

TEST_F(Facade, PushesScreensByTheirIds) {
  EXPECT_TRUE(game.lua("return ui.push(game, 'PartyMenu', {pickOnly = true})").is(top()));
  EXPECT_TRUE(flag(top(), "pickOnly"_n));
  EXPECT_THAT(raised([&] { game.lua("ui.push(game, 'Nothing')"); }),
              testing::HasSubstr("unknown engine screen 'Nothing'"));
}

TEST_F(Facade, DrawsAnIconOnlyOfASoundSummary) {
  const auto drawn = [&](const std::string& arguments, const std::string& answer) {
    return TestWindow::draw(
        [&] {
          EXPECT_EQ(game.lua("local ok, code = ui.KirvaneIcon.draw(" + arguments + ") return code or ok").shown(),
                    answer)
              << arguments;
        },
        {16, 16});
  };
  const PixelData stirring =
      TestWindow::draw([&] { PartyIcons::draw(game.data(), monster("PECKIT"), {}, true); }, {16, 16});
  EXPECT_TRUE(samePixels(
      drawn("game, {species = 'PECKIT', hp = 4, maxHp = 4}, 0, 0, {selected = true, counter = 5}", "true"), stirring));
  EXPECT_TRUE(
      samePixels(drawn("game, {species = 'NOBODY', hp = 0, maxHp = 4}, 0, 0, 'odd'", "true"), PixelData(16, 16)));
  for (const char* wrong : {"hp = 5, maxHp = 4}, 0, 0", "hp = 0, maxHp = 0}, 0, 0", "hp = 1.5, maxHp = 4}, 0, 0",
                            "hp = 1, maxHp = 4}, 1/0, 0", "hp = 1, maxHp = 4}, 0, 0, {counter = 0/0}",
                            "hp = 1, maxHp = 4}, 0, 0, {selected = 'yes'}"})
    EXPECT_TRUE(samePixels(drawn(std::string("game, {species = 'PECKIT', ") + wrong, "invalid_kirvane_preview"),
                           PixelData(16, 16)));
}

}  // namespace
}  // namespace kirvane
