/*
 * Covers the life of an edition's cache: when it counts as ready, how it is mounted over the
 * package, how an older layout is moved, how an offered cache replaces the old one, and how it is
 * cleared. The Cache fixture sets up a package folder and a save folder, and tests read through
 * Files::game() to see which of them wins. A cache in the saves needs a marker naming a known
 * revision as well as its files, so tests set up the two separately.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>

#include "import/CacheContract.h"
#include "import/CacheMounts.h"
#include "import/CacheSwap.h"
#include "import/OldCaches.h"
#include "import/RomImporter.h"
#include "support/Raised.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

const std::string HASH(40, 'a');

// HASH is the second revision, so a marker has to be compared with the whole list and not just
// with its first entry.
EditionRecord edition(const std::string& id) {
  EditionRecord record = *GameVersion::info(id);
  record.revisions = {{std::string(40, 'b')}, {HASH}};
  return record;
}

// The files are empty, because readiness depends on their being there and not on what they hold.
void fill(FileStore& files, const std::string& prefix, const EditionRecord& record) {
  for (const std::string& path : CacheContract::requiredFiles(record))
    ASSERT_TRUE(CacheFs(prefix, files).write(path, ""));
}

struct Cache : testing::Test {
  TempFolder package;
  // Built from the package folder, which therefore has to be declared first.
  TempGameFiles files{package.folder()};
  TempFolder& saves = files.saves;
  void mark(const EditionRecord& record) {
    saves.put(record.cachePrefix + "rom-cache.complete", CacheContract::markerFor(record, HASH));
  }
  // A missing file reads as "none", so one comparison covers both what is found and what is
  // absent.
  static std::string seen(const std::string& path) { return Files::game().read(path).valueOr("none"); }
};

TEST_F(Cache, IsReadyOnlyWithItsExactMarkerAndEveryFile) {
  const EditionRecord belmire = edition("belmire");
  fill(saves, "belmire/", belmire);
  EXPECT_FALSE(CacheContract::isReady(belmire));
  // Each is close to valid: one lacks the edition's part, one ends in a line break, and one names
  // a revision that the record does not list.
  for (const std::string& stale : {"rom-cache-v10:" + HASH, "rom-cache-v10-belmire3:" + HASH + "\n",
                                   "rom-cache-v10-belmire3:" + std::string(40, 'c')}) {
    saves.put("belmire/rom-cache.complete", stale);
    EXPECT_FALSE(CacheContract::isReady(belmire)) << stale;
  }
  mark(belmire);
  EXPECT_EQ(seen("belmire/rom-cache.complete"), "rom-cache-v10-belmire3:" + HASH);
  EXPECT_TRUE(CacheContract::isReady(belmire));
  package.put(belmire.manifest, "another");
  // A different manifest in the package does not make a finished cache stale.
  EXPECT_TRUE(CacheContract::isReady(belmire));
  ASSERT_TRUE(saves.remove("belmire/assets/generated/emotes/fishing.png"));
  EXPECT_FALSE(CacheContract::isReady(belmire));
}

TEST_F(Cache, RequiresEachFileOnce) {
  for (const auto& [id, plain, semantic] :
       {std::tuple{"tulm", 12u, 23u}, {"corsel", 20u, 31u}, {"nuvrin", 35u, 45u}, {"belmire", 47u, 55u}}) {
    EXPECT_EQ(CacheContract::requiredFiles(edition(id)).size(), plain) << id;
    EXPECT_EQ(CacheContract::requiredFiles(edition(id), true).size(), semantic) << id;
  }
}

TEST_F(Cache, MayLieInThePackage) {
  const EditionRecord oxa = edition("oxa");
  fill(saves, "", oxa);
  // Files at the top of the save folder do not count. The same files at the top of the package do,
  // and need no marker.
  EXPECT_FALSE(CacheContract::isReady(oxa));
  EXPECT_FALSE(mountVersion(oxa));
  fill(package, "", oxa);
  EXPECT_TRUE(CacheContract::isReady(oxa));
  EXPECT_TRUE(mountVersion(oxa));
  // The package's files are accepted only when the caller allows a source; otherwise the missing
  // marker is reported.
  EXPECT_EQ(CacheContract::inspect("oxa", saves, {.allowSource = true})->kind, CacheContract::Inspection::Kind::source);
  EXPECT_EQ(CacheContract::inspect("oxa", saves, {}).message(), "completion marker is missing or stale");
  EXPECT_EQ(CacheContract::inspect("other", saves, {}).message(), "unsupported cache inspection");
}

TEST_F(Cache, ShowsItsGeneratedFilesInFrontOfThePackagesWhileMounted) {
  package.put("data/generated/maps.lua", "package");
  saves.put("corsel/data/generated/maps.lua", "corsel");
  saves.put("corsel/assets/generated/a.png", "picture");
  // Lies outside the generated folders, so mounting must not make it visible.
  saves.put("corsel/data/other.lua", "smuggled");
  ASSERT_TRUE(mountVersion(edition("corsel")));
  EXPECT_EQ(seen("data/generated/maps.lua"), "corsel");
  EXPECT_EQ(seen("assets/generated/a.png"), "picture");
  EXPECT_EQ(seen("data/other.lua"), "none");
  EXPECT_TRUE(unmountVersion(edition("corsel")));
  EXPECT_EQ(seen("data/generated/maps.lua"), "package");
  // The edition is no longer mounted, so a second unmount reports false.
  EXPECT_FALSE(unmountVersion(edition("corsel")));
}

TEST_F(Cache, ServesTheActiveEditionsFileWithoutAMount) {
  package.put("module.lua", "return {from = 'package'}");
  EXPECT_EQ(CacheFs::readActive("module.lua").valueOr(""), "return {from = 'package'}");
  // Nothing is mounted here: the active edition's folder in the saves is looked at before the
  // package.
  saves.put("oxa/module.lua", "return {from = 'oxa'}");
  EXPECT_EQ(CacheFs::readActive("module.lua").valueOr(""), "return {from = 'oxa'}");
  EXPECT_EQ(CacheFs::loadActive("module.lua")->get("from"_n).text(), "oxa");
  EXPECT_EQ(CacheFs::loadActive("none.lua").message(), "@none.lua: data source does not exist");
}

TEST_F(Cache, MovesFromTheTopIntoTheFirstEditionsFolderOnce) {
  saves.put("rom-cache.complete", "marker");
  saves.put("data/generated/maps.lua", "maps");
  saves.put("assets/generated/fonts/font.png", "font");
  saves.put("assets/mine.txt", "");
  // The target folder already holds something, and the move must succeed all the same.
  saves.put("oxa/assets/generated/in-the-way.png", "");
  // Mounting the edition sets off the move. The user's own file in assets stays at the top, while
  // the generated trees and the marker go.
  ASSERT_TRUE(mountVersion(edition("oxa")));
  EXPECT_THAT(saves.list(""), ElementsAre("assets", "oxa"));
  EXPECT_THAT(saves.list("assets"), ElementsAre("mine.txt"));
  EXPECT_EQ(seen("oxa/data/generated/maps.lua") + seen("assets/generated/fonts/font.png"), "mapsfont");

  // The edition has a marker by now, so a second one at the top does not replace it.
  saves.put("rom-cache.complete", "later");
  migrateLegacyOxaCache();
  EXPECT_EQ(seen("oxa/rom-cache.complete"), "marker");
}

// An old cache and an offered one.
struct Swap : Cache {
  // Puts both trees in place twice, old and new, each with one file named after its state, so a
  // listing shows which of them is there.
  void offer() {
    for (const std::string tree : {"oxa/data", "oxa/assets"}) {
      saves.put(tree + "/generated/old", "old");
      saves.put(tree + "/generated.new/new", "new");
    }
    saves.put("oxa/rom-cache.complete", "old");
    saves.put("oxa/rom-cache.offered", "new");
  }
  void expectAll(const std::string& which) {
    EXPECT_EQ(seen("oxa/rom-cache.complete"), which);
    for (const char* tree : {"oxa/data/generated", "oxa/assets/generated"})
      EXPECT_THAT(saves.list(tree), ElementsAre(which));
  }
  const EditionRecord& oxa = *GameVersion::info("oxa");
};

// Whenever the power fails, the next start finds the new one.
TEST_F(Swap, GoesOnWhereverItWasCutShort) {
  // The renames of a whole swap in their order. The marker comes last, after both trees are in
  // place.
  const std::vector<std::pair<std::string, std::string>> steps{
      {"data/generated", "data/generated.old"},     {"data/generated.new", "data/generated"},
      {"assets/generated", "assets/generated.old"}, {"assets/generated.new", "assets/generated"},
      {"rom-cache.offered", "rom-cache.complete"},
  };
  saves.put("oxa/mine.sav", "mine");
  // Runs from 0 to 5 renames done. With 1 done, for example, data/generated is missing and its new
  // tree still waits under .new; tidyCaches has to carry on from there.
  for (size_t done = 0; done <= steps.size(); done++) {
    SCOPED_TRACE(done);
    offer();
    for (size_t at = 0; at < done; at++) must(saves.rename("oxa/" + steps[at].first, "oxa/" + steps[at].second));
    tidyCaches();
    expectAll("new");
    EXPECT_EQ(seen("oxa/mine.sav"), "mine");
    // Clears both trees, so that the next round's offer does not mix with what this one left.
    for (const char* tree : {"oxa/data", "oxa/assets"}) std::filesystem::remove_all(saves.pathOf(tree));
  }
}

TEST_F(Swap, ThatIsRefusedLeavesTheOldCacheAsItWas) {
  using std::filesystem::perms;
  // Root is not held back by permission bits, so a test run as root takes on user 65534 for a
  // while. Only the effective user changes, which is why the destructor can change back.
  struct Unprivileged {
    Unprivileged() { EXPECT_EQ(::seteuid(::getuid() ? ::getuid() : 65534), 0); }
    ~Unprivileged() { EXPECT_EQ(::seteuid(::getuid()), 0); }
  };
  offer();
  for (const char* folder : {"", "oxa", "oxa/data"}) std::filesystem::permissions(saves.pathOf(folder), perms::all);
  const std::string locked = saves.pathOf("oxa/assets");
  // The data tree can be renamed but the assets tree cannot, so the refusal may come halfway. Even
  // then both trees and the marker have to be the old ones.
  std::filesystem::permissions(locked, perms::all & ~(perms::owner_write | perms::group_write | perms::others_write));
  {
    const Unprivileged player;
    EXPECT_FALSE(CacheSwap::settle(oxa));
    expectAll("old");
  }
  std::filesystem::permissions(locked, perms::all);
  // The refused offer was kept, so the swap goes through as soon as the folder can be written.
  EXPECT_TRUE(CacheSwap::settle(oxa));
  expectAll("new");
}

TEST_F(Cache, IsClearedWithoutTouchingAnythingElse) {
  fill(saves, "oxa/", edition("oxa"));
  saves.put("oxa/rom-cache.complete", "");
  saves.put("oxa/mine.sav", "");
  package.put("kept/file", "kept");
  // Clearing must remove the link and not go through it into the package.
  ASSERT_EQ(::symlink(package.pathOf("kept").c_str(), saves.pathOf("oxa/data/generated/link").c_str()), 0);
  // A link to nowhere looks absent to a check that follows links, and would then keep its folder
  // from being removed.
  ASSERT_EQ(::symlink("nowhere", saves.pathOf("oxa/assets/generated/broken").c_str()), 0);
  purgeSaveDirCache();
  EXPECT_THAT(saves.list("oxa"), ElementsAre("assets", "data", "mine.sav"));
  EXPECT_THAT(saves.list("oxa/assets"), ElementsAre());
  EXPECT_EQ(seen("kept/file"), "kept");
}

TEST_F(Cache, LendsAFolderForOneCall) {
  TempFolder stray;
  stray.put("mod.lua", "found");
  // The error carries out what the callback saw. It also leaves the call by an exception, after
  // which the folder must be unmounted just the same.
  EXPECT_EQ(raised([&] { withMounted(stray.folder(), "scan", [] { throw Error(seen("scan/mod.lua")); }); }), "found");
  EXPECT_EQ(seen("scan/mod.lua"), "none");
  // The folder is already mounted elsewhere, so the call is refused without running the callback,
  // and the earlier mount must survive.
  ASSERT_TRUE(Files::game().mount(stray.folder(), "", Files::Order::last));
  EXPECT_FALSE(withMounted(stray.folder(), "scan", [] { FAIL(); }));
  EXPECT_EQ(seen("mod.lua"), "found");
}

}  // namespace
}  // namespace kirvane
