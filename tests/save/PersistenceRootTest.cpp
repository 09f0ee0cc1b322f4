/*
 * Checks where the game keeps its writes when a marked folder lies beside it. The first tests ask
 * the lookups directly, under temporary variables and folders. The last one lets the slots and the
 * cache write for real, in a process of its own.
 */
#include "save/PersistenceRoot.h"

#include <gmock/gmock.h>

#include "save/CacheFs.h"
#include "save/Slots.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

TEST(PersistenceRoot, LooksBesideTheApplicationFirst) {
  const TempVariable none("APPIMAGE", std::nullopt);
  EXPECT_THAT(gameFolders("Linux", "/games/assets"), ElementsAre("/games", "/games/assets"));
  EXPECT_THAT(gameFolders("Android", "/games/assets"), ElementsAre());
  const TempVariable image("APPIMAGE", "/stick/game.AppImage");
  // The image's own folder comes first, ahead of the place its assets are mounted at.
  EXPECT_EQ(gameFolders("Linux", "/mounted/assets")[0], "/stick");
  // Three levels up from the assets, and so out of the bundle.
  EXPECT_EQ(gameFolders("OS X", "/apps/Game.app/Contents/assets")[0], "/apps");
}

TEST(PersistenceRoot, IsTheFirstMarkedFolderOutsideASandbox) {
  const TempVariable none("FLATPAK_ID", std::nullopt);
  TempFolder plain, marked;
  marked.put("portable.txt", "");
  EXPECT_EQ(detectPortable({plain.folder()}), std::nullopt);
  EXPECT_EQ(detectPortable({plain.folder(), marked.folder()}), marked.folder());
  EXPECT_THAT(marked.list(""), ElementsAre("portable.txt"));
  // Even an empty value counts as a sandbox, where the mark is then ignored.
  const TempVariable sandbox("FLATPAK_ID", "");
  EXPECT_EQ(detectPortable({marked.folder()}), std::nullopt);
}

bool savesBesideAMarkedGame() {
  const TempVariable none("FLATPAK_ID", std::nullopt);
  TempFolder stick;
  stick.put("portable.txt", "");
  stick.put("assets/file", "");
  TempGameFiles game(stick.pathOf("assets"));
  return Slots().write("slot1", Table::make({{"player"_n, Table::make()}})) && CacheFs("oxa/").write("a", "") &&
         stick.info("oxa/a") && Slots().diskPath("slot1") == stick.pathOf("saves/oxa/slot1.lua") &&
         stick.info("saves/oxa/slot1.lua") && game.saves.list("").empty();
}

// In a process of its own, as the root is decided only once.
TEST(PersistenceRoot, TakesAllWritesInPortableMode) {
  // This style runs the test program anew for the child, so nothing decided by earlier tests is
  // carried into it.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(std::_Exit(savesBesideAMarkedGame() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace kirvane
