#pragma once
#include "audio/chip/Program.h"
#include "base/Value.h"

// From the records of the dataset, which mods write too, to the synthesizer's plain data. `audio` is the dataset's
// table of that name. Whatever is malformed raises BadProgram.
namespace kirvane::chip {

Program programOf(const Table& audio, const Table& definition);
Library libraryOf(const Table& audio, const Program& program);

}  // namespace kirvane::chip
