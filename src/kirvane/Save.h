#pragma once
#include "core/Direction.h"
#include "kirvane/Boxes.h"
#include "kirvane/Party.h"

namespace kirvane {

// A cell of a map, as a save and the boot config name one.
struct Spot {
  std::string map;
  int x = 0, y = 0;
  bool operator==(const Spot&) const = default;
  Table record() const { return Table::make({{"map"_n, map}, {"x"_n, x}, {"y"_n, y}}); }
  static Spot of(const Table& record) {
    return {record.get("map"_n).text(), record.get("x"_n).integer(), record.get("y"_n).integer()};
  }
};

// Who the player is, and where the game was saved.
class Player : public Record {
 public:
  using Record::Record;
  std::string name() const { return get("name"_n).text(); }
  void name(std::string_view name) { set("name"_n, name); }
  std::string rival() const { return get("rival"_n).text(); }
  void rival(std::string_view name) { set("rival"_n, name); }
  std::optional<int> id() const { return optionalInteger("id"_n); }
  void ensureId();  // draws a trainer id for one who has none

  Spot spot() const { return Spot::of(*this); }
  void spot(const Spot& spot);
  Direction facing() const { return directionNamed(get("facing"_n).text()).value_or(Direction::down); }
  void facing(Direction direction) { set("facing"_n, directionName(direction)); }
};

// A first-generation playthrough: all that the progress file holds, and the options, which have a file of their own.
// Its flags are read through core/Flags.h and its items through inventory/Bag.h.
class Save : public Record {
 public:
  using Record::Record;
  std::string version() const { return get("version"_n).text(); }  // the edition's id; empty in very old saves
  Table stamp() const { return table("meta"_n); }                  // see save/SaveMeta.h
  Table modData() const { return table("modData"_n); }

  Player player() const { return Player(get("player"_n)); }
  Party party() const { return Party(get("party"_n)); }
  Boxes boxes() const { return Boxes(*this); }
  std::vector<Monster> monsters() const;  // of the party, then of the boxes
  Table inventory() const { return table("inventory"_n); }
  Table pcItems() const { return table("pcItems"_n); }
  int money() const { return get("money"_n).integer(); }
  void money(int amount) { set("money"_n, amount); }
  int coins() const { return get("coins"_n).integer(); }  // of the game hall
  void coins(int count) { set("coins"_n, count); }

  Table seen() const { return table("voskdex"_n).table("seen"_n); }  // both hold true under species ids
  Table owned() const { return table("voskdex"_n).table("owned"_n); }
  void markSeen(const std::string& species);  // both do nothing in a save without a catalogue
  void markOwned(const std::string& species);
  Table defeatedTrainers() const { return table("defeatedTrainers"_n); }
  Table objectToggles() const { return table("objectToggles"_n); }  // map id -> object name -> is it there?
  Table hallOfFame() const { return table("hallOfFame"_n); }

  Table lastHeal() const { return table("lastHeal"_n); }        // map, x, y and maybe outdoor
  Table lastOutdoor() const { return table("lastOutdoor"_n); }  // id, x, y
  void lastOutdoor(const Spot& spot);
};

// Makes the player the first owner of a monster that has none. A traded one never gets the player's id.
void stampOT(const Table& save, Monster monster);

}  // namespace kirvane
