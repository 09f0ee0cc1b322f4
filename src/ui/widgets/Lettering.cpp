/*
 * Text and box drawing shared by pages: cutting and wrapping by the width of glyphs, marks drawn
 * as strokes, and a few standard boxes. Widths come from splitting the text into glyphs, so cuts
 * fall between glyphs and not inside the bytes of one. The footer box uses the dialogue's own
 * pagination and keeps the end of the text.
 */
#include "ui/widgets/Lettering.h"

#include <map>
#include <sstream>

#include "base/text/Format.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

std::string labelText(const Value& label) {
  return label.kind() == Kind::number ? label.shown() : label.text();
}

std::string moneyText(double amount) {
  return formatText("¥%d", amount);
}

// Cuts at the first byte of the first glyph that no longer fits. The result is a view into `text`
// and must not outlive it.
std::string_view cutToColumns(std::string_view text, int columns) {
  const std::vector<GlyphSpan> glyphs = Font::split(text);
  const size_t fitting = Font::spansFitting(glyphs, columns * TileBox::SIDE);
  return fitting == glyphs.size() ? text : text.substr(0, glyphs[fitting].from);
}

std::vector<std::string> wrapToColumns(std::string_view text, int columns) {
  const double room = columns * TileBox::SIDE;
  std::vector<std::string> lines;
  std::istringstream paragraphs{std::string(text)};
  for (std::string paragraph; std::getline(paragraphs, paragraph);) {
    std::istringstream words(paragraph);
    bool begun = false;
    for (std::string word; words >> word; begun = true) {
      // The joined line fits if cutting it changes nothing. `begun` starts anew with each
      // paragraph, so its first word is not added to the line before.
      if (const std::string joined = begun ? lines.back() + " " + word : "";
          begun && cutToColumns(joined, columns) == joined) {
        lines.back() = joined;
        continue;
      }
      size_t from = 0;
      double used = 0;
      // A word that does not fit whole is broken by glyphs: with four columns, ten glyphs of one
      // tile give pieces of 4, 4 and 2. The last piece stays open for the next word to join.
      for (const GlyphSpan& glyph : Font::split(word)) {
        // The second condition puts at least one glyph into each piece; without it a glyph wider
        // than the room would give empty pieces.
        if (used + glyph.advance > room && glyph.from > from) {
          lines.push_back(word.substr(from, glyph.from - from));
          from = glyph.from;
          used = 0;
        }
        used += glyph.advance;
      }
      lines.push_back(word.substr(from));
    }
  }
  if (lines.empty()) lines.emplace_back();
  return lines;
}

void drawWithMarks(std::string_view text, double x, double y) {
  // Pixel rectangles measured from the top left of the glyph: '=' is two bars, five wide, at
  // heights 2 and 4.
  static const std::map<char, std::vector<Rect>> STROKES{
      {'_', {{0, 6, 7, 1}}},
      {'=', {{1, 2, 5, 1}, {1, 4, 5, 1}}},
      {'<', {{4, 1, 2, 1}, {2, 2, 2, 1}, {1, 3, 1, 1}, {2, 4, 2, 1}, {4, 5, 2, 1}}},
      {'>', {{1, 1, 2, 1}, {3, 2, 2, 1}, {5, 3, 1, 1}, {3, 4, 2, 1}, {1, 5, 2, 1}}},
      {'^', {{1, 2, 1, 1}, {2, 1, 1, 1}, {3, 0, 1, 1}, {4, 1, 1, 1}, {5, 2, 1, 1}}}};
  for (const GlyphSpan& glyph : Font::split(text)) {
    if (glyph.code)
      Font::drawCode(*glyph.code, x, y);
    else if (const auto mark = STROKES.find(text[glyph.from]); mark != STROKES.end())
      for (const Rect& stroke : mark->second)
        Graphics::fill(Rect{x + stroke.x, y + stroke.y, stroke.width, stroke.height});
    // A glyph with neither a code nor strokes leaves a gap of its own width.
    x += glyph.advance;
  }
}

void drawBlankPage() {
  Graphics::setColor(WHITE);
  Graphics::fill(TileBox{0, 0, TileBox::COLUMNS, TileBox::ROWS}.pixels());
  Graphics::setColor(BLACK);
}

void drawEndingAt(std::string_view text, double right, double y) {
  Font::draw(text, right - Font::width(text), y);
}

void drawMoneyBox(const BoxPen& pen, double amount) {
  const std::string money = moneyText(amount);
  const TileBox box = TileBox{11, 0, 9, 3}.withRoomFor(money);
  // The right edge is taken from the box as withRoomFor returned it, so the amount stays aligned
  // if the box has changed.
  pen.box(box);
  drawEndingAt(money, box.x(box.tw - 1), box.y(1));
}

std::vector<std::string> lastLines(std::string_view text) {
  std::vector<std::string> lines;
  for (TextPage& page : TextBox::paginate(text))
    for (TextLine& line : page) lines.push_back(std::move(line.text));
  // Pages are joined first, so the two lines may come from different pages: of five lines the
  // fourth and fifth remain.
  if (lines.size() > 2) lines.erase(lines.begin(), lines.end() - 2);
  return lines;
}

void drawFooterBox(std::string_view text) {
  constexpr TileBox BOX = TextBoxGeometry{}.box;
  BOX.draw();
  int row = 0;
  // The lines stand on the box's rows 2 and 4.
  for (const std::string& line : lastLines(text)) Font::draw(line, BOX.x(1), BOX.y(row += 2));
}

}  // namespace kirvane
