/*
 * Asks a yes-or-no question and proves that the answer follows the picture the player saw,
 * whatever a script has written into the box's table meanwhile.
 */
#include "ui/widgets/Consent.h"

#include "base/Merge.h"
#include "support/WidgetTest.h"

namespace kirvane {
namespace {

using PlayersConsent = WidgetTest;

TEST_F(PlayersConsent, IsGivenToWhatHeReadsWhateverAModWritesToTheBox) {
  const auto ask = [&] {
    Consent::ask(game, "A game is here.\fErase it?", teller("answer"));
    press("A");
  };
  ask();
  const PixelData onNo = frame();
  press("u");
  const PixelData onYes = frame();
  EXPECT_NE(onNo, onYes);
  press("A" + std::string(20, '.'));
  EXPECT_THAT(told(), testing::EndsWith("answer true @0"));
  for (const char* way : {"labels = {'NO', 'YES'}", "index = 1", "tx = 60, boxTy = 60, firstItem = 3",
                          "pages = {{'Sit down?'}}", "pending = true, holdFrames = 1"}) {
    SCOPED_TRACE(way);
    ask();
    // None of these writes, be it labels, cursor, position, text or timing, may show in the next
    // frame or turn the NO under the cursor into another answer.
    Merge::layOver(top(), record(way));
    EXPECT_EQ(frame(), onNo);
    press("A" + std::string(20, '.'));
    EXPECT_THAT(told(), testing::EndsWith("answer false @0"));
  }
}

}  // namespace
}  // namespace kirvane
