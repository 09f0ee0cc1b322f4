/*
 * Counts the typing errors between two words by filling a table of edit distances row by row, of
 * which only the last three are kept.
 */
#include "base/text/Nearest.h"

#include <array>

namespace kirvane {

static std::string bare(std::string_view word) {
  std::string letters = lowerCase(word);
  std::erase(letters, '_');
  return letters;
}

int typingErrors(std::string_view written, std::string_view meant) {
  constexpr size_t LONGEST = 63;
  const std::string from = bare(written), to = bare(meant);
  // Longer words don't fit a row: they are either equal or further apart than the limits in
  // nearestTo allow.
  if (from.size() > LONGEST || to.size() > LONGEST) return from == to ? 0 : LONGEST;
  using Row = std::array<int, LONGEST + 1>;  // for each first part of `to`, what the letters of `from` so far are away
  Row beforeLast{}, last{}, row{};
  for (size_t column = 0; column <= to.size(); column++) row[column] = static_cast<int>(column);
  for (size_t letter = 0; letter < from.size(); letter++) {
    beforeLast = std::exchange(last, row);
    row[0] = static_cast<int>(letter) + 1;
    for (size_t column = 1; column <= to.size(); column++) {
      const bool same = from[letter] == to[column - 1];
      row[column] = std::min({last[column] + 1, row[column - 1] + 1, last[column - 1] + !same});
      // Two swapped neighbours count once: teh and the are 1 apart, not 2.
      if (letter > 0 && column > 1 && from[letter] == to[column - 2] && from[letter - 1] == to[column - 1])
        row[column] = std::min(row[column], beforeLast[column - 2] + 1);
    }
  }
  return row[to.size()];
}

}  // namespace kirvane
