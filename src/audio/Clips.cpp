/*
 * Turns the definitions of effects and cries into whole sounds in memory. Those with a chip
 * program are rendered by the main thread's synthesizer, the others are read and decoded from a
 * file. A cry is first resolved through the species it borrows from, which settles its program,
 * pitch and length. Failures come back as a message in the result.
 */
#include "audio/Clips.h"

#include <cmath>

#include "audio/AudioData.h"
#include "audio/ChipAudio.h"
#include "audio/chip/ChipSynth.h"
#include "host/Files.h"

namespace kirvane {
namespace {

// Ends the recursion when two cries name each other as base. The depth counts from 0 and fails
// above 8, so nine borrowings in a row still work and a tenth does not.
constexpr int DEEPEST_BASE = 8;

Result<Clip> rendered(const Table& data, const Table& program, const chip::PlayOptions& options) try {
  std::optional<SoundData> samples = ChipAudio::synth().renderEffect(data, program, options);
  if (!samples) return Failure{"no source"};
  return Clip{std::make_shared<SoundClip>(std::move(*samples))};
} catch (const chip::BadProgram& bad) {
  return Failure{bad.what()};
}

// An output with more speakers would place a sound of one channel somewhere among them.
SoundData widened(SoundData data) {
  if (data.channels() == 2) return data;
  SoundData both(data.frames(), 2, data.rate());
  // Both samples of a frame come from the same one: 6 and 7 read sample 3.
  for (size_t at = 0; at < both.samples().size(); at++) both.samples()[at] = data.samples()[at / 2];
  return both;
}

struct Cry {
  Table program;  // absent for a file
  Value pitch, length;
};

// A cry may borrow another species' program, and that one may too. The modifiers nearest to it win.
Result<Cry> resolveCry(const AudioData& audio, const Table& record, int depth) {
  Cry cry{record.get("chip"_n).truthy() ? record : record.table("header"_n), record.get("pitch"_n),
          record.get("length"_n)};
  if (!record.get("base"_n).truthy()) return cry;
  if (depth > DEEPEST_BASE) return Failure{"cry base chain too deep"};
  const std::string species = record.get("base"_n).shown();
  const Value definition = audio.definition(AudioData::Kind::cry, species);
  if (definition.absent()) return Failure{"unknown base cry " + species};
  const Result<Cry> base = resolveCry(audio, Table(definition), depth + 1);
  if (!base) return base;
  if (base->program.absent()) return Failure{"base cry " + species + " is not a chip program"};
  // The program comes from the base even if the cry has one of its own.
  return Cry{base->program, cry.pitch.truthy() ? cry.pitch : base->pitch,
             cry.length.truthy() ? cry.length : base->length};
}

}  // namespace

bool isChipEffect(const Value& definition) {
  const Table record(definition);
  return record.get("chip"_n).truthy() || record.get("address"_n).truthy();
}

// The modifiers reach chip programs only; a file plays as it is. The usual tempo of 0x80 gives
// 0x100 ticks per frame, a tempo of 0x90 gives 0x110.
Result<Clip> effectClip(const Table& data, const Value& definition, EffectModifiers modifiers) {
  if (!isChipEffect(definition)) return fileClip(definition);
  return rendered(
      data, Table(definition),
      {.frequencyOffset = modifiers.pitch, .frameTicks = 0x80 + modifiers.tempo, .plainFrames = modifiers.plainFrames});
}

Result<Clip> cryClip(const Table& data, const Value& definition) {
  const Result<Cry> cry = resolveCry(AudioData(data), Table(definition), 0);
  if (!cry) return cry.failure();
  if (cry->program.absent()) return fileClip(definition);
  chip::PlayOptions options{.frequencyOffset = cry->pitch.integer()};
  // Without a number the option keeps its default. The mask leaves the low 16 bits, so 0x10080
  // becomes 0x80.
  if (cry->length.kind() == Kind::number) options.cryLength = cry->length.integer() & 0xFFFF;
  return rendered(data, cry->program, options);
}

Result<Clip> fileClip(const Value& definition) {
  const Table record(definition);
  // A definition that is no record is taken as the path itself, and its rate is then 1.
  const Value path = record.absent() ? definition : record.get("file"_n);
  if (path.kind() != Kind::text) return Failure{"no chip program and no file"};
  const Result<std::string> file = Files::game().read(path.text());
  if (!file) return file.failure();
  Result<SoundData> samples = SoundData::decode(*file);
  if (!samples) return samples.failure();
  return Clip{std::make_shared<SoundClip>(widened(std::move(*samples))), record.get("pitch"_n).number(1)};
}

SoundData lowHealthAlarm() {
  constexpr int CYCLE_FRAMES = 30, HIGH_FRAMES = 16, HIGH = 0x750, LOW = 0x6EE;
  constexpr double LEVEL = 0.25;
  SoundData alarm(chip::SAMPLE_RATE);
  double phase = 0;
  for (int at = 0; at < alarm.frames(); at++) {
    // Frames 0 to 15 of a cycle are high and 16 to 29 low; frame 35 is number 5 of the second
    // cycle, so high again.
    const int frequency = at / chip::FRAME_SAMPLES % CYCLE_FRAMES < HIGH_FRAMES ? HIGH : LOW;
    // The phase is carried on from sample to sample, so the wave does not jump where the pitch
    // changes.
    phase = std::fmod(phase + chip::hertzOf(frequency) / chip::SAMPLE_RATE, 1);
    alarm.samples()[at * 2] = alarm.samples()[at * 2 + 1] = SoundData::sample(phase < 0.5 ? LEVEL : -LEVEL);
  }
  return alarm;
}

}  // namespace kirvane
