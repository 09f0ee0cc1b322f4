#pragma once
#include "base/Value.h"

namespace kirvane {
class Game;
}

// Lists of the players in sight, as the last snapshot shows them. They only say what the player wants: whether a duel
// may begin, or be watched, is for the server to judge. Each gives a screen to push, a text box where there is nobody
// to list, and calls `onCancel` of the options when it is left by B or that box is read.
namespace kirvane::online {

Table nearbyPlayersMenu(Game& game, const Table& options = {});  // with what can be done with each
Table nearbyPvpMenu(Game& game, const Table& options = {});      // those close enough for a duel
Table nearbySpectateMenu(Game& game, const Table& options = {});
Table duelsMenu(Game& game, const Table& options = {});  // leads to the last two, and stays below them

}  // namespace kirvane::online
