#include "Lz3.h"

#include <gmock/gmock.h>

#include <random>

#include "import/Rom.h"

namespace kirvane::cartridge {
namespace {

TEST(Lz3, HasACommandForEachKindOfRepetition) {
  const std::pair<Bytes, Bytes> cases[] = {{{}, {0xFF}},
                                           {Bytes(5, 7), {0x24, 7, 0xFF}},
                                           {{1, 2, 1, 2, 1, 2, 1}, {0x46, 1, 2, 0xFF}},
                                           {Bytes(1030, 0), {0xEF, 0xFF, 0x65, 0xFF}},
                                           {{1, 2, 4, 8, 1, 2, 4, 8}, {0x03, 1, 2, 4, 8, 0x83, 0x83, 0xFF}},
                                           {{1, 2, 4, 8, 0x80, 0x40, 0x20, 0x10}, {0x03, 1, 2, 4, 8, 0xA3, 0x83, 0xFF}},
                                           {{1, 2, 4, 8, 8, 4, 2, 1}, {0x03, 1, 2, 4, 8, 0xC3, 0x80, 0xFF}}};
  for (const auto& [plain, packed] : cases) EXPECT_EQ(compressLz3(plain), packed);
}

TEST(Lz3, IsUndoneByTheImportWhateverRepeatsHowFarBack) {
  std::minstd_rand luck(5);
  Bytes plain;
  const auto add = [&](size_t count, auto byteAt) {
    for (size_t at = 0; at < count; at++) plain.push_back(byteAt(at));
  };
  add(1500, [&](size_t) { return luck(); });  // more than one command can spell out
  while (plain.size() < 0x9000) {             // and more than a copy can reach from the start
    const size_t from = luck() % 2 ? luck() % plain.size() : plain.size() - 1 - luck() % 140, count = luck() % 70;
    const bool backwards = luck() % 2 && from >= count;
    add(count, [&](size_t at) { return plain[backwards ? from - at : from + at]; });
    add(luck() % 4, [&](size_t) { return luck(); });
  }
  const Bytes packed = compressLz3(plain);
  EXPECT_LT(packed.size(), plain.size() / 2);
  EXPECT_TRUE(Rom::decompressLz3(packed) == plain);
}

}  // namespace
}  // namespace kirvane::cartridge
