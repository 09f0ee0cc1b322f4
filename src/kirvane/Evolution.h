#pragma once
#include <string>

#include "kirvane/Monster.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane {

class Game;

// One way in which a species evolves.
class EvolutionRow : public Record {
 public:
  using Record::Record;
  static ListOf<EvolutionRow> of(const Species& species) { return ListOf<EvolutionRow>(species.get("evolutions"_n)); }
  std::string method() const { return get("method"_n).text(); }  // a key of the dataset's `evolution_methods`
  int level() const { return get("level"_n).integer(); }
  std::string item() const { return get("item"_n).text(); }
  std::string species() const { return get("species"_n).text(); }
};

// Whether a monster evolves, into what, and what becomes of its record. The screen only shows it.
struct Evolution {
  static constexpr const char *LEVEL = "LEVEL", *ITEM = "ITEM", *TRADE = "TRADE";
  static const BuiltInRecords& methods();  // ours, as records of `evolution_methods`

  // The first row that fires, or an absent one. A trigger is {kind, item}; its kind is "levelup", "item", "trade", a
  // word of a mod's, or "manual" without any. Mods have a say through "evolution.check".
  static EvolutionRow pendingFor(Game& game, const Monster& monster, const Table& trigger = {});
  static Table levelUp() { return Table::make({{"kind"_n, "levelup"}}); }

  static bool isPossible(const Table& data, const std::string& species);  // logs when the dataset lacks that one
  // At once and in place. `via` is the method, or empty. Raises Error for a species that the dataset lacks.
  static void apply(Game& game, Monster monster, const std::string& newSpecies, const std::string& via = "");
};

}  // namespace kirvane
