#pragma once
#include "base/Value.h"

namespace kirvane::gen2 {

// A view of a second-generation dataset. Each lookup reads the records as they are now, and a table that the cache
// lacks is absent. import/Gen2Dataset.h fills it.
class Data {
 public:
  explicit Data(Table record) : record_(std::move(record)) {}

  Table species() const { return record_.table("kirvane"_n); }  // `growthRates` and `tmhmMoves` in it are no species
  Table moves() const { return record_.table("moves"_n); }
  Table items() const { return record_.table("items"_n); }
  Table constants() const { return record_.table("gen2Constants"_n); }
  Table maps() const { return record_.table("gen2Maps"_n); }
  Table tilesets() const { return record_.table("gen2Tilesets"_n); }
  Table encounters() const { return record_.table("gen2Encounters"_n); }
  Table trainers() const { return record_.table("gen2Trainers"_n); }
  Table eventTables() const { return record_.table("gen2EventTables"_n); }
  Table field() const { return record_.table("gen2Field"_n); }
  Table landmarks() const { return record_.table("gen2Landmarks"_n); }
  Table sprites() const { return record_.table("gen2Sprites"_n); }
  Table scripts() const { return record_.table("gen2Scripts"_n); }
  Table scriptText() const { return record_.table("gen2Text"_n); }

  // What the registries of mods have merged; absent until mods have loaded.
  Table growthRates() const { return record_.table("growth_rates"_n); }
  Table evolutionMethods() const { return record_.table("gen2EvolutionMethods"_n); }
  Table itemEffects() const { return record_.table("gen2ItemEffects"_n); }
  Table statuses() const { return record_.table("gen2Statuses"_n); }
  Table phoneContacts() const { return record_.table("gen2PhoneContacts"_n); }
  Table decorations() const { return record_.table("gen2Decorations"_n); }
  Table nuttels() const { return record_.table("gen2Nuttels"_n); }
  Table heldItems() const { return record_.table("gen2HeldItems"_n); }  // this one is there before

  // As the player reads them; the id of one that the dataset lacks.
  std::string speciesName(const std::string& id) const { return nameIn(species(), id); }
  std::string moveName(const std::string& id) const { return nameIn(moves(), id); }
  std::string itemName(const std::string& id) const { return nameIn(items(), id); }

 private:
  static std::string nameIn(const Table& records, const std::string& id) {
    return records.table(Value(id)).get("name"_n).text(id);
  }
  Table record_;
};

}  // namespace kirvane::gen2
