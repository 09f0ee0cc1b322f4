#pragma once
#include "base/Record.h"
#include "base/Tables.h"

namespace kirvane {

// What two linked games say to each other. One that was received has passed Wire, whose catalogue lists each type's
// fields: whoever reads a type has a view of it, derived from this one.
class LinkMessage : public Record {
 public:
  using Record::Record;
  static LinkMessage make(std::string_view type, std::initializer_list<std::pair<Name, Value>> fields = {}) {
    return LinkMessage(with(Table::make(fields), {{"type"_n, type}}));
  }
  std::string type() const { return get("type"_n).text(); }
};

// The monsters of a trade or a battle. The rest is for a battle, and comes from the host alone.
class PartyMessage : public LinkMessage {
 public:
  using LinkMessage::LinkMessage;
  static constexpr const char* TYPE = "party";
  static PartyMessage of(const Table& mons) { return PartyMessage(make(TYPE, {{"mons"_n, mons}})); }

  Table mons() const { return table("mons"_n); }  // packed: see Protocol
  std::optional<int> seed() const { return optionalInteger("seed"_n); }
  void seed(std::optional<int> seed) { put("seed"_n, seed); }
  std::optional<int> forceLevel() const { return optionalInteger("forceLevel"_n); }
  void forceLevel(std::optional<int> level) { put("forceLevel"_n, level); }
  std::optional<std::string> ruleset() const { return optionalText("ruleset"_n); }
  void ruleset(const std::optional<std::string>& id) { put("ruleset"_n, id); }
};

}  // namespace kirvane
