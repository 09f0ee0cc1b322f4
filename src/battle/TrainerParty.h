#pragma once
#include "battle/records/Trainer.h"
#include "kirvane/Party.h"

namespace kirvane {

// The monsters with which a trainer fights: all of one build, and some with a move that they could not have learnt.
// Mods have a say through "trainer.party". Raises Error for a party that is missing or empty, or names no species.
Party buildTrainerParty(const Table& data, const Trainer& trainer, const std::string& oppClass, int partyIndex);

}  // namespace kirvane
