/*
 * Checks the arithmetic behind the bars, the trade and the train directly, then plays the scenes
 * and compares chosen frames with stored pictures. `show` opens a scene whose end counts in
 * `endings` and clears the stack. `after` and `game.step` advance it by exact frames, while
 * `pressUntilOver` suits scenes that wait for texts or sounds. The frame counts of one test add
 * up, so changing an early step moves every later picture and the expected end.
 */
#include "base/Tables.h"
#include "kirvane/gen2/Evolution.h"
#include "ui/gen2/hud/HpBar.h"
#include "ui/gen2/menus/MenusTest.h"
#include "ui/gen2/scenes/MagnetTrain.h"
#include "ui/gen2/scenes/TradeAnim.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;

// A full bar has 48 pixels and fractions are dropped: 49 of 240 gives 9.8, so 9. A living monster
// keeps at least 1, more HP than the maximum fills the bar, and a maximum of 0 gives 0. For 129 of
// 259 the plain quotient is 23.9, yet 24 is due: quartering both sides first gives 1548 / 64 =
// 24.2.
TEST(HpBar, CountsItsPixelsAsTheCartridgeDoes) {
  const struct {
    int hp, maxHp, pixels;
    const char* color;
  } cases[] = {{1, 255, 1, "red"},      {0, 20, 0, "red"},        {5, 0, 0, "red"},
               {128, 256, 24, "green"}, {127, 256, 23, "yellow"}, {50, 240, 10, "yellow"},
               {49, 240, 9, "red"},     {30, 20, 48, "green"},    {129, 259, 24, "green"}};
  for (const auto& [hp, maxHp, pixels, color] : cases) {
    EXPECT_EQ(HpBar::pixels(hp, maxHp), pixels) << hp << "/" << maxHp;
    EXPECT_EQ(HpBar::paletteFor(hp, maxHp), color) << hp << "/" << maxHp;
  }
}

// Frames before the start count as 0, and those past the end stay in the last beat at offset 80,
// one beyond its final frame 79. The first beat lasts 34 frames, so frame 34 opens the second.
// Positions count from 1.
TEST(TradeAnim, TellsWhereEachFrameIs) {
  const std::tuple<int, const char*, int, int> moments[] = {{-5, "givemon_scroll", 0, 1},
                                                            {33, "givemon_scroll", 33, 1},
                                                            {34, "givemon_hold", 0, 2},
                                                            {963, "sent_text", 0, 13},
                                                            {TradeAnim::TOTAL - 1, "take_care", 79, 29},
                                                            {5000, "take_care", 80, 29}};
  for (const auto& [frame, id, offset, position] : moments) {
    const TradeAnim::Moment now = TradeAnim::beatAt(frame);
    EXPECT_EQ(std::tuple(now.beat.id, now.offset, now.position), std::tuple(id, offset, position)) << frame;
  }
  EXPECT_EQ(TradeAnim::startOf("get_wait"), 1505);
  EXPECT_EQ(TradeAnim::pan("get_pan_a", 40), 176);
  EXPECT_EQ(TradeAnim::pan("get_pan_c", 60), 0);
  EXPECT_FALSE(TradeAnim::pan("bulge", 0) || TradeAnim::tubeIcon("send_hold", 0) || TradeAnim::startOf("none"));
  EXPECT_EQ(TradeAnim::tubeOffset("tube_out", 50), 160);
  EXPECT_EQ(TradeAnim::tubeIcon("send_wait", 70), (Point{140, 38}));
  EXPECT_EQ(TradeAnim::tubeIcon("get_wait", 42), (Point{130, 28}));
  EXPECT_EQ(TradeAnim::tubeIcon("get_pan_b", 7), (Point{80, 28}));

  // With hardly any data the given monster goes by its species and a default trainer name, and the
  // received side shows question marks.
  const auto [gone, come] = TradeAnim::records({}, {}, {}, Monster(Table::make({{"species"_n, "ODD"}})), {});
  EXPECT_THAT((std::array{gone.name, gone.otName, come.name, come.senderName}), ElementsAre("ODD", "ORVO", "?", "?"));
}

TEST(MagnetTrain, RidesForItsFramesInBothDirections) {
  using Band = MagnetTrain::Band;
  MagnetTrain out(false), in(true);
  EXPECT_THAT(out.bands(), ElementsAre(Band{0, 143, 96}));
  out.update(), in.update();
  // The bands cover all 144 lines without a gap. The two directions mirror each other in a byte:
  // 192 + 64 and 96 + 160 are both 256.
  EXPECT_THAT(out.bands(), ElementsAre(Band{0, 46, 192}, Band{47, 94, 96}, Band{95, 143, 192}));
  EXPECT_THAT(in.bands(), ElementsAre(Band{0, 46, 64}, Band{47, 94, 160}, Band{95, 143, 64}));
  EXPECT_TRUE(out.playerOam().empty());

  const std::map<int, MagnetTrain::Sprite> firstSprite{
      {2, {236, 61, 0, false}}, {11, {236, 61, 4, false}}, {29, {244, 61, 4, true}}, {162, {12, 61, 4, false}}};
  // One update came before the loop and 373 run in it, so the call after it is the 375th, the
  // first to return a sound. `in` advances only if `out` returned nothing, which the assertion
  // demands anyway.
  for (int frame = 2; frame < 375; frame++) {
    ASSERT_FALSE(out.update() || in.update()) << frame;
    if (firstSprite.contains(frame)) {
      EXPECT_EQ(out.playerOam().at(0), firstSprite.at(frame)) << frame;
    }
  }
  EXPECT_EQ(std::pair(+out.ly[60], +in.ly[60]), std::pair(160, 96));
  EXPECT_STREQ(in.update(), "Sfx_TrainArrived");
  EXPECT_TRUE(in.done() && !in.update());
}

class Gen2Scenes : public MenusTest {
 protected:
  // Scenes still on the stack hold callbacks with `this`, so they are dropped while the fixture is
  // whole.
  ~Gen2Scenes() override { game.stack().clear(); }
  // Unlike `visit`, this reads no texts after opening, so frames can be counted from the very
  // first.
  void show(const std::string& id, Table options) {
    open(id, with(options, {{"onDone"_n, Function([this](const Values& given) {
                               answer = given[0], endings++;
                               game.stack().clear();
                               return Values{};
                             })}}));
  }
  // Steps are relative: {200, 122} takes pictures at frames 200 and 322. Drawing a picture does
  // not advance the scene.
  PixelData after(std::initializer_list<int> steps) {
    std::vector<PixelData> pictures;
    for (const int more : steps) game.step(more), pictures.push_back(frame());
    return sheetOf(pictures);
  }
  // Gives up silently after 3000 rounds, so a scene that hangs shows only in what the caller
  // checks next.
  void pressUntilOver(std::string_view buttons) {
    for (int round = 0; endings == 0 && round < 3000; round++) press(buttons), hear(round % 8 == 0 ? 0.3 : 0);
  }
};

TEST_F(Gen2Scenes, TheBarsHaveTheirColours) {
  const Table palettes = game.data().table("gen2Palettes"_n);
  Monster grower = member(1);
  const GrowthCurve curve = Mon::growthOf(game.data(), grower);
  // One point past the middle between the present experience and the next level, for a bar that is
  // partly filled.
  grower.experience((grower.experience() + Mon::experienceForLevel(curve, grower.level() + 1)) / 2 + 1);
  const auto bars = [&] {
    for (const int row : {0, 1, 2}) EXPECT_EQ(HpBar::drawWithLabel(palettes, 9 - 4 * row, 10, 0, row), 8);
    HpBar::drawExp(palettes, HpBar::expFraction(grower, curve), 16, 27);
  };
  EXPECT_TRUE(looksLike(TestWindow::draw(bars, {72, 32}, WHITE), "ui/gen2-bars"));
}

TEST_F(Gen2Scenes, BStopsAnEvolutionUnlessAStoneForcesIt) {
  // The unforced run has to come first: it leaves FERNYX as it was, and the forced one changes the
  // species whose evolutions are looked up.
  for (const bool force : {false, true}) {
    const Table row = member(1).speciesIn(game.data()).evolutions().at(1);
    // `pressUntilOver` would return at once if the ending of the round before still counted.
    endings = 0;
    show("Gen2EvolutionAnim",
         Table::make({{"mon"_n, member(1)}, {"entry"_n, row}, {"index"_n, 1}, {"force"_n, force}}));
    pressUntilOver("B.");
    EXPECT_EQ(Table(answer).get("evolved"_n).truthy(), force);
    EXPECT_EQ(member(1).species(), force ? "FRONDYX" : "FERNYX");
  }
}

TEST_F(Gen2Scenes, AnEggBurstsAndItsMonsterIsNamed) {
  show("Gen2EggHatchAnim", Table::make({{"mon"_n, member(1)}}));
  EXPECT_TRUE(looksLike(after({300, 27}), "ui/gen2-hatching"));
  for (int round = 0; topId() != "Gen2NamingScreen" && round < 500; round++) press("A."), hear(0.1);
  press("A");
  // S jumps to the end of the keyboard and A confirms; the dots are idle frames that keep the
  // presses apart.
  press(".S.A");
  pressUntilOver(".");
  EXPECT_EQ(member(1).nickname(), "A");
}

TEST_F(Gen2Scenes, TheTradeRunsToItsEnd) {
  show("Gen2TradeAnim",
       Table::make({{"given"_n, member(1)}, {"received"_n, member(3)}, {"row"_n, record("otName = 'MAB'")}}));
  EXPECT_TRUE(looksLike(after({60, 260, 110, 200, 530}), "ui/gen2-trade"));
  // The pictures used up 60 + 260 + 110 + 200 + 530 = 1160 frames. The end is reported one step
  // after the last frame, not on it.
  game.step(TradeAnim::TOTAL - 1160);
  EXPECT_EQ(endings, 0);
  game.step();
  EXPECT_EQ(endings, 1);
}

TEST_F(Gen2Scenes, TheTrainCarriesThePlayer) {
  show("Gen2MagnetTrainRide", Table::make());
  EXPECT_TRUE(looksLike(after({200, 122}), "ui/gen2-train"));
  game.step(375 - 322);
  EXPECT_EQ(endings, 1);
}

}  // namespace
}  // namespace kirvane::gen2
