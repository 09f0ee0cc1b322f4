#include "ui/gen2/BuiltInScreens.h"

namespace kirvane::gen2 {

std::span<const BuiltInScreen> builtInScreens() {
  static const std::vector<BuiltInScreen> SCREENS{
      // In the order of the alphabet: {"Gen2Diploma", made<Diploma, Table>},
  };
  return SCREENS;
}

}  // namespace kirvane::gen2
