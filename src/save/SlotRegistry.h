#pragma once
#include "base/Record.h"

namespace kirvane {

// The slots of one scope as the options keep them: their order, the active one, and what is noted about each.
class SlotRegistry : public Record {
 public:
  using Record::Record;
  static constexpr Name LABEL{"names"}, CART_HASH{"hashes"}, SEAL_BROKEN{"broken"};

  std::vector<std::string> ids() const;  // without those that could not be file names
  bool has(const std::string& slot) const;
  std::optional<std::string> inUse() const;  // the active one, or else the first
  void add(const std::string& slot);
  void select(const std::string& slot);
  void drop(const std::string& slot);

  Value noted(const Name& kind, const std::string& slot) const { return table(kind).get(slot); }
  void note(const Name& kind, const std::string& slot, const Value& value);  // an absent value takes the note away
};

}  // namespace kirvane
