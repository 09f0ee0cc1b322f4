/*
 * Saves a drawn page as a picture file and reads it back, then checks that a drawing callback that
 * throws leaves neither a file nor a changed graphics state.
 */
#include "render/Printer.h"

#include <gmock/gmock.h>

#include "base/Value.h"
#include "support/TempFolder.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

TEST(Printer, WritesAnEnlargedPageUnderAHarmlessName) {
  TestWindow::open();
  TempGameFiles files;
  // Dots and the slash are dropped from the name, so it can't lead out of the prints folder.
  const auto path = Printer::save("dex_../MR.TEA-2", {160, 64}, [] {
    Graphics::setColor(BLACK);
    Graphics::fill(Rect{1, 0, 1, 1});
  });
  ASSERT_TRUE(path) << path.message();
  EXPECT_THAT(*path, testing::MatchesRegex("prints/dex_MRTEA-2_[-0-9]{10}_[0-9]{6}\\.png"));
  // The page is enlarged four times, so the pixel at (1, 0) becomes a 4 by 4 block at (4, 0).
  PixelData expected(640, 256, {255, 255, 255});
  expected.paste(PixelData(4, 4, {0, 0, 0}), 4, 0, 0, 0, 4, 4);
  EXPECT_TRUE(samePixels(*PixelData::decode(*files.saves.read(*path)), expected));
}

TEST(Printer, LeavesNoTraceOfAPageThatFailed) {
  TestWindow::open();
  TempGameFiles files;
  EXPECT_EQ(Printer::save("diploma", {160, 144}, [] { throw Error("no ink"); }).message(), "no ink");
  EXPECT_FALSE(Graphics::target());
  EXPECT_EQ(Graphics::transform(), Transform());
  EXPECT_TRUE(files.saves.list("prints").empty());
}

}  // namespace
}  // namespace kirvane
