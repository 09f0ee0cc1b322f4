/*
 * Checks that a face with the pixel font attached keeps its own Latin widths and measures kana as
 * the pixel font does at a multiple of 15.
 */
#include "host/Files.h"
#include "launcher/AtTheLauncher.h"
#include "launcher/kit/UiFont.h"
#include "render/font/Font.h"

namespace kirvane {
namespace {

TEST_F(AtTheLauncher, KanaComeFromThePixelFontAtTheNearestSizeWhereItIsEven) {
  const auto load = [](const std::string& path, double size, TrueTypeFont::Hinting hinting) {
    return *TrueTypeFont::load(*Files::game().read(path), size, hinting);
  };
  const std::string kana = "\u3042\u3044";
  // Size 22 takes 15 and 23 takes 30, as 22.5 lies halfway between; 6 shows that 15 is the floor.
  for (const auto& [size, even] : {std::pair(6, 15), {22, 15}, {23, 30}}) {
    const TrueTypeFont face = load("assets/fonts/inter/Inter-Regular.otf", size, TrueTypeFont::Hinting::smooth);
    const double latin = face.width("Play");
    const TrueTypeFont both = kit::UiFont::attach(face, size);
    EXPECT_EQ(both.width(kana), load(Font::PLAINPIXEL, even, TrueTypeFont::Hinting::mono).width(kana)) << size;
    EXPECT_EQ(both.width("Play"), latin);
  }
  kit::UiFont::clear();
}

}  // namespace
}  // namespace kirvane
