/*
 * Finds letters that overlap or run off the console's screen by drawing one picture twice, with
 * see-through letters and with invisible ones, and comparing the two pixel by pixel. The altered
 * sheets are written to the game's files and loaded as a font just for the drawing; then the font
 * of the given data is loaded again. Names must be lengthened in the dataset before the picture is
 * taken, or they are drawn as they were.
 */
#include "support/Crowding.h"

#include <set>

#include "core/Assets.h"
#include "host/Files.h"
#include "render/font/Font.h"

namespace kirvane {
namespace {

constexpr Name SHEETS[] = {"image"_n, "imageExtra"_n, "imageBattleExtra"_n, "imageFrames"_n};
constexpr int COLUMNS = 20, ROWS = 18, MARGIN = 6, TILE = 8;  // what runs off the screen shows in the margin

PixelData takenWith(const Table& data, uint8_t strength, const std::function<PixelData()>& taken) {
  const Table font = data.table("font"_n);
  Table thin = Table::make();
  // A copy, so that the paths of the altered sheets stay out of the dataset's own font table,
  // which is loaded again below.
  for (const auto& [key, value] : font.entries()) thin.set(key, value);
  for (const Name& sheet : SHEETS) {
    const std::string source = font.get(sheet).text();
    if (source.empty()) continue;
    PixelData letters = Assets::imageData(source);
    for (Pixel& pixel : letters.pixels())
      if (pixel.alpha > 0) pixel.alpha = strength;
    // Strength 120 and a source that ends in "/main.png" give "120-main.png", so the sheets of the
    // two takes do not overwrite one another.
    const std::string path = std::to_string(strength) + "-" + source.substr(source.rfind('/') + 1);
    must(Files::game().write(path, letters.encodePng()));
    thin.set(sheet, path);
  }
  Font::load(Table::make({{"font"_n, thin}}));
  const PixelData picture = taken();
  Font::load(data);
  return picture;
}

}  // namespace

void lengthenNames(const Table& data) {
  for (const auto& [kind, letters] :
       {std::pair{"kirvane"_n, 10}, {"moves"_n, 12}, {"items"_n, 12}, {"trainers"_n, 12}}) {
    for (const auto& [id, record] : data.table(kind).entries()) {
      Table named(record);
      if (named.get("name"_n).kind() == Kind::text) named.set("name"_n, std::string(letters, 'W'));
    }
  }
}

testing::AssertionResult hasRoomForItsLetters(const Table& data, const TestWindow::Drawing& drawing) {
  constexpr Size ROOMY{(COLUMNS + MARGIN) * TILE, (ROWS + MARGIN) * TILE};
  return lettersKeepApart(data, [&] { return TestWindow::draw(drawing, ROOMY, WHITE); });
}

testing::AssertionResult lettersKeepApart(const Table& data, const std::function<PixelData()>& taken) {
  constexpr uint8_t HALF = 120, NONE = 0;  // on paper the second shade, and where two meet the third
  constexpr double TWICE = 0.4;
  const PixelData letters = takenWith(data, HALF, taken), bare = takenWith(data, NONE, taken);
  std::set<std::pair<int, int>> crowded;
  for (int y = 0; y < letters.height(); y++) {
    for (int x = 0; x < letters.width(); x++) {
      // In the margin one layer of ink is already too much: a changed pixel at x = 163, y = 10 is
      // outside, as 163 >= 160, and reports cell 20,1.
      const bool isOutside = x >= COLUMNS * TILE || y >= ROWS * TILE;
      const int paper = bare.at(x, y).green, ink = letters.at(x, y).green;
      // A black letter on paper of 255 leaves 255 - 120 = 135, and a second one over it about 71.
      // The limit of 255 * 0.4 = 102 lies between them.
      if (isOutside ? ink != paper : ink < paper * TWICE) crowded.emplace(y / TILE, x / TILE);
    }
  }
  if (crowded.empty()) return testing::AssertionSuccess();
  if (const char* folder = std::getenv("KIRVANE_SHOW_PICTURES"))
    writePicture(letters, std::string(folder) + "/crowded.png");
  testing::AssertionResult failure = testing::AssertionFailure() << "letters lie over others in";
  for (const auto& [row, column] : crowded) failure << " " << column << "," << row;
  return failure;
}

}  // namespace kirvane
