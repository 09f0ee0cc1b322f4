/*
 * Builds a ZIP archive in memory, without compression, and lets an entry pose as a link or claim a
 * false size. File data and central directory grow side by side and are joined at the end.
 */
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace kirvane {

struct ZipEntry {
  std::string name, bytes;
  bool link = false;                         // to where its bytes say
  std::optional<uint32_t> claimedSize = {};  // for one that says it unpacks to more
};

// An archive whose entries are stored as they are.
inline std::string zipOf(const std::vector<ZipEntry>& entries) {
  // Little-endian, as ZIP wants it: number(20, 2) gives the bytes 20 and 0.
  const auto number = [](size_t value, int bytes) {
    std::string text;
    for (; bytes > 0; bytes--, value >>= 8) text += static_cast<char>(value & 0xFF);
    return text;
  };
  std::string body, directory;
  for (const auto& [name, bytes, link, claimedSize] : entries) {
    uint32_t crc = ~0u;
    for (const unsigned char byte : bytes) {
      crc ^= byte;
      for (int bit = 0; bit < 8; bit++) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
    }
    // These 26 bytes are the same in the local header and the directory, so a claimed size appears
    // in both.
    const std::string header = number(20, 2) + number(0, 8) + number(~crc, 4) + number(bytes.size(), 4) +
                               number(claimedSize.value_or(bytes.size()), 4) + number(name.size(), 2) + number(0, 2);
    // Comes before `body` grows, because body.size() is still the offset of this entry's local
    // header.
    directory +=
        "PK\1\2\x14\3" + header + number(0, 8) + number(link ? 0120777 : 0100644, 2) + number(body.size(), 4) + name;
    body += "PK\3\4" + header + name + bytes;
  }
  return body + directory + "PK\5\6" + number(0, 4) + number(entries.size(), 2) + number(entries.size(), 2) +
         number(directory.size(), 4) + number(body.size(), 4) + number(0, 2);
}

}  // namespace kirvane
