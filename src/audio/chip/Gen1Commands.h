#pragma once
#include <optional>
#include <string_view>

// The command bytes of first-generation channel programs. Below REST, a byte of music is a pitch or a drum in its upper
// half; its lower half is the length less one, as it is in EFFECT_ROW, FAR_DRUM and REST.
namespace kirvane::chip::gen1 {

enum Command {
  SWEEP = 0x10,       // among effect rows
  EFFECT_ROW = 0x20,  // among effect rows: envelope, then a frequency word or a noise parameter
  FAR_DRUM = 0xB0,    // its number follows
  REST = 0xC0,
  NOTE_TYPE = 0xD0,  // with the speed; then the envelope or the wave, but for noise
  OCTAVE = 0xE0,     // with 8 less the octave
  PERFECT_PITCH = 0xE8,
  NOTHING = 0xE9,
  VIBRATO = 0xEA,
  SLIDE = 0xEB,
  DUTY = 0xEC,
  TEMPO = 0xED,
  PAN = 0xEE,
  UNHEARD_EFFECT = 0xEF,
  UNHEARD_VOLUME = 0xF0,
  EXECUTE_MUSIC = 0xF8,
  DUTY_PATTERN = 0xFC,
  CALL = 0xFD,
  LOOP = 0xFE,
  RETURN = 0xFF,
};

inline constexpr int NEAR_DRUMS = FAR_DRUM >> 4;

// The byte that holds a volume and its fade, which is negative for one that rises.
constexpr int packEnvelope(int volume, int fade) {
  return volume << 4 | (fade < 0 ? 8 - fade : fade);
}

// From 0 for "C" to 11 for "B"; the black keys go by both of their names, as "F#" and "Gb".
constexpr std::optional<int> pitchNamed(std::string_view name) {
  constexpr std::string_view SHARPS[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
  constexpr std::string_view FLATS[] = {"C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab", "A", "Bb", "B"};
  for (int pitch = 0; pitch < 12; pitch++)
    if (name == SHARPS[pitch] || name == FLATS[pitch]) return pitch;
  return {};
}

}  // namespace kirvane::chip::gen1
