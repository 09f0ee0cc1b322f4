/*
 * Lays out a few wrapped words in a font loaded from the package, enlarged by a whole factor. The
 * full page stacks its paragraphs from the top down and keeps the bottom line for the footer; the
 * centred form draws over what is already there.
 */
#include "app/Placard.h"

#include "display/DisplayMetrics.h"
#include "host/Files.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"

namespace kirvane {

namespace {

constexpr Color PAPER{0.11f, 0.13f, 0.19f}, INK{0.93f, 0.94f, 0.96f}, FAINT{0.58f, 0.62f, 0.71f},
    ACCENT{1, 0.78f, 0.36f};
constexpr double MARGIN = 24;

}  // namespace

Placard::Placard() {
  auto file = Files::game().read(Font::PLAINPIXEL);
  auto font = file ? TrueTypeFont::load(*file, Font::PLAINPIXEL_SIZE, TrueTypeFont::Hinting::mono) : file.failure();
  // A missing file and an unreadable font both end here, as the read's failure is carried over
  // into `font`.
  if (!font) throw Error(font.message());
  font_ = *font;
}

void Placard::draw(const Words& words) const {
  const Size window = Window::size();
  const int scale = wholeTimes(SMALLEST_PAGE, window);
  // From here on sizes are in enlarged units. A window of 960 by 720 holds the smallest page
  // twice, which leaves rows 960 / 2 - 48 = 432 wide.
  const double width = window.width / scale - 2 * MARGIN, line = font_.height();
  const double footerTop = window.height / scale - MARGIN - line;
  const Graphics::Scope scope;
  Graphics::clear(PAPER);
  Graphics::scale(scale, scale);

  double top = MARGIN;
  const auto paragraph = [&](const std::string& text, const Color& color) {
    Graphics::setColor(color);
    for (const std::string& row : font_.wrap(text, width)) {
      // Leaves `top` where it is, so the paragraphs after this one find no room either. Their
      // order below is thus their order of importance.
      if (top + line > footerTop) return;
      Graphics::print(font_, row, MARGIN, top);
      top += line;
    }
    top += line;
  };
  paragraph(words.headline, ACCENT);
  paragraph(words.text, INK);
  paragraph(words.smallPrint, FAINT);
  Graphics::setColor(ACCENT);
  Graphics::print(font_, words.footer, MARGIN, footerTop);
}

void Placard::drawCentred(const std::string& text, Size page, double partDown, const Color& color) const {
  const int scale = wholeTimes(SMALLEST_PAGE, page), width = page.width / scale;
  const Graphics::Scope scope;
  // Shifted before scaling, so the offset is in the page's own units: a quarter down a page 720
  // high is 180.
  Graphics::translate(0, std::floor(page.height * partDown));
  Graphics::scale(scale, scale);
  Graphics::setColor(color);
  double top = 0;
  for (const std::string& row : font_.wrap(text, width - 2 * MARGIN))
    Graphics::print(font_, row, std::floor((width - font_.width(row)) / 2), std::exchange(top, top + font_.height()));
}

}  // namespace kirvane
