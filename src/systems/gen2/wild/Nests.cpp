/*
 * Answers which landmarks of the region map a species can be found at, and which record belongs to
 * a landmark's number. The search goes from encounter tables and roamers to map ids, and from a
 * map's header to its landmark. Results are gathered in a set, so many maps of one landmark count
 * once.
 */
#include "systems/gen2/wild/Nests.h"

#include <algorithm>
#include <set>

#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "systems/gen2/wild/Roamers.h"

namespace kirvane::gen2 {

namespace {

bool slotsHold(const Value& slots, const Value& species) {
  return std::ranges::any_of(recordsOf(Table(slots)),
                             [&](const Table& slot) { return slot.get("species"_n).is(species); });
}

}  // namespace

// Numbers 1 to 0x2d are nevra and 0x2e to 0x5d are ambrel; 0 and everything from 0x5e on belong to
// neither.
std::optional<Nests::Region> Nests::regionOf(int landmark) {
  if (landmark <= 0 || landmark >= LANDMARK_FAST_SHIP) return std::nullopt;
  return landmark < LANDMARK_WISKET_TOWN ? Region::nevra : Region::ambrel;
}

std::optional<std::string> Nests::landmarkId(const Table& data, int index) {
  const Table records = Data(data).landmarks().table("landmarks"_n);
  // The order is a list counted from 1, while landmark numbers start at 0, so number 4 stands in
  // row 5.
  const Value listed = Data(data).landmarks().table("order"_n).get(Value(int64_t{index} + 1));
  const auto claims = [&](const Value& id) { return records.table(id).get("index"_n).is(index); };
  std::set<std::string> others;
  if (!claims(listed))
    for (const auto& [id, record] : records.entries())
      if (claims(id)) others.insert(id.text());
  // The others are searched only if the listed record doesn't bear the number itself. If no record
  // bears it, the listed id is still returned.
  if (!others.empty()) return *others.begin();
  return listed.absent() ? std::nullopt : std::optional(listed.text());
}

Table Nests::landmark(const Table& data, int index) {
  return Data(data).landmarks().table("landmarks"_n).table(Value(landmarkId(data, index).value_or("")));
}

std::vector<int> Nests::find(const Table& data, const std::string& species, std::optional<Region> region,
                             const Save& save) {
  std::set<int> found;
  const auto add = [&](const Value& map) {
    const int index = Data(data).maps().table(map).get("landmark"_n).integer();
    // A map whose landmark lies in no region is left out even when the caller asks for both.
    if (const auto lies = regionOf(index); lies && (!region || lies == region)) found.insert(index);
  };
  const Table encounters = Data(data).encounters();
  for (const auto& [map, entry] : encounters.table("grass"_n).entries())
    for (const auto& [daytime, slots] : Table(entry).table("slots"_n).entries())
      if (slotsHold(slots, species)) add(map);
  for (const auto& [map, entry] : encounters.table("water"_n).entries())
    if (slotsHold(Table(entry).get("slots"_n), species)) add(map);
  // This only reads the roamers that the save has; it doesn't start them.
  for (const Roamers::Slot& roamer : Roamers(save, data).list())
    if (roamer.active() && roamer.species() == species) add(roamer.map());
  return {found.begin(), found.end()};
}

}  // namespace kirvane::gen2
