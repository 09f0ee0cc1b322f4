/*
 * Counts lines under a key that leaves out changing numbers, and passes a line to the Logger only
 * when its count is a power of ten. Errors and warnings with the same key share one count. The
 * counts last until they are forgotten.
 */
#include "base/SparseLog.h"

#include <map>

#include "base/Logger.h"

namespace kirvane {

namespace {

std::map<std::string, int64_t>& counts() {
  static std::map<std::string, int64_t> byLine;
  return byLine;
}

// "main.lua:12:" ends the place. What follows may hold numbers that differ each time, and so may a line without one.
std::string withoutWhatChanges(const std::string& message) {
  constexpr const char* DIGITS = "0123456789";
  for (size_t colon = message.find(':'); colon != message.npos; colon = message.find(':', colon + 1)) {
    const size_t end = message.find_first_not_of(DIGITS, colon + 1);
    // Digits must stand between two colons: "C:/main.lua:12: bad 7" passes over the first colon
    // and gives "C:/main.lua:12".
    if (end != message.npos && end > colon + 1 && message[end] == ':') return message.substr(0, end);
  }
  std::string words = message;
  std::erase_if(words, [](unsigned char letter) { return std::isdigit(letter); });
  return words;
}

// Needs a count of at least 1, as 0 would be divided for ever; 100 comes down to 1, 20 to 2.
bool isPowerOfTen(int64_t count) {
  while (count % 10 == 0) count /= 10;
  return count == 1;
}

}  // namespace

void SparseLog::tell(bool isError, const std::string& line) {
  const int64_t count = ++counts()[withoutWhatChanges(line)];
  if (!isPowerOfTen(count)) return;
  const std::string told = count == 1 ? line : formatText("%s (%d times by now)", line, count);
  isError ? Logger::error(told) : Logger::warn(told);
}

void SparseLog::forget() {
  counts().clear();
}

}  // namespace kirvane
