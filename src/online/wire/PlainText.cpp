#include "online/wire/PlainText.h"

#include "base/text/Ascii.h"
#include "base/text/Utf8.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

namespace {

std::string plainCharacter(char32_t character) {
  constexpr char32_t LINE_SEPARATOR = 0x2028, PARAGRAPH_SEPARATOR = 0x2029;
  if (character == REPLACEMENT_CHARACTER) return "?";
  if (character == LINE_SEPARATOR || character == PARAGRAPH_SEPARATOR) return " ";
  if (character < ' ' && isSpace(static_cast<char>(character))) return " ";
  return isForbiddenInNames(character) ? "" : toUtf8(character);
}

}  // namespace

std::string plainText(std::string_view text) {
  std::string plain;
  for (size_t at = 0; at < text.size();) plain += plainCharacter(nextCharacter(text, at));
  return plain;
}

std::string boxText(std::string_view text, size_t mostBytes) {
  std::string shown = plainText(text);
  size_t end = 0;
  for (size_t next = 0; next < shown.size() && (nextCharacter(shown, next), next <= mostBytes);) end = next;
  shown.resize(end);
  for (char& c : shown) c = c == '{' ? '(' : c == '}' ? ')' : c;
  return shown;
}

}  // namespace kirvane::online
