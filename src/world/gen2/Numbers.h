#pragma once
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

// Scripts name things by the cartridge's numbers, the dataset by ids. What there is not is empty, or absent. Rows that
// mods write may have an id in a number's place.
class Numbers {
 public:
  explicit Numbers(Table data) : data_(std::move(data)) {}

  std::string species(const Value& number) const { return idIn("speciesOrder"_n, Data(data_).species(), number); }
  std::string item(const Value& number) const { return idIn("itemOrder"_n, Data(data_).items(), number); }
  std::string move(const Value& number) const { return idIn("moveOrder"_n, Data(data_).moves(), number); }
  Value speciesNumber(const std::string& id) const { return Data(data_).species().table(Value(id)).get("index"_n); }
  Value itemNumber(const std::string& id) const { return Data(data_).items().table(Value(id)).get("index"_n); }

  std::string map(int group, const Value& number) const;
  std::string song(const Value& number) const { return labelIn("musicOrder"_n, number); }
  std::string sound(const Value& number) const { return labelIn("sfxOrder"_n, number); }
  Table sprite(const Value& number) const;
  Table trainerClass(const Value& number) const;
  Value standardScript(const std::string& label) const;  // its key

 private:
  std::string idIn(const Name& order, const Table& records, const Value& number) const;
  std::string labelIn(const Name& order, const Value& number) const;
  Table data_;
};

}  // namespace kirvane::gen2
