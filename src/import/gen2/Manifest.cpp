/*
 * Holds the lookups of Order and Manifest that need more than a line. They differ in how they take
 * a gap: map() and require() raise an Error, while assets() and members() pass on what the table
 * gives.
 */
#include "import/gen2/Manifest.h"

#include "base/Tables.h"
#include "base/text/Format.h"

namespace kirvane::gen2 {

// The list counts from 1 and the cartridge from `first_`, hence the two different sums.
std::vector<Order::Entry> Order::entries() const {
  std::vector<Entry> all;
  for (int at = 0, end = size(); at < end; at++) all.push_back({first_ + at, list_.get(at + 1).text()});
  return all;
}

Value Order::nameOr(int number, int otherwise) const {
  const Value name = find(number);
  return name.absent() ? Value(otherwise) : name;
}

// All four labels are needed; a species that lacks one of them counts as not moving.
bool Manifest::SpeciesAssets::moves() const {
  return optionalText("animLabel"_n) && optionalText("framesLabel"_n) && optionalText("bitmaskLabel"_n) &&
         optionalText("idleLabel"_n);
}

// Raising here names the missing map, instead of leaving each getter of an empty record to fail by
// itself.
Manifest::Map Manifest::map(const std::string& name) const {
  const Table described = table("maps"_n).table(Value(name));
  if (described.absent()) throw Error("ROM import metadata lacks the map " + name);
  return Map(described);
}

Manifest::SpeciesAssets Manifest::assets(const std::string& species) const {
  return SpeciesAssets(fields().table("kirvaneAssets"_n).table(Value(species)));
}

std::vector<Manifest::Map> Manifest::mapGroups() const {
  std::vector<Map> all;
  for (const Table& record : recordsOf(fields().table("constants"_n).table("mapGroups"_n))) all.emplace_back(record);
  return all;
}

Order Manifest::members(const std::string& trainerClass) const {
  return {constants().table("trainerClassMembers"_n).table(Value(trainerClass)), 1};
}

void Manifest::require(const Name& list) const {
  if (constants().table(list).empty()) throw Error(formatText("ROM import metadata lacks %s", list.text()));
}

}  // namespace kirvane::gen2
