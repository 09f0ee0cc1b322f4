#pragma once
#include <optional>

#include "base/Value.h"

namespace kirvane {

// A mod's own field in the save, where `mod.save` keeps it too. Scripts call the field `visits` "mod:visits".
struct ModField {
  Value mod, key;

  static std::optional<ModField> named(const Value& name, const Value& mod) {
    constexpr std::string_view PREFIX = "mod:";
    const std::string text = name.text();
    if (!text.starts_with(PREFIX) || text.size() == PREFIX.size()) return std::nullopt;
    return ModField{mod, text.substr(PREFIX.size())};
  }
  Value get(const Table& save) const { return save.table("modData"_n).table(mod).get(key); }
  void set(Table save, const Value& value) const { save.ensure("modData"_n).ensure(mod).set(key, value); }
};

}  // namespace kirvane
