#include "ui/BuiltInScreens.h"

#include "ui/NamingScreen.h"
#include "ui/ShopMenu.h"

namespace kirvane {

std::span<const BuiltInScreen> builtInScreens() {
  static constexpr BuiltInScreen SCREENS[] = {
      {"NamingScreen",
       [](Game& game, const Values& given) { return NamingScreen::make(game, Table(given[0])).face(); }},
      {"ShopMenu",
       [](Game& game, const Values& given) { return ShopMenu::make(game, Table(given[0]), given[1]).face(); }},
  };
  return SCREENS;
}

}  // namespace kirvane
