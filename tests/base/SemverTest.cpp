/*
 * Checks version ordering, parsing and range matching through tables of texts and expected
 * answers. Ordering is tested over all pairs of one rising list, so one misplaced entry fails
 * against several neighbours. Range checks return either an answer or an error message, and both
 * are folded into one text for comparison.
 */
#include "base/text/Semver.h"

#include <gtest/gtest.h>

namespace kirvane {
namespace {

TEST(Semver, OrdersVersions) {
  // The order matters: pre-releases come before their release, numbers before words, and fewer
  // parts before more. Numbers compare by value, so beta.2 precedes beta.11 and 1.2 precedes 1.10.
  const std::vector<std::string> rising{
      "0.9",          "1.0.0-2",       "1.0.0-alpha", "1.0.0-alpha.1", "1.0.0-alpha.beta",
      "1.0.0-beta.2", "1.0.0-beta.11", "1",           "1.2",           "1.10"};
  // Each pair is tried both ways and each entry against itself. The expected value is exactly -1,
  // 0 or 1: for a = 0 and b = 3 it is 0 - 1 = -1.
  for (size_t a = 0; a < rising.size(); a++)
    for (size_t b = 0; b < rising.size(); b++)
      EXPECT_EQ(Semver::compare(rising[a], rising[b]), (a > b) - (a < b)) << rising[a] << " " << rising[b];
  // Outer blanks, a capital V, a leading zero, a missing third number, an empty pre-release and
  // build data make no difference.
  EXPECT_EQ(Semver::compare(" V01.2-+build.5 ", "1.2.0"), 0);
  for (const char* text : {"", "x", "1.2.3.4", "1..2", ".1", "1.", "1.2 .3", "-1", "1.2.3-rc_1"})
    EXPECT_FALSE(Semver::parse(text)) << text;
}

TEST(Semver, MatchesRanges) {
  // Blanks or tabs join comparators that must all hold, while || separates alternatives. The
  // caret's upper bound is plain ordering, so 2.0.0-beta still lies below 2.0.0 and fits ^1.2.
  // Errors win over answers: 1 already meets >=1.0, yet the unreadable ~2 behind it is reported.
  for (const auto& [version, range, outcome] : std::vector<std::array<std::string, 3>>{
           {"1.5", ">=1.2\t <2", "yes"},
           {"2", ">=1.2 <2", "no"},
           {"2", "<2 || <=2", "yes"},
           {"1.0.0", "1.0", "yes"},
           {"1.0.1", "==1.0", "no"},
           {"2.0.0", "^1.2", "no"},
           {"2.0.0-beta", "^1.2", "yes"},
           {"0.2.9", "^0.2", "yes"},
           {"0.3.0", "^0.2", "no"},
           {"0.0.4", "^0.0.3", "no"},
           {"1", "", "yes"},
           {"abc", "", "unparsable version \"abc\""},
           {"1", ">= 1.0", "unparsable version \"\" in range"},
           {"1", ">=1.0 || ~2", "unparsable version \"~2\" in range"},
           {"1", "1.0 ||", "empty range alternative"},
           {"1", ">2 =>1", "unknown comparator \"=>\" in range"},
       }) {
    const auto held = Semver::satisfies(version, range);
    // The first test asks whether there was an error, and only then is the yes or no inside read.
    EXPECT_EQ(!held ? held.message() : *held ? "yes" : "no", outcome) << version << " in " << range;
  }
  EXPECT_TRUE(Semver::validRange(">=9.0"));
  EXPECT_FALSE(Semver::validRange("=>1"));
}

}  // namespace
}  // namespace kirvane
