#pragma once
#include "audio/chip/Engine.h"
#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane::chip {

// Turns the definitions of songs, effects and cries into engines and samples; it plays nothing itself. `data` is the
// dataset, and its program file is read once.
class ChipSynth {
 public:
  explicit ChipSynth(FileStore& files) : files_(files) {}
  Mix mix;

  // Both raise BadProgram.
  Engine newEngine(const Table& data, const Table& definition, const PlayOptions& options = {});
  // Without its endless loops and five seconds at most; none when there is too little of it to be heard.
  std::optional<SoundData> renderEffect(const Table& data, const Table& definition, PlayOptions options = {});

  // The numbers of the channels that a definition plays on; none when that cannot be told.
  std::optional<std::vector<int>> effectChannels(const Table& data, const Table& definition);
  void invalidateBanks() { cached_.reset(); }

 private:
  Result<Banks> banksOf(const Library& library);

  FileStore& files_;
  std::optional<std::pair<std::string, Banks>> cached_;  // with the name of their file
};

}  // namespace kirvane::chip
