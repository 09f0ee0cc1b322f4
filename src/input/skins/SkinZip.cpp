#include "input/skins/SkinZip.h"

#include <array>
#include <cstdint>

namespace kirvane {

namespace {

constexpr int ZIP_VERSION = 20;

uint32_t zipChecksum(const std::string& data) {
  static constexpr auto TABLE = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < table.size(); byte++) {
      table[byte] = byte;
      for (int bit = 0; bit < 8; bit++) table[byte] = (table[byte] >> 1) ^ (table[byte] & 1 ? 0xEDB88320 : 0);
    }
    return table;
  }();
  uint32_t sum = 0xFFFFFFFF;
  for (unsigned char byte : data) sum = TABLE[(sum ^ byte) & 0xFF] ^ (sum >> 8);
  return ~sum;
}

std::string zipField(int bytes, uint64_t value = 0) {
  std::string field;
  for (; bytes > 0; bytes--, value >>= 8) field += static_cast<char>(value & 0xFF);
  return field;
}

}  // namespace

std::string SkinZip::encode(const std::vector<Entry>& entries) {
  std::string archive, directory;
  for (const auto& [name, data] : entries) {
    const std::string size = zipField(4, data.size());
    // No flags, method, time or date, and no extra field.
    const std::string header = zipField(2, ZIP_VERSION) + zipField(8) + zipField(4, zipChecksum(data)) + size + size +
                               zipField(2, name.size()) + zipField(2);
    // No comment, disk or attributes.
    directory += "PK\1\2" + zipField(2, ZIP_VERSION) + header + zipField(10) + zipField(4, archive.size()) + name;
    archive += "PK\3\4" + header + name;
    archive += data;
  }
  const std::string count = zipField(2, entries.size());
  const std::string end = "PK\5\6" + zipField(4) + count + count + zipField(4, directory.size()) +
                          zipField(4, archive.size()) + zipField(2);
  return std::move(archive) + directory + end;
}

}  // namespace kirvane
