#include "save/PersistenceRoot.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

TEST(PersistenceRoot, LooksBesideTheApplicationFirst) {
  const TempVariable none("APPIMAGE", std::nullopt);
  EXPECT_THAT(gameFolders("Linux", "/games/assets"), ElementsAre("/games", "/games/assets"));
  EXPECT_THAT(gameFolders("Android", "/games/assets"), ElementsAre());
  const TempVariable image("APPIMAGE", "/stick/game.AppImage");
  EXPECT_EQ(gameFolders("Linux", "/mounted/assets")[0], "/stick");
  EXPECT_EQ(gameFolders("OS X", "/apps/Game.app/Contents/assets")[0], "/apps");
}

TEST(PersistenceRoot, IsTheFirstMarkedFolderOutsideASandbox) {
  const TempVariable none("FLATPAK_ID", std::nullopt);
  TempFolder plain, marked;
  marked.put("portable.txt", "");
  EXPECT_EQ(detectPortable({plain.folder()}), std::nullopt);
  EXPECT_EQ(detectPortable({plain.folder(), marked.folder()}), marked.folder());
  EXPECT_THAT(marked.list(""), ElementsAre("portable.txt"));
  const TempVariable sandbox("FLATPAK_ID", "");
  EXPECT_EQ(detectPortable({marked.folder()}), std::nullopt);
}

}  // namespace
}  // namespace kirvane
