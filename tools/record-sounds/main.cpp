// Writes the songs, effects and cries of an imported cartridge to WAV files.
#include <cstdio>

#include "audio/chip/ChipSynth.h"
#include "base/text/DataText.h"
#include "host/DiskFiles.h"

using namespace kirvane;

namespace {

constexpr int LONGEST_SONG = 600 * chip::SAMPLE_RATE;
constexpr int INTO_THE_NEXT_ROUND = 4 * chip::SAMPLE_RATE;  // so that the seam is heard

void record(FileStore& cache, FileStore& out) {
  const Result<Table> audio = DataText::read(cache.read("data/generated/audio.lua").valueOr(""), "audio");
  if (!audio) throw Error(audio.message());
  const Table data = Table::make({{"audio"_n, *audio}});
  // Throws on the first sound that is missing, which ends the run; files written before it stay.
  const auto write = [&](const std::string& name, const std::optional<SoundData>& sound) {
    if (!sound) throw Error(name + " is too short to be heard");
    must(out.write(name + ".wav", sound->wav()));
  };

  chip::ChipSynth synth(cache);
  for (const auto& [name, song] : audio->table("songs"_n).entries()) {
    // Plays the song once without loops just to learn how long a round is, cut off at ten minutes.
    // A fresh engine then plays it with loops: a round of 60 seconds is written as 64.
    const int round = synth.newEngine(data, Table(song), {.allowLoops = false}).renderWhole({}, LONGEST_SONG).frames();
    write(name.text(), synth.newEngine(data, Table(song)).render({}, round + INTO_THE_NEXT_ROUND).mono);
  }
  // The prefixes keep effects and cries apart from songs of the same name.
  for (const auto& [name, effect] : audio->table("sfx"_n).entries())
    write("Effect_" + name.text(), synth.renderEffect(data, Table(effect)));
  for (const auto& [species, value] : audio->table("cries"_n).entries()) {
    const Table cry(value);
    // A cry is played as an effect from its header, with its own pitch and length on top.
    write("Cry_" + species.text(), synth.renderEffect(data, cry.table("header"_n),
                                                      {.frequencyOffset = cry.get("pitch"_n).integer(),
                                                       .cryLength = cry.get("length"_n).integer()}));
  }
}

}  // namespace

// The try around the whole body turns any failure derived from std::exception into a message and
// the exit code 1.
int main(int count, char** arguments) try {
  if (count != 3) throw Error("usage: record-sounds EDITION_CACHE OUTPUT_FOLDER, both as absolute paths");
  DiskFiles cache(arguments[1]), out(arguments[2]);
  must(out.createFolder(""));
  record(cache, out);
} catch (const std::exception& raised) {
  std::fprintf(stderr, "%s\n", raised.what());
  return 1;
}
