/*
 * Holds the checks that need more than a line for the second generation's messages: ids, names,
 * words from fixed lists, badges and object references. The functions that return a Rule build a
 * check which raises the wording given to it when a value doesn't fit. The others look at plain
 * text and answer with a bool or an empty optional, so that the caller decides what a mismatch
 * means.
 */
#include "online/gen2/protocol/Wording.h"

#include <charconv>

#include "base/text/Utf8.h"
#include "kirvane/gen2/Badges.h"

namespace kirvane::gen2::wire {

namespace {

constexpr std::string_view TRAVEL_MODES[] = {"walk", "surf", "bike"};
// In the order of Ailment, since nameOf indexes it with the enum's value: toxic is 2 and gives
// "toxic".
constexpr std::string_view AILMENTS[] = {"sleep", "poison", "toxic", "burn", "freeze", "paralyze"};

}  // namespace

bool isOperationId(std::string_view id) {
  constexpr size_t VERSION_AT = 14, VARIANT_AT = 19;
  // isUuid goes first, so the two places are read only from text it has accepted. In 8-4-4-4-12
  // form they hold the version and the variant.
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
  // Ten characters of four bytes, the longest in UTF-8, make exactly 40. Bytes are checked first,
  // so a longer name gets the byte wording.
  const auto bounded = where(
      playerName(label, mayBeEmpty), [](const std::string& name) { return name.size() <= MOST_BYTES; },
      label + " exceeds the Gen 2 UTF-8 byte limit");
  return where(bounded, fitsInCharacters, label + " exceeds the Gen 2 character limit");
}

Rule<TravelMode> travelMode(std::string failure) {
  return word<TravelMode>(TRAVEL_MODES, std::move(failure));
}

Rule<FieldAction> fieldAction(std::string failure) {
  return [failure = std::move(failure)](const Value& value) {
    const auto* action = FieldMoves::named(value.text());
    require(action, failure);
    return action->id;
  };
}

Rule<std::optional<Ailment>> ailmentOrFalse(std::string failure) {
  return orFalse(word<Ailment>(AILMENTS, std::move(failure)));
}

std::string_view nameOf(Ailment ailment) {
  return AILMENTS[static_cast<size_t>(ailment)];
}

bool isBadge(std::string_view key) {
  return std::ranges::count(Badges::NEVRA_BADGE_ORDER, key) + std::ranges::count(Badges::AMBREL_BADGE_ORDER, key) > 0;
}

std::optional<int64_t> numeral(std::string_view digits) {
  int64_t number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  const bool isWhole = error == std::errc() && end == digits.data() + digits.size();
  // Empty text, "12a" and an overflow have already failed isWhole, so there is a first digit to
  // read here. It turns away "0", "-5" and "012".
  return isWhole && digits[0] >= '1' && digits[0] <= '9' ? std::optional(number) : std::nullopt;
}

std::optional<int> objectEventOf(std::string_view spriteRef) {
  constexpr std::string_view PREFIX = "obj:";
  constexpr int MOST = 999;
  const auto number = spriteRef.starts_with(PREFIX) ? numeral(spriteRef.substr(PREFIX.size())) : std::nullopt;
  // The bound is checked before narrowing to int: "obj:12" gives 12, "obj:1000" and "obj:012" give
  // nothing.
  return number && *number <= MOST ? std::optional<int>(*number) : std::nullopt;
}

std::string objectIdOf(std::string_view zone, int objectEvent) {
  return std::string(zone) + "_obj_" + std::to_string(objectEvent);
}

}  // namespace kirvane::gen2::wire
