#pragma once
#include <sstream>

#include "audio/chip/ChipSynth.h"
#include "support/Lua.h"
#include "support/Raised.h"

// Small channel programs for tests, spelled in hexadecimal.
namespace kirvane {

inline std::string bytesOf(const std::string& hex) {
  std::istringstream words(hex);
  std::string bytes;
  for (int byte; words >> std::hex >> byte;) bytes += static_cast<char>(byte);
  return bytes;
}

// A definition with a program for each of these channels. The first one lies at 4000.
inline Table chipOf(const std::vector<std::pair<int, std::string>>& channels, int generation = 1) {
  std::string blob;
  Table starts = Table::make();
  for (const auto& [number, hex] : channels) {
    starts.append(Table::make({{"number"_n, number}, {"address"_n, 0x4000 + blob.size()}}));
    blob += bytesOf(hex);
  }
  return Table::make(
      {{"generation"_n, generation}, {"chip"_n, Table::make({{"blob"_n, blob}, {"channels"_n, starts}})}});
}

}  // namespace kirvane
