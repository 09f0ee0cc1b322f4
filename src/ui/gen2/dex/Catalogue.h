#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// Which species the catalogue lists, and in which order.
struct Catalogue {
  enum class Order { regional, byNumber, byName };  // as Save::DEX_MODES names them
  static Order orderOf(const Save& save);
  static void keepOrder(Save save, Order order);
  static std::optional<int> numberOf(const Species& species);

  // By name, those that were seen. Otherwise all up to the last that was; those of mods follow the cartridge's.
  static std::vector<std::string> list(const Table& data, const Save& save, Order order);
  // Those that were caught and have both types; an empty one asks for nothing.
  static std::vector<std::string> search(const Table& data, const Save& save, const std::string& type,
                                         const std::string& otherType);
  static std::vector<std::string> types(const Table& data);  // that any species has, by the alphabet
};

}  // namespace kirvane::gen2
