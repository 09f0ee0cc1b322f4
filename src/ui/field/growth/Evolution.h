#pragma once
#include <optional>
#include <string>

#include "kirvane/Monster.h"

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
  bool leadsSomewhere(const Table& data) const;  // to a species that the dataset has; logs when it doesn't
};

// Whether a monster evolves, and the scene in which it does. Every `onDone` may be absent, and comes at once when there
// is nothing to show.
struct Evolution {
  static constexpr int EVOLVING_TEXT_FRAMES = 50;
  static constexpr const char *LEVEL = "LEVEL", *ITEM = "ITEM", *TRADE = "TRADE";
  static Table methods();  // the built-in ones as records of `evolution_methods`, by their names

  // The first row that fires, or an absent one. A trigger is {kind, item}; its kind is "levelup", "item", "trade", a
  // word of a mod's, or "manual" without any. Mods have a say through "evolution.check".
  static EvolutionRow pendingFor(Game& game, const Monster& monster, const Table& trigger = {});
  static Table levelUp() { return Table::make({{"kind"_n, "levelup"}}); }
  static std::optional<std::string> pendingLevelEvo(const Table& data, const Monster& monster);  // asks no mod

  // At once and in place. `via` is the method, or empty. Raises Error for a species that the dataset lacks.
  static void apply(Game& game, Monster monster, const std::string& newSpecies, const std::string& via = "");
  static void learnEvolutionMoves(Game& game, const Monster& monster, const Value& onDone = {});
  // The whole scene. That into an unknown species is logged and skipped.
  static void evolve(Game& game, const Monster& monster, const std::string& newSpecies, const Value& onDone = {},
                     const std::string& via = "");
  // Evolves it if the trigger fires, and gives the species.
  static std::optional<std::string> request(Game& game, const Monster& monster, const Table& trigger,
                                            const Value& onDone = {});
  // After a battle. `leveledUp` holds true under each monster that gained a level. Gives how many will evolve.
  static int checkParty(Game& game, const Value& onDone, const Table& leveledUp);
};

}  // namespace kirvane
