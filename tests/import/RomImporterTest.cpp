#include "import/RomImporter.h"

#include <gmock/gmock.h>

#include "base/text/Format.h"
#include "host/Sha1.h"
#include "import/CacheContract.h"
#include "import/ExtractJob.h"
#include "import/Rom.h"
#include "import/RomManifest.h"
#include "support/Practice.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using State = RomImporter::WorkState;
using testing::StartsWith;

struct Importing : testing::Test {
  Importing() {
    DiskFiles built(practice::packageFolder());
    for (const std::string& name : built.list("tools")) package.put("tools/" + name, *built.read("tools/" + name));
    EXPECT_TRUE(GameVersion::readRevisions(package));
  }
  const RomImporter::Card& import(const std::string& bytes) {
    importer.startData(bytes, "dump.gb");
    importer.finish();
    return importer.card();
  }
  // As the build's import has left it.
  void importEarlier(const std::string& path = "oxa") {
    DiskFiles cache(practice::cacheFolder());
    if (const auto bytes = cache.read(path)) return files.saves.put(path, *bytes);
    for (const std::string& name : cache.list(path)) importEarlier(path + "/" + name);
  }
  void expectSameAsBuilt(const std::string& path) {
    DiskFiles cache(practice::cacheFolder());
    EXPECT_TRUE(files.saves.read(path).valueOr("") == cache.read(path).valueOr("")) << path;
    EXPECT_EQ(files.saves.list(path), cache.list(path));
    for (const std::string& name : cache.list(path)) expectSameAsBuilt(path + "/" + name);
  }
  std::string manifestWith(const std::string& old, const std::string& replacement, const char* edition = "oxa") {
    std::string text = *DiskFiles(practice::packageFolder()).read(GameVersion::info(edition)->manifest);
    return text.replace(text.find(old), old.size(), replacement);
  }

  const EditionRecord& oxa = *GameVersion::info("oxa");
  TempFolder package;
  TempGameFiles files{package.folder()};
  RomImporter importer;
};

TEST_F(Importing, ReplacesTheOldCacheWithTheSameBytesWithAndWithoutAThread) {
  for (const char* noThread : {"0", "1"}) {
    const TempVariable chosen("OSTREVAN_NO_THREAD", noThread);
    files.saves.put("oxa/data/generated/stale.lua", "");
    files.saves.put("dump.gb", practice::cartridge());
    int completions = 0;
    importer.onComplete = [&](const EditionRecord& edition) { completions += RomImporter::isReady(edition); };
    importer.startPath(files.saves.pathOf("dump.gb"));
    importer.startData("ignored while it works");
    EXPECT_EQ(importer.card().status, "Preparing private game data");
    EXPECT_EQ(importer.card().detail, "dump.gb");
    EXPECT_FALSE(RomImporter::isReady(oxa));
    importer.finish();
    EXPECT_EQ(importer.card().detail, "Starting Kirvane Oxa...");
    EXPECT_EQ(completions, 1);
    expectSameAsBuilt("oxa");
  }
}

// The build has imported them on a thread.
TEST_F(Importing, GivesTheSecondGenerationsBytesWithoutAThreadTooAndDropsNothing) {
  const TempVariable noThread("OSTREVAN_NO_THREAD", "1"), tracing("OSTREVAN_IMPORT_TRACE", "1");
  for (const std::string edition : {"orvo", "nuvrin", "belmire"}) {
    testing::internal::CaptureStdout();
    import(practice::cartridge(edition));
    const std::string trace = testing::internal::GetCapturedStdout();
    EXPECT_THAT(trace, StartsWith("[orvo import] 1/27 Game constants\n[orvo import] 2/27 Fonts\n"));
    EXPECT_THAT(trace, testing::EndsWith("[orvo import] 27/27 Remaining data (stubs)\n"));
    EXPECT_EQ(trace.find(": "), trace.npos) << trace;
    EXPECT_TRUE(RomImporter::isReady(*GameVersion::info(edition)));
    expectSameAsBuilt(edition);
  }
}

TEST_F(Importing, LeavesNoMarkerAfterAWrongManifestOfTheSecondGeneration) {
  const EditionRecord& orvo = *GameVersion::info("orvo");
  struct Case {
    const char *old, *replacement, *message;
  };
  for (const Case& c : {
           Case{R"("MapGroupPointers")", R"("Other")", "required symbol is missing: MapGroupPointers"},
           Case{R"("tilesetOrder")", R"("other")", "ROM import metadata lacks tilesetOrder"},
           Case{R"("mapOrder")", R"("other")", "ROM import metadata lacks mapOrder"},
           Case{R"("spriteOrder")", R"("other")", "ROM import metadata lacks spriteOrder"},
           Case{R"("speciesOrder")", R"("other")", "ROM import metadata lacks speciesOrder"},
           Case{R"("moveOrder")", R"("other")", "ROM import metadata lacks moveOrder"},
           Case{R"("trainerClassOrder")", R"("other")", "ROM import metadata lacks trainerClassOrder"},
           Case{R"("ARDMOOR_GYM":{"group":2,"height":)", R"("ARDMOOR_GYM":{"group":2,"height":1)",
                "ARDMOOR_GYM: attributes dims mismatch manifest"},
       }) {
    package.put(orvo.manifest, manifestWith(c.old, c.replacement, "orvo"));
    files.saves.put("orvo/rom-cache.complete", CacheContract::markerFor(orvo, orvo.sha1()));
    EXPECT_EQ(import(practice::cartridge("orvo")).detail, c.message);
    EXPECT_FALSE(CacheContract::readMarker(orvo));
  }
}

TEST_F(Importing, KnowsASecondRevisionByItsHash) {
  const EditionRecord& belmire = *GameVersion::info("belmire");
  const Table manifest = RomManifest::decode(belmire), before = manifest.table("symbols"_n).table("Moves"_n);
  constexpr RomPlace AFTER{0x7F, Rom::BANK_SIZE};
  std::string later = practice::cartridge("belmire");
  const auto moves = later.begin() + Rom::offset({before.get(1).integer(), before.get(2).integer()});
  const int length = 7 * manifest.table("constants"_n).table("moveOrder"_n).length();
  std::swap_ranges(moves, moves + length, later.begin() + Rom::offset(AFTER));
  package.put(belmire.manifest, manifestWith("\"symbols\"",
                                             formatText(R"("symbolRevisions": {"%s": {"Moves": [%d, %d]}}, "symbols")",
                                                        sha1(later), AFTER.bank, AFTER.address),
                                             "belmire"));
  package.put(GameVersion::REVISIONS_FILE,
              *package.read(GameVersion::REVISIONS_FILE) + sha1(later) + " belmire later\n");
  ASSERT_TRUE(GameVersion::readRevisions(package));
  EXPECT_EQ(import(later).detail, "Starting Kirvane Belmire...");
  EXPECT_EQ(*CacheContract::readMarker(belmire), CacheContract::markerFor(belmire, sha1(later)));
  expectSameAsBuilt("belmire/data");
}

TEST_F(Importing, RefusesOtherFilesAndLeavesAnEarlierImportPlayable) {
  importEarlier();
  std::string changed = practice::cartridge();
  changed[0x5000] ^= 1;
  EXPECT_EQ(import(changed).detail, "Unsupported ROM (SHA-1 " + sha1(changed) +
                                        "). This needs a clean US Kirvane Oxa, Tulm, Corsel, Orvo, Nuvrin, or Belmire "
                                        "dump; patched, trimmed or \"fixed\" dumps (tagged [b] or [BF]) never verify.");
  EXPECT_EQ(import(changed.substr(0, 524288)).detail,
            "Expected a 1 MiB Game Boy ROM (Oxa/Tulm/Corsel) or a 2 MiB Game Boy Color ROM (Orvo/Nuvrin/Belmire); this "
            "file is 0.50 MiB.");
  importer.startPath(package.pathOf("missing.gb"));
  EXPECT_THAT(importer.card().detail, StartsWith("Could not read the selected file: "));
  EXPECT_EQ(importer.card().workState, State::error);

  RomImporter starter({GameVersion::info("tulm"), GameVersion::info("orvo")});
  starter.startData(practice::cartridge());
  EXPECT_EQ(starter.card().detail, "This Quenvik Vardel starter accepts only a clean US Kirvane Tulm or Orvo ROM.");
  EXPECT_EQ(starter.card().edition->id, "tulm");
  EXPECT_TRUE(RomImporter::isReady(oxa));
  expectSameAsBuilt("oxa");
}

TEST_F(Importing, LeavesNoMarkerAfterAWrongManifest) {
  for (const auto& [manifest, message] : std::vector<std::pair<std::string, std::string>>{
           {"{\"symbols\": ", "ROM import metadata is invalid: "},
           {manifestWith(oxa.sha1(), std::string(40, '0')), "ROM import metadata version mismatch"},
           {manifestWith("\"MoveNames\"", "\"Other\""), "required symbol is missing: MoveNames"}}) {
    SCOPED_TRACE(message);
    files.saves.put("oxa/rom-cache.complete", CacheContract::markerFor(oxa, oxa.sha1()));
    package.put(oxa.manifest, manifest);
    EXPECT_THAT(import(practice::cartridge()).detail, StartsWith(message));
    EXPECT_EQ(importer.card().workState, State::error);
    EXPECT_FALSE(CacheContract::readMarker(oxa));
  }
  ASSERT_TRUE(package.remove(oxa.manifest));
  EXPECT_THAT(import(practice::cartridge()).detail, StartsWith("ROM import metadata is missing: "));
}

TEST_F(Importing, NamesTheRequiredFileThatTheExtractionDidNotWrite) {
  package.put(oxa.manifest, manifestWith("move_anim_1.png", "elsewhere.png"));
  EXPECT_EQ(
      import(practice::cartridge()).detail,
      "could not finish the private cache: cache is incomplete; missing assets/generated/battle/anims/move_anim_1.png");
  EXPECT_FALSE(RomImporter::isReady(oxa));
}

TEST_F(Importing, CanBeGivenUpHalfway) {
  for (const char* noThread : {"0", "1"}) {
    const TempVariable chosen("OSTREVAN_NO_THREAD", noThread);
    RomImporter dropped;
    dropped.startData(practice::cartridge());
    dropped.update();
  }
  EXPECT_FALSE(RomImporter::isReady(oxa));
}

TEST(ProgressLimit, DropsQuickReportsButNoNewCaption) {
  ProgressLimit limit;
  EXPECT_TRUE(limit.passes("Maps", 0));
  EXPECT_FALSE(limit.passes("Maps", 0.04));
  EXPECT_TRUE(limit.passes("Maps", 0.06));
  EXPECT_TRUE(limit.passes("Fonts", 0.07));
}

TEST(PracticeDataset, FindsEveryGeneratedFileThatItNames) {
  int named = 0;
  const std::function<void(const Table&)> walk = [&](const Table& record) {
    for (const auto& [key, value] : record.entries()) {
      walk(Table(value));
      // The professor's back is a default for the one edition that has it.
      if (!value.text().starts_with("assets/generated/") || key.text() == "tobrinBack") continue;
      EXPECT_TRUE(Files::game().info(value.text())) << value.text();
      named++;
    }
  };
  walk(practice::dataset());
  EXPECT_GT(named, 50);
}

}  // namespace
}  // namespace kirvane
