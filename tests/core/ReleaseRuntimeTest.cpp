#include "core/ReleaseRuntime.h"

#include <gtest/gtest.h>

#include "support/TempFolder.h"

namespace kirvane {
namespace {

TEST(ReleaseRuntime, TakesOnlyAbsolutePathsThatCanBeQuoted) {
  const std::pair<std::string, bool> cases[] = {{"/opt/game", true},
                                                {"C:\\Games", true},
                                                {"\\\\shelf\\games", true},
                                                {"games", false},
                                                {"C:Games", false},
                                                {"/opt/\"game", false},
                                                {"/" + std::string(1024, 'x'), false},
                                                {"", false}};
  for (const auto& [path, taken] : cases) {
    const TempVariable root("QUENVIK_VARDEL_INSTALL_ROOT", path);
    ReleaseRuntime::capture(false);
    EXPECT_EQ(ReleaseRuntime::installRoot().has_value(), taken) << path;
  }
}

TEST(ReleaseRuntime, KeepsWhatItFoundAtTheStartAndLooksForTheFileEachTime) {
  TempFolder folder;
  const TempVariable atStart("QUENVIK_VARDEL_BOOTSTRAP_PATH", folder.pathOf("bootstrap"));
  ReleaseRuntime::capture(false);
  EXPECT_FALSE(ReleaseRuntime::bootstrapPath());

  folder.put("bootstrap", "");
  folder.put("other", "");
  const TempVariable later("QUENVIK_VARDEL_BOOTSTRAP_PATH", folder.pathOf("other"));
  EXPECT_EQ(ReleaseRuntime::bootstrapPath(), folder.pathOf("bootstrap"));
  ReleaseRuntime::capture(true);
  EXPECT_FALSE(ReleaseRuntime::bootstrapPath());
}

}  // namespace
}  // namespace kirvane
