/*
 * Drives the event log, the asset probe and the Lua error log of SwitchDiagnostics, and checks
 * them by the exact text they leave in a file store. Events gather in memory until maybeFlush
 * writes them to switch.log, with the time passed in by the caller, so the tests need no waiting.
 * The probe works on real game files below a temporary save folder, while the two logs run on a
 * MemoryStore.
 */
#include "services/diagnostics/SwitchDiagnostics.h"

#include <gmock/gmock.h>

#include "core/GameVersion.h"
#include "host/Joystick.h"
#include "host/graphics/PixelData.h"
#include "support/TempFolder.h"
#include "support/TestHost.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::EndsWith;
using testing::HasSubstr;

TEST(SwitchLog, IsKeptOnlyWhenTheMarkerWasThereAtTheStart) {
  MemoryStore files;
  // The marker is looked for before this point: written after construction, it changes nothing,
  // even with a forced flush.
  SwitchDiagnostics diagnostics(files);
  diagnostics.maybeFlush(true, 0);
  must(files.write("switch-debug.txt", ""));
  diagnostics.maybeFlush(true, 0);
  EXPECT_FALSE(files.info("switch.log"));
}

TEST(SwitchLog, HoldsTheLatestEventsOnceASecondAndNothingPrivate) {
  MemoryStore files;
  must(files.write("switch-debug.txt", ""));
  SwitchDiagnostics diagnostics(files);
  // The log holds 64 events, so the sixty-fifth pushes out e1 and the text begins at e2.
  for (int number = 1; number <= 65; number++) diagnostics.onEvent("e" + std::to_string(number));
  diagnostics.maybeFlush(false, 5);
  EXPECT_THAT(*files.read("switch.log"), HasSubstr(" os=Linux\n---\ne2 \ne3 \n"));

  Table loop = Table::make();
  // The table contains itself, so writing it out ends only because nesting is cut off, here with
  // <deep> in place of the fifth level.
  loop.set("in"_n, loop);
  const Joystick unplugged(nullptr);
  diagnostics.onEvent("a",
                      Table::make({{"z"_n, 0.5}, {"fromWhere"_n, 1}, {"SAVE"_n, "x"}, {"n"_n, "é"}, {"t"_n, loop}}));
  diagnostics.onJoystickEvent("joystickhat", &unplugged, 1, Table::make({{"direction"_n, "lu"}}));
  // The last write was at 5, so at 5.9 less than a second has passed and the file still ends with
  // e65; at 6 the two waiting events are written.
  diagnostics.maybeFlush(false, 5.9);
  EXPECT_THAT(*files.read("switch.log"), EndsWith("e65 \n"));
  diagnostics.maybeFlush(false, 6);
  // Keys come out in byte order, which puts the capitals of SAVE first. SAVE and fromWhere are
  // hidden although their values are harmless, n because its value is not plain ASCII.
  EXPECT_THAT(*files.read("switch.log"),
              EndsWith("a SAVE=<redacted> fromWhere=<redacted> n=<redacted> t={in={in={in={in=<deep>}}}} z=0.5\n"
                       "joystickhat button=1 direction=lu isGamepad=false name=\n"));
}

TEST(AssetProbe, TellsOnTheConsoleWhatCanBeFoundAndRead) {
  TestWindow::open();
  TempGameFiles files;
  // The font exists below the edition's prefix alone, so the plain path must be reported missing
  // and the prefixed one readable.
  files.saves.put("oxa/assets/generated/fonts/font.png", PixelData(8, 8).encodePng());
  files.saves.put("oxa/data/generated/maps.lua", "return {}");
  // An unfinished table constructor: the file is found but does not load, which the probe has to
  // tell apart.
  files.saves.put("oxa/data/generated/font.lua", "return {");
  files.saves.put("tulm/one", "");
  files.saves.put("orvo", "");
  SwitchDiagnostics diagnostics(Files::game());
  const EditionRecord& edition = GameVersion::set("oxa");
  diagnostics.probeAssets(edition);
  // Without NX as the host's system the probe writes no log.
  EXPECT_FALSE(files.saves.info("nx-asset-probe.log"));

  const TempHost console({.system = "NX"});
  diagnostics.probeAssets(edition);
  for (const char* told :
       {" os=NX\nprobe=nx-asset\nversion=oxa\ncachePrefix=oxa/\nisNX=true\nsaveDir=/",
        "--- assets/generated/fonts/font.png\nunprefixed=missing\nversioned=type=file size=", "\nnewImage=FAIL ",
        "\nnewImage_versioned=ok\nnewImageData_versioned=ok\n", "resolve=data/generated/maps.lua\nloadActive=ok\n",
        "resolve=data/generated/font.lua\nloadActive=FAIL ",
        "list corsel missing\nlist tulm count=1 head=one\nlist orvo file\n"})
    EXPECT_THAT(files.saves.read("nx-asset-probe.log").valueOr(""), HasSubstr(told));
}

TEST(ErrorLog, HoldsOnlyPrintableTextOfABoundedLength) {
  // A message of 8192 bytes is kept whole; one more byte is cut off and replaced by the truncation
  // mark.
  const std::string longest(8192, 'x');
  const std::pair<std::string, std::string> cases[] = {{"two\n\tlines", "two\n\tlines"},
                                                       {"caf\xC3\xA9", "<redacted>"},
                                                       {"\x1B[2J", "<redacted>"},
                                                       {longest, longest},
                                                       {longest + "y", longest + "...<truncated>"}};
  for (const auto& [message, recorded] : cases) {
    MemoryStore files;
    EXPECT_TRUE(SwitchDiagnostics(files).logLuaError(message));
    EXPECT_THAT(*files.read("lua-error.log"), HasSubstr("Z] " + recorded + "\ngitCommit="));
  }
}

TEST(ErrorLog, NamesTheBuildAndMovesAFullLogAside) {
  const TempVariable commit("OSTREVAN_GIT_COMMIT", "abc");
  MemoryStore files;
  // The word version stands first as a value, then as a key with a space before its colon, and the
  // object is not closed. The version 1.2 must be found all the same, while the commit comes from
  // the environment variable.
  ASSERT_TRUE(files.write("build-info.json", R"({"gitCommit": "", "about": "version", "version" : "1.2")"));
  ASSERT_TRUE(files.write("lua-error.log", std::string(32768, '.')));
  SwitchDiagnostics(files).logLuaError("first");
  // A log of exactly 32768 bytes still takes the first entry. That entry makes it longer, so the
  // second one moves the old log aside and starts afresh.
  EXPECT_FALSE(files.info("lua-error.log.1"));
  SwitchDiagnostics(files).logLuaError("second");
  EXPECT_THAT(files.read("lua-error.log.1").valueOr(""), HasSubstr("first"));
  EXPECT_THAT(*files.read("lua-error.log"),
              testing::MatchesRegex(R"(\[[-0-9]{10}T[:0-9]{8}Z\] second)"
                                    "\ngitCommit=abc vannorNxTag=native buildVersion=1.2 os=Linux\n"));
}

}  // namespace
}  // namespace kirvane
