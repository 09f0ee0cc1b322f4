#pragma once
#include <map>

#include "core/gen2/Data.h"
#include "kirvane/gen2/Monster.h"

// A server calls species by their numbers, and we by their ids.
namespace kirvane::gen2::wire {

// Of the cartridge's own. Raises Error when two share a number.
std::map<int, std::string> speciesByNumber(const Table& cartridge);
// Absent when the dataset has none of that number.
Species speciesNumbered(const Data& data, int number);

}  // namespace kirvane::gen2::wire
