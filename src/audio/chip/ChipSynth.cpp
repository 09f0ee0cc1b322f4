/*
 * Turns definitions into engines, samples or channel numbers: programOf and libraryOf parse them,
 * and banksOf supplies the bytes. The banks of one program file are kept under its name, and
 * reading a file of another name replaces them.
 */
#include "audio/chip/ChipSynth.h"

#include "audio/chip/Definition.h"

namespace kirvane::chip {
namespace {

constexpr int SHORTEST_EFFECT = SAMPLE_RATE / 100, LONGEST_EFFECT = 5 * SAMPLE_RATE;

}  // namespace

Engine ChipSynth::newEngine(const Table& data, const Table& definition, const PlayOptions& options) {
  const Table audio = data.table("audio"_n);
  const Program program = programOf(audio, definition);
  const Library library = libraryOf(audio, program);
  const Result<Banks> banks = banksOf(library);
  // A program that brings its own bytes can do without the file, so only one that lies in the file
  // fails here.
  if (!banks && !program.own) throw BadProgram("could not read sound programs: " + banks.message());
  return {banks.valueOr({}), library, program, options};
}

std::optional<SoundData> ChipSynth::renderEffect(const Table& data, const Table& definition, PlayOptions options) {
  if (definition.absent()) return {};
  // An endless loop would otherwise fill the whole five seconds.
  options.allowLoops = false;
  SoundData whole = newEngine(data, definition, options).renderWhole(mix, LONGEST_EFFECT);
  if (whole.frames() < SHORTEST_EFFECT) return {};
  return whole;
}

std::optional<std::vector<int>> ChipSynth::effectChannels(const Table& data, const Table& definition) try {
  const Table audio = data.table("audio"_n);
  const Program program = programOf(audio, definition);
  // When the file cannot be read, header() meets empty banks and raises BadProgram, which becomes
  // no answer below.
  const std::vector<ChannelStart> channels =
      program.own ? program.own->channels : banksOf(libraryOf(audio, program)).valueOr({}).header(program.header);
  std::vector<int> numbers;
  for (ChannelStart channel : channels) numbers.push_back(channel.number);
  return numbers;
} catch (const BadProgram&) {
  return {};  // it is reported when it is played
}

Result<Banks> ChipSynth::banksOf(const Library& library) {
  if (cached_ && cached_->first == library.programFile) return cached_->second;
  Result<std::string> file = files_.read(library.programFile);
  // A failure is not kept, so the next call tries the file again.
  if (!file) return file.failure();
  cached_.emplace(library.programFile, Banks(std::move(*file), library.bankOrder));
  return cached_->second;
}

}  // namespace kirvane::chip
