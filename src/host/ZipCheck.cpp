/*
 * Checks that the files in a zip archive still have the contents their checksums promise.
 * directoryOf finds the archive's list of entries from the end of the file, checkZip gathers the
 * CRC-32 for each name from it, and then reads those files through FileSource to compare.
 */
#include "host/ZipCheck.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/Crc32.h"
#include "host/DiskFiles.h"
#include "host/FileSource.h"

namespace kirvane {

namespace {

// The lengths of its fixed parts.
constexpr size_t END = 22, END_LOCATOR = 20, LARGE_END = 56, ENTRY = 46, LONGEST_COMMENT = 65535;

// Reads little-endian numbers: the bytes 34 12 in hexadecimal give 4660. Bytes past the end count
// as 0, so short input is never overrun.
uint64_t numberAt(std::string_view bytes, size_t at, int size) {
  uint64_t number = 0;
  for (int byte = 0; byte < size && at + byte < bytes.size(); byte++)
    number |= uint64_t{static_cast<unsigned char>(bytes[at + byte])} << (8 * byte);
  return number;
}

// The list of the archive's files, which lies before its end.
Result<std::string> directoryOf(DiskFiles& folder, const std::string& name) {
  const size_t size = folder.info(name).value_or(FileInfo()).size;
  // The end record may be followed by a comment, so the last 65577 bytes are searched. In a file
  // of 100000 bytes that starts at 34423.
  const size_t tailFrom = size - std::min(size, END + END_LOCATOR + LONGEST_COMMENT);
  const Result<std::string> tail = folder.read(name, size, tailFrom);
  const size_t end = tail ? tail->rfind("PK\5\6") : std::string::npos;
  if (end == std::string::npos) return Failure{"it has no end"};
  // The start is counted back from the end record, not taken from the stored offset, so data put
  // before the archive does no harm. An end at 5000 and a length of 300 give 4700.
  size_t length = numberAt(*tail, end + 12, 4), from = tailFrom + end - std::min(tailFrom + end, length);
  // A Zip64 archive has a locator just before the end record. It leads to a larger record with
  // length and start in 8 bytes each.
  if (end >= END_LOCATOR && tail->compare(end - END_LOCATOR, 4, "PK\6\7") == 0) {
    const auto large = folder.read(name, LARGE_END, numberAt(*tail, end - END_LOCATOR + 8, 8));
    length = numberAt(large.valueOr(""), 40, 8), from = numberAt(large.valueOr(""), 48, 8);
  }
  // A false length can't ask for more than the file holds.
  return folder.read(name, std::min(length, size), from);
}

}  // namespace

Result<void> checkZip(const std::string& path) {
  constexpr size_t PIECE = 1 << 20;
  // Without a slash, npos + 1 wraps to 0 and the whole path is the name.
  const size_t slash = path.find_last_of("/\\") + 1;
  DiskFiles folder(slash ? path.substr(0, slash) : ".");
  const auto directory = directoryOf(folder, path.substr(slash));
  const auto source = FileSource::open(path);
  if (!directory || !source) return Failure{"the archive is damaged"};
  std::map<std::string, std::set<uint32_t>> sums;  // a name may come twice
  for (size_t at = 0; at < directory->size() && directory->compare(at, 4, "PK\1\2") == 0;) {
    if (directory->size() - at < ENTRY) return Failure{"the archive is damaged"};
    const size_t length = numberAt(*directory, at + 28, 2);
    sums[directory->substr(at + ENTRY, length)].insert(numberAt(*directory, at + 16, 4));
    // Name, extra field and comment follow the fixed part: a name of 9 bytes alone makes a step of
    // 55.
    at += ENTRY + length + numberAt(*directory, at + 30, 2) + numberAt(*directory, at + 32, 2);
  }
  for (const auto& [name, expected] : sums) {
    const auto info = (*source)->info(name);
    // Folders have no contents to sum up.
    if (!info || info->type != FileInfo::Type::file) continue;
    uint32_t sum = 0;
    for (int64_t from = 0; from < info->size; from += PIECE) {
      const auto piece = (*source)->read(name, PIECE, from);
      if (!piece) return Failure{"the archive is damaged: " + name + " can't be read"};
      // The sum carries on from piece to piece, so a large file never lies in memory whole.
      sum = crc32(*piece, sum);
    }
    if (!expected.contains(sum)) return Failure{"the archive is damaged: " + name + " isn't what it should be"};
  }
  return {};
}

}  // namespace kirvane
