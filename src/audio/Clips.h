#pragma once
#include <memory>
#include <string>

#include "base/Result.h"
#include "base/Value.h"
#include "host/sound/Sound.h"

// Makes the sounds that are kept whole, from chip programs and from files.
namespace kirvane {

struct Clip {
  std::shared_ptr<SoundSource> source;
  double rate = 1;  // at which it plays unless told otherwise
};

// How a move bends its sound.
struct EffectModifiers {
  static constexpr int USUAL_TEMPO = 0x80;
  int pitch = 0;
  int tempo = USUAL_TEMPO;
  int plainFrames = 0;  // at the start, without either

  bool neutral() const { return pitch == 0 && tempo == USUAL_TEMPO; }
};

bool isChipEffect(const Value& definition);
Result<Clip> effectClip(const Table& data, const Value& definition, EffectModifiers modifiers = {});
Result<Clip> cryClip(const Table& data, const Value& definition);
Result<Clip> fileClip(const Value& definition);  // a path, or a record with `file` and `pitch`
SoundData lowHealthAlarm();                      // one second, to be looped

}  // namespace kirvane
