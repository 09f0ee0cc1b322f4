/*
 * Checks the dataset's loosely typed records and copies them into Program and Library. The small
 * readers at the top each take one kind of record, and numberIn and listOf name the offending
 * field when they raise BadProgram. programOf must run first, since libraryOf picks its tables by
 * the generation and engine found there.
 */
#include "audio/chip/Definition.h"

#include <algorithm>
#include <cmath>

#include "base/text/Format.h"

namespace kirvane::chip {
namespace {

constexpr int LAST_ADDRESS = 0xFFFF;
constexpr int LONGEST_DRUM = 3600 * SAMPLE_RATE;

int numberIn(const Value& value, const char* what, int least, int most) {
  // The fallback NAN fails both comparisons, so that what is no number reaches the throw too.
  const double number = value.number(NAN);
  if (number >= least && number <= most) return value.integer();
  throw BadProgram(formatText("%s must be a number from %d to %d, got %s", what, least, most, value));
}

int numberIn(const Table& record, const Name& field, int least, int most, const Value& otherwise = {}) {
  const Value value = record.get(field);
  // Only an absent field takes the default; one that is present but malformed is still refused.
  return numberIn(value.absent() ? otherwise : value, field.text(), least, most);
}

Table tableOf(const Value& value, const char* what) {
  if (value.kind() != Kind::table) throw BadProgram(formatText("%s must be a table, got %s", what, value));
  return Table(value);
}

template <class Read>
auto listOf(const Value& value, const char* what, Read read) {
  const Table list = tableOf(value, what);
  // The call inside decltype is never run; it only names the type of the items.
  std::vector<decltype(read(list))> items;
  for (int at = 1; at <= list.length(); at++) items.push_back(read(tableOf(list.get(at), what)));
  return items;
}

Location locationOf(const Table& record) {
  return {numberIn(record, "bank"_n, 0, 0xFF), numberIn(record, "address"_n, 0, LAST_ADDRESS)};
}

ChannelStart channelOf(const Table& record) {
  return {numberIn(record, "number"_n, 1, 8), numberIn(record, "address"_n, 0, LAST_ADDRESS)};
}

// Authors write either samples from -1 to 1 or the hardware's levels.
Wave waveOf(const Table& values) {
  std::array<double, Wave{}.size()> given;
  for (int at = 0; at < std::ssize(given); at++) {
    given[at] = values.get(at + 1).number(NAN);
    if (!std::isfinite(given[at])) throw BadProgram("a wave must be 32 finite numbers");
  }
  // All the values decide together: a single 2 makes the whole wave hardware levels. As samples,
  // -1 becomes 0, 0 becomes 8, and 1 becomes 16, which the clamp brings down to 15.
  const bool samples = std::ranges::all_of(given, [](double value) { return std::abs(value) <= 1; });
  Wave wave;
  std::ranges::transform(given, wave.begin(), [&](double value) {
    return static_cast<float>(std::clamp(samples ? value * 8 + 8 : value, 0., 15.));
  });
  return wave;
}

DrumSegment segmentOf(const Table& record) {
  return {numberIn(record, "startSample"_n, 0, LONGEST_DRUM),
          numberIn(record, "endSample"_n, 0, LONGEST_DRUM),
          {numberIn(record, "volume"_n, 0, 15, 0), numberIn(record, "fade"_n, -64, 64, 0)},
          numberIn(record, "parameter"_n, 0, 0xFF, 0)};
}

OwnProgram ownProgramOf(const Table& chip) {
  if (chip.get("blob"_n).kind() != Kind::text) throw BadProgram("blob must be a string");
  // The bytes go into a shared string because the engine mounts them as bank zero, where views
  // point into them.
  OwnProgram own{std::make_shared<const std::string>(chip.get("blob"_n).text()),
                 listOf(chip.get("channels"_n), "channels", channelOf)};
  if (own.blob->size() > LONGEST_PROGRAM) throw BadProgram(formatText("blob is longer than %d bytes", LONGEST_PROGRAM));
  if (chip.get("waves"_n).truthy()) own.waves = listOf(chip.get("waves"_n), "waves", waveOf);
  if (!chip.get("drums"_n).truthy()) return own;
  for (const auto& [id, segments] : tableOf(chip.get("drums"_n), "drums").entries())
    own.drums[numberIn(id, "a drum's id", 0, 0xFF)] = listOf(segments, "drums", segmentOf);
  return own;
}

}  // namespace

Program programOf(const Table& audio, const Table& definition) {
  Program program;
  const Value chip = definition.get("chip"_n);
  // Either `own` or `header` is filled, and later code asks `own` which of the two it is.
  if (chip.truthy())
    program.own = ownProgramOf(tableOf(chip, "chip"));
  else
    program.header = locationOf(definition);

  // The assembler writes first-generation programs, whichever game they are played in.
  const int usual = program.own ? 1 : audio.get("generation"_n).integer(1);
  // Whatever is not 2 counts as the first generation, so a 3 is played as 1.
  program.generation = definition.get("generation"_n).integer(usual) == 2 ? 2 : 1;
  program.engine = (program.own ? Table(chip) : definition).get("engine"_n).integer(1);
  // A tempo given here also locks the ensemble's, so tempo commands in the program no longer
  // change it.
  if (definition.get("tempo"_n).truthy()) program.tempo = numberIn(definition, "tempo"_n, 0, 0xFFFF);
  if (const Value starts = definition.get("startChannels"_n); starts.truthy())
    program.startChannels = listOf(starts, "startChannels", channelOf);
  return program;
}

Library libraryOf(const Table& audio, const Program& program) {
  Library library{audio.get("programFile"_n).text()};
  const Table order = audio.table("bankOrder"_n);
  // The order carries meaning: the first entry names the bank that the file's first 0x4000 bytes
  // become.
  for (int at = 1; at <= order.length(); at++) library.bankOrder.push_back(numberIn(order.get(at), "bank", 0, 0xFF));

  // The tables are keyed by the engine's number as text. Engine 3 of the first generation looks
  // under "3", while the second generation looks under "1" whatever its engine.
  const Value engine = std::to_string(program.generation == 2 ? 1 : program.engine);
  if (const Table waves = audio.table("waveBanks"_n).table(engine); !waves.absent()) library.waves = locationOf(waves);
  if (const Table kits = audio.table("drumkits"_n); !kits.absent()) library.drumkits = locationOf(kits);
  // An id that is not numeric becomes -1, which lies outside the range and so raises BadProgram.
  for (const auto& [number, header] : audio.table("noiseHeaders"_n).table(engine).entries())
    library.drumHeaders[numberIn(number.numeric().value_or(-1), "a drum's id", 0, 0xFF)] = locationOf(Table(header));
  return library;
}

}  // namespace kirvane::chip
