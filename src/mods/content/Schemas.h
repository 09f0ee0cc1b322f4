#pragma once
#include <string_view>

#include "mods/content/RegistrySpec.h"

namespace kirvane {

// All the registries there are. Both generations have the same names, but a registry may land elsewhere in the
// second's dataset, have records of another shape there, or have no home in one of them. The entries are in
// mods/catalogue.
struct Schemas {
  static constexpr const char* ENGINE = "engine";  // the owner of the built-in records

  // Former names, which mods may still use.
  struct Alias {
    const char *name, *canonical;
  };
  static constexpr Alias ALIASES[] = {{"scripts", "map_scripts"}, {"ui", "screens"}};

  // By name, with shape and target as that generation has them: whoever holds one needn't ask which it is.
  static const std::map<std::string, RegistrySpec>& registries(int generation);
  static const RegistrySpec& shapeFor(const std::string& name, int generation) {
    return registries(generation).at(name);
  }
};

}  // namespace kirvane
