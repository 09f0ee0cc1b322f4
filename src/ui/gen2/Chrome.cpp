/*
 * Draws paper, boxes and words in a palette's colours. `fill` lays down the paper, and
 * `paletteBox` and `print` put border and letters on it while a `Glyphs` object holds the ink. The
 * other text methods only work out a place and end in `print`, as the cursors end in `glyph`.
 * `Glyphs` and `Clip` change shared graphics state for as long as they live, so they must be named
 * locals: a temporary would end before the drawing.
 */
#include "ui/gen2/Chrome.h"

#include <algorithm>

#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane::gen2 {

namespace {

constexpr int PAPER_SHADE = 0, INK_SHADE = 3;
constexpr Rgb WHITE_RGB{255, 255, 255};

}  // namespace

ShadePalette Chrome::palette(const Value& colors) {
  if (const auto whole = readPalette(colors)) return *whole;
  // The table counts from 1. If either colour can't be read, the whole palette falls back to the
  // greys.
  const auto light = readRgb(Table(colors).get(1)), dark = readRgb(Table(colors).get(2));
  return light && dark ? ShadePalette{WHITE_RGB, *light, *dark, Rgb{}} : DEFAULT_BOX_PALETTE;
}

// Tile glyphs are black and TrueType ones take the colour, so black ink needs no shader.
Chrome::Glyphs::Glyphs(const ShadePalette& palette) {
  const Rgb ink = GbcPalette::color(palette, INK_SHADE);
  if (ink != Rgb{} && GbcPalette::available()) bound_.emplace(ShadePalette{ink, ink, ink, ink}, GbcPalette::With::raw);
  Graphics::setColor(bound_ ? WHITE : BLACK);
}

Chrome::Clip::Clip(const Rect& pixels) : before_(Graphics::scissor()) {
  // The scissor is set in pixels of the target, so both corners go through the current transform
  // first. Inside another clip only the common part stays open.
  const Transform placed = Graphics::transform();
  const Point from = placed({pixels.x, pixels.y}), to = placed({pixels.right(), pixels.bottom()});
  const Rect inTarget{from.x, from.y, to.x - from.x, to.y - from.y};
  Graphics::setScissor(before_ ? intersection(*before_, inTarget) : inTarget);
}

Chrome::Clip::~Clip() {
  Graphics::setScissor(before_);
}

void Chrome::fill(const Rect& pixels, const ShadePalette& palette, int shade) {
  const Shader before = Graphics::shader();
  // A palette shader that is still bound would recolour this colour, which is already final.
  Graphics::setShader({});
  Graphics::fill(pixels, drawColor(GbcPalette::color(palette, shade)));
  Graphics::setShader(before);
  Graphics::setColor(WHITE);
}

void Chrome::paletteBox(int tx, int ty, int tw, int th, const ShadePalette& palette) {
  fill(TileBox{tx, ty, tw, th}.pixels(), palette, PAPER_SHADE);
  const Glyphs ink = paletteGlyphs(palette);
  Font::drawBorder(tx, ty, tw, th);
}

void Chrome::dialogue(std::string_view text, const ShadePalette& palette) {
  box(DIALOGUE, palette);
  int row = DIALOGUE.ty;
  // The row is raised before each line is printed: from 12 the lines land on rows 14 and 16.
  for (const std::string& line : lastLines(text)) print(line, 1, row += 2, palette);
}

void Chrome::print(std::string_view text, double tx, double ty, const ShadePalette& palette) {
  const Glyphs ink = paletteGlyphs(palette);
  Font::draw(text, tx * TileBox::SIDE, ty * TileBox::SIDE);
}

void Chrome::printRight(std::string_view text, double tx, double ty, const ShadePalette& palette) {
  // The width becomes tiles: a text five tiles wide with `tx` 19 starts at column 14.
  print(text, tx - Font::width(text) / TileBox::SIDE, ty, palette);
}

void Chrome::printCentered(std::string_view text, double tx, double ty, const ShadePalette& palette) {
  print(text, tx - std::floor(Font::width(text) / 2) / TileBox::SIDE, ty, palette);
}

void Chrome::printWrapped(std::string_view text, int tx, int ty, int tw, int lines, int rowStep,
                          const ShadePalette& palette) {
  const std::vector<std::string> wrapped = wrapToColumns(text, tw);
  // Lines beyond `lines` are dropped.
  for (int line = 0; line < std::min<int>(lines, wrapped.size()); line++)
    print(wrapped[line], tx, ty + line * rowStep, palette);
}

void Chrome::glyph(int code, double tx, double ty, const ShadePalette& palette) {
  const Glyphs ink = paletteGlyphs(palette);
  Font::drawCode(code, tx * TileBox::SIDE, ty * TileBox::SIDE);
}

void Chrome::cursor(double tx, double ty, const ShadePalette& palette) {
  glyph(Theme::cursor, tx, ty, palette);
}

void Chrome::hollowCursor(double tx, double ty, const ShadePalette& palette) {
  glyph(Theme::cursorHollow, tx, ty, palette);
}

}  // namespace kirvane::gen2
