#include <gtest/gtest.h>

#include "PracticeCartridge.h"

namespace kirvane::cartridge {
namespace {

TEST(PracticeCartridge, IsTheOneThatThePackageDescribesAndAccepts) {
  PracticeCartridge built = PracticeCartridge::build(Sources("tools/cartridge"));
  Sources package("assets/tools");
  std::string accepted = package.content("cartridges.txt");

  EXPECT_EQ(built.image.size(), 1024u * 1024);
  EXPECT_TRUE(package.content("rom_manifest.json") == built.manifest) << "run tools/refresh-cartridge";
  for (const auto& [path, pack] : built.colorPacks)
    EXPECT_TRUE(Sources("assets").content(path) == pack) << "run tools/refresh-cartridge";
  EXPECT_EQ(accepted, built.accepted(accepted)) << "run tools/refresh-cartridge";
}

TEST(PracticeCartridge, TakesOnlyItsOwnEarlierLineAmongTheAcceptedDumps) {
  PracticeCartridge built{.sha1 = "new"};
  EXPECT_EQ(built.accepted("# head\nold oxa practice\nother oxa 1.1\n"), "# head\nother oxa 1.1\nnew oxa practice\n");
  EXPECT_EQ(built.accepted("other tulm practice\n<<<<<<< HEAD\na oxa practice\n=======\nb oxa practice\n>>>>>>> c\n"),
            "other tulm practice\nnew oxa practice\n");
}

}  // namespace
}  // namespace kirvane::cartridge
