#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kirvane {

// Dialogue is text with marks in it: a line feed begins a new line; a vertical tab one that is scrolled in after a
// press; a form feed a new page. Tokens are replaced first, so what they give may hold marks too.

// A glyph of a text. Several may stand for one byte, such as those of "#".
struct GlyphSpan {
  size_t from = 0, to = 0;  // its first byte, and the one behind its last
  double advance = 8;       // how many pixels it takes
  std::optional<int> code;  // none when the font has nothing to draw for it
};
using SplitText = std::function<std::vector<GlyphSpan>(std::string_view)>;

struct TextLine {
  std::string text;
  bool waits = false;  // scrolled in only after a press
  bool operator==(const TextLine&) const = default;
};
using TextPage = std::vector<TextLine>;

// The pages that fit a box this many columns of 8 pixels wide: always one at least, and a line on each.
std::vector<TextPage> paginate(std::string_view text, int columns, const SplitText& split);

}  // namespace kirvane
