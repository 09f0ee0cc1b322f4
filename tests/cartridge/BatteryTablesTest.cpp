#include <gmock/gmock.h>

#include "base/text/Format.h"
#include "tables/Build.h"

namespace kirvane::cartridge {
namespace {

TEST(BatteryLists, MustHoldAllThatTheMapsHoldAndFitTheirBits) {
  const Sources sources("tools/cartridge");
  Cartridge cartridge(64);
  const Build build(sources, cartridge);
  const std::string ids = sources.content("ids.txt");
  const auto manyRows = [](const char* format) {
    std::string rows;
    for (int row = 0; row < 256; row++) rows += formatText(format, row);
    return rows;
  };
  struct Mistake {
    std::string written, instead, why;
  };
  for (const auto& [written, instead, why] : std::initializer_list<Mistake>{
           {" CRESS_LANE_POTION", " OTHER", "add to the end of this list: CRESS_LANE CRESS_LANE_POTION"},
           {" WISKET_TOBRIN hidden", " WISKET_TOBRIN", "the map says WISKET_TOWN WISKET_TOBRIN hidden"},
           {"[toggles]", "[toggles]\nCRESS_LANE CRESS_LANE_POTION", "CRESS_LANE_POTION is listed twice"},
           {"[toggles]", "[toggles]" + manyRows("\nCRESS_LANE ROCK_%d"), "only 256 bits"},
           {"[hidden items]", "[hidden items]\n[others]", "add to the end of this list: "},
           {"[hidden items]", "[hidden items]" + manyRows("\nCRESS_LANE 0 %d"), "only 112 bits"}}) {
    const auto lists = parseSource("ids.txt", std::string(ids).replace(ids.find(written), written.size(), instead));
    EXPECT_THAT([&] { batteryTables(build, lists); }, testing::ThrowsMessage<Error>(testing::HasSubstr(why)));
  }
}

}  // namespace
}  // namespace kirvane::cartridge
