#pragma once
#include <algorithm>
#include <array>
#include <string_view>

namespace kirvane {

// The verdicts of FieldActions as mods spell them, in the order of their enums.
constexpr std::array<std::string_view, 7> SURF_WORDS{"ok",      "dismount", "no_badge", "forced_bike",
                                                     "current", "no_place", "no_water"};
constexpr std::array<std::string_view, 3> CUT_WORDS{"ok", "no_badge", "nothing"};

template <class Verdict, size_t COUNT>
Verdict verdictOf(const std::array<std::string_view, COUNT>& words, std::string_view word, Verdict otherwise) {
  const auto found = std::ranges::find(words, word);
  return found == words.end() ? otherwise : static_cast<Verdict>(found - words.begin());
}

}  // namespace kirvane
