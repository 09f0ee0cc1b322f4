#pragma once
#include "base/Value.h"

namespace kirvane {

// Lets mods write chip music and effects as lists of notes. A score has `channels`, each with a `program` of events and
// its `subroutines`, and may have `tempo`, `waves`, `drums` and `engine`. Both give {chip = the assembled program}, to
// be registered as a song, an effect or a cry, and raise Error with the place of the first mistake.
struct ChipAsm {
  static Table song(const Table& score);
  static Table sfx(const Table& score);
};

}  // namespace kirvane
