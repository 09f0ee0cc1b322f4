#pragma once
#include "Cartridge.h"

namespace kirvane::cartridge {

// How one generation's sound engine spells what a score says. Lengths count steps, pitches go from 0 for C, and octaves
// are the engine's, from 1 to 8.
class CommandSet {
 public:
  // The commands that differ in nothing but their first byte.
  struct Codes {
    int tempo, executeMusic, duty, dutyPattern, vibrato, sweep, pan, call, loop, end;
  };

  static const CommandSet& of(int generation);
  virtual ~CommandSet() = default;

  virtual Codes codes() const = 0;
  virtual Bytes noteType(int speed) const = 0;  // the voice follows, but for noise
  virtual Bytes takeUpDrums() const = 0;
  virtual Bytes octave(int octave) const = 0;
  virtual Bytes note(int pitch, int length) const = 0;
  virtual Bytes slide(int pitch, int octave) const = 0;
  virtual Bytes drum(int number, int length) const = 0;
  virtual Bytes rest(int length) const = 0;
  virtual Bytes effectRow(int length, int envelope) const = 0;  // the frequency or the noise follows
  virtual Bytes effectRest(int length, bool ofNoise) const = 0;
  virtual int longestFrames() const = 0;  // of one note
};

inline constexpr int DRUMS_OF_A_KIT = 12;  // in the second generation

}  // namespace kirvane::cartridge
