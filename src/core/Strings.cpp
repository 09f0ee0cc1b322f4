/*
 * Looks texts up in one table that all callers share, and gives the source back where a
 * translation is missing or does not fit. load sets the table; get then picks between a plain
 * lookup, one under a context, and a template that fillable has checked before it is filled.
 */
#include "core/Strings.h"

#include <set>

#include "base/Logger.h"

namespace kirvane {

namespace {

Table catalogue;  // absent while nothing is translated

// Null when the catalogue has no such text.
std::optional<std::string> translation(const std::string& key) {
  Value found = catalogue.get(Value(key));
  return found.kind() == Kind::text ? std::optional(found.text()) : std::nullopt;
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
  // A table that is still empty now is not kept, so texts added to it afterwards need another
  // load.
  catalogue = strings.empty() ? Table() : strings;
}

bool Strings::active() {
  return !catalogue.absent();
}

std::string Strings::lookup(std::string_view source) {
  std::string text(source);
  return active() ? translation(text).value_or(text) : text;
}

std::string Strings::in(std::string_view context, std::string_view source) {
  if (!active()) return std::string(source);
  // Tries "options.musicFilter|OFF" first, then plain "OFF", and ends with the source.
  auto found = translation(std::string(context) + "|" + std::string(source));
  return found ? *found : lookup(source);
}

std::string Strings::fillable(std::string_view source) {
  if (!active()) return std::string(source);
  std::string translated = lookup(source);
  // Only the numbers are compared: "Enemy %s" needs one value, so a translation with two
  // directives is refused.
  const size_t has = directives(translated).size(), needs = directives(source).size();
  if (has == needs) return translated;
  warnOnce(source, has, needs);
  return std::string(source);
}

std::string Strings::get(std::string_view source, const Values& given) {
  if (given.empty()) return lookup(source);
  if (given.size() == 1 && given[0].kind() == Kind::text && directives(source).empty())
    return in(given[0].text(), source);
  return formatText(fillable(source), given);
}

}  // namespace kirvane
