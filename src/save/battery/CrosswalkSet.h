#pragma once
#include <map>

#include "base/Result.h"
#include "kirvane/Save.h"

namespace kirvane::battery {

// Between the numbers of a cartridge and the texts that stand for them, both ways.
class Crosswalk {
 public:
  void add(int index, const std::string& id);
  Value id(int index) const;  // absent when it is unknown
  std::optional<int> index(const std::string& id) const;
  const std::map<int, std::string>& rows() const { return byIndex_; }

 private:
  std::map<int, std::string> byIndex_;
  std::map<std::string, int> byId_;
};

struct ToggleRow {
  int bit;
  std::string map, object;
  bool shownAtFirst;
};

// All that the codec knows of one edition: modules of its cache, without any mod, and tables of the game's package.
struct CrosswalkSet {
  // The files as they were read. Any may be absent; the codec then leaves alone what it would number.
  struct Tables {
    Table kirvane, moves, items, maps, tilesets, audio, eventFlags, toggleObjects, hiddenItems, charmap;
  };
  CrosswalkSet(Tables from, std::string edition);
  // Without an edition, the modules are those that the game's files show.
  static Result<CrosswalkSet> load(const std::string& edition);

  bool hasFollower() const { return gameVersion == "corsel"; }
  Species speciesDef(const std::string& id) const { return Species(tables.kirvane.get(id)); }
  Table mapDef(const std::string& id) const { return tables.maps.table(id); }

  Tables tables;
  std::string gameVersion;
  Crosswalk species, dex, moves, items, maps, events, glyphs;
  std::vector<ToggleRow> toggles;
  std::vector<std::string> hiddenKeys;  // of the save's `hiddenTaken`, in the order of their bits
};

}  // namespace kirvane::battery
