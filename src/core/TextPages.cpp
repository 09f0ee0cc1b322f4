/*
 * Cuts dialogue into pages at form feeds, into lines at line feeds and vertical tabs, and wraps
 * each line to the width of the box. paginate walks the marks and wrap appends the pieces of one
 * line to the page, using the glyph widths that the caller's split reports.
 */
#include "core/TextPages.h"

#include <algorithm>
#include <utility>

namespace kirvane {

namespace {

// Behind the last glyph that still fits, counted from `first`; one always does.
size_t fitting(const std::vector<GlyphSpan>& spans, size_t first, double budget) {
  size_t end = first;
  while (end < spans.size() && (budget -= spans[end].advance) >= 0) end++;
  // A glyph wider than the whole box still counts as fitting, or wrap would not advance.
  return std::max(end, first + 1);
}

// Breaks behind the last blank that fits, or else inside the word.
void wrap(std::string_view line, bool waits, double budget, const SplitText& split, TextPage& page) {
  const std::vector<GlyphSpan> spans = split(line);
  size_t first = 0, begin = 0;
  while (true) {
    const size_t end = fitting(spans, first, budget);
    if (end >= spans.size()) break;
    // At 40 pixels and 8 a glyph, "AB CDEF" fits up to D. The cut goes back behind the blank,
    // giving "AB " and "CDEF".
    size_t cut = end;
    while (cut > first && line.substr(spans[cut - 1].from, spans[cut - 1].to - spans[cut - 1].from) != " ") cut--;
    if (cut == first) cut = end;
    const size_t to = spans[cut - 1].to;
    // Only the first piece of a wrapped line waits for the press.
    page.push_back({std::string(line.substr(begin, to - begin)), std::exchange(waits, false)});
    begin = to;
    // Glyphs of one byte stay together.
    for (first = cut; first < spans.size() && spans[first].from < to;) first++;
    if (first == spans.size()) return;
  }
  // An empty line arrives here too and is kept as a blank one.
  page.push_back({std::string(line.substr(begin)), waits});
}

}  // namespace

std::vector<TextPage> paginate(std::string_view text, int columns, const SplitText& split) {
  std::vector<TextPage> pages;
  for (size_t from = 0; from <= text.size();) {
    const std::string_view content = text.substr(from, text.find('\f', from) - from);
    from += content.size() + 1;
    if (content.empty()) continue;
    TextPage page;
    bool waits = false;
    for (size_t at = 0; at <= content.size();) {
      const size_t end = std::min(content.find_first_of("\n\v", at), content.size());
      wrap(content.substr(at, end - at), waits, columns * 8.0, split, page);
      waits = end < content.size() && content[end] == '\v';
      at = end + 1;
    }
    // A mark at the end of a page adds no line: "A\n" gives just "A". wrap has pushed at least one
    // line, so back() exists.
    if (page.back().text.empty()) page.pop_back();
    if (!page.empty()) pages.push_back(std::move(page));
  }
  if (pages.empty()) pages.push_back({{}});
  return pages;
}

}  // namespace kirvane
