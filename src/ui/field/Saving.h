#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;
class Sequence;

// Whether this game may take the place of another one that is saved here. The player is asked, once for each game, and
// before anything begins that ends with a save: a write that he has not agreed to is refused. The answer may come at
// once.
void mayReplaceSavedGame(Game& game, const Function& answer, std::string_view aboutAnother = "");  // in other words
bool mayReplaceSavedGame(Sequence& then);

// Tells the player that the game was not saved.
void tellSaveFailed(Game& game, const Value& onDone = {});

}  // namespace kirvane
