#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/Ascii.h"
#include "base/text/Format.h"

namespace kirvane {

// How many letters have to be typed, left out, changed or swapped with the next one to make one word of the other. Case
// and underscores don't count.
int typingErrors(std::string_view written, std::string_view meant);

// The other word that somebody has most likely meant; empty when none is near.
template <class Words>
std::string nearestTo(std::string_view written, const Words& known) {
  int fewest = written.size() < 5 ? 2 : 3;
  std::string nearest;
  for (const auto& word : known)
    if (const int errors = typingErrors(written, word); errors < fewest && word != written)
      fewest = errors, nearest = word;
  return nearest;
}

// For the end of a complaint.
template <class Words>
std::string didYouMean(std::string_view written, const Words& known) {
  const std::string nearest = nearestTo(written, known);
  return nearest.empty() ? "" : formatText(" (did you mean %q?)", nearest);
}

}  // namespace kirvane
