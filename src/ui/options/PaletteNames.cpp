/*
 * Cuts names down to what a line can show: sanitize limits the characters, wrap breaks text at
 * blanks, and packLabel uses both for a single line. Widths count characters and must be at least
 * 1, since wrap subtracts 1.
 */
#include "ui/options/PaletteNames.h"

#include "base/text/Ascii.h"

namespace kirvane::paletteNames {

std::string sanitize(std::string_view text) {
  std::string clean;
  for (const char c : upperCase(text)) {
    // `a_b  (c)` becomes `A'B C`: a run of other characters leaves one blank.
    if (c == '_')
      clean += '\'';
    else if (isLetter(c) || isDigit(c) || c == '.' || c == '\'' || c == '-')
      clean += c;
    else if (!clean.ends_with(' '))
      clean += ' ';
  }
  return std::string(trimmed(clean));
}

std::vector<std::string> wrap(std::string_view text, size_t width, size_t lineCount) {
  std::vector<std::string> lines;
  while (!text.empty() && lines.size() < lineCount) {
    // The search includes the place just past the line, so at width 5 `HELLO YOU` keeps HELLO
    // whole.
    const size_t blank = text.size() > width ? text.rfind(' ', width) : text.npos;
    const size_t cut = blank == text.npos || blank == 0 ? std::min(width, text.size()) : blank;
    lines.emplace_back(text.substr(0, cut));
    text.remove_prefix(cut);
    while (text.starts_with(' ')) text.remove_prefix(1);
  }
  // With one line of width 5, `HELLO YOU` ends as `HELL.`.
  if (!text.empty() && !lines.empty()) lines.back() = lines.back().substr(0, width - 1) + ".";
  return lines;
}

std::string packLabel(std::string_view name, size_t width) {
  std::string label = sanitize(name);
  // Too long a path is tried again with its last part: at width 6, `PACKS/BLUE` gives `BLUE`.
  if (const size_t slash = name.rfind('/'); label.size() > width && slash != name.npos)
    label = sanitize(name.substr(slash + 1));
  const auto lines = wrap(label, width, 1);
  return lines.empty() ? "" : lines[0];
}

}  // namespace kirvane::paletteNames
