/*
 * Checks which edition is active and how a dump is matched to an edition by its hash. The hashes
 * come from a text file that packageWith() puts into a package in memory, and readRevisions()
 * loads them into state that the tests share.
 */
#include "core/GameVersion.h"

#include <gmock/gmock.h>

#include "core/Version.h"

namespace kirvane {
namespace {

std::string hash(char digit) {
  return std::string(40, digit);
}

MemoryStore packageWith(const std::string& lines) {
  MemoryStore package;
  EXPECT_TRUE(package.createFolder("tools"));
  EXPECT_TRUE(package.write(GameVersion::REVISIONS_FILE, lines));
  return package;
}

TEST(GameVersion, AnUnknownEditionMakesTheFirstOneActive) {
  EXPECT_EQ(GameVersion::active().id, "oxa");
  EXPECT_EQ(GameVersion::set("belmire").engine, "belmire");
  EXPECT_EQ(GameVersion::active().id, "belmire");
  EXPECT_EQ(GameVersion::set("no such").id, "oxa");
  EXPECT_EQ(GameVersion::active().id, "oxa");
}

TEST(GameVersion, KnowsADumpByTheHashesOfThePackage) {
  MemoryStore package = packageWith("# hash  edition  label\n" + hash('1') + " oxa\n\n" + hash('2') +
                                    "  belmire 1.0\n" + hash('a') + "  belmire  1.1\n");
  ASSERT_TRUE(GameVersion::readRevisions(package));
  EXPECT_EQ(GameVersion::forSha1(hash('1'))->id, "oxa");
  EXPECT_EQ(GameVersion::forSha1(hash('a'))->id, "belmire");
  // Hashes are compared as written, in lower case, so the capital form is unknown.
  EXPECT_FALSE(GameVersion::forSha1(hash('A')));
  const EditionRecord& belmire = *GameVersion::info("belmire");
  // With several hashes for one edition, the first one listed is its main hash.
  EXPECT_EQ(belmire.sha1(), hash('2'));
  EXPECT_EQ(belmire.revisionLabel(hash('a')), "1.1");
  EXPECT_EQ(GameVersion::info("oxa")->revisionLabel(hash('1')), "");
  EXPECT_FALSE(GameVersion::info("oxa")->accepts(hash('2')));
  EXPECT_FALSE(GameVersion::info("tulm")->accepts(""));
}

TEST(GameVersion, RefusesAWrongListOfHashesWhole) {
  MemoryStore good = packageWith(hash('1') + " oxa\n");
  ASSERT_TRUE(GameVersion::readRevisions(good));
  // The lines name an unknown edition, a hash in capitals, one that is too short, and one hash for
  // two editions. A good line for oxa comes before them, so a reader that stored lines as it went
  // would lose hash('1').
  for (const std::string& lines : {hash('2') + " nowhere\n", hash('A') + " tulm\n", std::string("2 tulm\n"),
                                   hash('2') + " tulm\n" + hash('2') + " corsel\n"}) {
    SCOPED_TRACE(lines);
    MemoryStore package = packageWith(hash('3') + " oxa\n" + lines);
    EXPECT_FALSE(GameVersion::readRevisions(package));
    EXPECT_TRUE(GameVersion::info("oxa")->accepts(hash('1')));
  }
}

TEST(Version, KnowsBuildsThatWereNeverReleased) {
  EXPECT_TRUE(Version::isDev("0.0.0-dev"));
  EXPECT_TRUE(Version::isDev("1.4.0-dev.3"));
  EXPECT_FALSE(Version::isDev("0.2.51"));
  EXPECT_FALSE(Version::isDev("1.4.0-rc.1"));
  EXPECT_EQ(Version::title(), "Quenvik Vardel v0.2.51");
}

}  // namespace
}  // namespace kirvane
