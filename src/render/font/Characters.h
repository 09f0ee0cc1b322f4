#pragma once
#include <optional>
#include <string_view>

namespace kirvane {

// How the font cuts text into characters. It is more lenient than UTF-8 proper: a text is never refused, and what is
// damaged becomes one blank. The text is not empty.

constexpr bool continuesCharacter(char byte) {
  return (byte & 0xC0) == 0x80;
}

// A byte that begins a character with all that continue it, however many; any other byte alone.
constexpr size_t characterLength(std::string_view text) {
  size_t length = 1;
  if (static_cast<unsigned char>(text[0]) >= 0xC0)
    while (length < text.size() && continuesCharacter(text[length])) ++length;
  return length;
}

struct Character {
  char32_t point = 0;
  size_t length = 1;
};

// None when bytes are missing. Overlong forms and surrogates count as they stand.
constexpr std::optional<Character> firstCharacter(std::string_view text) {
  const unsigned char lead = text[0];
  if (lead < 0x80) return Character{lead};
  Character found = lead >= 0xF0   ? Character{lead - 0xF0u, 4}
                    : lead >= 0xE0 ? Character{lead - 0xE0u, 3}
                                   : Character{lead - 0xC0u, 2};
  if (characterLength(text) < found.length) return std::nullopt;
  for (size_t at = 1; at < found.length; ++at) found.point = found.point << 6 | (text[at] & 0x3F);
  return found;
}

}  // namespace kirvane
