#pragma once

namespace kirvane::online {

// Lets `Screens` open the first generation's online menus by their ids. For the boot of an online game.
void provideMenus();

}  // namespace kirvane::online
