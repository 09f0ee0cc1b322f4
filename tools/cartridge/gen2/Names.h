#pragma once
#include <map>

#include "Ids.h"
#include "base/Value.h"

namespace kirvane::cartridge::gen2 {

inline constexpr auto UNUSED = "UNUSED";

inline bool isMachine(const std::string& item) {
  return item.starts_with("TM_") || item.starts_with("HM_");
}

// The lists of gen2/ids.txt, which tells how they are written.
class Names {
 public:
  struct MapPlace {
    int group, number;  // both from 1
  };

  explicit Names(const std::vector<Section>& source);

  const IdList& operator[](const std::string& list) const { return lists_.at(list); }
  const std::vector<IdList>& groups() const { return groups_; }
  MapPlace map(const Line& user, size_t word) const;
  std::optional<int> value(const std::string& name) const;

  Table orders() const;     // each list that the manifest has a key for
  Table opcodes() const;    // the manifest's
  Table flagNames() const;  // see core/gen2/FlagNames.h

 private:
  std::map<std::string, IdList> lists_;
  std::vector<IdList> groups_;
  std::map<std::string, int> values_;
  std::vector<std::string> opcodes_;
};

}  // namespace kirvane::cartridge::gen2
