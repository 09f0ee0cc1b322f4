#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

class Game;

constexpr const char* NO_HEALTH_TO_SHARE = "It won't have\nany effect.";
bool canShareHealth(const Monster& user, const Monster& target);

// VUZEDARURE outside a battle: the user gives a fifth of all its HP to another. Tells the player either way.
void shareHealth(Game& game, Monster user, Monster target);

}  // namespace kirvane
