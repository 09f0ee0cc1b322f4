/*
 * Loads DejaVu faces from the test fonts and checks their measures, line breaking, fallback and
 * glyph storage. Most tests draw text into a test window and compare the pixels with another
 * drawing or with what the face says about itself.
 */
#include <gmock/gmock.h>

#include "base/Value.h"
#include "host/DiskFiles.h"
#include "host/Window.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using Hinting = TrueTypeFont::Hinting;

TrueTypeFont font(const std::string& name, double size, Hinting hinting = Hinting::smooth) {
  // A file that cannot be read is passed on as empty text, and a failed load is thrown as Error,
  // so tests receive a ready face.
  const auto loaded = TrueTypeFont::load(DiskFiles(TEST_FONTS).read(name + ".ttf").valueOr(""), size, hinting);
  if (!loaded) throw Error(loaded.message());
  return *loaded;
}

PixelData printed(const TrueTypeFont& face, const std::string& text, Size size = {64, 48}) {
  return TestWindow::draw([&] { Graphics::print(face, text, 2, 0); }, size);
}

// Searches from the bottom row upwards and gives -1 if every pixel is fully transparent.
int lowestInk(const PixelData& picture) {
  for (int y = picture.height() - 1; y >= 0; y--)
    for (int x = 0; x < picture.width(); x++)
      if (picture.at(x, y).alpha > 0) return y;
  return -1;
}

TEST(TrueTypeFonts, RefuseWhatIsNoFont) {
  EXPECT_FALSE(TrueTypeFont::load("not a font", 12));
  EXPECT_THROW(font("DejaVuSans", 0), Error);
  EXPECT_THROW(TrueTypeFont().width("a"), Error);
}

TEST(TrueTypeFonts, StandOnTheirBaselineWithWholePixelsWhenMono) {
  const TrueTypeFont face = font("DejaVuSans", 15, Hinting::mono);
  const PixelData picture = printed(face, "H\nHE");
  // The second line's baseline lies one line height below the first. H and E have nothing beneath
  // it, so the number of rows down to the lowest ink equals height plus baseline.
  EXPECT_EQ(lowestInk(picture) + 1, face.height() + face.baseline());
  EXPECT_THAT(picture.pixels(), testing::Each(testing::AnyOf(Pixel{0, 0, 0, 0}, Pixel{255, 255, 255, 255})));
  // The width of several lines is that of the widest one, neither the last nor the sum.
  EXPECT_EQ(face.width("H\nHE\nE"), face.width("HE"));
}

TEST(TrueTypeFonts, WrapAtSpacesAndCutLongWords) {
  const TrueTypeFont face = font("DejaVuSansMono", 12);
  // In this monospaced face the limit is five characters. Eight ä are cut after five and the
  // remaining three still share a line with the a, though each ä takes two bytes. Spaces at a
  // break vanish, empty lines stay and malformed UTF-8 comes through unchanged.
  const std::pair<std::string, std::vector<std::string>> cases[] = {{"ab cd ef", {"ab cd", "ef"}},
                                                                    {"abc   defg", {"abc", "defg"}},
                                                                    {"ääääääää a", {"äääää", "äää a"}},
                                                                    {"a\n\nb", {"a", "", "b"}},
                                                                    {"\xFF\xE2\x82 abc", {"\xFF\xE2\x82", "abc"}},
                                                                    {"", {""}}};
  for (const auto& [text, lines] : cases) EXPECT_EQ(face.wrap(text, face.width("12345")), lines);
  // Each line takes at least one character even when none fits.
  EXPECT_THAT(face.wrap("ab", 0), testing::ElementsAre("a", "b"));
}

TEST(TrueTypeFonts, TakeWhatTheyLackFromTheirFallback) {
  TrueTypeFont mono = font("DejaVuSansMono", 15), sans = font("DejaVuSans", 15);
  const std::string alef = "א";
  // If both faces drew this letter alike, the comparison after setFallback would prove nothing.
  ASSERT_NE(printed(mono, alef), printed(sans, alef));
  const PixelData own = printed(mono, "i");
  mono.setFallback(sans);
  EXPECT_EQ(printed(mono, alef), printed(sans, alef));
  EXPECT_EQ(printed(mono, "i"), own);
  // The two faces would otherwise be each other's fallback, a circle without an end.
  EXPECT_THROW(sans.setFallback(mono), Error);
}

TEST(TrueTypeFonts, KeepTheirGlyphsOverManySheetsAndWindows) {
  const TrueTypeFont face = font("DejaVuSans", 200);
  const std::string alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  // Loads all the large glyphs first. Letters from the start, middle and end must then still match
  // those of a newly loaded face.
  printed(face, alphabet);
  for (const char letter : std::string("AMZ"))
    EXPECT_EQ(printed(face, {letter}, {200, 200}), printed(font("DejaVuSans", 200), {letter}, {200, 200}));
  const PixelData before = printed(face, "W", {200, 200});
  // The face outlives the window and must draw the same afterwards.
  Window::close();
  EXPECT_EQ(printed(face, "W", {200, 200}), before);
}

}  // namespace
}  // namespace kirvane
