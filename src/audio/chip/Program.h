#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

// What the synthesizer plays, as plain data that may go to any thread.
namespace kirvane::chip {

inline constexpr int SAMPLE_RATE = 44100;
inline constexpr int FRAME_TICKS = 256;    // time is counted in ticks, so many to each of 60 frames a second
inline constexpr int FRAME_SAMPLES = 735;  // and this is the same frame in samples
inline constexpr int BANK_START = 0x4000;
inline constexpr int LONGEST_PROGRAM = 0x10000 - BANK_START;  // in bytes: addresses have 16 bits

// The sample nearest to a time.
constexpr int64_t snap(int64_t ticks) {
  return (ticks * FRAME_SAMPLES + FRAME_TICKS / 2) / FRAME_TICKS;
}

// Of a pulse channel's frequency register; the wave channel sounds an octave lower.
constexpr double hertzOf(double frequency) {
  return 131072 / (2048 - frequency);
}

// A program that cannot be read or played.
struct BadProgram : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct Location {
  int bank = 0;
  int address = 0;
};

// Channels 1 to 4 play music and 5 to 8 effects, each four on the same hardware: two pulses, wave, noise.
struct ChannelStart {
  int number = 1;
  int address = 0;
};
inline constexpr int WAVE_CHANNEL = 3, NOISE_CHANNEL = 4;

using Wave = std::array<float, 32>;  // levels from 0 to 15

struct Envelope {
  int volume = 12;
  int fade = 0;  // a step down every so many 64ths of a second; up when negative

  static Envelope unpack(int byte) { return {byte >> 4, byte & 8 ? -(byte & 7) : byte & 7}; }
};

struct DrumSegment {
  int startSample = 0;
  int endSample = 0;
  Envelope envelope;
  int parameter = 0;  // of the noise generator
};
using Drum = std::vector<DrumSegment>;

// A program that brings its own bytes, as those of mods do. They are its bank 0.
struct OwnProgram {
  std::shared_ptr<const std::string> blob;
  std::vector<ChannelStart> channels;
  std::optional<std::vector<Wave>> waves;
  std::map<int, Drum> drums;
};

// One song, effect or cry.
struct Program {
  std::optional<OwnProgram> own;
  Location header;  // in the cartridge, unless it is its own
  int generation = 1;
  int engine = 1;                           // which of the first generation's sound engines lends it waves and drums
  std::optional<int> tempo;                 // holds whatever the program says
  std::vector<ChannelStart> startChannels;  // in place of the header's
};

// Where the cartridge's programs and instruments lie.
struct Library {
  std::string programFile;
  std::vector<int> bankOrder;
  std::optional<Location> waves;        // those of the program's engine
  std::map<int, Location> drumHeaders;  // likewise; first generation
  std::optional<Location> drumkits;     // second generation
};

// What varies between two plays of one program.
struct PlayOptions {
  bool allowLoops = true;        // otherwise an endless loop ends its channel
  int frequencyOffset = 0;       // added to frequency registers and noise parameters
  int frameTicks = FRAME_TICKS;  // the tempo of effect channels, but for noise
  std::optional<int> cryLength;  // sets that tempo instead
  int plainFrames = 0;           // first generation: effect rows that start this early take neither modifier
};

}  // namespace kirvane::chip
