/*
 * Installs, replaces and removes mod archives in temporary folders and compares the resulting file
 * trees with the expected ones. The same helper yields a release as zip entries and as an unpacked
 * tree, so both sides of a comparison have one source. Files under baseroms/ stand for what the
 * player added and have to survive a replacement. Later tests hand ModSwap a ModHome of their own,
 * which stops, falsifies or interrupts the file operations on their way to the disk.
 */
#include <thread>

#include "mods/installed/Shelf.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Installs : public Shelf {
 protected:
  // The version is in the text of main.lua and also in a file name under art/. A leftover of
  // release 1 thus shows as an extra path, art/1.txt, even if every file of release 2 was written.
  static std::vector<ZipEntry> release(const std::string& version, const std::string& root = "pack/") {
    return {{root + "manifest.json", manifest("m", R"("version": ")" + version + "\"")},
            {root + "main.lua", "-- " + version},
            {root + "art/" + version + ".txt", ""}};
  }
  static Contents unpacked(const std::string& version, const std::string& folder = "m/") {
    Contents all;
    for (const ZipEntry& entry : release(version, folder)) all[entry.name] = entry.bytes;
    return all;
  }
  // The archive has one fixed path, so each call overwrites the one before.
  std::string archive(const std::vector<ZipEntry>& entries) {
    machine.put("picked.zip", zipOf(entries));
    return machine.pathOf("picked.zip");
  }
  void lay(const Contents& contents, TempFolder& where, const std::string& folder) {
    for (const auto& [path, bytes] : contents) where.put(folder + "/" + path, bytes);
  }
  // The second file lies in a subfolder and has a name starting with a dot, so a copy that skips
  // either kind is noticed.
  static Contents withImports(Contents contents, const std::string& folder = "m/") {
    contents.insert({{folder + "baseroms/a.gb", "the player's"}, {folder + "baseroms/deep/.note", "also theirs"}});
    return contents;
  }
  Contents mods() { return contentsOf(saves().pathOf("mods")); }
};

TEST_F(Installs, TakeTheOneModOfAnArchiveWhereverItsRootIs) {
  ASSERT_TRUE(LauncherMods::installZip(archive(release("1", ""))));
  EXPECT_EQ(mods(), unpacked("1"));
  EXPECT_EQ(LauncherMods::installZip(archive(release("2"))).message(), "a mod named 'm' is already installed");

  // Loose top-level entries must not count as a second mod folder, and an empty baseroms/ folder
  // is accepted although files in it would be refused.
  auto cluttered = release("2");
  cluttered.insert(cluttered.end(), {{"README", ""}, {"__SYSTEM/x", ""}, {"pack/baseroms/", ""}});
  saves().put("download.zip", zipOf(cluttered));
  store("{mods = {m = false}}");
  EXPECT_EQ(LauncherMods::installDownloadedZip("m", "download.zip", "2").valueOr(""), "2");
  EXPECT_EQ(mods(), unpacked("2"));
  // The downloaded archive lay in the save folder, so finding mods alone there means the install
  // removed it. The mod also stays switched off through the update.
  EXPECT_THAT(saves().list(""), ElementsAre("mods"));
  EXPECT_FALSE(LauncherMods::list()[0].enabled);
}

TEST_F(Installs, RefuseAnUnsoundArchiveBeforeAnyFileChanges) {
  // The snapshot covers the whole save folder, not just mods, so work files left behind by a
  // refused install would also make a case fail.
  lay(withImports(unpacked("1")), saves(), "mods");
  const Contents before = contentsOf(saves().folder());
  const auto with = [](std::vector<ZipEntry> more) {
    for (const ZipEntry& entry : release("2")) more.push_back(entry);
    return zipOf(more);
  };
  std::string deep = "pack/";
  for (int level = 0; level < 40; level++) deep += "d/";
  // The text is found and changed inside the finished archive. Swapping two letters for two others
  // keeps every offset and length valid, so the entry differs from its recorded checksum and
  // nothing else is wrong with it.
  std::string torn = with({{"pack/page", "as it was written"}});
  torn.replace(torn.find("as it was"), 2, "is");
  // Each archive breaks one rule. Cutting at 200 bytes loses the directory that a zip keeps at its
  // end. Links are refused even when they point inside the mod. The two entries claiming
  // 0xF0000000 bytes come to about 8 GB together while holding nothing, so the claimed sizes
  // decide. pack/short claims 1,048,576 bytes but has none to read.
  const std::pair<std::string, const char*> cases[] = {
      {"PK\3", "not a zip file: picked.zip (need a real .zip; skip Mac ._ files from MTP)"},
      {with({}).substr(0, 200), "that .zip could not be opened"},
      {zipOf({{"a/main.lua", ""}}), "no manifest.json found in the .zip"},
      {with({{"other/manifest.json", manifest("o")}}), "the .zip must contain a single mod folder"},
      {zipOf({{"manifest.json", "{}"}}), "invalid mod manifest: manifest id must"},
      {zipOf({{"manifest.json", manifest("o")}}), "zip is for 'o', expected 'm'"},
      {zipOf(release("3")), "zip is version '3', expected '2'"},
      {with({{"pack/baseroms/a.gb", "x"}}), "mod archives must not include user-supplied baseroms/ files"},
      {with({{"../escaped", "x"}}), "outside the mod's folder"},
      {with({{"pack/../../escaped", "x"}}), "outside the mod's folder"},
      {with({{"pack/home", "/etc", true}}), R"("home" is a link)"},
      {with({{"pack/again.lua", "main.lua", true}}), R"("again.lua" is a link)"},
      {with({{"pack/a", "", false, 0xF0000000}, {"pack/b", "", false, 0xF0000000}}), "too large when it is unpacked"},
      {with({{deep + "x", ""}}), "nested too deeply"},
      {with({{"pack/short", "", false, 1 << 20}}), "pack/short can't be read"},
      {torn, "pack/page isn't what it should be"},
  };
  for (const auto& [bytes, reason] : cases) {
    machine.put("picked.zip", bytes);
    // The options allow replacing and name the id and version expected, so a refusal can't come
    // from the mod being installed already.
    const auto done = LauncherMods::installZip(machine.pathOf("picked.zip"), {true, "m", "2"});
    EXPECT_THAT(done.message(), HasSubstr(reason));
    EXPECT_EQ(contentsOf(saves().folder()), before) << reason;
  }
  EXPECT_EQ(LauncherMods::installZip("gone.zip").message(), "could not open gone.zip");
}

TEST_F(Installs, GatherThePlayersFilesFromEveryOldTreeAndSpareOtherMods) {
  // Three places hold player files. by-hand has both, mods/m has another a.gb and no manifest, and
  // the recovery folder has another .note. The result takes a.gb from by-hand and .note from the
  // recovery folder, and all of it ends up in mods/m.
  lay(withImports(unpacked("1", "by-hand/"), "by-hand/"), saves(), "mods");
  saves().put("mods/m/baseroms/a.gb", "a later copy");
  saves().put("imports/baseroms-recovery/m/deep/.note", "recovered");
  ASSERT_TRUE(LauncherMods::installZip(archive(release("2")), {.replace = true}));
  Contents expected = withImports(unpacked("2"));
  expected["m/baseroms/deep/.note"] = "recovered";
  EXPECT_EQ(mods(), expected);
  EXPECT_FALSE(saves().info("imports/baseroms-recovery/m"));

  // The manifest decides whose folder it is, not the folder's name. With lodger inside mods/m, an
  // install of m refuses to overwrite it and an uninstall finds no m.
  saves().put("mods/m/manifest.json", manifest("lodger"));
  EXPECT_EQ(LauncherMods::installZip(archive(release("2"))).message(), "the folder mods/m holds another mod, 'lodger'");
  EXPECT_EQ(LauncherMods::uninstall("m").message(), "mod 'm' is not installed");
}

TEST_F(Installs, LeaveWhatALinkLeadsToWhole) {
  const Contents authors = withImports(unpacked("1", ""), "");
  lay(authors, machine, "work");
  // The mod is reached through a directory link into a work folder outside the saves. Replacing it
  // has to copy the player files through the link, then drop the link itself without touching its
  // target.
  const auto link = [&] {
    must(saves().createFolder("mods"));
    std::filesystem::create_directory_symlink(machine.pathOf("work"), saves().pathOf("mods/linked"));
  };
  link();
  ASSERT_TRUE(LauncherMods::installZip(archive(release("2")), {.replace = true}));
  EXPECT_EQ(mods(), withImports(unpacked("2")));
  EXPECT_THAT(saves().list("mods"), ElementsAre("m"));
  // The install took the link away, so it is made again. Now mods/m and the link both hold mod m,
  // and uninstall has to clear both.
  link();
  ASSERT_TRUE(LauncherMods::uninstall("m"));
  EXPECT_THAT(saves().list("mods"), IsEmpty());
  EXPECT_EQ(contentsOf(machine.pathOf("work")), authors);
}

TEST_F(Installs, IntoAPortableFolderTakeTheOlderCopyOutOfTheSaveFolder) {
  lay(withImports(unpacked("1")), saves(), "mods");
  ModHome portable(machine.pathOf("game")), older(saves().folder());
  // The swap gets two homes: the new copy goes into the first, while the older home gives up its
  // copy and its player files.
  ASSERT_TRUE(LauncherMods::installZip(archive(release("2")), {.replace = true}, ModSwap(portable, &older)));
  EXPECT_EQ(contentsOf(machine.pathOf("game/mods")), withImports(unpacked("2")));
  EXPECT_THAT(mods(), IsEmpty());
}

// After so many changes the power is cut; or the disk is full, on which names can still be changed.
class FailingHome : public ModHome {
 public:
  struct PowerCut {};
  FailingHome(const std::string& folder, int steps, bool fills) : ModHome(folder), steps_(steps), fills_(fills) {}
  bool failed() const { return steps_ < 0; }

  // Opening a file counts as one change; what is then written through the returned writer isn't
  // counted.
  Result<std::unique_ptr<FileWriter>> openWrite(const std::string& path) override {
    return step() ? ModHome::openWrite(path) : Failure{"disk full"};
  }
  Result<void> createFolder(const std::string& path) override {
    return step() ? ModHome::createFolder(path) : Failure{"disk full"};
  }
  // The comma drops the result of step on purpose: a full disk still allows moves and removals, so
  // here step merely counts, or throws for a power cut.
  Result<void> move(const std::string& from, const std::string& to) override { return step(), ModHome::move(from, to); }
  Result<void> remove(const std::string& path) override { return step(), ModHome::remove(path); }

 private:
  // With steps_ at 2, two changes pass and the third takes the counter to -1. It stays negative
  // from then on, so a full disk stays full for every later write.
  bool step() {
    if (--steps_ < 0 && !fills_) throw PowerCut{};
    return !failed();
  }
  int steps_;
  bool fills_;
};

TEST_F(Installs, LeaveTheOldModOrTheNewWheneverPowerOrDiskGiveOut) {
  const std::string zip = archive(release("2"));
  const Contents old = withImports(unpacked("1", "by-hand/"), "by-hand/"), fresh = withImports(unpacked("2"));
  for (const bool fills : {false, true}) {
    std::set<Contents> outcomes;
    // Each round allows one more change than the last, which puts the failure at every point of
    // the install in turn. The loop ends with the first round that finishes without reaching its
    // limit.
    for (int steps = 0;; steps++) {
      std::filesystem::remove_all(saves().pathOf("mods"));
      lay(old, saves(), "mods");
      FailingHome home(saves().folder(), steps, fills);
      try {
        const bool done = static_cast<bool>(LauncherMods::installZip(zip, {.replace = true}, ModSwap(home)));
        // This is checked just when installZip returns. After a power cut the tree may be halfway,
        // so it is compared only after discover has run.
        EXPECT_EQ(mods(), done ? fresh : old) << steps;
      } catch (const FailingHome::PowerCut&) {
      }
      // Whatever a cut left behind must be sorted out by the time discover returns: one mod, and
      // no work folders beside mods.
      EXPECT_EQ(LauncherMods::discover().size(), 1) << steps;
      EXPECT_THAT(saves().list(""), ElementsAre("mods")) << steps;
      outcomes.insert(mods());
      if (!home.failed()) break;
    }
    // Comparing the set for equality shows two things: no mixed tree ever remained, and both the
    // old and the new mod really occurred as outcomes.
    EXPECT_EQ(outcomes, (std::set{old, fresh}));
  }
}

TEST_F(Installs, AreLeftToThemselvesByAWindowThatOpensMeanwhile) {
  struct : ModHome {
    using ModHome::ModHome;
    Result<std::unique_ptr<FileWriter>> openWrite(const std::string& path) override {
      // The temporary jthread is joined at the end of this statement, so a complete settle, as
      // from a second window, runs before every file is opened. If it took the unfinished install
      // for a wreck and cleared it, the final tree would fall short.
      std::jthread([this] {
        ModHome same(folder());
        ModSwap(same).settle();
      });
      return ModHome::openWrite(path);
    }
  } home(saves().folder());
  ASSERT_TRUE(LauncherMods::installZip(archive(release("1")), {}, ModSwap(home)));
  EXPECT_EQ(mods(), unpacked("1"));
}

TEST_F(Installs, AreUndoneOnlyOnceTheModIsOffOnTheDisk) {
  lay(withImports(unpacked("1")), saves(), "mods");
  lay(unpacked("0", "by-hand/"), saves(), "mods");
  store("{mods = {other = true}, modsByVersion = {oxa = {m = true}}, modOptions = {m = {k = 1}}}");
  EXPECT_EQ(LauncherMods::uninstall("..").message(), "invalid mod id");
  // With no save left the disabled state can't be stored, and uninstall must stop before deleting:
  // both folders holding m are still there.
  optionsDisk.savesLeft = 0;
  EXPECT_THAT(LauncherMods::uninstall("m").message(),
              HasSubstr("could not persist disabled state; mod was not deleted: "));
  EXPECT_EQ(saves().list("mods").size(), 2);

  optionsDisk.savesLeft = -1;
  // This home reports success but removes nothing, so uninstall has to look at the folder itself
  // to notice that the mod is still present.
  struct : ModHome {
    using ModHome::ModHome;
    Result<void> remove(const std::string&) override { return {}; }
  } liar(saves().folder());
  EXPECT_EQ(LauncherMods::uninstall("m", ModSwap(liar)).message(),
            "could not completely delete mod 'm'; it remains disabled");
  EXPECT_FALSE(LauncherMods::list("oxa")[0].enabled);

  ASSERT_TRUE(LauncherMods::uninstall("m"));
  EXPECT_THAT(saves().list("mods"), IsEmpty());
  // Removing m clears its switches, general and per version, but leaves the other mod's switch and
  // m's own option values.
  EXPECT_EQ(stored("mods"_n), spelled(literal("{other = true}")));
  EXPECT_THAT(stored("modsByVersion"_n), testing::Not(HasSubstr("{m =")));
  EXPECT_EQ(stored("modOptions"_n), spelled(literal("{m = {k = 1}}")));
}

// Of the three folders beside the game one is a stray: had is installed already, even though in
// another version, and linked is a symbolic link.
TEST_F(Installs, AdoptWhatWasUnpackedBesideTheGameOnce) {
  put("had");
  const Contents stray = withImports(unpacked("1", "x/"), "x/");
  lay(stray, machine, "game/mods");
  machine.put("game/mods/had/manifest.json", manifest("had", R"("version": "2")"));
  machine.put("work/manifest.json", manifest("linked"));
  std::filesystem::create_directory_symlink(machine.pathOf("work"), machine.pathOf("game/mods/linked"));
  const auto found = LauncherMods::strays();
  ASSERT_EQ(found.size(), 1);
  EXPECT_EQ(found[0].name + " in " + found[0].folder, "Mod m in " + machine.pathOf("game"));
  EXPECT_FALSE(LauncherMods::isInstalled("m"));

  EXPECT_EQ(LauncherMods::adoptStrays().at(0).err, "");
  // The mod is copied to a folder named after its id, m instead of x, and the original stays. The
  // second call finds nothing because m is now installed.
  EXPECT_EQ(contentsOf(saves().pathOf("mods/m")), contentsOf(machine.pathOf("game/mods/x")));
  EXPECT_THAT(LauncherMods::adoptStrays(), IsEmpty());
}

}  // namespace
}  // namespace kirvane
