/*
 * Works out where pages, controls and the game's picture land on a surface, and which page is
 * shown. Skins are placed in fractions, so the expected pixels are computed by hand for a wide and
 * a tall surface. Geometry is asked of free functions with values built on the spot, while page
 * turning runs through one TouchSkin whose shown page carries over from step to step.
 */
#include <gtest/gtest.h>

#include "input/skins/SampleSkins.h"
#include "input/skins/SkinBinds.h"
#include "input/skins/TouchSkin.h"

namespace kirvane {
namespace {

constexpr Rect WIDE{0, 0, 1000, 500}, TALL{0, 0, 500, 1000};

Size rounded(double first, double second) {
  return {static_cast<int>(std::lround(first)), static_cast<int>(std::lround(second))};
}

TEST(SkinPages, AreFittedToTheirAspectAndHeldToTheirAnchor) {
  // At 16:9 a surface 500 high takes a page 888.9 wide and leaves 111.1: half of that goes to the
  // left without an anchor, all of it with "right". A portrait page without an anchor sits at the
  // bottom instead. The last case adds the surface's own offset: 5 + 1000 - 250 = 755.
  const std::tuple<double, const char*, Rect, Size> cases[] = {{16.0 / 9, "", WIDE, {56, 0}},
                                                               {16.0 / 9, "right", WIDE, {111, 0}},
                                                               {16.0 / 9, "left", WIDE, {0, 0}},
                                                               {9.0 / 16, "", TALL, {0, 111}},
                                                               {9.0 / 16, "top", TALL, {0, 0}},
                                                               {16.0 / 9, "", TALL, {0, 359}},
                                                               {2, "bottom", {5, 5, 500, 1000}, {5, 755}}};
  for (const auto& [aspect, anchor, surface, corner] : cases) {
    const Rect box = pageBox({.fullScreen = false, .aspect = aspect, .anchor = anchor}, surface);
    EXPECT_EQ(rounded(box.x, box.y), corner) << aspect << anchor;
    EXPECT_DOUBLE_EQ(box.width / box.height, aspect);
  }
  EXPECT_EQ(pageBox({.rect = {0.5, 0, 0.5, 1}}, TALL), (Rect{250, 0, 250, 1000}));
}

TEST(SkinPages, GiveTheGameTheRoomAboveThemOrBesideThem) {
  SkinPage page = newSkin().pages[0];
  EXPECT_EQ(pageViewport(page, TALL)->rect, (Rect{0, 0, 500, 500}));
  page.fullScreen = false;
  // The fitted page starts at 111.1, yet a viewport touching its top also takes the strip above:
  // 111.1 + 444.4 = 555.6. Once moved down by 0.02 it stays within the page.
  EXPECT_EQ(rounded(pageViewport(page, TALL)->rect.y, pageViewport(page, TALL)->rect.height), (Size{0, 556}));
  page.viewport->y = 0.02;
  EXPECT_GT(pageViewport(page, TALL)->rect.y, 111);
  page.viewport.reset();
  EXPECT_FALSE(pageViewport(page, TALL));
  page.fitsRemainder = true;
  page.anchor = "left";
  EXPECT_EQ(pageViewport(page, WIDE)->rect, (Rect{281.25, 0, 718.75, 500}));
}

TEST(SkinControls, WidenOnlyOnceTheyAreHeld) {
  SkinControl control = newControl("a", {0.5, 0.5}, 0.1, 0.1, SkinControl::Shape::radial);
  control.rangeMod = 1.5;
  control.reach[Button::up] = 2;
  // Half sizes are 50 by 25 pixels, with 50 upwards through the reach. Holding multiplies by 1.5,
  // so x = 560 is kept but not landed on; (570, 280) is inside the widened box but outside its
  // ellipse.
  const std::tuple<Point, bool, bool> cases[] = {{{550, 250}, true, true},
                                                 {{560, 250}, false, true},
                                                 {{570, 280}, false, false},
                                                 {{500, 201}, true, true},
                                                 {{500, 290}, false, false}};
  for (const auto& [point, landing, holding] : cases) {
    EXPECT_EQ(std::pair(hits({}, control, WIDE, point, false), hits({}, control, WIDE, point, true)),
              std::pair(landing, holding))
        << point.x << " " << point.y;
  }
}

TEST(SkinControls, OfAPadAreaShareItByDirection) {
  const SkinPage page{.controls = expandSectors(newControl("", {0.5, 0.5}, 0.2, 0.4), *areaDefaults("dpad_area"))};
  // The dead centre counts as right, and (-50, 0) and (-50, -1) lie on either side of the half
  // turn, where an angle can change sign.
  const std::pair<Point, const char*> cases[] = {
      {{0, 0}, "right"}, {{50, 50}, "right down"}, {{-50, 0}, "left"},   {{-50, -1}, "left"},
      {{10, -50}, "up"}, {{-50, -40}, "left up"},  {{50, -10}, "right"}, {{101, 0}, ""}};
  for (const auto& [offset, pressed] : cases)
    EXPECT_EQ(pressedAt(page, WIDE, {500 + offset.x, 250 + offset.y}), pressed);
}

TEST(SkinPages, TurnWithTheWindowUnlessTheyAreUnlocked) {
  SkinControl turn;
  turn.hotkeys = {skinAction::NEXT_PAGE};
  SkinRecord record;
  for (const char* name : {"Landscape", "Portrait", "2"}) record.pages.push_back({.name = name, .controls = {turn}});
  TouchSkin skin;
  skin.setActive(std::make_shared<SkinRecord>(record));
  skin.setSurface(TALL);
  EXPECT_EQ(skin.page()->name, "Portrait");
  skin.setSurface(WIDE);
  EXPECT_EQ(skin.page()->name, "Landscape");
  skin.nextPage();
  EXPECT_EQ(skin.pageIndex(), 1);
  skin.nextPage("2");
  // A page named after neither orientation stays when the window turns, and an unknown name
  // changes nothing.
  skin.setSurface(TALL);
  skin.setPage("nowhere");
  EXPECT_EQ(skin.page()->name, "2");
  skin.autoOrient = false;
  // Positions count from 1, are rounded down and wrap round: 4 becomes 1, 0 becomes 3, and -1.5
  // becomes -2, which is page 1 again.
  for (const auto& [position, index] : {std::pair{4.0, 1}, {0.0, 3}, {-1.5, 1}, {2.9, 2}}) {
    skin.setPage(position);
    EXPECT_EQ(skin.pageIndex(), index);
  }
}

TEST(SkinPages, FindTheGamesPlaceInTheHoleOfAPicture) {
  const auto withHole = [](int x, int width) {
    PixelData picture(40, 20, {9, 9, 9});
    picture.paste(PixelData(40, 20), x, 0, 0, 0, width, 15);
    return detectViewport(picture);
  };
  EXPECT_EQ(withHole(10, 20), (Rect{0.25, 0, 0.5, 0.75}));
  // 7 of 40 pixels is too narrow for a game; the next hole is wide enough but touches the left
  // edge.
  EXPECT_FALSE(withHole(17, 7));
  EXPECT_FALSE(withHole(0, 20));
}

}  // namespace
}  // namespace kirvane
