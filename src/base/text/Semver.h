#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "base/Result.h"

namespace kirvane {

// A version such as "v1.2" or "1.2.3-beta.1+build", and the ranges by which mods ask for one: comparators that must all
// hold, in alternatives parted by "||". A comparator is a version with =, ==, <, <=, >, >=, ^ or nothing directly
// before it.
struct Semver {
  double major = 0, minor = 0, patch = 0;
  std::string pre;  // empty for a release

  static std::optional<Semver> parse(std::string_view text);
  static int compare(const Semver& a, const Semver& b);                       // -1, 0 or 1
  static std::optional<int> compare(std::string_view a, std::string_view b);  // nothing when either is no version
  // Fails when the version or any part of the range cannot be read. An empty range takes every version.
  static Result<bool> satisfies(std::string_view version, std::string_view range);
  static Result<void> validRange(std::string_view range);
};

}  // namespace kirvane
