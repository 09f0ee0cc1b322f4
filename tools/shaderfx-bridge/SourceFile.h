#pragma once
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace bridge {

using Path = std::filesystem::path;
using Refusal = std::runtime_error;  // why a preset cannot be translated, for the player's log

// Reads a file and those that it names. A preset may name anything, so only regular files are read, only so much in
// all, and none from inside itself.
class SourceReader {
 public:
  // Calls `take` with each line; it may call this again for a file that the line names.
  template <class Take>
  void eachLine(const Path& path, Take take) {
    for (const std::string& line : enter(path)) take(std::string_view(line));
    open_.pop_back();
  }

 private:
  std::vector<std::string> enter(const Path& path);
  std::vector<Path> open_;
  size_t bytesLeft_ = 16 * 1024 * 1024;
  int filesLeft_ = 4096;
};

Path beside(const Path& file, std::string named);  // what a name written in that file means

// Each takes something off the front of a line, after white space; nothing when it doesn't begin like that.
bool takeWord(std::string_view& line, std::string_view word);
std::optional<std::string> takeQuoted(std::string_view& line);
std::string takeBare(std::string_view& line);  // up to the next white space
std::optional<double> takeNumber(std::string_view& line);

}  // namespace bridge
