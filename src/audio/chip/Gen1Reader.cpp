/*
 * Decodes first-generation commands for nextEvent(). run() sorts a byte by its range and gives an
 * event for rows, notes, drums and rests, while the other commands only change state that later
 * notes use. Songs take their lengths from the shared tempo, effects from their own frame ticks.
 */
#include "audio/chip/Gen1Reader.h"

#include "audio/chip/Gen1Commands.h"

namespace kirvane::chip {

using namespace gen1;

namespace {

int countOf(int command) {
  return (command & 0x0F) + 1;
}

}  // namespace

Gen1Reader::Produced Gen1Reader::run(int command) {
  // Each test checks only an upper bound, so they must stay in ascending order.
  if (command < REST) return readsEffectRows() ? runEffectRow(command) : musicNote(command);
  if (command < NOTE_TYPE) return rest(ticksOf(command));
  if (command < OCTAVE) {
    // 0xDC sets speed 12. Noise has no voice byte, and reading one would swallow the next command.
    speed_ = command - NOTE_TYPE;
    if (hardware_ != NOISE_CHANNEL) readVoice();
  } else if (command < PERFECT_PITCH) {
    // 0xE0 sets octave 8 and 0xE7 octave 1.
    octave_ = 8 - (command - OCTAVE);
  } else {
    runSetting(command);
  }
  return {};
}

Gen1Reader::Produced Gen1Reader::runEffectRow(int command) {
  if ((command & 0xF0) != EFFECT_ROW) {
    command == SWEEP ? readSweep() : end();
    return {};
  }
  // The start of a row decides, so one that begins within the plain frames keeps normal pace and
  // pitch to its end.
  const bool plain = timeTicks_ < int64_t{options_.plainFrames} * FRAME_TICKS;
  return plain ? effectRow(countOf(command) * FRAME_TICKS, 0) : effectRow(ticksOf(command), options_.frequencyOffset);
}

void Gen1Reader::runSetting(int command) {
  switch (command) {
    case PERFECT_PITCH:
      perfectPitch_ = !perfectPitch_;
      return;
    case NOTHING:
      return;
    case VIBRATO:
      return readVibrato();
    case SLIDE:
      return readSlide();
    case DUTY:
      return readDuty();
    case TEMPO:
      return readTempo();
    case PAN:
      ensemble_.pan = byte();
      return;
    case UNHEARD_EFFECT:
    case UNHEARD_VOLUME:
      byte();
      return;
    case EXECUTE_MUSIC:
      executeMusic_ = !executeMusic_;
      return;
    case DUTY_PATTERN:
      return readDutyPattern();
    case CALL:
      return call();
    case LOOP:
      return loop();
    case RETURN:
      return leave();
    default:
      return end();
  }
}

ChannelEvent Gen1Reader::musicNote(int command) {
  if (hardware_ != NOISE_CHANNEL) return note(ticksOf(command), frequency(command >> 4, octave_));
  // 0x3F is drum 3 with a count of 16; from FAR_DRUM on, the drum's number is the next byte.
  return drumHit(ticksOf(command), ensemble_.instruments.drum(command < FAR_DRUM ? command >> 4 : byte()));
}

void Gen1Reader::readSlide() {
  const int shorterBy = byte();
  const int target = byte();
  if ((target & 0x0F) >= 12) throw BadProgram("a slide leads to no note");
  // The upper half counts octaves down from 8, so 0x47 leads to note 7 in octave 4.
  slideTo(frequency(target & 0x0F, 8 - (target >> 4)), shorterBy);
}

int64_t Gen1Reader::ticksOf(int command) const {
  const int64_t count = countOf(command);
  // In a song, 0x05 at speed 12 and tempo 0x100 lasts 6 * 12 * 256 = 18432 ticks.
  if (!effect_) return count * speed_ * ensemble_.tempo;
  return count * (executeMusic_ ? speed_ : 1) * options_.frameTicks;
}

int Gen1Reader::frequency(int note, int octave) const {
  return (frequencyOf(note, octave - 1) + perfectPitch_ + options_.frequencyOffset) & FREQUENCY_MASK;
}

}  // namespace kirvane::chip
