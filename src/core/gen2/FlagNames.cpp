/*
 * Loads the flag table from the package's JSON and looks numbers up by list and name; a failed
 * read or decode comes back as a Failure.
 */
#include "core/gen2/FlagNames.h"

#include "base/text/Json.h"

namespace kirvane::gen2 {

Result<FlagNames> FlagNames::read(FileStore& package) {
  const auto text = package.read(FILE_IN_PACKAGE);
  if (!text) return text.failure();
  const auto decoded = Json::decode(*text);
  if (!decoded) return Failure{std::string(FILE_IN_PACKAGE) + ": " + decoded.message()};
  return FlagNames(*decoded);
}

std::optional<int> FlagNames::numberIn(const Name& list, std::string_view name) const {
  const Value number = table(list).get(Value(name));
  // Only a number counts, so an unknown name cannot pass for flag 0.
  return number.kind() == Kind::number ? std::optional(number.integer()) : std::nullopt;
}

}  // namespace kirvane::gen2
