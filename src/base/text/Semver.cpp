/*
 * Reads versions, orders them and tests them against ranges. satisfies parts a range at || and
 * gives each alternative to allHold, which parts it at white space and gives each comparator to
 * holds; that one parses the version behind the sign and compares. A part that cannot be read
 * comes back through all three as a Failure, apart from the yes or no. A mere no or yes does not
 * end the loops early, and validRange relies on this to find malformed parts with a single
 * version.
 */
#include "base/text/Semver.h"

#include <algorithm>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/NumberText.h"

namespace kirvane {

namespace {

using Pieces = std::vector<std::string_view>;

Pieces split(std::string_view text, std::string_view separator) {
  Pieces pieces;
  for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + separator.size()))
    pieces.push_back(text.substr(0, end));
  pieces.push_back(text);
  return pieces;
}

Pieces words(std::string_view text, std::string_view separator) {
  Pieces pieces = split(text, separator);
  std::erase(pieces, "");
  return pieces;
}

bool isNumber(std::string_view text) {
  return !text.empty() && std::all_of(text.begin(), text.end(), isDigit);
}

template <class T>
int order(const T& a, const T& b) {
  return (b < a) - (a < b);
}

int compareIdentifiers(std::string_view a, std::string_view b) {
  // A number ranks below a word, so 1.0.0-1 comes before 1.0.0-beta. Two numbers go by value,
  // which puts rc.10 after rc.9.
  if (isNumber(a) != isNumber(b)) return isNumber(a) ? -1 : 1;
  return isNumber(a) ? order(numeralValue(a), numeralValue(b)) : order(a, b);
}

Semver caretBound(const Semver& from) {
  // The bound is the first version that is too high: ^1.2.3 ends before 2.0.0, ^0.2.3 before 0.3.0
  // and ^0.0.3 before 0.0.4.
  if (from.major > 0) return {from.major + 1};
  return from.minor > 0 ? Semver{0, from.minor + 1} : Semver{0, 0, from.patch + 1};
}

Result<bool> holds(const Semver& version, std::string_view comparator) {
  constexpr std::string_view KNOWN[] = {"", "=", "==", ">", ">=", "<", "<=", "^"};
  const std::string_view sign = comparator.substr(0, comparator.find_first_not_of("=<>^"));
  if (std::ranges::count(KNOWN, sign) == 0) return Failure{formatText("unknown comparator %q in range", sign)};
  const auto bound = Semver::parse(comparator.substr(sign.size()));
  if (!bound) return Failure{formatText("unparsable version %q in range", comparator.substr(sign.size()))};
  const int side = Semver::compare(version, *bound);
  if (sign == "^") return side >= 0 && Semver::compare(version, caretBound(*bound)) < 0;
  if (side == 0) return sign.empty() || sign.ends_with('=');
  // Equal versions are settled above, so the first character is enough. No sign and = start with
  // neither and give false.
  return sign.starts_with(side < 0 ? '<' : '>');
}

Result<bool> allHold(const Semver& version, std::string alternative) {
  std::replace_if(alternative.begin(), alternative.end(), isSpace, ' ');
  const Pieces comparators = words(alternative, " ");
  if (comparators.empty()) return Failure{"empty range alternative"};
  bool all = true;
  for (const std::string_view comparator : comparators) {
    const auto held = holds(version, comparator);
    // As a condition, held tells whether the comparator could be read; *held is the answer. Mixing
    // them up would turn a plain no into a failure.
    if (!held) return held;
    all &= *held;
  }
  return all;
}

}  // namespace

std::optional<Semver> Semver::parse(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('v') || text.starts_with('V')) text.remove_prefix(1);
  // The build part goes before the hyphen is looked for, because it may hold one itself: 1.0.0+a-b
  // is a release.
  text = text.substr(0, text.find('+'));
  const size_t hyphen = text.find('-');
  const std::string_view pre = hyphen == text.npos ? "" : text.substr(hyphen + 1);
  Pieces numbers = split(text.substr(0, hyphen), ".");
  // split keeps empty pieces, so 1..2 and an empty text fail here. Fewer than three numbers are
  // fine and are filled up below: 1.2 becomes 1.2.0.
  if (numbers.size() > 3 || !std::ranges::all_of(numbers, isNumber)) return std::nullopt;
  if (!std::ranges::all_of(pre, [](char c) { return isLetter(c) || isDigit(c) || c == '.' || c == '-'; }))
    return std::nullopt;
  numbers.resize(3, "0");
  return Semver{numeralValue(numbers[0]), numeralValue(numbers[1]), numeralValue(numbers[2]), std::string(pre)};
}

int Semver::compare(const Semver& a, const Semver& b) {
  // false sorts before true, so among equal numbers a release ranks above its pre-releases.
  const auto rank = [](const Semver& of) { return std::tuple(of.major, of.minor, of.patch, of.pre.empty()); };
  if (const int side = order(rank(a), rank(b))) return side;
  const Pieces left = words(a.pre, "."), right = words(b.pre, ".");
  for (size_t at = 0; at < std::min(left.size(), right.size()); at++)
    if (const int side = compareIdentifiers(left[at], right[at])) return side;
  // All shared identifiers are equal here, so the longer list ranks higher: alpha.1 comes after
  // alpha.
  return order(left.size(), right.size());
}

std::optional<int> Semver::compare(std::string_view a, std::string_view b) {
  const auto left = parse(a), right = parse(b);
  if (!left || !right) return std::nullopt;
  return compare(*left, *right);
}

Result<bool> Semver::satisfies(std::string_view version, std::string_view range) {
  const auto parsed = parse(version);
  if (!parsed) return Failure{formatText("unparsable version %q", version)};
  if (range.empty()) return true;
  bool any = false;
  for (const std::string_view alternative : split(range, "||")) {
    const auto held = allHold(*parsed, std::string(alternative));
    if (!held) return held;
    any |= *held;
  }
  return any;
}

Result<void> Semver::validRange(std::string_view range) {
  if (const auto tried = satisfies("0.0.0", range); !tried) return tried.failure();
  return {};
}

}  // namespace kirvane
