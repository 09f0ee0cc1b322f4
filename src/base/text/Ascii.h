/*
 * Sorts single bytes into classes, trims whitespace and changes case by fixed ASCII ranges, so
 * bytes from 128 up belong to no class and keep their value in the case functions.
 */
#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// What the bytes of a text are, whatever the machine's locale says.
constexpr bool isDigit(char c) {
  return c >= '0' && c <= '9';
}
constexpr bool isHexDigit(char c) {
  return isDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
}
constexpr bool isLetter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}
constexpr bool isNameStart(char c) {
  return isLetter(c) || c == '_';
}
constexpr bool isNamePart(char c) {
  return isNameStart(c) || isDigit(c);
}
// The range from '\t' to '\r' takes in newline, vertical tab and form feed too.
constexpr bool isSpace(char c) {
  return c == ' ' || (c >= '\t' && c <= '\r');
}
// Where char is signed, bytes from 128 up are negative; without the cast they would count as
// controls.
constexpr bool isControl(char c) {
  return static_cast<unsigned char>(c) < ' ' || c == 127;
}

// Without the whitespace at both ends.
constexpr std::string_view trimmed(std::string_view text) {
  while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
  return text;
}

inline std::string upperCase(std::string_view text) {
  std::string changed(text);
  for (char& c : changed)
    if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
  return changed;
}
inline std::string lowerCase(std::string_view text) {
  std::string changed(text);
  for (char& c : changed)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return changed;
}

}  // namespace kirvane
