/*
 * Decodes, checks and encodes UTF-8 one character at a time, with isUtf8 built on the way
 * nextCharacter steps over a bad byte.
 */
#include "base/text/Utf8.h"

#include <bit>

namespace kirvane {

char32_t nextCharacter(std::string_view text, size_t& at) {
  static constexpr char32_t SMALLEST[] = {0, 0, 0x80, 0x800, 0x10000};
  const auto first = static_cast<unsigned char>(text[at++]);
  const size_t length = std::countl_one(first);
  if (length == 0) return first;
  if (length == 1 || length > 4 || text.size() - at < length - 1) return REPLACEMENT_CHARACTER;
  // The leading ones of the first byte give the length, and the mask keeps the bits behind them.
  // E2 82 AC has length 3: 2, then 0x82, then 0x20AC.
  char32_t character = first & (0x7F >> length);
  for (const char next : text.substr(at, length - 1)) {
    if ((next & 0xC0) != 0x80) return REPLACEMENT_CHARACTER;
    character = character << 6 | (next & 0x3F);
  }
  const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
  if (character < SMALLEST[length] || character > 0x10FFFF || surrogate) return REPLACEMENT_CHARACTER;
  at += length - 1;
  return character;
}

bool isUtf8(std::string_view text) {
  // A real U+FFFD takes three bytes, so a replacement character that moved at by just one byte
  // marks a bad one.
  for (size_t at = 0; at < text.size();)
    if (const size_t start = at; nextCharacter(text, at) == REPLACEMENT_CHARACTER && at == start + 1) return false;
  return true;
}

std::string toUtf8(char32_t character) {
  if (character < 0x80) return {static_cast<char>(character)};
  const int length = character < 0x800 ? 2 : character < 0x10000 ? 3 : 4;
  std::string bytes(length, 0);
  for (int index = length - 1; index > 0; index--, character >>= 6)
    bytes[index] = static_cast<char>(0x80 | (character & 0x3F));
  // The low byte of the shifted 0xFF00 has as many leading ones as there are bytes: 0xC0 for 2,
  // 0xE0 for 3, 0xF0 for 4.
  bytes[0] = static_cast<char>(0xFF00 >> length | character);
  return bytes;
}

}  // namespace kirvane
