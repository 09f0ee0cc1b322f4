#pragma once
#include "online/protocol/BattleBoundary.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

// At most one record for each monster and each party slot.
std::vector<EvolutionRecord> validateEvolutionHistory(const Value& history);

// The history, offer and choices of a battle that is no duel, held against the party that has been read.
Schema<BattleBoundary> evolutionFields();

}  // namespace kirvane::online
