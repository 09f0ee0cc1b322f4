#include "online/gen2/protocol/Wording.h"

#include "base/text/Utf8.h"

namespace kirvane::gen2::wire {

bool isOperationId(std::string_view id) {
  constexpr size_t VERSION_AT = 14, VARIANT_AT = 19;
  return isUuid(id) && id[VERSION_AT] >= '1' && id[VERSION_AT] <= '5' &&
         std::string_view("89abAB").find(id[VARIANT_AT]) != std::string_view::npos;
}

Rule<std::string> shortName(const std::string& label, bool mayBeEmpty) {
  constexpr size_t MOST_BYTES = 40;
  constexpr int MOST_CHARACTERS = 10;
  const auto fitsInCharacters = [](std::string_view name) {
    int characters = 0;
    for (size_t at = 0; at < name.size(); characters++) nextCharacter(name, at);
    return characters <= MOST_CHARACTERS;
  };
  const auto bounded = where(
      playerName(label, mayBeEmpty), [](const std::string& name) { return name.size() <= MOST_BYTES; },
      label + " exceeds the Gen 2 UTF-8 byte limit");
  return where(bounded, fitsInCharacters, label + " exceeds the Gen 2 character limit");
}

}  // namespace kirvane::gen2::wire
