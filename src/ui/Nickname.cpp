/*
 * Opens the naming screen by its id without presets or a default, so an unspelt name arrives
 * empty.
 */
#include "ui/Nickname.h"

#include "core/Strings.h"
#include "ui/Screens.h"

namespace kirvane {

void Nickname::ask(Game& game, const Function& onDone) {
  Screens::push(game, "NamingScreen",
                {Table::make({{"title"_n, Strings::get("NICKNAME?")}, {"maxLen"_n, LONGEST}, {"onDone"_n, onDone}})});
}

}  // namespace kirvane
