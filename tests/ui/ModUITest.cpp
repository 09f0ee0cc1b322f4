/*
 * Runs Lua snippets against the `ui` table that mods get from ModUI::face() and compares returned
 * values, messages passed to `tell`, raised errors or drawn pixels. The fixture sets the Lua
 * global `ui` before each test and calls ModUI::restore() afterwards, because some tests overwrite
 * the shared class tables on purpose.
 */
#include "ui/ModUI.h"

#include "base/text/Format.h"
#include "render/font/Font.h"
#include "support/PartyTest.h"
#include "support/Raised.h"
#include "ui/field/party/PartyIcons.h"
#include "ui/widgets/Theme.h"

namespace kirvane {
namespace {

class Facade : public PartyTest {
 protected:
  Facade() { game.globals.set("ui"_n, ModUI::face()); }
  ~Facade() override { ModUI::restore(); }
};

TEST_F(Facade, EditsListsInPlace) {
  // Labels are matched by text, steps by id. insertBefore with 'b' stops at the first match and
  // gives aXbb, while removeLabel takes out both. 'STATS' and the number 1 match no label, so the
  // new row goes to the end; for insertStepBefore the same 1 is an id and gives Xabb.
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
  // The resolver reports the path it is asked for and returns `loads`, at first nil. A nil answer
  // isn't kept, so Theme is asked for twice; the first real answer is, so the third read adds no
  // path. Screens gives nil without asking.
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

TEST_F(Facade, LendsWidgetsThatWork) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"Menu.new(game, {{label = 'A'}, {label = 'B', onSelect = function() tell('B') end}}, {noSound = true})", "dA",
       "B"},
      {"ListMenu.new(game, 'T', {{label = 'A'}}, {noSound = true, onChoose = function(row) tell(row.label) end})", "A",
       "A"},
      {"ChoiceBox.new(game, tell, {noSound = true, defaultNo = true})", "A................", "false"},
      {"QuantityBox.new(game, {max = 5, onDone = tell})", "dA", "5"},
      {"TextBox.new(game, 'HI', function() tell('read') end, {instant = true})", ".A", "read"},
      {"NamingScreen.new(game, {onDone = function(name) tell(name) end})", "AS", "A"},
  };
  for (const auto& [made, buttons, answer] : cases) {
    game.lua(std::string("game.stack:push(ui.") + made + ")");
    press(buttons);
    EXPECT_THAT(told(), testing::EndsWith(answer)) << made;
    game.stack().clear();
  }
}

TEST_F(Facade, AWidgetMayDrawItselfAroundWhatItsClassDraws) {
  game.lua("menu = ui.Menu.new(game, {{label = 'ROW'}}) game.stack:push(menu)");
  const PixelData plain = frame();
  // The menu's metatable is swapped for one whose draw calls the class draw with the same face.
  // The widget must be found from the face itself: a fresh table with the right metatable has none
  // behind it and raises.
  game.lua(R"(local Framed = setmetatable({}, {__index = ui.Menu})
    function Framed:draw() tell('framed') ui.Menu.draw(self) end
    setmetatable(menu, {__index = Framed}))");
  EXPECT_TRUE(samePixels(frame(), plain));
  EXPECT_EQ(told(), "framed");
  EXPECT_EQ(raised([&] { game.lua("ui.Menu.draw(setmetatable({}, {__index = ui.Menu}))"); }),
            "this object is gone or of another kind");
}

TEST_F(Facade, APatchHitsOneClassAndEndsWithTheSession) {
  // Steps once after each push, so each widget is on top for one step. Menu comes last and
  // unpatched: a patch that leaked into it would add a name.
  const auto updated = [&] {
    for (const char* made :
         {"PicBox.new(game, 'none')", "ChoiceBox.new(game)", "QuantityBox.new(game)", "Menu.new(game, {})"}) {
      game.lua(std::string("game.stack:push(ui.") + made + ")");
      game.step();
    }
    return told();
  };
  game.lua(
      "for _, name in ipairs{'PicBox', 'ChoiceBox', 'QuantityBox'} do ui[name].update = function() tell(name) end end");
  EXPECT_EQ(updated(), "PicBox, ChoiceBox, QuantityBox");
  // `ui` isn't set again after this, so restore() has to repair these same tables in place,
  // metatables and nested entries included.
  game.lua(R"(ui.Menu.new, ui.Font.DEFAULT_BORDER.tl, ui.Theme.cursor, ui.extra = nil, 0, 0, 0
    setmetatable(ui.Menu, nil) setmetatable(ui, nil))");
  ModUI::restore();
  EXPECT_EQ(updated(), "");
  EXPECT_TRUE(
      game.lua("return ui.Menu.draw and ui.Font.DEFAULT_BORDER.tl == 0x79 and ui.Theme.cursor == 0xED and not ui.extra")
          .truthy());
}

TEST_F(Facade, FontAndThemeFollowWhatIsLoadedLater) {
  game.lua("Font, Theme = ui.Font, ui.Theme");
  Theme::load(record("field = {theme = {cursor = 1, textBox = {maxCols = 4}, border = {tl = 2}}}"));
  EXPECT_EQ(game.lua(R"(local spans = Font.split('AB#')
    return table.concat({Theme.cursor, Theme.textBox.maxCols, Theme.choiceBox.tx, Font.BORDER.tl, spans[2].from, spans[2].to,
                         Font.spansFitting(spans, 17), Font.width(123), ui.TextBox.paginate('ONE TWO')[1][2]}, ' '))")
                .text(),
            "1 4 14 2 2 2 2 24 TWO");
  Theme::load(game.data());
}

TEST_F(Facade, PrintsOnlyATrueTypeFontInTheColourThatIsSet) {
  for (const auto& [font, takesColour] : {std::pair{"", false}, {"game.data.font.ttf = {}", true}}) {
    game.lua(font);
    Font::load(game.data());
    const auto printed = [&](const Color& color) {
      return TestWindow::draw(
          [&] {
            Graphics::setColor(color);
            game.lua("ui.Font.draw('ABC', 0, 0)");
            EXPECT_EQ(Graphics::color(), color);
          },
          {40, 16}, WHITE);
    };
    // On a white ground, white print in a font that takes the colour vanishes and black shows; a
    // font that ignores it gives the same picture twice.
    EXPECT_EQ(samePixels(printed(WHITE), printed(BLACK)), !takesColour) << font;
    EXPECT_FALSE(samePixels(printed(BLACK), TestWindow::draw([] {}, {40, 16}, WHITE))) << font;
  }
}

TEST_F(Facade, DrawsAnIconOnlyOfASoundSummary) {
  const auto drawn = [&](const std::string& arguments, const std::string& answer) {
    return TestWindow::draw(
        [&] {
          // On success `code` is nil and the answer is "true"; on refusal the code itself is the
          // answer.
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
  // Refused with nothing drawn: hp above maxHp, a maxHp of zero, a fraction, an infinite position
  // (1/0), a NaN counter (0/0) and a `selected` that isn't a boolean.
  for (const char* wrong : {"hp = 5, maxHp = 4}, 0, 0", "hp = 0, maxHp = 0}, 0, 0", "hp = 1.5, maxHp = 4}, 0, 0",
                            "hp = 1, maxHp = 4}, 1/0, 0", "hp = 1, maxHp = 4}, 0, 0, {counter = 0/0}",
                            "hp = 1, maxHp = 4}, 0, 0, {selected = 'yes'}"})
    EXPECT_TRUE(samePixels(drawn(std::string("game, {species = 'PECKIT', ") + wrong, "invalid_kirvane_preview"),
                           PixelData(16, 16)));
}

}  // namespace
}  // namespace kirvane
