#pragma once
#include "support/peers/ServedPlayer2.h"

// What a game server of the second generation tells the games of Online2Test.cpp. The driver of the same name in
// drivers/online/gen2 plays each of them.
namespace kirvane::sessions2 {

void beginning(ServedPlayer2& player);   // a new account: the speech, a partner, over the seam, a sign, an item
void errands(ServedPlayer2& player);     // a story around a battle, a catch, and all counters of a city
void lateness(ServedPlayer2& player);    // answers that come late, or when the player has given up
void belongings(ServedPlayer2& player);  // what a player does in the menus with monsters and items
void outdoors(ServedPlayer2& player);    // cuts, fishes and flies
void company(ServedPlayer2& player);     // a duel, and another's duel to watch
void crowd(ServedPlayer2& player);       // a hundred others, and much news of them at once
void homecoming(ServedPlayer2& player);  // from the hall of fame

}  // namespace kirvane::sessions2
