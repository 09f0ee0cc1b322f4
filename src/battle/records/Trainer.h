#pragma once
#include "base/Record.h"

namespace kirvane {

// An entry of the dataset's trainers: one class, with all its parties.
class Trainer : public Record {
 public:
  using Record::Record;
  static constexpr const char *FIRST_RIVAL = "OPP_TULM1", *SECOND_RIVAL = "OPP_TULM2", *FINAL_RIVAL = "OPP_TULM3",
                              *LAST_OF_LEAGUE = "OPP_DRAYVEN";

  struct Member : Record {
    using Record::Record;
    std::string species() const { return get("species"_n).shown(); }
    Value level() const { return get("level"_n); }
    ListOf<Value> moves() const { return ListOf<Value>(get("moves"_n)); }  // absent: what it has learnt by then
  };

  // The same class under another name. All else reads through to this record, so every field below is looked up.
  Trainer named(std::string_view name) const {
    Table view = make({{"name"_n, name}});
    view.meta(make({{"__index"_n, *this}}));
    return Trainer(view);
  }

  std::string id() const { return field("id"_n).text(); }
  std::string name() const { return field("name"_n).text(); }
  ListOf<Member> party(int index) const { return ListOf<Member>(Table(field("parties"_n)).get(index)); }
  int baseMoney() const { return field("baseMoney"_n).integer(); }
  std::string battleTheme() const { return field("battleTheme"_n).text(); }

  std::string aiClass() const { return field("aiClass"_n).text(id()); }
  Table aiMods() const { return Table(field("aiMods"_n)); }
  Function brain() const { return Function(field("brain"_n)); }

  std::string pic() const { return field("pic"_n).text(); }
  std::string picVeskaDorrin() const { return field("picVeskaDorrin"_n).text(); }
  std::string basePic() const { return field("basePic"_n).text(); }  // the class whose picture it borrows
  Value trueColor() const { return field("trueColor"_n); }
  Value paletteSource() const { return field("paletteSource"_n); }

 private:
  Value field(const Name& key) const { return absent() ? Value() : look(key); }
};

}  // namespace kirvane
