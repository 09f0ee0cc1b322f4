/*
 * Checks text formatting, the random generator and the in-memory file store, each on its own
 * without a running game. Formatting is driven by a table of cases, the generator by replaying
 * rolls from a saved state, and the store by a sequence of calls in which later steps rely on the
 * folder and file made earlier.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "base/FileStore.h"
#include "base/Random.h"
#include "base/text/Format.h"

namespace kirvane {
namespace {

TEST(FormatText, FillsByTypeAndNeverTrustsTheText) {
  struct Case {
    std::string text;
    std::vector<Given> given;
    std::string expected;
  };
  // The type of the value decides, not the letter, so text given to %d appears as it is. A
  // directive without a value stays in the output, as do unknown ones. The huge width is held to
  // 99: 98 blanks and the 1. 1.005 gives 1.00 because the nearest double lies just below it.
  for (const Case& c : {Case{"%s has %d HP", {"BRAM", 12}, "BRAM has 12 HP"},
                        Case{"%03d|%-4d|%4s|%+d|%x", {7, 5, "ab", 3, 255}, "007|5   |  ab|+3|ff"},
                        Case{"%.2f %g 100%%", {1.005, 0.5}, "1.00 0.5 100%"}, Case{"%04x %03d", {12, -5}, "000c -05"},
                        Case{"%q", {"\x1b"}, "\"\\27\""}, Case{"%q", {"a\"b\n"}, "\"a\\\"b\\\n\""},
                        Case{"%d of %s and %s", {"many", 2.5}, "many of 2.5 and %s"},
                        Case{"50% off %n %", {1}, "50% off %n %"}, Case{"%99999999d", {1}, std::string(98, ' ') + "1"},
                        Case{"%d %d", {std::nan(""), 1e300 / 1e-300}, "nan inf"}}) {
    SCOPED_TRACE(c.text);
    // The number of arguments is fixed in each call, hence one branch for each size. A new case
    // must have none, one, two or five values, because the last branch reads five.
    std::string shown = c.given.size() == 0   ? formatText(c.text)
                        : c.given.size() == 1 ? formatText(c.text, {c.given[0]})
                        : c.given.size() == 2
                            ? formatText(c.text, {c.given[0], c.given[1]})
                            : formatText(c.text, {c.given[0], c.given[1], c.given[2], c.given[3], c.given[4]});
    EXPECT_EQ(shown, c.expected);
  }
  EXPECT_THAT(directives("%s: 5%% of %03d"), testing::ElementsAre("%s", "%03d"));
}

TEST(Random, GoesOnFromItsState) {
  Random random(7);
  random.next();
  // Taken after one draw, so the state must hold the progress made and not just the seed.
  const std::string state = random.state();
  std::vector<int> first, second;
  for (int i = 0; i < 50; i++) first.push_back(random.between(1, 6));
  ASSERT_TRUE(random.restore(state));
  for (int i = 0; i < 50; i++) second.push_back(random.between(1, 6));
  EXPECT_EQ(first, second);
  // Fifty rolls must reach both 1 and 6, which shows that the two bounds are included.
  EXPECT_THAT(first, testing::AllOf(testing::Contains(1), testing::Contains(6), testing::Each(testing::Gt(0))));
  // Refused are a missing prefix, missing digits, a zero state, a stray letter and seventeen hex
  // digits, one more than 64 bits hold.
  for (const char* wrong : {"", "0x", "0x0", "12", "0x12g", "0x11112222333344445"}) EXPECT_FALSE(random.restore(wrong));
}

TEST(MemoryStore, BehavesLikeAFolder) {
  MemoryStore store;
  EXPECT_FALSE(store.write("saves/slot1.lua", "x"));
  // Creating the inner folder creates its parent too, which is what lets the next write succeed.
  ASSERT_TRUE(store.createFolder("saves/oxa"));
  ASSERT_TRUE(store.write("saves/slot1.lua", "x"));
  ASSERT_TRUE(store.append("saves/slot1.lua", "y"));
  EXPECT_EQ(*store.read("saves/slot1.lua"), "xy");
  EXPECT_THAT(store.list("saves"), testing::ElementsAre("oxa", "slot1.lua"));
  // The folder still has entries, so it is not removed; nor can it be read as a file.
  EXPECT_FALSE(store.remove("saves"));
  EXPECT_FALSE(store.read("saves"));
}

}  // namespace
}  // namespace kirvane
