/*
 * Registers the online menus with Screens by id. Each entry is a small adapter that turns the list
 * of given values into the parameters of the function that builds the menu.
 */
#include "online/menus/OnlineMenus.h"

#include "online/menus/NearbyMenus.h"
#include "online/menus/OnlineBoxMenu.h"
#include "online/menus/OnlineShopMenu.h"
#include "ui/Screens.h"

namespace kirvane::online {

void provideMenus() {
  using Given = const Values&;
  Screens::provide("NearbyPlayersMenu",
                   [](Game& game, Given given) { return nearbyPlayersMenu(game, Table(given[0])); });
  Screens::provide("NearbyPvpMenu", [](Game& game, Given given) { return nearbyPvpMenu(game, Table(given[0])); });
  Screens::provide("NearbySpectateMenu",
                   [](Game& game, Given given) { return nearbySpectateMenu(game, Table(given[0])); });
  Screens::provide("OnlineBoxMenu", [](Game& game, Given) { return onlineBoxMenu(game); });
  // The order of the values counts: the stock, what runs on quitting, and whether the shop also
  // buys from the player, which adds the SELL row.
  Screens::provide("OnlineShopMenu", [](Game& game, Given given) {
    return onlineShopMenu(game, Table(given[0]), given[1], given[2].isTrue());
  });
}

// The lists for duels and watching need no ids of their own here, as duelsMenu calls their
// functions directly.
void provideDuelsMenu() {
  Screens::provide("Gen2OnlinePlayersMenu",
                   [](Game& game, const Values& given) { return duelsMenu(game, Table(given[0])); });
}

}  // namespace kirvane::online
