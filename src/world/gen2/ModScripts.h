#pragma once
#include "base/Result.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Scripts as mods write them for both generations: lists of rows that begin with a verb.
struct ModScripts {
  // For the machine. Its own rows stay as they are, and so do verbs that mods have registered.
  static Result<Table> translated(const World& world, const Table& script, const std::string& modId);
  // For somebody whom a mod brings: the machine skips what nobody knows, and the rest is done.
  static Table translatedWhereKnown(const World& world, const Table& script, const std::string& modId);

  // The same of one row that stands in a map's record; absent when its verb is none of those.
  static Table rowsOnMap(const World& world, const Table& row);

  static Result<int> flagNumbered(const Value& flag);
  static Result<void> placeable(const World& world, const Value& mapId,
                                Cell cell);  // whether the player can be put there
};

}  // namespace kirvane::gen2
