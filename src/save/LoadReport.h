#pragma once
#include "save/SaveMeta.h"

namespace kirvane {

// What had to be done to a save before it could be played, for the player to see.
class LoadReport : public Record {
 public:
  using Record::Record;
  using Rows = ListOf<Table>;
  static LoadReport blank() {
    LoadReport report(make());
    for (const Name& list : LISTS) report.ensure(list);
    return report;
  }

  Rows lostMons() const { return Rows(get("lostMons"_n)); }          // species, from
  Rows lostItems() const { return Rows(get("lostItems"_n)); }        // id, count, from
  Rows remappedMaps() const { return Rows(get("remappedMaps"_n)); }  // id, to, field
  void addRemapped(const Value& from, const Value& to, const char* field) const {
    remappedMaps().append(Table::make({{"id"_n, from}, {"to"_n, to}, {"field"_n, field}}));
  }
  Rows restoredMons() const { return Rows(get("restoredMons"_n)); }    // species, box
  Rows restoredItems() const { return Rows(get("restoredItems"_n)); }  // id, count
  Rows lostMoves() const { return Rows(get("lostMoves"_n)); }          // species, move
  Rows restoredMoves() const { return Rows(get("restoredMoves"_n)); }
  Rows leftOut() const { return Rows(get("leftOut"_n)); }  // what, count; of saves of the second generation
  std::optional<std::string> recovered() const { return optionalText("recovered"_n); }
  ModsDiff modsDiff() const { return ModsDiff(get("modsDiff"_n)); }

  bool nothingToShow() const {
    for (const Name& list : LISTS)
      if (table(list).length() > 0) return false;
    return leftOut().length() == 0 && !recovered() && modsDiff().nothingDiffers();
  }

 private:
  static constexpr Name LISTS[] = {"lostMons"_n,      "lostItems"_n, "remappedMaps"_n, "restoredMons"_n,
                                   "restoredItems"_n, "lostMoves"_n, "restoredMoves"_n};
};

}  // namespace kirvane
