#pragma once
#include "world/OverworldController.h"

namespace kirvane {

// For the files that make the overworld's face.

constexpr const char* NOT_ENTERED = "the overworld has not been entered yet";

// A method that needs a map: `run` gets the overworld and the arguments as they came.
template <class Run>
ObjectClass::Method onWorld(Run run) {
  return [run](Object& object, const Values& given) {
    auto& world = static_cast<OverworldController&>(object);
    if (world.map().absent()) throw Error(NOT_ENTERED);
    return callWith<Values>(given, [&](const Values& all) { return run(world, all); });
  };
}

inline Cell cellAt(const Values& given, size_t first) {
  return Cell::from(given[first], given[first + 1]);
}

const ObjectClass& fieldMethods();  // with those of fights, and those of every screen
const ObjectClass& fightMethods();

}  // namespace kirvane
