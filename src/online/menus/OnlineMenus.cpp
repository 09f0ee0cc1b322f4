#include "online/menus/OnlineMenus.h"

#include "online/menus/NearbyMenus.h"
#include "ui/BuiltInScreens.h"
#include "ui/field/ShopMenu.h"
#include "ui/field/storage/BoxMenu.h"

namespace kirvane::online {

void provideMenus() {
  using Given = const Values&;
  Screens::provide("NearbyPlayersMenu",
                   [](Game& game, Given given) { return nearbyPlayersMenu(game, Table(given[0])); });
  Screens::provide("NearbyPvpMenu", [](Game& game, Given given) { return nearbyPvpMenu(game, Table(given[0])); });
  Screens::provide("NearbySpectateMenu",
                   [](Game& game, Given given) { return nearbySpectateMenu(game, Table(given[0])); });
  Screens::provide("OnlineBoxMenu", made<BoxMenu>);
  Screens::provide("OnlineShopMenu", made<ShopMenu, Table, Value, bool>);
}

void provideDuelsMenu() {
  Screens::provide("Gen2OnlinePlayersMenu",
                   [](Game& game, const Values& given) { return duelsMenu(game, Table(given[0])); });
}

}  // namespace kirvane::online
