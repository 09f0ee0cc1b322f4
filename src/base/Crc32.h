#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace kirvane {

// The checksum that ZIP archives carry for each file. A text may come in pieces: each goes on from the last one's sum.
inline uint32_t crc32(std::string_view piece, uint32_t before = 0) {
  static constexpr auto TABLE = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < table.size(); byte++) {
      table[byte] = byte;
      for (int bit = 0; bit < 8; bit++) table[byte] = (table[byte] >> 1) ^ (table[byte] & 1 ? 0xEDB88320 : 0);
    }
    return table;
  }();
  uint32_t sum = ~before;
  for (const unsigned char byte : piece) sum = TABLE[(sum ^ byte) & 0xFF] ^ (sum >> 8);
  return ~sum;
}

}  // namespace kirvane
