/*
 * Sorts lists of mods and keeps the player's choice of order. SortChoice reads the stored key when
 * it is built and writes it back when another is chosen. ListOrder takes such a key with two
 * counters, one for the list and one for the figures, and works out a new sequence of row numbers
 * when they call for it. The rows themselves are not moved, so what indices() gives leads back
 * into the caller's own list.
 */
#include "launcher/mods/ListOrder.h"

#include <numeric>

#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "launcher/settings/Settings.h"
#include "save/OptionsFile.h"

namespace kirvane::launcher {

namespace {

constexpr Name MOD_SORT{"modSort"};

// The larger comes first.
std::pair<double, std::string> rankOf(const std::string& key, const ReleaseStats* stats) {
  // With every rank level, the name alone decides. A mod without figures gets -1 too, and so comes
  // after one with 0 downloads.
  if (key == "name" || !stats) return {-1, ""};
  if (key == "popularity" || key == "trending")
    return {(key == "trending" ? stats->recent : stats->total).value_or(-1), ""};
  // The numbers are level here, so the dates decide as text, and an empty one comes last.
  return {-1, key == "release" ? stats->dates.first : stats->dates.latest};
}

}  // namespace

std::vector<SortChoice::Definition> SortChoice::sortDefs(bool forFind) {
  std::vector<Definition> definitions{{"name", Strings::source("Name")},
                                      {"popularity", Strings::source("Most downloaded")},
                                      {"release", Strings::source("Release date")},
                                      {"updated", Strings::source("Last updated")}};
  if (forFind) definitions.insert(definitions.begin() + 2, {"trending", Strings::source("Trending")});
  return definitions;
}

SortChoice::SortChoice() : key_(OptionsFile().load().get(MOD_SORT).text("popularity")) {}

void SortChoice::choose(const std::string& key) {
  key_ = key;
  popupForFind.reset();
  // Unwritten, it still holds until the launcher closes.
  static_cast<void>(changeOptions([&](Options options) { return options.set(MOD_SORT, key), true; }));
}

void ListOrder::keep(const Inputs& inputs, bool arriving, double now, size_t count,
                     const std::function<Item(size_t)>& item) {
  constexpr double RESORT_DEBOUNCE = 0.25;
  // Sorted at 10.0, figures that arrive at 10.1 wait, and at 10.25 they are sorted. sortedFor_
  // keeps the old counter meanwhile, so a later call still sees the difference.
  const bool figuresHold =
      inputs.key == "name" || inputs.stats == sortedFor_.stats || (arriving && now - sortedAt_ < RESORT_DEBOUNCE);
  if (inputs.list == sortedFor_.list && inputs.key == sortedFor_.key && figuresHold) return;
  sortedFor_ = inputs;
  sortedAt_ = now;
  std::vector<std::pair<double, std::string>> ranks;
  std::vector<std::string> ties;
  // Ranks and lowered names are taken once for each row, so that comparing need not call item()
  // again.
  for (size_t index = 0; index < count; index++) {
    const Item one = item(index);
    ranks.push_back(rankOf(inputs.key, one.stats));
    ties.push_back(lowerCase(one.name));
  }
  indices_.resize(count);
  std::iota(indices_.begin(), indices_.end(), 0);
  // Rows equal in both rank and name stay in the order of the list.
  std::ranges::stable_sort(
      indices_, [&](size_t a, size_t b) { return ranks[a] != ranks[b] ? ranks[a] > ranks[b] : ties[a] < ties[b]; });
}

}  // namespace kirvane::launcher
