#include <gmock/gmock.h>

#include "art/Figures.h"
#include "base/Value.h"

namespace kirvane::cartridge {
namespace {

constexpr int WHITE = 0, LIGHT = 1, DARK = 2, BLACK = 3;

Pictures painted(const std::string& lines, const std::string& shared = "") {
  return composeFigures(parseSource("f", shared + "\n[figure BLOB]\ntiles 5\nbehind 16 16 100\n" + lines));
}

TEST(Figures, ALumpHasAnOutlineAndIsLitFromTheUpperLeft) {
  const Picture ball = painted("oval light 20 20 10 10").at("battle/front/blob");
  EXPECT_EQ(ball.width, 40);
  EXPECT_THAT((std::array{ball.at(8, 20), ball.at(9, 20), ball.at(14, 14), ball.at(20, 20), ball.at(26, 26)}),
              testing::ElementsAre(WHITE, BLACK, WHITE, LIGHT, DARK));
}

TEST(Figures, FromBehindTheyAreMirroredAndFacelessAndWhatWasHiddenIsOnTop) {
  const Pictures pictures =
      painted("oval dark 10 16 4 4\noval light 12 16 8 8\nface stamp dot 16.5 16.5", "[stamp dot]\n_#_");
  const Picture &front = pictures.at("battle/front/blob"), &back = pictures.at("battle/back/blob");
  EXPECT_THAT((std::array{front.at(11, 16), front.at(16, 16)}), testing::ElementsAre(LIGHT, BLACK));
  EXPECT_THAT((std::array{back.at(22, 16), back.at(15, 16), back.at(8, 16)}), testing::ElementsAre(DARK, LIGHT, WHITE));
}

TEST(Figures, APartIsMovedScaledFlippedTurnedAndGivenItsCoat) {
  const auto front = [](const std::string& lines) {
    return painted(lines, "[part bar]\npoly coat 0 0 8 0 8 2 0 2").at("battle/front/blob");
  };
  EXPECT_EQ(front("use bar 20 20 200 flip dark"), front("poly dark 4 20 20 20 20 24 4 24"));
  EXPECT_EQ(front("use bar 20 20 100 turn 90"), front("poly light 18 20 20 20 20 28 18 28"));
}

TEST(Figures, AMistakeNamesItsLine) {
  for (const auto& [line, why] : {std::pair{"use wing 1 1 100", "f:6: there is no part wing"},
                                  {"oval light 1 x 1 1", "f:6: \"x\" is no measure"},
                                  {"use ring 0 0 100", "f:2: a part is made of itself"}}) {
    EXPECT_THAT([&] { painted(line, "[part ring]\nuse ring 0 0 100"); },
                testing::ThrowsMessage<Error>(testing::HasSubstr(why)));
  }
}

}  // namespace
}  // namespace kirvane::cartridge
