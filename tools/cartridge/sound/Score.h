#pragma once
#include <optional>

#include "Cartridge.h"
#include "Source.h"

namespace kirvane::cartridge {

// One channel's program, before it is known where it will lie.
struct Track {
  int hardware = 1;
  Bytes bytes;
  std::vector<size_t> pointers;  // where words lie that count from the track's start
  std::optional<int> secondStart;

  Bytes placedAt(int address) const;
};

// A song, an effect, a cry or a drum. README.md tells how they are written.
struct Score {
  enum class Kind { song, effect };
  struct Instruments {
    std::vector<std::string> waves, drums;  // in the order of their numbers
    int generation = 1;                     // of the engine that plays them
  };
  Score(const Section& section, Kind kind, const Instruments& instruments);

  std::string name;
  Kind kind;
  std::vector<Track> tracks;

  size_t size() const;  // with its header
};

}  // namespace kirvane::cartridge
