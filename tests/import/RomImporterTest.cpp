/*
 * Runs whole imports of practice cartridges against temporary folders and compares what they
 * write, byte for byte, with the cache that the build's import has left. The fixture fills a
 * package folder with copies of the tools, so a test can damage a manifest or the revision rows
 * there while the practice package stays whole. An import begins with startData or startPath, is
 * carried on by update or finish, and leaves its outcome in the card, which the tests read
 * together with the log. Where an import is refused or fails, the tests also look at the earlier
 * cache, which has to stay playable. The last two tests need no fixture: they check the limit on
 * progress reports and the file names in the practice dataset.
 */
#include "import/RomImporter.h"

#include <gmock/gmock.h>

#include <sstream>

#include "base/Logger.h"
#include "base/text/Format.h"
#include "base/text/Json.h"
#include "host/Clock.h"
#include "host/FolderLock.h"
#include "host/Sha1.h"
#include "import/CacheContract.h"
#include "import/ExtractJob.h"
#include "import/KnownNames.h"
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
    // An entry under tools that gives no bytes is passed over.
    for (const std::string& name : built.list("tools"))
      if (const auto bytes = built.read("tools/" + name)) package.put("tools/" + name, *bytes);
    // The revisions are state that all tests share, and one test below reads changed rows into it.
    // Reading the fresh copy here gives each test the package's own rows again. It is an EXPECT
    // because a constructor cannot hold an ASSERT, which returns.
    EXPECT_TRUE(GameVersion::readRevisions(package));
  }
  // finish carries the work to its end, on a thread or not, so the card that comes back shows the
  // outcome and not a stage under way.
  const RomImporter::Card& import(const std::string& bytes) {
    importer.startData(bytes, "dump.gb");
    importer.finish();
    return importer.card();
  }
  // As the build's import has left it.
  void importEarlier(const std::string& path = "oxa") {
    // Reading is tried first: a path that gives bytes is a file and ends the branch, while any
    // other path is taken for a folder, whose entries are copied in turn.
    DiskFiles cache(practice::cacheFolder());
    if (const auto bytes = cache.read(path)) return files.saves.put(path, *bytes);
    for (const std::string& name : cache.list(path)) importEarlier(path + "/" + name);
  }
  // Walks the built tree. The lists must match at each folder, so a file too many is found as well
  // as one too few; a folder gives no bytes on either side and passes the first check. Bytes are
  // compared inside EXPECT_TRUE, so a difference prints the path and not two whole files.
  void expectSameAsBuilt(const std::string& path) {
    DiskFiles cache(practice::cacheFolder());
    EXPECT_TRUE(files.saves.read(path).valueOr("") == cache.read(path).valueOr("")) << path;
    EXPECT_EQ(files.saves.list(path), cache.list(path));
    for (const std::string& name : cache.list(path)) expectSameAsBuilt(path + "/" + name);
  }
  // Puts the lists under the paths they have in the practice package, so that an import can hold
  // the manifest against them. Both tests that expect missingNames call this before they import.
  void takeKnownNames() {
    for (const EditionRecord& edition : GameVersion::all()) {
      const std::string list = KnownNames::fileOf(edition);
      package.put(list, *DiskFiles(practice::packageFolder()).read(list));
    }
  }
  // Changes the first occurrence of old, which must be there, since replace throws when find gives
  // npos. The text comes from the practice package and not from the temporary copy, so changes
  // from successive calls don't add up.
  std::string manifestWith(const std::string& old, const std::string& replacement, const char* edition = "oxa") {
    std::string text = *DiskFiles(practice::packageFolder()).read(GameVersion::info(edition)->manifest);
    return text.replace(text.find(old), old.size(), replacement);
  }

  const EditionRecord& oxa = *GameVersion::info("oxa");
  TempFolder package;
  TempGameFiles files{package.folder()};
  // Declared last and so destroyed first, while the folders that it works in still exist.
  RomImporter importer;
};

TEST_F(Importing, ReplacesTheOldCacheWithTheSameBytesWithAndWithoutAThread) {
  for (const char* noThread : {"0", "1"}) {
    const TempVariable chosen("OSTREVAN_NO_THREAD", noThread);
    // One leftover lies in the finished folder and one in the folder beside it. The comparison at
    // the end lists both places, so either file would fail the test if it outlived the import.
    files.saves.put("oxa/data/generated/stale.lua", "");
    files.saves.put("oxa/data/generated.new/staler.lua", "");
    files.saves.put("dump.gb", practice::cartridge());
    int completions = 0;
    // Adds 1 only if the cache is ready at the moment of the call, so the total of 1 below proves
    // a single call that did not come too early.
    importer.onComplete = [&](const EditionRecord& edition) { completions += CacheContract::isReady(edition); };
    importer.startPath(files.saves.pathOf("dump.gb"));
    // A start during a running import must change nothing: the card still names dump.gb.
    importer.startData("ignored while it works");
    EXPECT_EQ(importer.card().status, "Preparing private game data");
    EXPECT_EQ(importer.card().detail, "dump.gb");
    // The first round has no finished cache yet. The second finds that of the first, which must
    // stay ready while its successor is being made.
    EXPECT_EQ(CacheContract::isReady(oxa), std::string_view(noThread) == "1")
        << "an earlier import can still be played";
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
    // The prefix and the 27 stages are the same for all three editions, whichever is imported.
    EXPECT_THAT(trace, StartsWith("[orvo import] 1/27 Game constants\n[orvo import] 2/27 Fonts\n"));
    EXPECT_THAT(trace, testing::EndsWith("[orvo import] 27/27 Remaining data (stubs)\n"));
    // The stage lines above have no colon followed by a blank, so one in the trace means that a
    // line says more than its caption.
    EXPECT_EQ(trace.find(": "), trace.npos) << trace;
    EXPECT_TRUE(CacheContract::isReady(*GameVersion::info(edition)));
    expectSameAsBuilt(edition);
  }
}

// Its own and its owner's: neither may be read by what was written for the other.
TEST_F(Importing, ReadsASecondPrintingByItsOwnAddressesAndRefusesOneThatNobodyDescribes) {
  // moveLength is the size of a move's row in bytes, and emptyBank is the bank that the table is
  // moved to.
  struct Case {
    const char* edition;
    int moveLength, emptyBank;
  };
  for (const Case& c : {Case{"oxa", 6, 63}, Case{"belmire", 7, 0x7F}}) {
    const EditionRecord& edition = *GameVersion::info(c.edition);
    const Table manifest = RomManifest::decode(edition, edition.sha1()),
                before = manifest.table("symbols"_n).table("Moves"_n);
    // The bank size serves as an address here, 0x4000, where a switchable bank begins. For bank 63
    // that is offset 63 * 0x4000 = 0xFC000, in the last bank of 1 MiB; 0x7F is the last bank of 2
    // MiB.
    const RomPlace after{c.emptyBank, Rom::BANK_SIZE};
    std::string later = practice::cartridge(c.edition);
    const auto moves = later.begin() + Rom::offset({before.get(1).integer(), before.get(2).integer()});
    const int length = c.moveLength * manifest.table("constants"_n).table("moveOrder"_n).length();
    // After the swap the old place holds what the other bank had. An import that kept to the
    // owner's address would therefore read wrong moves, and the data would differ from the
    // build's.
    std::swap_ranges(moves, moves + length, later.begin() + Rom::offset(after));
    // Its owner has no other, and need not list those that the manifest describes as well.
    const std::string rows = *package.read(GameVersion::REVISIONS_FILE);
    package.put(GameVersion::REVISIONS_FILE, sha1(later) + " " + edition.id + " later\n");
    ASSERT_TRUE(GameVersion::readRevisions(package));
    // The row makes the dump known as a printing of this edition, but the manifest does not
    // describe that SHA-1 yet.
    EXPECT_EQ(import(later).detail, "ROM import metadata version mismatch");

    package.put(edition.manifest,
                manifestWith("\"romSha1\"",
                             formatText(R"("symbolRevisions": {"%s": {"Moves": [%d, %d]}}, "romSha1")", sha1(later),
                                        after.bank, after.address),
                             c.edition));
    // The replacement ends with the text it replaces, so it adds a key in front of romSha1. That
    // key gives a new place for Moves alone; the other symbols keep the owner's addresses.
    EXPECT_EQ(import(later).detail, "Starting " + edition.displayName + "...");
    EXPECT_EQ(*CacheContract::readMarker(edition), CacheContract::markerFor(edition, sha1(later)));
    // The marker holds the SHA-1 of the later dump and so differs from the build's, which is why
    // the comparison begins at the data.
    expectSameAsBuilt(edition.id + "/data");

    package.put(GameVersion::REVISIONS_FILE, rows);
    ASSERT_TRUE(GameVersion::readRevisions(package));
    package.put(edition.manifest, manifestWith(edition.sha1(), sha1(later), c.edition));
    // Now the reverse: the manifest describes only the later dump, so the owner's own cartridge is
    // refused and the data of the import before stays.
    EXPECT_THAT(import(practice::cartridge(c.edition)).detail, testing::HasSubstr("version mismatch"));
    expectSameAsBuilt(edition.id + "/data");
  }
}

TEST_F(Importing, RefusesOtherFilesAndLeavesAnEarlierImportPlayable) {
  importEarlier();
  std::string changed = practice::cartridge();
  // One flipped bit leaves the size right, so the SHA-1 has to tell the difference.
  changed[0x5000] ^= 1;
  EXPECT_EQ(import(changed).detail, "Unsupported ROM (SHA-1 " + sha1(changed) +
                                        "). This needs a clean US Kirvane Oxa, Tulm, Corsel, Orvo, Nuvrin, or Belmire "
                                        "dump; patched, trimmed or \"fixed\" dumps (tagged [b] or [BF]) never verify.");
  // Half of the file has an unknown SHA-1 too, but the message speaks of the size, which is
  // therefore judged first. 524288 bytes are 0.50 MiB.
  EXPECT_EQ(import(changed.substr(0, 524288)).detail,
            "Expected a 1 MiB Game Boy ROM (Oxa/Tulm/Corsel) or a 2 MiB Game Boy Color ROM (Orvo/Nuvrin/Belmire); this "
            "file is 0.50 MiB.");
  // An unreadable path is an error as soon as startPath returns; no finish is needed.
  importer.startPath(package.pathOf("missing.gb"));
  EXPECT_THAT(importer.card().detail, StartsWith("Could not read the selected file: "));
  EXPECT_EQ(importer.card().workState, State::error);

  RomImporter starter({GameVersion::info("tulm"), GameVersion::info("orvo")});
  starter.startData(practice::cartridge());
  EXPECT_EQ(starter.card().detail, "This Quenvik Vardel starter accepts only a clean US Kirvane Tulm or Orvo ROM.");
  // A refusal by a starter shows the first edition of its list and not the one that the dump
  // belongs to.
  EXPECT_EQ(starter.card().edition->id, "tulm");
  EXPECT_TRUE(CacheContract::isReady(oxa));
  expectSameAsBuilt("oxa");
}

TEST_F(Importing, NamesThePlaceOfAFailureInTheLogAndLeavesTheOldImportPlayable) {
  struct Case {
    const char *edition, *old, *replacement, *message, *place;
  };
  // Each case makes one replacement in the manifest. The first drops a colon and so breaks the
  // JSON itself, while the others leave it readable and take away or spoil one entry. The last
  // puts a 1 before the digits of a height, so that 9 would become 19 and contradict the
  // cartridge. An empty place asks only that the log has the words "failed at".
  for (const Case& c : {
           Case{"oxa", R"("symbols":)", R"("symbols")",
                "ROM import metadata is invalid: ", "tools/rom_manifest.json, for the dump "},
           Case{"oxa", R"("MoveNames")", R"("Other")", "required symbol is missing: MoveNames", "Moves, MoveNames"},
           Case{"oxa", R"("MoveNames":[)", R"("MoveNames":"x","Other":[)",
                "MoveNames must be two numbers, [bank, address]", "Moves, MoveNames"},
           Case{"belmire", R"("TovalPic")", R"("Other")", "required symbol is missing: TovalPic",
                "Menu graphics, TovalPic"},
           Case{"orvo", R"("MapGroupPointers")", R"("Other")", "required symbol is missing: MapGroupPointers",
                "Maps, MapGroupPointers"},
           Case{"orvo", R"("tilesetOrder")", R"("other")", "ROM import metadata lacks tilesetOrder", "World tiles"},
           Case{"orvo", R"("mapOrder")", R"("other")", "ROM import metadata lacks mapOrder", ""},
           Case{"orvo", R"("spriteOrder")", R"("other")", "ROM import metadata lacks spriteOrder", ""},
           Case{"orvo", R"("speciesOrder")", R"("other")", "ROM import metadata lacks speciesOrder", ""},
           Case{"orvo", R"("moveOrder")", R"("other")", "ROM import metadata lacks moveOrder", ""},
           Case{"orvo", R"("trainerClassOrder")", R"("other")", "ROM import metadata lacks trainerClassOrder", ""},
           Case{"orvo", R"("ARDMOOR_GYM":{"group":2,"height":)", R"("ARDMOOR_GYM":{"group":2,"height":1)",
                "ARDMOOR_GYM: attributes dims mismatch manifest", "Maps, MapGroupPointers"},
       }) {
    SCOPED_TRACE(c.message);
    const EditionRecord& edition = *GameVersion::info(c.edition);
    importEarlier(edition.id);
    const std::string whole = *package.read(edition.manifest);
    package.put(edition.manifest, manifestWith(c.old, c.replacement, c.edition));
    EXPECT_THAT(import(practice::cartridge(c.edition)).detail, StartsWith(c.message));
    EXPECT_THAT(Logger::history().back(), testing::HasSubstr(" failed at " + std::string(c.place)));
    EXPECT_EQ(importer.card().workState, State::error);
    EXPECT_TRUE(CacheContract::isReady(edition));
    package.put(edition.manifest, whole);
    for (const char* tree : {"/data", "/assets"}) expectSameAsBuilt(edition.id + tree);
  }
  ASSERT_TRUE(package.remove(oxa.manifest));
  EXPECT_THAT(import(practice::cartridge()).detail, StartsWith("ROM import metadata is missing: "));
}

TEST_F(Importing, NamesWhatTheRulesKnowAndTheManifestLacksAndGoesOn) {
  std::string manifest = *package.read(oxa.manifest);
  // The text becomes "RED_POTION" with its quotes, in which the search for "POTION" directly after
  // a quote finds nothing, so the loop moves on to the next occurrence and ends.
  for (size_t at = 0; (at = manifest.find("\"POTION\"", at)) != manifest.npos;) manifest.insert(at + 1, "RED_");
  package.put(oxa.manifest, manifest);
  takeKnownNames();
  EXPECT_EQ(import(practice::cartridge()).workState, State::complete);
  EXPECT_THAT(importer.card().missingNames, testing::ElementsAre("items POTION"));
  EXPECT_THAT(Logger::history(), testing::Contains(testing::HasSubstr("lacks the items POTION")));
}

TEST(KnownNamesTest, TellsOfTwoThingsWithOneName) {
  const auto manifest = Json::decode(R"({"constants": {"moveOrder": ["BUMP", "UNUSED", "UNUSED", "BUMP"]}})");
  // UNUSED stands there twice as well but is not reported, and BUMP is named once for its two
  // places.
  EXPECT_THAT(KnownNames::repeatedIn(Table(*manifest)), testing::ElementsAre("BUMP in constants.moveOrder"));
}

TEST_F(Importing, NamesEveryOptionalTableThatIsMissingAndGoesOn) {
  takeKnownNames();
  for (const std::string id : {"nuvrin", "belmire"}) {
    const EditionRecord& edition = *GameVersion::info(id);
    const Table manifest(*Json::decode(*package.read(edition.manifest)));
    std::istringstream list(*package.read(KnownNames::fileOf(edition)));
    std::string missing;
    // The second word of a line tells whether a label may be missing; lines with fewer than two
    // words are skipped.
    for (std::string line, label, need; std::getline(list, line);)
      if (std::istringstream(line) >> label >> need && need == "optional;") {
        // An empty value takes the label out of the symbols that are encoded below.
        manifest.table("symbols"_n).set(Value(label), {});
        // Builds the expected message in the order of the list: all labels share one entry, as in
        // "labels A, B, C".
        missing += (missing.empty() ? "labels " : ", ") + label;
      }
    package.put(edition.manifest, Json::encode(manifest));
    EXPECT_EQ(import(practice::cartridge(id)).detail, "Starting " + edition.displayName + "...");
    EXPECT_THAT(importer.card().missingNames, testing::ElementsAre(missing));
    // Guards against a list in which no label was optional, for which the loop would have removed
    // nothing.
    EXPECT_THAT(missing, testing::HasSubstr(", Marts, "));
  }
}

TEST_F(Importing, WaitsForAnotherWindowThatIsAtTheSameAndTakesWhatItHasMade) {
  // Marks the other window's cache. An import of its own would have removed this file, so finding
  // it at the end proves that the finished cache was taken over.
  files.saves.put("oxa/data/generated/theirs.lua", "");
  {
    const FolderLock otherWindow(files.saves.pathOf("oxa"));
    importer.startData(practice::cartridge());
    // About a tenth of a second of frames passes while the lock is held, and update has to return
    // each time. The cache is completed before the lock is let go at the end of the block.
    for (int frame = 0; frame < 20; frame++, sleepSeconds(0.005)) importer.update();
    importEarlier();
  }
  importer.finish();
  EXPECT_EQ(importer.card().detail, "Starting Kirvane Oxa...");
  EXPECT_THAT(files.saves.list("oxa/data/generated"), testing::Contains("theirs.lua"));
}

TEST_F(Importing, CanBeGivenUpHalfway) {
  for (const char* noThread : {"0", "1"}) {
    const TempVariable chosen("OSTREVAN_NO_THREAD", noThread);
    RomImporter dropped;
    dropped.startData(practice::cartridge());
    // The importer is destroyed at the end of this round with its work unfinished, once on a
    // thread and once without. Neither may leave anything in the folder.
    dropped.update();
  }
  EXPECT_FALSE(CacheContract::isReady(oxa));
  EXPECT_THAT(files.saves.list("oxa"), testing::IsEmpty());
}

TEST(ProgressLimit, DropsQuickReportsButNoNewCaption) {
  ProgressLimit limit;
  EXPECT_TRUE(limit.passes("Maps", 0));
  EXPECT_FALSE(limit.passes("Maps", 0.04));
  // Time counts from the last report that passed. Counted from the refused one at 0.04, only 0.02
  // would have gone by, less than the 0.04 that was too short before.
  EXPECT_TRUE(limit.passes("Maps", 0.06));
  EXPECT_TRUE(limit.passes("Fonts", 0.07));
}

TEST(PracticeDataset, FindsEveryGeneratedFileThatItNames) {
  int named = 0;
  const std::function<void(const Table&)> walk = [&](const Table& record) {
    for (const auto& [key, value] : record.entries()) {
      // Plain values are walked too; as tables they have no entries, which ends the recursion.
      walk(Table(value));
      // The professor's back is a default for the one edition that has it.
      if (!value.text().starts_with("assets/generated/") || key.text() == "tobrinBack") continue;
      EXPECT_TRUE(Files::game().info(value.text())) << value.text();
      named++;
    }
  };
  walk(practice::dataset());
  // Without this the test would also pass on a dataset in which the walk finds no path.
  EXPECT_GT(named, 50);
}

}  // namespace
}  // namespace kirvane
