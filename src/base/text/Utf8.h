#pragma once
#include <string>
#include <string_view>

namespace kirvane {

constexpr char32_t REPLACEMENT_CHARACTER = 0xFFFD;

// The character that starts at `at`, which moves on behind it. A byte that starts none is one REPLACEMENT_CHARACTER.
char32_t nextCharacter(std::string_view text, size_t& at);
std::string toUtf8(char32_t character);
bool isUtf8(std::string_view text);  // no overlong forms, no surrogates, nothing above U+10FFFF

}  // namespace kirvane
