#pragma once
#include "audio/chip/Banks.h"

namespace kirvane::chip {

// The waves and drums of one program: its own, or else the cartridge's. Drums are read when they are first struck, and
// stay where they are from then on. Whatever cannot be read raises BadProgram.
class Instruments {
 public:
  Instruments(Banks banks, const Library& library, const Program& program);

  const Wave* wave(int number) const;  // the last for a number beyond it; null when there are none
  const Drum& drum(int number);        // first generation
  const Drum& drum(int kit, int pitch);

 private:
  std::vector<Wave> readWaves(const Library& library, const Program& program) const;
  Drum readRows(Location at, bool checked) const;

  Banks banks_;
  std::vector<Wave> waves_;
  std::map<int, Location> drumHeaders_;
  std::optional<Location> drumkits_;
  std::map<int, Drum> drums_;
};

}  // namespace kirvane::chip
