/*
 * Checks where the program believes it is installed and which helper files it offers.
 * ReleaseRuntime::capture() takes in the environment or the path of the executable once, and the
 * questions asked later work from that. A variable or host must therefore be in place before
 * capture() is called.
 */
#include "core/ReleaseRuntime.h"

#include <gtest/gtest.h>

#include <fstream>

#include "support/TempFolder.h"
#include "support/TestHost.h"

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
  // The path is the one captured at the start, though the variable has changed since, but whether
  // the file exists is looked up at each call. That is why the same question had no answer before
  // the file was made.
  EXPECT_EQ(ReleaseRuntime::bootstrapPath(), folder.pathOf("bootstrap"));
  ReleaseRuntime::capture(true);
  EXPECT_FALSE(ReleaseRuntime::bootstrapPath());
}

TEST(ReleaseRuntime, FindsThePackageOnWindowsOnlyInItsOwnLayout) {
  TempFolder folder;
  const std::string root = folder.pathOf("Q"), game = root + R"(\Runtime\Quenvik-Vardel-Game.exe)";
  ReleaseRuntime::capture(true, game);
  EXPECT_FALSE(ReleaseRuntime::installRoot());

  const TempHost windows({.system = "Windows", .systemDirectory = [&] { return root; }});
  // Each path breaks one condition: the folder is not runtime, the program has another name, or
  // the path is not absolute.
  for (const std::string& other : {root + R"(\bin\quenvik-vardel-game.exe)", root + R"(\runtime\game.exe)",
                                   std::string(R"(Q\runtime\quenvik-vardel-game.exe)")}) {
    ReleaseRuntime::capture(true, other);
    EXPECT_FALSE(ReleaseRuntime::installRoot()) << other;
  }
  ReleaseRuntime::capture(true, game);
  EXPECT_EQ(ReleaseRuntime::installRoot(), root);
  for (const auto& [ask, name] :
       {std::pair{&ReleaseRuntime::bootstrapPath, R"(\Quenvik-Vardel.exe)"},
        {&ReleaseRuntime::updaterPath, R"(\QuenvikUpdater.ps1)"},
        {&ReleaseRuntime::updateConfigPath, R"(\quenvik-update-config.json)"},
        {&ReleaseRuntime::systemPowerShellPath, R"(\WindowsPowerShell\v1.0\powershell.exe)"}}) {
    // Asked before and after the file is made. The stream is a temporary, so it is closed, and the
    // file there, by the end of its statement. On a POSIX system the backslashes are plain
    // characters of one file name, so no folders are needed.
    EXPECT_FALSE(ask());
    std::ofstream(root + name) << "there";
    EXPECT_EQ(ask(), root + name);
  }
}

}  // namespace
}  // namespace kirvane
