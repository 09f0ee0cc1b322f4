/*
 * Gathers the "key = value" lines of a preset and of the files it refers to in one map, in which a
 * file's own lines win over those it refers to, wherever the reference stands. Each value
 * remembers its file, so that a path can be resolved from there. The getters all go through
 * text(), which takes an empty value for a missing one, and they convert on each call, so a bad
 * number is refused only when it is asked for.
 */
#include "PresetFile.h"

#include "base/text/Ascii.h"

namespace bridge {

// In quotes as it stands; without them, up to a comment.
static std::string valueIn(std::string_view rest) {
  if (const auto quoted = takeQuoted(rest)) return *quoted;
  rest = rest.substr(0, std::min(rest.find('#'), rest.find(" //")));
  takeWord(rest, "\"");  // one that is never closed
  return std::string(kirvane::trimmed(rest));
}

PresetFile::PresetFile(const Path& path) {
  SourceReader reader;
  read(std::filesystem::absolute(path), reader);
}

void PresetFile::read(const Path& path, SourceReader& reader) {
  std::map<std::string, Assigned> own;
  reader.eachLine(path, [&](std::string_view line) {
    if (takeWord(line, "#reference")) return read(beside(path, valueIn(line)), reader);
    if (takeWord(line, "#include")) return read(beside(path, valueIn(line)), reader);
    const size_t sign = line.find('=');
    if (sign == line.npos || line.starts_with('#') || line.starts_with("//")) return;
    // Within one file the last assignment of a key wins.
    own[std::string(kirvane::trimmed(line.substr(0, sign)))] = {valueIn(line.substr(sign + 1)), path};
  });
  // By now values_ holds what the referred files assigned. merge() takes over only keys that own
  // lacks: with "scale0 = 3" here and "scale0 = 2" there, 3 stays.
  own.merge(values_);
  values_ = std::move(own);
}

std::optional<std::string> PresetFile::text(const std::string& key) const {
  const auto found = values_.find(key);
  return found == values_.end() || found->second.value.empty() ? std::nullopt : std::optional(found->second.value);
}

std::optional<double> PresetFile::number(const std::string& key) const {
  const auto value = text(key);
  if (!value) return std::nullopt;
  std::string_view rest = *value;
  if (const auto number = takeNumber(rest)) return number;
  throw Refusal(key + " is no number: " + *value);
}

bool PresetFile::flag(const std::string& key) const {
  const std::string value = kirvane::lowerCase(text(key).value_or(""));
  return value == "true" || value == "1";
}

Path PresetFile::path(const std::string& key) const {
  if (!text(key)) throw Refusal("the preset names no file for " + key);
  return beside(values_.at(key).in, values_.at(key).value);
}

std::vector<std::string> PresetFile::names(const std::string& key) const {
  const std::string list = text(key).value_or("");
  std::vector<std::string> names;
  for (size_t at = 0, end; at < list.size(); at = end + 1) {
    // The last name needs no semicolon, and "a; ;b" gives just "a" and "b".
    end = std::min(list.find(';', at), list.size());
    if (const auto name = kirvane::trimmed(std::string_view(list).substr(at, end - at)); !name.empty())
      names.emplace_back(name);
  }
  return names;
}

}  // namespace bridge
