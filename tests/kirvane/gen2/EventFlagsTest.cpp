/*
 * Sets and clears numbered flags and compares the whole save, to show which byte and bit each
 * lands in and that bad numbers leave no trace.
 */
#include "kirvane/gen2/EventFlags.h"

#include <gmock/gmock.h>

#include "support/Lua.h"

namespace kirvane::gen2 {
namespace {

TEST(Gen2EventFlags, AreBitsOfTheSaveWhichNeverLooksUnbegunAgain) {
  const Save save(Table::make());
  EventFlags flags(save);
  for (const int flag : {-1, 0, 15, 9, 9, 2047, 2048}) flags.set(flag);
  flags.set(0, false);
  flags.set(100, false);
  // Flag 9 is bit 1 of byte 1 and 15 is bit 7, together 0x82. Clearing flag 0 leaves its zero byte
  // behind, while clearing 100, never set, adds none.
  EXPECT_EQ(spelled(save), spelled(literal("{events = {[0] = 0, [1] = 0x82, [255] = 0x80}}")));
  EXPECT_TRUE(flags.get(9) && !flags.get(8) && !flags.get(-7));
}

}  // namespace
}  // namespace kirvane::gen2
