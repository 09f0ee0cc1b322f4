/*
 * Foreign text goes through plainCharacter one character at a time, and for boxes also through the
 * font's letters and a cut by bytes. boxLines splits the text first and runs boxText on each
 * piece, because line and page marks wouldn't survive it.
 */
#include "online/wire/PlainText.h"

#include "base/text/Ascii.h"
#include "base/text/Utf8.h"
#include "online/wire/Forms.h"
#include "render/font/Font.h"

namespace kirvane::online {

namespace {

std::string plainCharacter(char32_t character) {
  constexpr char32_t LINE_SEPARATOR = 0x2028, PARAGRAPH_SEPARATOR = 0x2029;
  if (character == REPLACEMENT_CHARACTER) return "?";
  // Both lie in a forbidden range, so they must become a space before the last line would drop
  // them.
  if (character == LINE_SEPARATOR || character == PARAGRAPH_SEPARATOR) return " ";
  // The bound guards the cast: U+0120 cut to one byte would be 0x20 and pass for a space.
  if (character < ' ' && isSpace(static_cast<char>(character))) return " ";
  return isForbiddenInNames(character) ? "" : toUtf8(character);
}

// For a letter that the cartridge's font lacks.
char nearestTo(char32_t letter) {
  constexpr std::string_view FROM_C0 =
      "AAAAAAACEEEEIIIIDNOOOOOxOUUUUYTsaaaaaaaceeeeiiiidnooooo/ouuuuyty"
      "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIiIiJjKkkLlLlLlLlLlNnNnNnnNnOoOoOoOoRrRrRrSsSsSsSsTtTtTt"
      "UuUuUuUuUuUuWwYyYZzZzZzs";
  // The string starts at U+00C0 and has one letter for each code point: é is U+00E9, so its place
  // is 41, an e.
  const size_t at = letter - 0xC0;
  return letter >= 0xC0 && at < FROM_C0.size() ? FROM_C0[at] : '?';
}

std::string inTheFontsLetters(const std::string& text) {
  if (text.empty() || !Font::split("A")[0].code) return text;  // it isn't loaded
  std::string spelled;
  size_t end = 0;
  for (const GlyphSpan& span : Font::split(text)) {
    if (span.from < std::exchange(end, span.to)) continue;  // "#" gives several glyphs
    const std::string letter = text.substr(span.from, span.to - span.from);
    size_t at = 0;
    // A space is kept even if the font has no code for it, instead of turning into a question
    // mark.
    spelled += span.code || letter == " " ? letter : std::string(1, nearestTo(nextCharacter(letter, at)));
  }
  return spelled;
}

}  // namespace

std::string plainText(std::string_view text) {
  std::string plain;
  for (size_t at = 0; at < text.size();) plain += plainCharacter(nextCharacter(text, at));
  return plain;
}

std::string boxText(std::string_view text, size_t mostBytes) {
  std::string plain = plainText(text);
  for (char& c : plain) c = c == '{' ? '(' : c == '}' ? ')' : c;
  std::string shown = inTheFontsLetters(plain);
  size_t end = 0;
  // The end follows only while the whole character fits: "aé" cut to 2 bytes gives "a", since the
  // é would end at 3.
  for (size_t next = 0; next < shown.size() && (nextCharacter(shown, next), next <= mostBytes);) end = next;
  shown.resize(end);
  return shown;
}

std::string boxLines(std::string_view text) {
  std::string lines;
  for (size_t at = 0, end; at <= text.size(); at = end + 1) {
    end = std::min(text.find_first_of("\n\v\f", at), text.size());
    // After the last piece, end equals the text's size, so the second substr is empty and no mark
    // is added.
    lines += boxText(text.substr(at, end - at)).append(text.substr(end, 1));
  }
  return lines;
}

}  // namespace kirvane::online
