// Whether a game is portable is decided once, so each case has a process of its own.
#include <gmock/gmock.h>

#include "import/CacheContract.h"
#include "import/CacheMounts.h"
#include "import/DatasetLoader.h"
#include "import/OldCaches.h"
#include "import/RomImporter.h"
#include "support/OwnProcess.h"
#include "support/Practice.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::IsEmpty;

// A portable game whose package lies at this path inside its folder. The machine's save folder is from other days.
void importOnAStick(const std::string& package) {
  // Kept unset while the game runs here, so that the result does not depend on the environment of
  // the test run.
  const TempVariable none("FLATPAK_ID", std::nullopt);
  const EditionRecord& oxa = *GameVersion::info("oxa");
  TempFolder stick;
  stick.put("portable.txt", "");
  for (const std::string& path : {oxa.manifest, std::string(GameVersion::REVISIONS_FILE)})
    stick.put(package + path, *DiskFiles(practice::packageFolder()).read(path));
  TempGameFiles files(parentOf(stick.pathOf(package)));
  ASSERT_TRUE(GameVersion::readRevisions(Files::game()));

  // An old tulm cache lies in the machine's save folder and another on the stick. Tidying removes
  // the marker and generated files from the former, but not the save or anything on the stick.
  files.saves.put("tulm/rom-cache.complete", "");
  files.saves.put("tulm/assets/generated/fonts/font.png", "");
  files.saves.put("tulm/mine.sav", "");
  stick.put("tulm/assets/generated/kept.png", "");
  tidyCaches();
  EXPECT_THAT(files.saves.list("tulm"), testing::ElementsAre("assets", "mine.sav"));
  EXPECT_THAT(files.saves.list("tulm/assets"), IsEmpty());
  EXPECT_TRUE(stick.info("tulm/assets/generated/kept.png"));

  // This file has the same path as one that the import creates. Were it left behind, the PNG check
  // below could read it instead of the mounted picture.
  files.saves.put("oxa/assets/generated/fonts/font.png", "would be found first");
  // A leftover that the new import does not produce; it must be gone afterwards, or old and new
  // modules would mix.
  stick.put("oxa/data/generated/stale.lua", "");
  RomImporter importer;
  importer.startData(practice::cartridge());
  importer.finish();
  ASSERT_EQ(importer.card().status, "Ready") << importer.card().detail;
  EXPECT_TRUE(CacheContract::isReady(oxa));
  EXPECT_TRUE(stick.info("oxa/rom-cache.complete"));
  EXPECT_FALSE(stick.info("oxa/data/generated/stale.lua"));
  EXPECT_THAT(files.saves.list("oxa"), testing::ElementsAre("assets"));

  ASSERT_TRUE(mountVersion(oxa));
  EXPECT_THAT(Files::game().read("assets/generated/fonts/font.png").valueOr(""), testing::StartsWith("\x89PNG"));
  const Table data = Table::make();
  DatasetLoader::load(data);
  EXPECT_FALSE(data.table("maps"_n).table("WISKET_TOWN"_n).absent());
}

TEST(PortableGame, ImportsIntoItsOwnFolderAndLeavesNoCopyInTheSaveFolder) {
  // In this style the child process starts the test binary anew instead of continuing a fork, so
  // it inherits no decision made earlier in the parent. Findings inside the child reach the parent
  // only through its exit code.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  for (const char* package : {"package/", ""})
    EXPECT_EXIT((importOnAStick(package), exitWithFindings()), testing::ExitedWithCode(0), "") << package;
}

}  // namespace
}  // namespace kirvane
