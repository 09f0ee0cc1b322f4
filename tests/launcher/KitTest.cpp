// Type and dialogs.
#include "launcher/AtTheLauncher.h"
#include "render/font/Font.h"
#include "render/font/UiFont.h"

namespace kirvane {
namespace {

// UiFont remembers fonts between calls, so it is cleared before and after each test. Otherwise the
// outcome would depend on which test ran first.
class GlyphFallback : public testing::Test {
 protected:
  GlyphFallback() { UiFont::clear(); }
  ~GlyphFallback() override { UiFont::clear(); }
  static TrueTypeFont face(const std::string& file, double size) {
    return *TrueTypeFont::load(*DiskFiles(buildFolder() + "/assets").read(file), size);
  }
  static TrueTypeFont latin(double size) { return face("assets/fonts/inter/Inter-Regular.otf", size); }
};

TEST_F(GlyphFallback, KanaAndKanjiComeFromThePixelFontAtAnEvenSizeThatIsNearAndLatinStays) {
  const TempGameFiles files;
  // The pixel font is used at multiples of 15. Size 22 is nearer to 15 and 23 is nearer to 30; 37
  // still takes 30, and -1 gives the same result as 11.
  for (const auto& [size, pixels] : {std::pair(-1, 15), {11, 15}, {22, 15}, {23, 30}, {37, 30}}) {
    const TrueTypeFont font = UiFont::attach(latin(11), size);
    for (const char* text : {"セーブ", "冒険"})
      EXPECT_EQ(font.width(text), face(Font::PLAINPIXEL, pixels).width(text)) << text << " at " << size;
    EXPECT_EQ(font.width("Save slot"), latin(11).width("Save slot"));
  }
}

TEST_F(GlyphFallback, APackageWithoutThePixelFontIsAskedOnceUntilTheFontsAreMadeAnew) {
  const auto widthOfKanji = [] { return UiFont::attach(latin(11), 30).width("冒"); };
  const double alone = latin(11).width("冒");
  {
    const TempFolder trimmed;
    const TempGameFiles files(trimmed.folder());
    EXPECT_EQ(widthOfKanji(), alone);
  }
  const TempGameFiles files;
  // The whole package is back, yet the failed search is remembered, so the width is still that of
  // the Latin font alone.
  EXPECT_EQ(widthOfKanji(), alone);
  UiFont::clear();
  EXPECT_GT(widthOfKanji(), alone);
}

TEST_F(AtTheLauncher, KeysAndPadScrollAQuestionThatIsTooLongForTheWindow) {
  open({480, 360});
  app().questions.ask({"Install mod", std::vector<std::string>(30, "! It needs another mod."), "Install", {}});
  frame();
  key("down");
  pad("dpdown");
  pad("dpdown");
  key("up");
  // Three steps down and one up leave two. Focus stays on the button, so these keys scroll here
  // and do not move the ring.
  EXPECT_EQ(kit->scrollOf("confirm").offset, 2 * kit->scrollStep());
  EXPECT_EQ(kit->ring.focusId(), "confirm-yes");
}

TEST_F(AtTheLauncher, ALongTextOpensOnItsFirstPageHoweverTheLastOneWasClosed) {
  open();
  // Both ways of closing are followed by another opening, and "next" gives page 2 only if that
  // opening began at page 1.
  for (const bool byKey : {true, false, true}) {
    app().longText = {"notes", "Notes", std::string(3000, 'm')};
    frame();
    press("notes-next");
    EXPECT_EQ(app().pages["notes"], 2);
    byKey ? key("escape") : press("notes-x");
  }
}

TEST_F(AtTheLauncher, TheLoaderShieldsThePageAndItsKeyboard) {
  open();
  press("tab-find");
  bool cancelled = false;
  const auto wait = app().waits.begin({"Fetching", "", [&] { cancelled = true; }});
  pad("back");
  EXPECT_FALSE(kit->keyboard.active());
  EXPECT_THAT(controls, testing::ElementsAre(testing::Key("loader-cancel")));
  // Cancel is the only control left, so the button reaches it without any move.
  pad("a");
  EXPECT_TRUE(cancelled);
}

}  // namespace
}  // namespace kirvane
