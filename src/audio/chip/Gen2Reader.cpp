/*
 * Decodes one command at a time for a channel. Bytes below OCTAVE take up time and give an event,
 * a note or an effect row; the rest change settings or the reading position and produce nothing.
 * Those settings meet in takeTicks and frequency, which turn the two halves of a note's byte into
 * a length and a register value.
 */
#include "audio/chip/Gen2Reader.h"

#include "audio/chip/Gen2Commands.h"

namespace kirvane::chip {

Gen2Reader::Produced Gen2Reader::run(int command) {
  using enum gen2::Command;
  if (command < OCTAVE)
    return readsEffectRows() ? effectRow(takeTicks(command), options_.frequencyOffset) : musicNote(command);
  if (command < NOTE_TYPE)
    octave_ = command - OCTAVE;
  else
    runSetting(command);
  return {};
}

void Gen2Reader::runSetting(int command) {
  using enum gen2::Command;
  switch (command) {
    case NOTE_TYPE:
      return readNoteType();
    case TRANSPOSE:
      transposition_ = byte();
      return;
    case TEMPO:
      carry_ = 0;
      return readTempo();
    case RELATIVE_TEMPO:
      ensemble_.tempo = (ensemble_.tempo + static_cast<int8_t>(byte())) & 0xFFFF;
      return;
    case DUTY:
      return readDuty();
    case DUTY_PATTERN:
      return readDutyPattern();
    case ENVELOPE:
      return readVoice();
    case SWEEP:
      return readSweep();
    case SLIDE:
      return readSlide();
    case VIBRATO:
      return readVibrato();
    case PITCH_OFFSET:
      pitchOffset_ = static_cast<int16_t>(bigEndianWord());
      return;
    case EXECUTE_MUSIC:
      executeMusic_ = !executeMusic_;
      return;
    case TOGGLE_DRUMS:
    case TOGGLE_EFFECT_DRUMS:
      return toggleDrums();
    case FORCED_PANNING:
    case STEREO_PANNING:
      return readPanning(command == FORCED_PANNING);
    case SET_CONDITION:
      condition_ = byte();
      return;
    case JUMP_IF:
      return jumpIf();
    case RESTART:
    case JUMP:
      return jump(word());
    case LOOP:
      return loop();
    case CALL:
      return call();
    case RETURN:
      return leave();
    case UNHEARD_E2:
    case MASTER_VOLUME:
    case UNHEARD_E7:
    case UNHEARD_E8:
      byte();
      return;
    case NEW_SONG:
    case UNHEARD_EE:
      word();
      return;
    default:
      return;  // the others have no operand, and nothing of them is heard
  }
}

ChannelEvent Gen2Reader::musicNote(int command) {
  // Taken before the pitch is looked at, so that rests and noise notes without a kit move carry_
  // on as well.
  const int64_t ticks = takeTicks(command & 0x0F);
  const int pitch = command >> 4;
  if (pitch == 0) return rest(ticks);
  if (hardware_ != NOISE_CHANNEL) return note(ticks, frequency(pitch, octave_));
  return drumkit_ ? drumHit(ticks, ensemble_.instruments.drum(*drumkit_, pitch)) : rest(ticks);
}

void Gen2Reader::readNoteType() {
  noteLength_ = byte();
  // On the noise channel no voice follows the length; reading one would swallow the next command.
  if (hardware_ != NOISE_CHANNEL) readVoice();
}

void Gen2Reader::readSlide() {
  const int shorterBy = byte();
  const int target = byte();
  slideTo(frequency(target & 0x0F, target >> 4), shorterBy);
}

void Gen2Reader::readPanning(bool forced) {
  stereoPanning_ = byte();
  if (forced) monoPanning_ = stereoPanning_;
}

void Gen2Reader::toggleDrums() {
  // An operand follows only when drums are switched on, so switching them off must not read a
  // byte.
  drumkit_ = drumkit_ ? std::nullopt : std::optional(byte());
}

void Gen2Reader::jumpIf() {
  const int wanted = byte();
  // Read even when the jump is not taken, so that reading goes on behind both operands.
  const int target = word();
  if (condition_ == wanted) jump(target);
}

// Both products overflow as the cartridge's do: some cries get their length from that.
int64_t Gen2Reader::takeTicks(int length) {
  const int tempo = readsEffectRows() ? options_.frameTicks : ensemble_.tempo;
  const int count = (length + 1) * noteLength_ & 0xFF;
  // With tempo 100 and count 48, 4800 ticks give 18 frames (4608) and leave 192; the same note
  // again has 4992 and gives 19 frames, so what was cut off is made up later.
  const int ticks = (tempo * count + carry_) & 0xFFFF;
  carry_ = ticks % FRAME_TICKS;
  return ticks - carry_;
}

int Gen2Reader::frequency(int pitch, int octave) const {
  // The low half of transposition_ adds to the pitch, the high half to the octave: pitch 1 at
  // octave_ 4 with 0x12 becomes frequencyOf(2, 2).
  const int plain = frequencyOf(pitch - 1 + (transposition_ & 0x0F), 7 - octave - (transposition_ >> 4));
  return (plain + pitchOffset_ + options_.frequencyOffset) & FREQUENCY_MASK;
}

}  // namespace kirvane::chip
