/*
 * Keeps the place in a paged text and moves glyphs from the current line into the rows on view.
 * The caller moves to a line or page, begins it with beginLine(), and calls type() each step until
 * the line is through; next() then tells what follows. All state is in the record's fields, so
 * several Typewriters on one table act as one.
 */
#include "ui/widgets/Typewriter.h"

#include <algorithm>

#include "base/Tables.h"
#include "render/font/Font.h"

namespace kirvane {

namespace {

constexpr int ROWS = 2;
constexpr int SCROLL_PIXELS = 8, PIXELS_PER_FRAME = 2;

}  // namespace

Table Typewriter::pagesRecord(const std::vector<TextPage>& pages) {
  // `contBefore` is a named field on the list of pages itself, and has one flag for each line
  // under the same two indices.
  Table record = Table::make(), contBefore = record.ensure("contBefore"_n);
  for (const TextPage& page : pages) {
    Table lines = Table::make(), waits = Table::make();
    for (const TextLine& line : page) {
      lines.append(line.text);
      waits.append(line.waits);
    }
    record.append(lines);
    contBefore.append(waits);
  }
  return record;
}

Table Typewriter::codesOf(std::string_view text) {
  Table codes = Table::make();
  for (const int code : Font::encode(text)) codes.append(code);
  return codes;
}

void Typewriter::load(const std::vector<TextPage>& pages) {
  with(*this, {{"pages"_n, pagesRecord(pages)},
               {"pageIndex"_n, 1},
               {"lineIndex"_n, 1},
               {"shown"_n, Table::make()},
               {"charTimer"_n, 0}});
}

Typewriter::Next Typewriter::next() const {
  if (lineIndex() >= page().length()) return pageIndex() < pages().length() ? Next::page : Next::nothing;
  // The flag belongs to the line that comes, hence the + 1.
  const bool waits = pages().table("contBefore"_n).table(pageIndex()).get(lineIndex() + 1).truthy();
  return waits ? Next::lineAfterPress : Next::line;
}

void Typewriter::toNextLine() {
  set("lineIndex"_n, lineIndex() + 1.0);
}

void Typewriter::toNextPage() {
  with(*this, {{"pageIndex"_n, pageIndex() + 1.0}, {"lineIndex"_n, 1}, {"shown"_n, Table::make()}});
}

void Typewriter::beginLine(std::string_view text) {
  with(*this, {{"codes"_n, codesOf(text)}, {"charIndex"_n, 0}});
  Table rows = ensure("shown"_n);
  // With both rows full, the upper one goes and the lower takes its place, drawn 8 pixels low at
  // first so that it can slide up.
  if (rows.length() >= ROWS) {
    rows.remove(1);
    set("scrollPx"_n, SCROLL_PIXELS);
  }
  rows.append(Table::make());
}

// The timer is never reset: what one line leaves over hastens the next.
bool Typewriter::type(int stepsPerGlyph) {
  const Table codes = table("codes"_n);
  double timer = get("charTimer"_n).integer() + 1.0;
  bool through = false;
  // At 3 steps a glyph comes on every third call. If the speed then changes to 1 with 2 steps left
  // over, the next call has 3 and types up to three glyphs.
  while (timer >= stepsPerGlyph) {
    timer -= stepsPerGlyph;
    const int typed = std::max(0, get("charIndex"_n).integer());
    through = typed >= codes.length();
    // Found only when another glyph would be due, so the last glyph stands for one interval before
    // the line counts as through.
    if (through) break;
    Table rows = ensure("shown"_n);
    rows.ensure(std::max(1, rows.length())).append(codes.get(typed + 1));
    set("charIndex"_n, typed + 1);
  }
  set("charTimer"_n, timer);
  return through;
}

void Typewriter::skipToEnd() {
  set("pageIndex"_n, pages().length());
  const int last = page().length();
  Table rows = Table::make();
  // Of a page with 5 lines, 4 and 5 are shown; of a page with one, just that.
  for (int line = std::max(1, last - ROWS + 1); line <= last; line++) rows.append(codesOf(page().get(line).text()));
  const Table codes = codesOf(page().get(last).text());
  with(*this, {{"lineIndex"_n, last}, {"shown"_n, rows}, {"codes"_n, codes}, {"charIndex"_n, codes.length()}});
}

Table Typewriter::visibleLines() const {
  Table lines = Table::make();
  for (int above = std::min(shown().length(), std::max(0, lineIndex())) - 1; above >= 0; above--)
    if (const Value line = page().get(lineIndex() - above); !line.absent()) lines.append(line);
  return lines.empty() ? Table() : lines;
}

double Typewriter::slide() {
  // From 8, successive calls give 6, 4, 2 and 0, and the field is removed at 0.
  const double left = get("scrollPx"_n).number() - PIXELS_PER_FRAME;
  set("scrollPx"_n, left > 0 ? Value(left) : Value());
  return left > 0 ? left : 0;
}

}  // namespace kirvane
