/*
 * Checks how paginate cuts a text into pages and lines, using a glyph function with fixed widths
 * and a printer that turns the result into one comparable string.
 */
#include "core/TextPages.h"

#include <gmock/gmock.h>

namespace kirvane {
namespace {

// Every character is 8 pixels wide, "ö" too, and "#" stands for four.
std::vector<GlyphSpan> glyphs(std::string_view text) {
  std::vector<GlyphSpan> spans;
  for (size_t at = 0; at < text.size();) {
    const size_t to = at + (text.substr(at, 2) == "ö" ? 2 : 1);
    // The four glyphs of "#" share one byte range, so a line can only be cut before or after all
    // of them.
    for (int i = 0; i < (text[at] == '#' ? 4 : 1); i++) spans.push_back({at, to});
    at = to;
  }
  return spans;
}

// Lines in brackets, with an arrow before those that wait; a bar between pages.
std::string shown(const std::string& text, int columns) {
  std::string result;
  for (const TextPage& page : paginate(text, columns, glyphs)) {
    if (!result.empty()) result += '|';
    for (const TextLine& line : page) result += (line.waits ? ">[" : "[") + line.text + "]";
  }
  return result;
}

TEST(TextPages, CutTextAtItsMarksAndAtTheBoxesEdge) {
  const std::string letters(18, 'a');
  struct Case {
    std::string text, pages;
    int columns = 18;
  };
  // A form feed at the end opens no page, and two in a row make one break. The space that does not
  // fit after "abcde" starts the next line, "#" may overrun the edge rather than be split, and
  // zero columns still take one character per line.
  for (const Case& c : {
           Case{"", "[]"},
           Case{"\f", "[]"},
           Case{"\n", "[]"},
           Case{"a\f\fb", "[a]|[b]"},
           Case{"a\f", "[a]"},
           Case{"a\n", "[a]"},
           Case{"a\n\n", "[a][]"},
           Case{"a\vb\nc", "[a]>[b][c]"},
           Case{"\va", "[]>[a]"},
           Case{letters, "[" + letters + "]"},
           Case{letters + "b", "[" + letters + "][b]"},
           Case{"ab cd ef", "[ab ][cd ef]", 5},
           Case{"abcde fg", "[abcde][ fg]", 5},
           Case{"a\vabc def", "[a]>[abc ][def]", 5},
           Case{"öööab", "[ööö][ab]", 3},
           Case{"ab#cd", "[ab#][cd]", 4},
           Case{"ab#\nc", "[ab#][c]", 4},
           Case{"ab", "[a][b]", 0},
       }) {
    SCOPED_TRACE(c.text);
    EXPECT_EQ(shown(c.text, c.columns), c.pages);
  }
}

}  // namespace
}  // namespace kirvane
