#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace kirvane {

// A view of the dataset: what an import took from the cartridge, one entry for each module, with what mods have added.
// Each lookup reads the records as they are now. import/DatasetLoader.h fills it.
class Data {
 public:
  explicit Data(Table record) : record_(std::move(record)) {}
  const Table& record() const { return record_; }

  Table constants() const { return record_.table("constants"_n); }
  Table maps() const { return record_.table("maps"_n); }
  Table tilesets() const { return record_.table("tilesets"_n); }
  Table text() const { return record_.table("text"_n); }
  Table sprites() const { return record_.table("sprites"_n); }
  Table species() const { return record_.table("kirvane"_n); }
  Table moves() const { return record_.table("moves"_n); }
  Table items() const { return record_.table("items"_n); }
  Table trainers() const { return record_.table("trainers"_n); }
  Table field() const { return record_.table("field"_n); }
  Table boot() const { return field().table("boot"_n); }

  // As the player reads them; the id of one that the dataset lacks.
  std::string itemName(const std::string& id) const { return items().table(Value(id)).get("name"_n).text(id); }
  std::string speciesName(const std::string& id) const { return species().table(Value(id)).get("name"_n).text(id); }

  // Maps are named by their `label` here, not by their id. Absent when there is none.
  Table textEntry(const std::string& mapLabel, const std::string& textConstant) const;
  Table trainerHeader(const std::string& mapLabel, int objectIndex) const;

  struct MapText {
    std::optional<std::string> line;
    bool needsScript = false;  // the cartridge ran code here
  };
  MapText resolveText(const std::string& mapLabel, const std::string& textConstant) const;

  // The record at a dotted path such as "audio._owners"; those on the way are made where they are absent.
  Table ensure(std::string_view path) const;

 private:
  Table record_;
};

}  // namespace kirvane
