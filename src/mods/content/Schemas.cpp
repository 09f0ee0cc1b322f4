/*
 * Builds one catalogue on first use and lends its second map for generation 2, its first for any
 * other number.
 */
#include "mods/content/Schemas.h"

#include "mods/catalogue/Catalogue.h"

namespace kirvane {

const std::map<std::string, RegistrySpec>& Schemas::registries(int generation) {
  static const schema::Catalogue catalogue;
  return generation == 2 ? catalogue.gen2() : catalogue.gen1();
}

}  // namespace kirvane
