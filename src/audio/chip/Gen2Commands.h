#pragma once

// The command bytes of second-generation channel programs. Below OCTAVE, a byte of music is a pitch from 1 (or a drum,
// or 0 for a rest) in its upper half and the length less one in its lower; among effect rows it is that length alone.
namespace kirvane::chip::gen2 {

enum Command {
  OCTAVE = 0xD0,
  NOTE_TYPE = 0xD8,
  TRANSPOSE,
  TEMPO,
  DUTY,
  ENVELOPE,
  SWEEP,
  DUTY_PATTERN,
  EXECUTE_MUSIC,
  SLIDE,
  VIBRATO,
  UNHEARD_E2,
  TOGGLE_DRUMS,
  FORCED_PANNING,
  MASTER_VOLUME,
  PITCH_OFFSET,
  UNHEARD_E7,
  UNHEARD_E8,
  RELATIVE_TEMPO,
  RESTART,
  NEW_SONG,
  UNHEARD_EE = 0xEE,
  STEREO_PANNING,
  TOGGLE_EFFECT_DRUMS,
  SET_CONDITION = 0xFA,
  JUMP_IF,
  JUMP,
  LOOP,
  CALL,
  RETURN,
};

}  // namespace kirvane::chip::gen2
