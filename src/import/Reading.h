#pragma once
#include "base/text/Format.h"
#include "import/CacheLayout.h"
#include "import/ImageWriter.h"

// The small things that the stages of both generations need.
namespace kirvane::reading {

using Backdrop = ImageWriter::Backdrop;
using Mirror = ImageWriter::Mirror;

inline constexpr uint8_t END_OF_LIST = 0xFF;

inline void require(bool holds, const std::string& otherwise) {
  if (!holds) throw Error(otherwise);
}
template <class List>
int count(const List& list) {
  return static_cast<int>(list.size());
}
inline int word(ByteView bytes, int at) {
  return bytes[at] + 256 * bytes[at + 1];
}
inline bool bit(ByteView bytes, int number) {  // the lowest of each byte first
  return bytes[number / 8] >> number % 8 & 1;
}
inline int rescaled(int value, int from, int to) {  // a half rounds up
  return (2 * value * to + from) / (2 * from);
}
inline Table listOf(ByteView bytes) {
  Table list = Table::make();
  for (int at = 0; at < count(bytes); at++) list.set(at + 1, bytes[at]);
  return list;
}
inline Value trueOrAbsent(bool set) {
  return set ? Value(true) : Value();
}
// Where a record came from: "ROM:Moves[3]".
inline std::string rowSource(const std::string& key, int row) {
  return formatText("ROM:%s[%d]", key, row);
}

}  // namespace kirvane::reading
