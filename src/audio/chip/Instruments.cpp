/*
 * Supplies waves and drums from a program's own data or from the cartridge's tables. The
 * constructor settles the waves at once, while drum() reads rows on demand and keeps them in
 * drums_, a map, so that references handed out survive later insertions. Own drums and those read
 * here both pass through ringingOut, which lets a final fade finish.
 */
#include "audio/chip/Instruments.h"

#include <algorithm>

#include "base/text/Format.h"

namespace kirvane::chip {
namespace {

constexpr int WAVE_BYTES = 16;
constexpr int GEN1_WAVES = 6, GEN2_WAVES = 10;
constexpr size_t MOST_DRUM_ROWS = 64;

// A drum that fades is heard until it is silent, however short its last row.
Drum ringingOut(Drum drum) {
  if (drum.empty()) return drum;
  DrumSegment& last = drum.back();
  const auto [volume, fade] = last.envelope;
  // Volume 12 at fade 2 reaches 0 after 24/64 of a second, which is 16537.5 samples; the added 32
  // rounds that to 16538.
  if (volume > 0 && fade > 0)
    last.endSample = std::max(last.endSample, last.startSample + (volume * fade * SAMPLE_RATE + 32) / 64);
  return drum;
}

}  // namespace

Instruments::Instruments(Banks banks, const Library& library, const Program& program)
    : banks_(std::move(banks)), drumHeaders_(library.drumHeaders), drumkits_(library.drumkits) {
  if (!program.own) {
    waves_ = readWaves(library, program);
    return;
  }
  if (program.generation == 1)
    for (const auto& [number, drum] : program.own->drums) drums_[number] = ringingOut(drum);
  try {
    waves_ = program.own->waves ? *program.own->waves : readWaves(library, program);
  } catch (const BadProgram&) {
    // A mod's program needs no cartridge: its wave channel is silent then.
  }
}

std::vector<Wave> Instruments::readWaves(const Library& library, const Program& program) const {
  // No table here means an empty list, for which wave() gives null; the first generation fails
  // instead.
  if (!library.waves && program.generation == 2) return {};
  if (!library.waves) throw BadProgram("no wave table for sound engine " + std::to_string(program.engine));
  std::vector<Wave> waves(program.generation == 2 ? GEN2_WAVES : GEN1_WAVES);
  Location at = *library.waves;
  for (Wave& wave : waves) {
    for (int index = 0; index < WAVE_BYTES; index++, at.address++) {
      // Two levels to a byte, the upper half first: 0x2F gives 2, then 15.
      const int pair = banks_.byte(at);
      wave[index * 2] = static_cast<float>(pair >> 4);
      wave[index * 2 + 1] = static_cast<float>(pair & 0x0F);
    }
  }
  return waves;
}

const Wave* Instruments::wave(int number) const {
  return waves_.empty() ? nullptr : &waves_[std::min<size_t>(number, waves_.size() - 1)];
}

const Drum& Instruments::drum(int number) {
  if (const auto known = drums_.find(number); known != drums_.end()) return known->second;
  const auto header = drumHeaders_.find(number);
  if (header == drumHeaders_.end()) return drums_[number];
  // The rows are read before drums_[number] makes an entry, so a failure leaves no empty drum
  // behind.
  return drums_[number] = readRows({header->second.bank, banks_.header(header->second)[0].address}, true);
}

const Drum& Instruments::drum(int kit, int pitch) {
  const int key = kit << 8 | pitch;
  if (drums_.contains(key) || !drumkits_) return drums_[key];
  const int bank = drumkits_->bank;
  // Two levels of two-byte addresses: the kit picks a table, and the pitch picks the drum's rows
  // in it.
  const int kitAddress = banks_.word({bank, drumkits_->address + 2 * kit});
  return drums_[key] = readRows({bank, banks_.word({bank, kitAddress + 2 * pitch})}, false);
}

Drum Instruments::readRows(Location at, bool checked) const {
  Drum drum;
  for (int frames = 0; drum.size() < MOST_DRUM_ROWS; at.address += 3) {
    const int command = banks_.byte(at);
    if (command == 0xFF) break;
    if (checked && command >> 4 != 2)
      throw BadProgram(formatText("unsupported drum command %02X at %02X:%04X", command, at.bank, at.address));
    const int start = frames;
    // Rows that begin with 0x21 and 0x23 last 2 and 4 frames, so they cover samples 0 to 1470 and
    // 1470 to 4410.
    frames += (command & 0x0F) + 1;
    drum.push_back({start * FRAME_SAMPLES, frames * FRAME_SAMPLES,
                    Envelope::unpack(banks_.byte({at.bank, at.address + 1})), banks_.byte({at.bank, at.address + 2})});
  }
  return ringingOut(std::move(drum));
}

}  // namespace kirvane::chip
