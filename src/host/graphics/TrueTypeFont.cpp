/*
 * A handle to a shared FontFace, which does the measuring; an empty handle raises in `face()`.
 * Line breaking happens here: `wrap` splits the text at newlines and asks `endOfLine` where each
 * line of a paragraph stops.
 */
#include "host/graphics/TrueTypeFont.h"

#include "base/Value.h"
#include "base/text/Utf8.h"
#include "host/graphics/FontFace.h"

namespace kirvane {
namespace {

// Where the line that starts this paragraph ends. It has at least one character, however narrow the room.
size_t endOfLine(FontFace& face, std::string_view paragraph, double width) {
  size_t fits = 0, endOfWord = 0;
  while (fits < paragraph.size()) {
    // Remembers the first space after a word, so that a line never ends in the spaces before a
    // break. With characters one unit wide and room for 4, "ab cd" overflows at "d" and is cut at
    // 2, after "ab".
    if (paragraph[fits] == ' ' && fits > 0 && paragraph[fits - 1] != ' ') endOfWord = fits;
    size_t next = fits;
    nextCharacter(paragraph, next);
    if (face.width(paragraph.substr(0, next)) > width) return endOfWord > 0 ? endOfWord : fits > 0 ? fits : next;
    fits = next;
  }
  return fits;
}

}  // namespace

Result<TrueTypeFont> TrueTypeFont::load(std::string bytes, double size, Hinting hinting) {
  auto face = FontFace::load(std::move(bytes), size, hinting);
  if (!face) return face.failure();
  TrueTypeFont font;
  font.face_ = *face;
  return font;
}

FontFace& TrueTypeFont::face() const {
  if (!face_) throw Error("there is no font");
  return *face_;
}

double TrueTypeFont::width(std::string_view text) const {
  return face().width(text);
}

double TrueTypeFont::height() const {
  return face().height();
}

double TrueTypeFont::baseline() const {
  return face().baseline();
}

std::vector<std::string> TrueTypeFont::wrap(std::string_view text, double width) const {
  std::vector<std::string> lines;
  // `start` may equal the size, so an empty text gives one empty line and "a\n" gives "a" and an
  // empty one.
  for (size_t start = 0; start <= text.size();) {
    std::string_view paragraph = text.substr(start, text.find('\n', start) - start);
    start += paragraph.size() + 1;
    do {
      const size_t end = endOfLine(face(), paragraph, width);
      lines.emplace_back(paragraph.substr(0, end));
      // The spaces at a break belong to neither line. When nothing else follows, the search finds
      // no position and the size takes its place.
      paragraph.remove_prefix(std::min(paragraph.find_first_not_of(' ', end), paragraph.size()));
    } while (!paragraph.empty());
  }
  return lines;
}

void TrueTypeFont::setFilter(Filter filter) {
  face().setFilter(filter);
}

void TrueTypeFont::setFallback(const TrueTypeFont& font) {
  // Walks the whole chain of the other font, so a ring through several fonts is refused too: once
  // A falls back on B, B cannot fall back on A. A ring would keep this loop from ending.
  for (const FontFace* other = font.face_.get(); other; other = other->fallback.get())
    if (other == face_.get()) throw Error("a font cannot fall back on itself");
  face().fallback = font.face_;
}

}  // namespace kirvane
