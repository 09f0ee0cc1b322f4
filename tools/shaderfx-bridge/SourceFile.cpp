/*
 * Reads files as trimmed lines within limits that one SourceReader counts across all its files,
 * and takes words, quotes and numbers off the front of such lines. enter() puts a file on open_
 * and eachLine() removes it after its last line, so open_ is the chain of files now being read.
 * The take functions shorten the view they are given, so that calls in a row read a line from left
 * to right.
 */
#include "SourceFile.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>

#include "base/text/Ascii.h"

namespace bridge {

using kirvane::trimmed;

std::vector<std::string> SourceReader::enter(const Path& path) {
  constexpr size_t DEEPEST = 64;
  std::error_code failure;
  const Path real = std::filesystem::canonical(path, failure);
  if (failure || !std::filesystem::is_regular_file(real, failure)) throw Refusal("no file: " + path.string());
  // Canonical paths make two spellings of one file equal. Reading a file again after it was closed
  // is allowed.
  if (std::ranges::count(open_, real)) throw Refusal(path.string() + " leads back to itself");
  const auto size = std::filesystem::file_size(real, failure);
  // The size is weighed before memory is taken for the text, and bytesLeft_ cannot wrap below
  // zero.
  if (failure || size > bytesLeft_ || --filesLeft_ < 0 || open_.size() == DEEPEST)
    throw Refusal("there is too much to read at " + path.string());
  bytesLeft_ -= size;
  std::string text(size, 0);
  if (!std::ifstream(real, std::ios::binary).read(text.data(), size)) throw Refusal("cannot read " + path.string());
  // Only once the reading has succeeded, so a refusal above leaves the chain as it was.
  open_.push_back(real);

  constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";
  std::vector<std::string> lines;
  for (size_t at = text.starts_with(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK.size() : 0, end; at < size; at = end + 1) {
    end = std::min(text.find('\n', at), text.size());
    lines.emplace_back(trimmed(std::string_view(text).substr(at, end - at)));
  }
  return lines;
}

Path beside(const Path& file, std::string named) {
  std::ranges::replace(named, '\\', '/');
  return (file.parent_path() / named).lexically_normal();
}

bool takeWord(std::string_view& line, std::string_view word) {
  const std::string_view rest = trimmed(line);
  if (!rest.starts_with(word)) return false;
  // A word that ends in a name character must not run on into another one: "name" is not taken
  // from "names".
  if (rest.size() > word.size() && kirvane::isNamePart(word.back()) && kirvane::isNamePart(rest[word.size()]))
    return false;
  line = rest.substr(word.size());
  return true;
}

std::optional<std::string> takeQuoted(std::string_view& line) {
  const std::string_view rest = trimmed(line);
  const size_t end = rest.find('"', 1);
  if (!rest.starts_with('"') || end == rest.npos) return std::nullopt;
  line = rest.substr(end + 1);
  return std::string(rest.substr(1, end - 1));
}

std::string takeBare(std::string_view& line) {
  line = trimmed(line);
  const std::string word(line.begin(), std::ranges::find_if(line, kirvane::isSpace));
  line.remove_prefix(word.size());
  return word;
}

// What clings to the digits, as the "f" of "1.0f", goes with them.
std::optional<double> takeNumber(std::string_view& line) {
  const std::string word = takeBare(line);
  double number = 0;
  // from_chars accepts no leading plus, so it is stepped over.
  const auto read = std::from_chars(word.data() + word.starts_with('+'), word.data() + word.size(), number);
  return read.ec == std::errc() && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

}  // namespace bridge
