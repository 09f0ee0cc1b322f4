/*
 * Builds the "audio" module and the files it needs. The sound programs are copied as whole banks
 * into one file, the follower's voice clips become WAV files where the edition has them, and the
 * cries are listed by species. Song and effect headers come from the manifest, not from the
 * cartridge.
 */
#include <algorithm>

#include "base/Merge.h"
#include "host/sound/SoundData.h"
#include "import/SpeciesNames.h"
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr int VOICE_CLIPS = 42;
constexpr int SAMPLE_RATE = 22050;
constexpr int16_t HIGH = 0x5FFF, LOW = -0x6000;  // three quarters of the way, up and down

// A clip has one bit a sample, the highest of each byte first.
std::string wavOf(ByteView clip) {
  // One byte of a clip gives 8 samples in each of two equal channels, so 16 values are written for
  // it.
  SoundData sound(static_cast<int>(clip.size()) * 8, 2, SAMPLE_RATE);
  auto out = sound.samples().begin();
  for (const uint8_t bits : clip)
    for (int at = 7; at >= 0; at--) out = std::fill_n(out, 2, bits >> at & 1 ? HIGH : LOW);
  return sound.wav();
}

// Gives how many there are, and nothing for an edition whose follower has no voice.
Value extractBramblitCries(const RomExtractor& in) {
  if (!in.hasSymbol(tables::VOICE_CLIPS)) return {};
  RomCursor rows{in.rom(), in.symbol(tables::VOICE_CLIPS)};
  for (int number = 1; number <= VOICE_CLIPS; number++) {
    // Braces evaluate from left to right, so the bank byte is read before the address word.
    RomCursor clip{in.rom(), {rows.byte(), rows.word()}};
    // A clip starts with its own length in bytes, which isn't part of the sound.
    const int length = clip.word();
    const auto written = in.cache().writeUnflushed(assetPath(formatText("audio/bram_cries/cry_%02d.wav", number)),
                                                   wavOf(clip.bytes(length)));
    if (!written) throw Error(formatText("could not write bram cry %d: %s", number, written.message()));
  }
  return VOICE_CLIPS;
}

// The programs stay as the cartridge has them: the sound engine runs whole banks.
std::string writePrograms(const RomExtractor& in, const std::vector<int>& banks, Steps& steps) {
  std::string programs;
  for (const int bank : banks) {
    // Bank 0 is addressed from 0 and the others from BANK_SIZE. Each adds exactly BANK_SIZE bytes,
    // so the third bank in the list starts at twice that in the file.
    const ByteView bytes = in.rom().bytes({bank, bank == 0 ? 0 : Rom::BANK_SIZE}, Rom::BANK_SIZE);
    programs.append(bytes.begin(), bytes.end());
    steps.step();
  }
  const std::string path = assetPath("audio/programs.bin");
  if (auto written = in.cache().writeUnflushed(path, programs); !written)
    throw Error("could not write audio programs: " + written.message());
  return path;
}

Table cries(const RomExtractor& in) {
  const manifest::Audio known = in.manifest().audio();
  RomCursor rows{in.rom(), {known.cryData().bank(), known.cryData().address()}};
  Table bySpecies = Table::make();
  for (const std::string& species : in.manifest().constants().speciesOrder()) {
    // The row is read before the check below: unused species have rows too, and skipping one
    // unread would shift all those after it.
    const ByteView row = rows.bytes(3);
    if (!isInUse(species)) continue;
    const Value header = known.cryHeaders().get(Value(std::to_string(row[0])));
    bySpecies.set(Value(species), Table::make({{"header"_n, header}, {"pitch"_n, row[1]}, {"length"_n, row[2]}}));
  }
  return bySpecies;
}

}  // namespace

void extractAudio(const RomExtractor& in) {
  const manifest::Audio known = in.manifest().audio();
  const std::vector<int> banks = known.programBanks();
  Steps steps(in, count(banks) + 2);
  Table bankOrder = Table::make();
  for (const int bank : banks) bankOrder.append(bank);

  // The keys set below would otherwise risk changing the manifest's own fields.
  Table audio = Merge::deepCopy(known.fields());
  audio.set("runtime"_n, true);
  audio.set("programFile"_n, writePrograms(in, banks, steps));
  // Keeps the order in which the banks were joined, so a bank's position here tells where it
  // starts in the program file.
  audio.set("bankOrder"_n, bankOrder);
  audio.set("songs"_n, known.musicHeaders());
  audio.set("sfx"_n, known.sfxHeaders());
  audio.set("bramCries"_n, extractBramblitCries(in));
  audio.set("cries"_n, cries(in));
  audio.set("source"_n, "canonical Kirvane Oxa ROM sound programs");
  in.write("audio", audio);
  steps.finish();
}

}  // namespace kirvane::stages
