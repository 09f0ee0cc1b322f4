/*
 * Pastes the generated battle pictures of three folders into one sheet, in the order the folders
 * list them, and compares it with a stored reference picture.
 */
#include "host/Files.h"
#include "support/Practice.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

// Other tests show plain shapes in its place.
TEST(PracticeArt, OfMonstersAndTrainersLooksLikeThis) {
  constexpr int CELL = 64, COLUMNS = 16;
  practice::mount();
  std::vector<PixelData> pictures;
  for (const std::string folder : {"front", "back", "trainers"}) {
    const std::string path = "assets/generated/battle/" + folder + "/";
    for (const std::string& name : Files::game().list(path))
      pictures.push_back(*PixelData::decode(*Files::game().read(path + name)));
  }
  // Rounds up so that a partly filled last row gets its space: 17 pictures need (17 + 15) / 16 = 2
  // rows.
  const int rows = (static_cast<int>(pictures.size()) + COLUMNS - 1) / COLUMNS;
  PixelData sheet(COLUMNS * CELL, rows * CELL, {96, 96, 128});
  for (int at = 0; at < std::ssize(pictures); at++)
    sheet.paste(pictures[at], at % COLUMNS * CELL, at / COLUMNS * CELL, 0, 0, pictures[at].width(),
                pictures[at].height());
  EXPECT_TRUE(looksLike(sheet, "render/practice-art"));
}

}  // namespace
}  // namespace kirvane
