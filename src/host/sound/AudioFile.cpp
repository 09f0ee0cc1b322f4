#include "host/sound/AudioFile.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace kirvane {
namespace {

// The library can do this too, but then loud passages of an Ogg file wrap round, and a file of floats is all but
// silent. With this factor a file of 16 bits keeps its samples.
int16_t sampleOf(float level) {
  return std::isnan(level) ? 0 : static_cast<int16_t>(std::clamp(level * 32768, -32768.f, 32767.f));
}

}  // namespace

struct AudioFile::Decoder {
  std::string_view bytes;
  sf_count_t at = 0;
  SF_INFO info{};
  SNDFILE* file = nullptr;

  ~Decoder() {
    if (file) sf_close(file);
  }

  static sf_count_t size(void* user) { return static_cast<sf_count_t>(static_cast<Decoder*>(user)->bytes.size()); }
  static sf_count_t tell(void* user) { return static_cast<Decoder*>(user)->at; }
  static sf_count_t seek(sf_count_t offset, int from, void* user) {
    auto& decoder = *static_cast<Decoder*>(user);
    const sf_count_t start = from == SEEK_CUR ? decoder.at : from == SEEK_END ? size(user) : 0;
    return decoder.at = std::clamp<sf_count_t>(start + offset, 0, size(user));
  }
  static sf_count_t read(void* into, sf_count_t count, void* user) {
    auto& decoder = *static_cast<Decoder*>(user);
    const sf_count_t given = std::clamp<sf_count_t>(count, 0, size(user) - decoder.at);
    std::memcpy(into, decoder.bytes.data() + decoder.at, given);
    decoder.at += given;
    return given;
  }
};

Result<AudioFile> AudioFile::open(std::string_view bytes) {
  auto decoder = std::make_shared<Decoder>();
  decoder->bytes = bytes;
  SF_VIRTUAL_IO source{Decoder::size, Decoder::seek, Decoder::read, nullptr, Decoder::tell};
  decoder->file = sf_open_virtual(&source, SFM_READ, &decoder->info, decoder.get());
  if (!decoder->file) return Failure{sf_strerror(nullptr)};
  if (decoder->info.channels > 8) return Failure{"too many channels"};
  return AudioFile(std::move(decoder));
}

int AudioFile::rate() const {
  return decoder_->info.samplerate;
}

double AudioFile::seconds() const {
  return static_cast<double>(decoder_->info.frames) / rate();
}

SoundData AudioFile::read(int frames) {
  const int stored = decoder_->info.channels, kept = std::min(stored, 2);
  std::vector<float> levels(static_cast<size_t>(frames) * stored);
  const auto count = static_cast<int>(std::max<sf_count_t>(sf_readf_float(decoder_->file, levels.data(), frames), 0));
  SoundData data(count, kept, rate());
  for (int frame = 0; frame < count; frame++)
    for (int channel = 0; channel < kept; channel++)
      data.samples()[frame * kept + channel] = sampleOf(levels[frame * stored + channel]);
  return data;
}

void AudioFile::rewind() {
  sf_seek(decoder_->file, 0, SEEK_SET);
}

}  // namespace kirvane
