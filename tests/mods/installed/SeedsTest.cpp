/*
 * Starts releases that ship a packed mod and follows it through mounting, updating, removal and
 * the clearing of an older unpacked copy. start packs the seed and refills the shared BundledMods;
 * mountAvailable then mounts what it can and sorts the ids into a report. Options and save folder
 * last through a test, so each further start acts like the next launch of the program. Listing the
 * mods also mounts a waiting seed, which is why some tests never call mountAvailable themselves.
 */
#include "core/Assets.h"
#include "hooks/Runtime.h"
#include "mods/installed/Shelf.h"
#include "mods/loader/Loader.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Seeds : public Shelf {
 protected:
  // A new start of a release with this seed.
  BundledMods& start(const std::string& version = "1.0.0", std::optional<LegacyShadow> shadow = {}) {
    // The seed of the previous start has to be unmounted before its archive may be rewritten and
    // the object that knows about it is overwritten.
    must(seeds.unmount("s"));
    const ShippedSeed seed{"s", version};
    machine.put(
        "game/package/" + seed.archive(),
        zipOf({{"Seed/manifest.json", manifest("s", R"("version": ")" + version + "\"")}, {"Seed/main.lua", ""}}));
    // seeds refers to the shipped() object, so this assignment changes what the launcher itself
    // uses. No archive is made for absent, which therefore has to turn up as missing.
    return seeds = BundledMods({seed, {"absent", "1"}}, std::move(shadow));
  }
  std::string standing() {
    const auto rows = LauncherMods::list();
    return rows.empty() ? "none" : rows[0].manifest.version + (rows[0].enabled ? " on" : " off");
  }
  BundledMods& seeds = BundledMods::shipped();
};

TEST_F(Seeds, ComeSwitchedOffAndKeepThePlayersSwitchThroughAnUpdate) {
  store("{modProfiles = {{name = 'A'}, {name = 'B', enabled = {s = true}}}}");
  const SeedMountReport first = start().mountAvailable();
  EXPECT_THAT(first.mounted, ElementsAre("s"));
  EXPECT_THAT(first.missing, ElementsAre("absent"));
  // Profile A had no word on s and gets an explicit off, so that applying it later can't switch
  // the new mod on. B's own choice stays.
  EXPECT_EQ(stored("modProfiles"_n),
            spelled(literal("{{name = 'A', enabled = {s = false}}, {name = 'B', enabled = {s = true}}}")));
  EXPECT_EQ(standing(), "1.0.0 off");
  EXPECT_THAT(saves().list(""), IsEmpty());

  ASSERT_TRUE(LauncherMods::setEnabled("s", true));
  // A repeated start of the same version must need no write, so it succeeds even though saving is
  // impossible.
  optionsDisk.savesLeft = 0;
  EXPECT_THAT(start().mountAvailable().failed, IsEmpty());
  optionsDisk.savesLeft = -1;
  start("2.0.0");
  EXPECT_EQ(standing(), "2.0.0 on");
}

TEST_F(Seeds, AreNeverSeenUnlessTheDiskSaysOffAndComeThroughAtTheNextTry) {
  const char* const failures[] = {"could not persist mount fence: ", "could not persist mounted ledger: ",
                                  "mounted safely but could not restore the previous enable state: "};
  start().mountAvailable();
  ASSERT_TRUE(LauncherMods::setEnabled("s", true));
  // An update saves the options three times: a fence with the mod off, the ledger, then the former
  // switch. With savesLeft at 0, 1 or 2 the first, second or third save fails, and only after the
  // third is the mod mounted. Each round uses a new version because an unchanged one would save
  // nothing.
  for (int writes = 0; writes < 3; writes++) {
    const std::string version = "2.0." + std::to_string(writes);
    optionsDisk.savesLeft = writes;
    const SeedMountReport report = start(version).mountAvailable();
    ASSERT_EQ(report.failed.size(), 1);
    EXPECT_THAT(report.failed[0].error, testing::StartsWith(failures[writes]));
    EXPECT_EQ(seeds.isMounted("s"), writes == 2);
    optionsDisk.savesLeft = -1;
    // With saving possible again, listing finishes the job and the player's switch is back on.
    EXPECT_EQ(standing(), version + " on");
  }
}

TEST_F(Seeds, AreReviewedOnlyWhileNothingOfThePlayersLiesOverThem) {
  // Loads the mods as reviewedOnly and counts them, then resets the hooks and asset loader so that
  // nothing of the load remains for the next one.
  const auto runsOnline = [] {
    Loader loader({.reviewedOnly = true});
    loader.load(Table::make());
    Runtime::reset();
    Assets::installLoader();
    return loader.loaded().size();
  };
  put("own");
  saves().put("mods/own/main.lua", "");
  start().mountAvailable();
  ASSERT_TRUE(LauncherMods::setEnabled("s", true));
  // The one mod loaded is the seed; own is enabled too but isn't reviewed.
  EXPECT_EQ(runsOnline(), 1);
  // This path matches Seed/main.lua in the archive, so the player's file now lies over the shipped
  // one and the seed loses its reviewed standing.
  saves().put("mods/Seed/main.lua", "-- put there later");
  EXPECT_FALSE(seeds.isReviewedSource("s"));
  EXPECT_EQ(runsOnline(), 0);
}

TEST_F(Seeds, GiveWayToACopyThatWasThereFirst) {
  saves().put("mods/mine/manifest.json", manifest("s", R"("version": "0.5")"));
  EXPECT_THAT(start().mountAvailable().existing, ElementsAre("s"));
  EXPECT_EQ(standing(), "0.5 on");
  EXPECT_FALSE(seeds.upstreamUpdateError(OptionsFile().load(), "s"));
}

TEST_F(Seeds, StayAwayOnceRemovedAndTakeNoUpstreamUpdate) {
  start();
  ASSERT_TRUE(LauncherMods::uninstall("s"));
  // The removal is remembered by id, not by version, so a newer release doesn't bring the mod
  // back.
  EXPECT_THAT(start("2.0.0").mountAvailable().removed, ElementsAre("s"));
  EXPECT_EQ(standing(), "none");

  saves().put("download.zip", zipOf({{"manifest.json", manifest("s")}}));
  EXPECT_THAT(LauncherMods::installDownloadedZip("s", "download.zip").message(),
              HasSubstr("automatic upstream updates are blocked"));
  // The download is deleted even though its install was refused.
  EXPECT_FALSE(saves().info("download.zip"));
  const Options options = OptionsFile().load();
  // Only the first call changes something: the second finds s marked already, and own isn't a
  // seed.
  EXPECT_TRUE(seeds.markRemoved(options, "s") && !seeds.markRemoved(options, "s") &&
              !seeds.markRemoved(options, "own"));
}

TEST_F(Seeds, MoveAsideExactlyTheTreeThatAnOlderBuildWrote) {
  const LegacyShadow shadow{{"w", "0.1"}, {"s", "0.2"}, "main.lua",
                            "lib",        {"a.lua"},    {"b.lua"},
                            "ledger",     "state",      {{"main.lua", "patched"}}};
  store(R"({bundledModSeeds = {
    w = {managed = true, lazy = true, installed = true, version = '0.1', archive = 'bundled-mods/w-0.1.zip'},
    s = {managed = true, lazy = true, installed = true, version = '0.2', archive = 'bundled-mods/s-0.2.zip'}}})");
  // ledger here holds the options text, which each pass restores; the file named ledger in the
  // tree below is another thing.
  const std::string ledger = *optionsDisk.read("options.lua"), backup = "legacy-mod-backups/w-0.1/s-0.2-shadow";
  const Contents tree{{"mods/s/main.lua", "is patched"},
                      {"mods/s/lib/a.lua", ""},
                      {"mods/s/lib/b.lua", ""},
                      {"ledger", "mods/s/lib/a.lua\n"},
                      {"state", "0.2"}};
  // Every pass rebuilds the same starting point. The differences are written after the tree, so
  // they replace a file of the same path or add a new one.
  const auto pass = [&](const Contents& differences) {
    for (const std::string& name : saves().list("")) std::filesystem::remove_all(saves().pathOf(name));
    for (const Contents& part : {tree, differences})
      for (const auto& [path, bytes] : part) saves().put(path, bytes);
    must(optionsDisk.write("options.lua", ledger));
    return start("1.0.0", shadow).mountAvailable();
  };
  // One changed or added file is enough to make the tree the player's, and then nothing of it is
  // moved.
  for (const char* changed : {"mods/s/main.lua", "mods/s/own.lua", "mods/s/lib/own.lua", "ledger", "state"})
    EXPECT_THAT(pass({{changed, "the player's"}}).quarantined, IsEmpty()) << changed;

  // A backup folder that is already occupied is not merged into. The move fails, and the seed
  // stays unmounted while the old tree is in the way.
  EXPECT_THAT(pass({{backup + "/x", ""}}).failed.at(0).error, HasSubstr("is there already"));
  EXPECT_FALSE(seeds.isMounted("s"));

  // The untouched tree moves to the backup with its contents kept, and since nothing lies over the
  // seed any more, it counts as reviewed.
  EXPECT_EQ(pass({}).quarantined.at(0).to, backup);
  EXPECT_EQ(saves().read(backup + "/main.lua").valueOr(""), "is patched");
  EXPECT_TRUE(seeds.isReviewedSource("s"));
}

}  // namespace
}  // namespace kirvane
