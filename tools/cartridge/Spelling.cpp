/*
 * Drops underscores from an id and lowers each character that follows a letter, so ROUTE_2A gives
 * Route2A.
 */
#include "Spelling.h"

#include <cctype>

namespace kirvane::cartridge {

std::string labelOf(std::string_view id) {
  std::string label;
  bool inWord = false;
  for (unsigned char letter : id) {
    if (letter != '_') label += inWord ? std::tolower(letter) : letter;
    inWord = std::isalpha(letter);
  }
  return label;
}

}  // namespace kirvane::cartridge
