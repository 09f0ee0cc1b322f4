#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

class Game;

// VUZEDARURE outside a battle: the user gives a fifth of all its HP to another. Tells the player either way.
void shareHealth(Game& game, Monster user, Monster target);

}  // namespace kirvane
