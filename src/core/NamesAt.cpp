/*
 * Follows a dotted path through nested tables, one step a call, and merges what the branches yield
 * into a sorted set without duplicates.
 */
#include "core/NamesAt.h"

namespace kirvane {

std::set<std::string> namesAt(const Value& found, std::string_view place) {
  const Table record(found);
  std::set<std::string> names;
  if (place.empty()) {
    if (found.kind() == Kind::text) names.insert(found.text());
    // A number as key means a list, whose value is the name; otherwise the key is.
    for (const auto& [key, value] : record.entries())
      if (const Value& name = key.kind() == Kind::number ? value : key; name.kind() == Kind::text)
        names.insert(name.text());
    return names;
  }
  const size_t dot = place.find('.');
  const std::string_view step = place.substr(0, dot), rest = dot == place.npos ? "" : place.substr(dot + 1);
  for (const auto& [key, value] : record.entries())
    if (step == "*" || key.text() == step) names.merge(namesAt(value, rest));
  return names;
}

}  // namespace kirvane
