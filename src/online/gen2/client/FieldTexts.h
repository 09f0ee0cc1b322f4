#pragma once
#include "online/gen2/protocol/Operation.h"
#include "online/gen2/protocol/Protocol.h"

// What the player reads of what they did on the map.
namespace kirvane::gen2::wire {

// `now` is the travel mode that it has led to.
std::string fieldText(const FieldResult& result, TravelMode now);
std::string lootText(const FieldLoot& loot);
std::string refusalText(FieldIntent::Reason reason);  // of what the server lists as impossible

}  // namespace kirvane::gen2::wire
