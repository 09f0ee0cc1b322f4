/*
 * Reads the few facts for a slot's card straight from the save's tables. Play time is brought to
 * seconds first and the text made from that, while badges and dex entries are counted in the way
 * of the save's generation.
 */
#include "save/SlotSummary.h"

#include <algorithm>

#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "inventory/Badges.h"
#include "kirvane/Save.h"

namespace kirvane {

namespace {

int countTrue(const Table& set) {
  return static_cast<int>(
      std::ranges::count_if(set.entries(), [](const auto& entry) { return entry.second.isTrue(); }));
}

// A part that is missing or no number counts as 0. For 1 hour, 2 minutes and 3 seconds the sum is
// 3723.
double secondsIn(const Value& playTime) {
  const auto part = [&](const Name& key) { return Table(playTime).get(key).numeric().value_or(0); };
  return playTime.number(part("hours"_n) * 3600 + part("minutes"_n) * 60 + part("seconds"_n));
}

}  // namespace

SlotSummary SlotSummary::of(const Table& record) {
  const Save save(record);
  const Player player = save.player();
  SlotSummary summary;
  if (player.get("name"_n).kind() == Kind::text) summary.name = player.name();
  summary.secondsPlayed = secondsIn(save.get("playTime"_n));
  // Negative times show as 0:00. 403500 seconds are 6725 minutes, which gives 112:05.
  const int minutes = std::max(Value(summary.secondsPlayed / 60).integer(), 0);
  summary.timeText = formatText("%d:%02d", minutes / 60, minutes % 60);
  const EditionRecord* edition = GameVersion::info(save.version());
  // Either the save's own number or its edition can mark the second generation. The edition may be
  // unknown, hence the null check.
  if (save.get("generation"_n).number() == 2 || (edition && edition->generation == 2)) {
    summary.badges = countTrue(player.table("badges"_n)) + countTrue(player.table("ambrelBadges"_n));
    summary.dexCount = countTrue(save.table("voskdex"_n).table("caught"_n));
  } else {
    summary.badges = Badges::count({}, save);
    summary.dexCount = static_cast<int>(save.owned().entries().size());
  }
  return summary;
}

}  // namespace kirvane
