/*
 * Builds a ZIP archive in memory, and reads the entry count from one. Encoding fills two strings
 * at once, the entries with their data and the directory that points at them. The directory and
 * the closing record come last, since the latter states the directory's offset and size.
 */
#include "input/skins/SkinZip.h"

#include <cstdint>

#include "base/Crc32.h"

namespace kirvane {

namespace {

constexpr int ZIP_VERSION = 20;
constexpr const char* END_OF_DIRECTORY = "PK\5\6";

// Lowest byte first, as ZIP wants it: 20 in two bytes is 20, 0.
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
    const std::string header = zipField(2, ZIP_VERSION) + zipField(8) + zipField(4, crc32(data)) + size + size +
                               zipField(2, name.size()) + zipField(2);
    // No comment, disk or attributes.
    directory += "PK\1\2" + zipField(2, ZIP_VERSION) + header + zipField(10) + zipField(4, archive.size()) + name;
    // Appended only after the directory has noted `archive.size()`, which is this entry's offset.
    archive += "PK\3\4" + header + name;
    archive += data;
  }
  const std::string count = zipField(2, entries.size());
  const std::string end = END_OF_DIRECTORY + zipField(4) + count + count + zipField(4, directory.size()) +
                          zipField(4, archive.size()) + zipField(2);
  return std::move(archive) + directory + end;
}

int SkinZip::countOf(std::string_view archive) {
  constexpr size_t COUNT_AT = 10;
  // The last match counts, as the data of an entry may hold the same bytes.
  const size_t end = archive.rfind(END_OF_DIRECTORY);
  if (end == archive.npos || archive.size() < end + COUNT_AT + 2) return 0;
  const auto byte = [&](size_t at) { return static_cast<unsigned char>(archive[end + COUNT_AT + at]); };
  return byte(0) | byte(1) << 8;
}

}  // namespace kirvane
