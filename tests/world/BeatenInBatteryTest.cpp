/*
 * Walks the maps of each edition and checks that every trainer placed there can be remembered as
 * beaten in a battery image, either by an event bit or by the object leaving the map.
 */
#include "base/Tables.h"
#include "battle/Victories.h"
#include "core/Data.h"
#include "support/BatteryImages.h"

namespace kirvane::battery {
namespace {

// An image has no list of beaten trainers, so one without a bit would fight again after an import.
TEST(BatteryTables, HaveABitForEveryTrainerWhoStaysOnTheMap) {
  const LauncherFiles files;
  for (const char* edition : {"oxa", "tulm", "corsel"}) {
    const auto set = *SaveConvert::loadData(edition);
    const Data data(practice::dataset(edition));
    int trainers = 0;
    for (const auto& [id, record] : data.maps().entries()) {
      const Table map(record);
      for (const Table& object : recordsOf(map.table("objects"_n))) {
        const std::string name = object.get("name"_n).text(), kind = object.get("trainerClass"_n).text();
        if (kind.empty()) continue;
        trainers++;
        const Table header = data.trainerHeader(map.get("label"_n).text(), object.get("index"_n).integer());
        const VictoryRecord victory = Victories::find(kind, object.get("trainerParty"_n).integer(1));
        // The flag in the map's own trainer header goes before the one found by class and party.
        const std::string flag = header.get("event"_n).text(victory.flag().value_or(""));
        const bool leaves = std::ranges::count(set->toggles, name, &ToggleRow::object) > 0;
        // A trainer without a flag must be in the toggle list, and a flag must have an index among
        // the image's events.
        EXPECT_TRUE(flag.empty() ? leaves : set->events.index(flag).has_value()) << edition << " " << name;
      }
    }
    // Guards against data without trainers, for which the loop would prove nothing.
    EXPECT_GT(trainers, 0);
  }
}

}  // namespace
}  // namespace kirvane::battery
