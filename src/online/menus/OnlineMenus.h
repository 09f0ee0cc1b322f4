#pragma once

namespace kirvane::online {

// Lets `Screens` open the first generation's online menus by their ids. For the boot of an online game.
void provideMenus();

// The same for "Gen2OnlinePlayersMenu", all that the second generation has of them.
void provideDuelsMenu();

}  // namespace kirvane::online
