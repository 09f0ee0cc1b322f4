#include "core/Strings.h"

#include <set>

#include "base/Logger.h"
#include "core/OlderWords.h"

namespace kirvane {

namespace {

Table catalogue;  // absent while nothing is translated

// Null when the catalogue has no such text.
std::optional<std::string> translation(const std::string& key) {
  Value found = catalogue.get(Value(key));
  return found.kind() == Kind::text ? std::optional(found.text()) : std::nullopt;
}

// A text is its own key, and one that was reworded has a second.
std::vector<std::string> keysOf(std::string_view source) {
  std::vector<std::string> keys{std::string(source)};
  for (const OlderWords& words : OLDER_WORDS)
    if (words.now == source) keys.emplace_back(words.before);
  return keys;
}

void warnOnce(std::string_view source, size_t has, size_t needs) {
  static std::set<std::string, std::less<>> warned;
  if (!warned.emplace(source).second) return;
  Logger::warn("strings: translation of %q has %d format directives, source has %d -- using the source", source, has,
               needs);
}

}  // namespace

void Strings::load(const Table& record) {
  Table strings = record.table("strings"_n);
  catalogue = strings.empty() ? Table() : strings;
}

bool Strings::active() {
  return !catalogue.absent();
}

std::string Strings::lookup(std::string_view source) {
  if (active())
    for (const std::string& key : keysOf(source))
      if (auto found = translation(key)) return *found;
  return std::string(source);
}

std::string Strings::in(std::string_view context, std::string_view source) {
  if (!active()) return std::string(source);
  auto found = translation(std::string(context) + "|" + std::string(source));
  return found ? *found : lookup(source);
}

std::string Strings::fillable(std::string_view source) {
  if (!active()) return std::string(source);
  for (const std::string& key : keysOf(source)) {
    const auto translated = translation(key);
    if (!translated) continue;
    const size_t has = directives(*translated).size(), needs = directives(key).size();
    if (has == needs) return *translated;
    warnOnce(key, has, needs);
  }
  return std::string(source);
}

std::string Strings::get(std::string_view source, const Values& given) {
  if (given.empty()) return lookup(source);
  if (given.size() == 1 && given[0].kind() == Kind::text && directives(source).empty())
    return in(given[0].text(), source);
  return formatText(fillable(source), given);
}

}  // namespace kirvane
