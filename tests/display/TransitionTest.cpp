/*
 * Steps screen transitions frame by frame and compares how much they cover, how long they stay and
 * when their callbacks run. Fades are pushed on the game's stack and leave it by themselves;
 * battle transitions pick a style from the battle's facts, a mod's wish or a record, flash if
 * asked, then wipe. The wipes take their tiles from a cell order that a record may replace on the
 * 20x18 grid. Styles are also drawn without the stack, through the renderer, and compared with a
 * stored picture.
 */
#include "display/transitions/Transition.h"

#include "DisplayTest.h"
#include "display/transitions/BattleTransition.h"
#include "display/transitions/BattleWipe.h"
#include "display/transitions/WipeOrder.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

class Transitions : public DisplayTest {
 protected:
  Transitions() { game.lua("heard = {} game.data.transitions = {_owners = {}}"); }
  // Notes its name, and how many screens there are.
  Function noting(const std::string& name) {
    // The count tells whether the transition had already left: "done0" means the stack was empty
    // when the callback ran, "mid1" that the screen was still on it.
    return Function(game.lua("return function() heard[#heard + 1] = '" + name + "' .. #game.stack.states end"));
  }
  std::string heard() { return game.lua("return table.concat(heard, ' ')").text(); }

  // How much is covered in each step until the screen leaves, as "percent*steps".
  template <class T>
  std::string play(const Held<T>& screen) {
    // The screen must stay on top for at least one step, as substr(1) throws on an empty text.
    // Coverage is read before the step, so the opening state counts too. The limit of 999 ends the
    // loop for a screen that doesn't leave.
    game.stack().push(screen);
    std::vector<std::pair<long, int>> runs;
    for (int step = 0; step < 999 && game.stack().top().is(screen.face()); step++, game.step()) {
      const long percent = std::lround(100 * screen->alpha());
      if (runs.empty() || runs.back().first != percent) runs.push_back({percent, 0});
      runs.back().second++;
    }
    std::string text;
    for (const auto& [percent, steps] : runs) text += " " + std::to_string(percent) + "*" + std::to_string(steps);
    return text.substr(1);
  }
  // 999 as an answer means that something never left the stack.
  int stepsUntilGone() {
    int steps = 0;
    for (; game.stack().count() > 0 && steps < 999; steps++) game.step();
    return steps;
  }
};

TEST_F(Transitions, FadeInWholeShades) {
  // Every eight frames make one shade, spread evenly from 0 to 100: 32 frames give four shades, 16
  // give just 0 and 100. A fade of 4 frames is too short for that and moves by a quarter per
  // frame. With a way back the two full shades join, hence 100*16.
  const std::string out = "0*8 33*8 67*8 100*";
  const struct {
    const char* record;
    bool warp;
    FadeOptions options;
    std::string shades, calls;
  } cases[] = {{"nil", true, {}, out + "8", "mid0 done0"},
               {"nil", false, {}, out + "16 67*8 33*8 0*8", "mid1 done0"},
               {"nil", false, {.frames = 16, .framesIn = 0}, "0*8 100*8", "mid0 done0"},
               {"{frames = 4}", true, {}, "0*1 25*1 50*1 75*1", "mid0 done0"},
               {"{frames = 32, framesIn = 16}", true, {}, out + "16 0*8", "mid1 done0"}};
  for (const auto& c : cases) {
    game.lua(std::string("heard = {} game.data.transitions.warp_fade = ") + c.record);
    EXPECT_EQ(play(Held<Transition>::make(game, noting("mid"), noting("done"), c.warp, c.options)), c.shades);
    EXPECT_EQ(heard(), c.calls);
  }
}

TEST_F(Transitions, LeaveWhatTheMidpointPushesAndFinishOnce) {
  const auto warp = Held<Transition>::make(game, Function(game.lua("return function() game.stack:push({}) end")),
                                           noting("done"), true);
  // The warp leaves before its midpoint runs, so the pushed screen remains alone and is the one
  // counted by "done1". The second finish() must neither call back again nor pop that screen.
  play(warp);
  warp->finish();
  EXPECT_EQ(heard(), "done1");
  EXPECT_EQ(game.stack().count(), 1);
}

TEST_F(Transitions, HoldWhiteBeforeTheyGoOn) {
  EXPECT_EQ(play(Transition::battleReturn(game, noting("back"))), "100*10 67*8 33*8 0*8");
  EXPECT_EQ(play(Transition::battleReturn(game, {}, {.hold = 4, .instant = true})), "100*4");
  game.stack().push(Transition::whiteFlash(game, std::nullopt, noting("flash")));
  EXPECT_TRUE(flag(game.stack().top(), "isOpaque"_n));
  EXPECT_EQ(stepsUntilGone(), 7);
  EXPECT_EQ(heard(), "back0 flash0");
}

TEST_F(Transitions, CoverAllOfAWorldButOnlyTheScreenWithoutOne) {
  game.stack().push(Held<Transition>::make(game, Function(), Function(), true, FadeOptions{.color = {1, 0, 0}}));
  // 24 steps pass the shades 0, 33 and 67, so the cover is now complete.
  game.step(24);
  EXPECT_EQ(countOf(compose({.world = [] {}}), SEEN_RED), 480 * 288);
  EXPECT_EQ(boundsOf(compose({}), SEEN_RED), (Rect{80, 0, 320, 288}));
  // The white return fills the whole window even with no world drawn, unlike the red fade.
  game.stack().push(Transition::battleReturn(game, {}));
  EXPECT_EQ(countOf(compose({}), SEEN_WHITE), 480 * 288);
}

TEST_F(Transitions, IntoABattleFollowItsFacts) {
  // The index is built from the facts, with the first one, trainer, as bit 0; index 5, for
  // example, is the first and third together.
  const std::pair<const char*, int> styles[] = {{"doublecircle", 162}, {"spiralin", 216}, {"circle", 192},
                                                {"spiralout", 180},    {"hstripes", 120}, {"shrink", 114},
                                                {"vstripes", 114},     {"split", 114}};
  for (int bits = 0; bits < 8; bits++) {
    game.stack().push(
        Held<BattleTransition>::make(game, Function(), BattleFacts{(bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0}));
    EXPECT_EQ(game.stack().top().get("style"_n).text(), styles[bits].first);
    EXPECT_EQ(stepsUntilGone(), styles[bits].second);
  }
}

TEST_F(Transitions, IntoABattleTakeAModsStyleWhenItHasARecord) {
  game.lua("game.data.transitions.own = {frames = 40, flash = true}");
  wrap("transition.style", "function(next, facts) return facts.trainer and wish end");
  // A style counts when it names a record or one of ours. 'own' takes 172 steps, 132 more than its
  // 40 frames, since its record asks for the flash. `_owners` is a key in the same table but no
  // style, so like a non-string it gives the trainer's usual 216.
  for (const auto& [wish, steps] : {std::pair{"'hstripes'", 120}, {"'own'", 172}, {"'_owners'", 216}, {"{}", 216}}) {
    game.lua(std::string("wish = ") + wish);
    game.stack().push(Held<BattleTransition>::make(game, Function(), BattleFacts{.trainer = true}));
    EXPECT_EQ(stepsUntilGone(), steps);
  }
}

TEST_F(Transitions, FlashToBlackAndToWhite) {
  game.stack().push(Held<BattleTransition>::make(game, Function()));
  std::vector<int> greys;
  for (int shade = 0; shade < 13; shade++, game.step(2))
    greys.push_back(compose({.window = {200, 144}, .world = [] { Graphics::clear({0.6f, 0.6f, 0.6f}); }}).at(0, 0).red);
  // The grey is 153. Thirds towards black give 102, 51 and 0, thirds towards white 187, 221 and
  // 255. A round has twelve shades of two steps, so the thirteenth reading matches the first.
  EXPECT_THAT(greys, ElementsAre(102, 51, 0, 51, 102, 153, 187, 221, 255, 221, 187, 153, 102));
}

TEST_F(Transitions, ThatAModDrawsFallBackToOursWhenItFails) {
  game.lua(R"(game.data.transitions._owners.split = 'swirl'
    game.data.transitions.split = {frames = 4, draw = function(state, progress) seen = progress assert(state.t < 2) end})");
  game.stack().push(Held<BattleTransition>::make(game, Function(), BattleFacts{true, true, true}));
  game.step();
  // At t = 1 the mod's function succeeds and draws nothing, so no black appears and ours must not
  // step in.
  EXPECT_EQ(countOf(compose({.world = [] {}}), SEEN_BLACK), 0);
  EXPECT_EQ(game.lua("return seen").number(), 0.25);
  // From t = 2 the assert fails and our split takes over at the same progress. It leaves half of
  // each side open, then a quarter: 1 - 1/4 = 3/4 and 1 - 1/16 = 15/16.
  for (const int covered : {480 * 288 * 3 / 4, 480 * 288 * 15 / 16}) {
    game.step();
    EXPECT_EQ(countOf(compose({.world = [] {}}), SEEN_BLACK), covered);
  }
  // Two frames were drawn after the failure, yet it is reported once.
  EXPECT_EQ(game.modErrors.length(), 1);
}

using Wipes = Transitions;
using Cells = std::vector<WipeCell>;

// `count` must not exceed the length of the order; a style without an order gives an empty list.
Cells firstOf(const char* style, Size grid, int count, const Table& data = {}) {
  const Cells* order = WipeOrder::gridOrder(style, grid, data);
  return order ? Cells(order->begin(), order->begin() + count) : Cells();
}

TEST_F(Wipes, VisitEachTileOnceExceptThoseTheCartridgeMisses) {
  const std::tuple<const char*, Size, size_t> cases[] = {{"spiralin", {20, 18}, 359}, {"spiralout", {20, 18}, 341},
                                                         {"circle", {20, 18}, 360},   {"spiralout", {22, 18}, 396},
                                                         {"spiralin", {1, 5}, 5},     {"spiralin", {7, 3}, 21},
                                                         {"doublecircle", {9, 7}, 63}};
  for (const auto& [style, grid, count] : cases) {
    std::set<int> seen;
    for (const WipeCell& cell : *WipeOrder::gridOrder(style, grid))
      if (Rect::of(grid).contains({1.0 * cell.x, 1.0 * cell.y})) seen.insert(cell.y * 100 + cell.x);
    // The set drops repeats and cells off the grid, so when both sizes equal the count, no tile
    // comes twice or lies outside. 20x18 has 360 tiles, of which spiralin misses one and spiralout
    // 19.
    EXPECT_EQ(seen.size(), count);
    EXPECT_EQ(WipeOrder::gridOrder(style, grid)->size(), count);
  }
  EXPECT_EQ(firstOf("spiralout", {20, 18}, 6), (Cells{{10, 9}, {9, 9}, {9, 10}, {10, 10}, {11, 10}, {11, 9}}));
  EXPECT_EQ(firstOf("spiralin", {3, 3}, 9),
            (Cells{{0, 0}, {0, 1}, {0, 2}, {1, 2}, {2, 2}, {2, 1}, {2, 0}, {1, 0}, {1, 1}}));
  EXPECT_EQ(firstOf("circle", {2, 2}, 4), (Cells{{1, 0}, {0, 0}, {0, 1}, {1, 1}}));
  // Stripes have no cell order, and neither does a grid without width.
  EXPECT_FALSE(WipeOrder::gridOrder("hstripes", {20, 18}) || WipeOrder::gridOrder("circle", {0, 5}));
}

TEST_F(Wipes, FollowARecordsOwnOrderOnTheClassicGridUntilTheModsGo) {
  const std::pair<const char*, WipeCell> cases[] = {
      {"{{3, 4}}", {3, 4}}, {"function() return {{x = 5, y = 6}} end", {5, 6}}, {"error", {0, 0}}, {"7", {0, 0}}};
  for (const auto& [order, first] : cases) {
    game.lua(std::string("game.data.transitions.spiralin = {frames = 9, order = ") + order + "}");
    // Orders are remembered, so without this the next record would not be read.
    WipeOrder::forget();
    // Cells may be pairs or have x and y. Lua's own error function raises when called and 7 is no
    // order, so both fall back to the built-in spiral from (0, 0).
    EXPECT_EQ(firstOf("spiralin", {20, 18}, 1, game.data()), Cells{first});
    // A record's order is not used on any wider grid, so this one starts at the built-in corner.
    EXPECT_EQ(firstOf("spiralin", {30, 18}, 1, game.data()), (Cells{{0, 0}}));
  }
}

// Each style at two fifths, in a row.
TEST_F(Wipes, AreOneFigureOverTheWholeWindowAndTheCartridgesOwnInTheClassicOne) {
  // Eight pictures of 260 columns, with ten red columns after each to keep them apart.
  PixelData sheet(8 * 270, 170, SEEN_RED);
  int x = 0;
  for (const char* style :
       {"doublecircle", "spiralin", "circle", "spiralout", "hstripes", "shrink", "vstripes", "split"}) {
    const auto wiped = [&](Size window, double progress) {
      return compose({.window = window, .world = [] {}, .ui = [&] { renderer.setBattleWipe(style, progress); }});
    };
    sheet.paste(wiped({260, 170}, 0.4), std::exchange(x, x + 270), 0, 0, 0, 260, 170);
    const auto withoutRenderer = [&] { BattleWipe{style, 0.25}.drawClassic({}); };
    // At exactly 160x144 the renderer has to match the classic drawing pixel for pixel.
    EXPECT_TRUE(samePixels(wiped({160, 144}, 0.25), TestWindow::draw(withoutRenderer, {160, 144}, WHITE))) << style;
    // 170x150 is not the classic size, so these two check the ends of the whole-window figure:
    // nothing covered at 0, nothing left open at 1.
    EXPECT_EQ(countOf(wiped({170, 150}, 0), SEEN_BLACK), 0);
    EXPECT_EQ(countOf(wiped({170, 150}, 1), SEEN_WHITE), 0);
  }
  EXPECT_TRUE(looksLike(sheet, "display/wipes"));
}

}  // namespace
}  // namespace kirvane
