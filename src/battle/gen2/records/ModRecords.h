#pragma once
#include "base/Value.h"
#include "core/gen2/Dice.h"

// Where the battle meets what mods have written.
namespace kirvane::gen2 {

// What an answer must be.
bool isNumberOrNothing(const Values& answer);
bool isFiniteNumber(const Values& answer);

// Dice as mods hold them, random(n) from 0 to n - 1, and back. Without a function they are the game's own.
Function functionOf(const Dice& dice);
Dice diceOf(const Value& random);

}  // namespace kirvane::gen2
