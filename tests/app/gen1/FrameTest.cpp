/*
 * Draws stacks of small Lua screens, and one real battle, and looks at what came out. Each case
 * pushes its screens, has picture draw them, and then reads single pixels or the order in which
 * the screens told of being drawn. The Lua helpers are made after play, because one of them wraps
 * the draw of the running game's map.
 */
#include "app/Booted.h"
#include "battle/BattleState.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Kirvane.h"
#include "support/TestWindow.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

class Frames : public Booted {
 protected:
  void SetUp() override {
    play();
    // A zone has one colour four times over, so a pixel shows which zone it lies in, whatever
    // shade was drawn there.
    lua(R"(
      function named(name, screen) screen.draw = function() tell(name) end return screen end
      function says(...) local answers = {...} return function() return unpack(answers) end end
      function zone(color, x, w) return {colors = {color, color, color, color}, x = x, y = 0, w = w, h = 144} end
      RED, BLUE = {255, 0, 0}, {0, 0, 255}
      local draw = game.overworld.draw
      game.overworld.draw = function(self) tell('map') draw(self) end)");
  }
  static constexpr Pixel RED{255, 0, 0}, BLUE{0, 0, 255};
};

TEST_F(Frames, StartBelowAnOpaqueMenuOnlyForABattleThatShowsAroundIt) {
  const std::pair<const char*, const char*> cases[] = {
      {"isOpaque = true", "menu; dim nil"},
      {"isOpaque = true, isWideBattleLayout = says(true)", "battle; menu; dim nil"},
      {"bgMode = says('world')", "map; battle; menu; dim 0.55"},
      {"bgMode = says('world'), BG_WORLD_DIM = 0.25", "map; battle; menu; dim 0.25"},
      {"bgMode = says('world'), extendedWorldHUD = says(true)", "map; battle; menu; dim 0"},
  };
  for (const auto& [battle, drawn] : cases) {
    lua(std::string("push(named('battle', {") + battle + "})) push(named('menu', {isOpaque = true}))");
    picture();
    lua("tell('dim', game.renderer.battleDim) game.stack:pop() game.stack:pop()");
    EXPECT_EQ(told(), drawn);
  }
}

TEST_F(Frames, ClearAsTheOpaqueScreenWantsItAlsoWhenTheMapIsDrawn) {
  lua("push({bgMode = says('world')}) push({isOpaque = true, sgbPalettes = says({zone(RED, 0, 160)})})");
  EXPECT_EQ(picture().at(80, 72), RED);
  lua("game.stack:top().isOpaque = false");
  EXPECT_NE(picture().at(80, 72), RED);
}

TEST_F(Frames, TakeTheColoursOfTheHighestVisibleScreenThatHasAny) {
  lua(R"(push({isOpaque = true, sgbPalettes = says({zone(RED, 0, 160)})})
         blue = push(named('blue', {sgbPalettes = says({zone(BLUE, 0, 160)})}))
         push({}))");
  EXPECT_EQ(picture().at(80, 72), BLUE);
  // The list is emptied of what the first picture told. The hidden screen then neither gives its
  // colours nor is drawn, so red shows and nothing is told.
  lua("all = {} hook('screen.render_visible', function(_, screen) return screen ~= blue end)");
  EXPECT_EQ(picture().at(80, 72), RED);
  EXPECT_EQ(told(), "");
  lua(R"(hook('render.zones', function(next) local zones = next() zones[2] = zone(BLUE, 80, 80) return zones end)
         hook('render.hud', function(_, owner, view) tell(owner == game, view.scale) end))");
  const PixelData recoloured = picture({320, 288});
  // At 320 by 288 the scale is 2, so the zone from x 80 begins at pixel 160.
  EXPECT_EQ(std::pair(recoloured.at(159, 9), recoloured.at(160, 9)), std::pair(RED, BLUE));
  EXPECT_EQ(told(), "true 2");
}

TEST_F(Frames, GiveABoxOverAClassicBattleTheBattlesPaperButAskForANameOnWhite) {
  Game& game = *objectOf<Game>(lua("return game"));
  game.save().set("party"_n, Table::list({Kirvane::make(game.data(), "KINDLET", 5)}));
  const BattleState* battle = game.stack().push(BattleState::newWild(game, "QUIB", 3));
  frames(200);
  const Point FIELD{80, 40}, INSIDE{150, 126};
  constexpr Pixel WHITE_PIXEL{255, 255, 255};
  const auto paper = picture().at(INSIDE.x, INSIDE.y);
  // If the paper were white, the two later checks could not be told apart.
  ASSERT_NE(paper, WHITE_PIXEL);
  TextBox::show(game, "Hm.");
  EXPECT_EQ(picture().at(INSIDE.x, INSIDE.y), paper);
  battle->scenery().blankForAskName(true);
  for (const Point& at : {FIELD, INSIDE}) EXPECT_EQ(picture().at(at.x, at.y), WHITE_PIXEL);
}

TEST_F(Frames, CentreAClassicScreenAndItsColoursOverAWideBattle) {
  std::vector<double> origins;
  Table(lua("return game")).set("note"_n, Function([&](const Values&) {
                                  origins.push_back(Graphics::transform().x);
                                  return Values{};
                                }));
  lua(R"(push({isOpaque = true, isWideBattleLayout = says(true), uiSize = says(304, 144), draw = game.note})
         push({draw = game.note, sgbPalettes = says({zone(RED, 0, 160), zone(BLUE, 8, 8)})}))");
  const PixelData wide = picture({304, 144});
  // The classic screen is 160 wide, and (304 - 160) / 2 = 72.
  EXPECT_THAT(origins, testing::ElementsAre(0, 72));
  // The zones move by the same 72, so blue from 8 to 15 shows at 80 to 87. Red goes on to both
  // edges, beyond the 160 it was given.
  for (const auto& [x, colour] : {std::pair(0, RED), {79, RED}, {80, BLUE}, {87, BLUE}, {88, RED}, {303, RED}})
    EXPECT_EQ(wide.at(x, 9), colour) << x;
}

}  // namespace
}  // namespace kirvane
