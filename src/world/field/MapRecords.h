#pragma once
#include "core/Data.h"
#include "world/OverworldController.h"

namespace kirvane {

// What the dataset's `field` holds on this subject for the loaded map.
inline Table ofThisMap(const OverworldController& world, const Name& subject) {
  return Data(world.game().data()).field().table(subject).table(world.map().get("id"_n));
}

// Of a list of records with x and y; absent when none lies there.
inline Table recordAt(const Table& places, Cell cell) {
  for (const Table& place : ListOf<Table>(places))
    if (!place.absent() && Cell::of(place) == cell) return place;
  return {};
}

}  // namespace kirvane
