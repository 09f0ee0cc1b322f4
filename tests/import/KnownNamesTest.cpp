#include "import/KnownNames.h"

#include <gmock/gmock.h>

#include <sstream>

#include "base/text/Json.h"
#include "host/DiskFiles.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using Names = std::set<std::string>;

Value renamed(const Value& value, const Names& changed) {
  if (value.kind() == Kind::text && changed.contains(value.text())) return value.text() + "_TOO";
  const Table record(value);
  if (record.absent()) return value;
  Table copy = Table::make();
  for (const auto& [key, member] : record.entries()) copy.set(renamed(key, changed), renamed(member, changed));
  return copy;
}

Names namesIn(const std::vector<std::string>& missing) {
  Names names;
  for (const std::string& kind : missing) {
    std::istringstream words(kind.substr(kind.find(' ')));
    for (std::string word; words >> word;)
      if (const std::string name = word.substr(0, word.find(',')); std::ranges::any_of(name, isupper))
        names.insert(name);
  }
  return names;
}

TEST(KnownNames, AreMissedExactlyWhereAManifestCallsThemOtherwise) {
  DiskFiles package(practice::packageFolder());
  for (const EditionRecord& edition : GameVersion::all()) {
    SCOPED_TRACE(edition.id);
    const std::string list = *package.read(KnownNames::fileOf(edition));
    const Value manifest = *Json::decode(*package.read(edition.manifest));
    EXPECT_THAT(KnownNames::missingIn(Table(manifest), list), testing::IsEmpty());
    Names changed;
    std::istringstream lines(list);
    int count = 0;
    for (std::string line; std::getline(lines, line);)
      if (!line.empty() && line[0] != '[' && line[0] != '#' && count++ % 2 == 0)
        changed.insert(line.substr(0, line.find(' ')));
    EXPECT_GT(changed.size(), 200u);
    EXPECT_EQ(namesIn(KnownNames::missingIn(Table(renamed(manifest, changed)), list)), changed);
  }
}

TEST(KnownNames, AreThoseOfAllCodeThatAGenerationRuns) {
  const std::map<std::string, Names> known{
      {"oxa", {"POTION", "DIG", "BRIDGE_ROAD", "Music_Bicycle", "MEDIUM_SLOW"}},
      {"belmire", {"POTION", "DIG", "MAPCALLBACK_NEWMAP", "KESTROW", "Music_Bike", "Sfx_TextBeep2"}},
  };
  for (const auto& [edition, names] : known) {
    const std::string list =
        *DiskFiles(practice::packageFolder()).read(KnownNames::fileOf(*GameVersion::info(edition)));
    EXPECT_THAT(namesIn(KnownNames::missingIn(Table::make(), list)), testing::IsSupersetOf(names)) << edition;
  }
}

}  // namespace
}  // namespace kirvane
