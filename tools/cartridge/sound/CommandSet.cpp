/*
 * Turns the notes, rests, octaves and drums of a score into the bytes of a sound engine, with one
 * stateless class for each of two command sets. CommandSet::of picks the class, and the caller
 * appends what it returns to a track. No range is checked here: a note packs its pitch and its
 * length less one into half bytes, so a length must lie between 1 and 16.
 */
#include "sound/CommandSet.h"

#include <climits>

#include "audio/chip/Gen1Commands.h"
#include "audio/chip/Gen2Commands.h"

namespace kirvane::cartridge {
namespace {

// The iterators narrow each int without the complaint a braced list would bring, so keeping values
// within a byte is up to the callers.
Bytes spelled(std::initializer_list<int> values) {
  return {values.begin(), values.end()};
}

class FirstCommands : public CommandSet {
  using enum chip::gen1::Command;

  Codes codes() const override {
    return {TEMPO, EXECUTE_MUSIC, DUTY, DUTY_PATTERN, VIBRATO, SWEEP, PAN, CALL, LOOP, RETURN};
  }
  Bytes noteType(int speed) const override { return spelled({NOTE_TYPE | speed}); }
  Bytes takeUpDrums() const override { return {}; }
  Bytes octave(int octave) const override { return spelled({OCTAVE + 8 - octave}); }
  Bytes note(int pitch, int length) const override { return spelled({pitch << 4 | (length - 1)}); }
  Bytes slide(int pitch, int octave) const override { return spelled({SLIDE, 1, (8 - octave) << 4 | pitch}); }
  Bytes drum(int number, int length) const override {
    // A low number fits the pitch half of a one-byte note; from NEAR_DRUMS on it needs a byte of
    // its own.
    return number < chip::gen1::NEAR_DRUMS ? note(number, length) : spelled({FAR_DRUM | (length - 1), number});
  }
  Bytes rest(int length) const override { return spelled({REST | (length - 1)}); }
  Bytes effectRow(int length, int envelope) const override { return spelled({EFFECT_ROW | (length - 1), envelope}); }
  Bytes effectRest(int length, bool) const override { return rest(length); }
  int longestFrames() const override { return INT_MAX; }
};

class SecondCommands : public CommandSet {
  using enum chip::gen2::Command;

  Codes codes() const override {
    return {TEMPO, EXECUTE_MUSIC, DUTY, DUTY_PATTERN, VIBRATO, SWEEP, STEREO_PANNING, CALL, LOOP, RETURN};
  }
  Bytes noteType(int speed) const override { return spelled({NOTE_TYPE, speed}); }
  Bytes takeUpDrums() const override { return {TOGGLE_DRUMS, 0}; }
  Bytes octave(int octave) const override { return spelled({OCTAVE + 8 - octave}); }
  // Pitches move up by one because a high half of 0 is this engine's rest: pitch 4 for 8 steps
  // gives 0x57, where the first engine has 0x47.
  Bytes note(int pitch, int length) const override { return spelled({(pitch + 1) << 4 | (length - 1)}); }
  Bytes slide(int pitch, int octave) const override { return spelled({SLIDE, 1, (8 - octave) << 4 | (pitch + 1)}); }
  // One of another kit is fetched, and the first kit taken up again.
  Bytes drum(int number, int length) const override {
    const Bytes hit = note(number % DRUMS_OF_A_KIT, length);
    if (number < DRUMS_OF_A_KIT) return hit;
    // The kit follows the toggle that switches the drums on, not the one that switches them off,
    // hence the pairs. Drum 14 for 4 steps is kit 1 with the hit 0x33.
    return spelled({TOGGLE_DRUMS, TOGGLE_DRUMS, number / DRUMS_OF_A_KIT, hit[0], TOGGLE_DRUMS, TOGGLE_DRUMS, 0});
  }
  Bytes rest(int length) const override { return spelled({length - 1}); }
  Bytes effectRow(int length, int envelope) const override { return spelled({length - 1, envelope}); }
  Bytes effectRest(int length, bool ofNoise) const override {
    // A row with envelope 0 stands in for a rest, so its frequency must be there too: two bytes
    // for a tone, one for noise.
    return ofNoise ? spelled({length - 1, 0, 0}) : spelled({length - 1, 0, 0, 0});
  }
  int longestFrames() const override { return 254; }  // with the fraction that is carried, it must fit a byte
};

}  // namespace

const CommandSet& CommandSet::of(int generation) {
  static const FirstCommands first;
  static const SecondCommands second;
  if (generation == 1) return first;
  return second;
}

}  // namespace kirvane::cartridge
