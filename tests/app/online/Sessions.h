#pragma once
#include "support/peers/ServedPlayer.h"

// What a game server tells the games of OnlineTest.cpp. The driver of the same name in drivers/online plays each of
// them.
namespace kirvane::sessions {

void beginning(ServedPlayer& player);     // redirected, admitted without a monster, and on the road with one
void outdoors(ServedPlayer& player);      // a capture, poison, and a nurse
void counters(ServedPlayer& player);      // the shop, the storage, a machine, the day care; some answers are late
void company(ServedPlayer& player);       // a duel, and another's duel to watch
void crowd(ServedPlayer& player);         // a hundred others, and much news of them at once
void championship(ServedPlayer& player);  // the last battle and what follows it
void prompts(ServedPlayer& player);       // all that the server asks or says of its own accord
void belongings(ServedPlayer& player);    // what the player does in the menus with monsters and items
void presence(ServedPlayer& player);      // only the world, for a player who chats
void lateness(ServedPlayer& player);      // answers that come late, or twice
void latency(ServedPlayer& player);       // steps that are answered late, or refused

}  // namespace kirvane::sessions
