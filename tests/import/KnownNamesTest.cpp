/*
 * Checks the comparison between a manifest and the list of names that an edition's code relies on.
 * Real manifests must satisfy their lists, altered ones must be reported for exactly the altered
 * names, and a small handmade manifest shows which references inside it are checked against each
 * other.
 */
#include "import/KnownNames.h"

#include <gmock/gmock.h>

#include <sstream>

#include "base/text/Json.h"
#include "host/DiskFiles.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using Names = std::set<std::string>;

// Copies the value recursively and renames keys as well as members. Only a text that matches a
// name in full is changed, so composed names have to be in the set themselves.
Value renamed(const Value& value, const Names& changed) {
  if (value.kind() == Kind::text && changed.contains(value.text())) return value.text() + "_TOO";
  const Table record(value);
  if (record.absent()) return value;
  Table copy = Table::make();
  for (const auto& [key, member] : record.entries()) copy.set(renamed(key, changed), renamed(member, changed));
  return copy;
}

// The others are fields and commands, and written as words are.
bool isName(const std::string& word) {
  return word[0] == '_' || isupper(word[0]);
}

// A report reads like "addresses of _BText, QuibEntry". Cutting at the first space drops its first
// word, isName() drops lower-case ones such as "of", and the comma is cut from each name.
Names namesIn(const std::vector<std::string>& missing) {
  Names names;
  for (const std::string& kind : missing) {
    std::istringstream words(kind.substr(kind.find(' ')));
    for (std::string word; words >> word;)
      if (isName(word)) names.insert(word.substr(0, word.find(',')));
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
      if (isName(line) && count++ % 2 == 0) changed.insert(line.substr(0, line.find(' ')));
    // Guards against a list that is empty or hardly read, with which the comparison below would
    // prove little.
    EXPECT_GT(changed.size(), 200u);
    // Maps name a trainer's class and a machine by these.
    Names everywhere = changed;
    // The prefixed forms are renamed along with the plain ones so that the manifest still agrees
    // with itself. The result is compared with the plain names alone.
    for (const std::string before : {"OPP_", "TM_", "HM_"})
      for (const std::string& name : changed)
        if (edition.generation == 1) everywhere.insert(before + name);
    EXPECT_EQ(namesIn(KnownNames::missingIn(Table(renamed(manifest, everywhere)), list)), changed);
  }
}

// An empty manifest lacks whatever the list asks for, so the report reveals the list's contents.
TEST(KnownNames, AreThoseOfAllCodeThatAGenerationRuns) {
  const std::map<std::string, Names> known{
      {"oxa",
       {"POTION", "DIG", "BRIDGE_ROAD", "Music_Bicycle", "MEDIUM_SLOW", "PriceList", "BRACKWELL_GYM",
        "EVENT_GLOAMWICK_TOWER_7F_TRAINER_0_BEATEN", "EVENT_MERROW_GYM_TRAINER_1_BEATEN", "_RowdenAdviceText"}},
      {"belmire",
       {"POTION", "DIG", "MAPCALLBACK_NEWMAP", "KESTROW", "Music_Bike", "Sfx_TextBeep2", "Marts", "IntroGrass1GFX",
        "_MartThanksText"}},
  };
  for (const auto& [edition, names] : known) {
    const std::string list =
        *DiskFiles(practice::packageFolder()).read(KnownNames::fileOf(*GameVersion::info(edition)));
    EXPECT_THAT(namesIn(KnownNames::missingIn(Table::make(), list)), testing::IsSupersetOf(names)) << edition;
  }
}

// With an empty list only the manifest's own references can be missed. TM_DIG is covered by tms,
// TM_CUT is reported once despite two uses, and RASCAL fails only where it lacks OPP_.
TEST(KnownNames, TellOfWhatAManifestNamesAndDoesNotList) {
  const Value manifest = *Json::decode(R"({
      "symbols": {"_AText": [1, 16384]},
      "text": {"labels": ["_AText", "_BText"], "pointers": {"Lane": {"TEXT_CLERK": {"mart": ["TM_CUT"]}}}},
      "items": ["POTION"], "tms": ["DIG"],
      "kirvaneAssets": {"QUIB": {"dexLabel": "QuibEntry"}}, "trainers": ["RASCAL"],
      "maps": {"LANE": {"objects": [{"item": "POTION"}, {"item": "TM_DIG"}, {"item": "TM_CUT", "trainerClass": "OPP_RASCAL"},
                                    {"trainerClass": "RASCAL"}]}}})");
  EXPECT_THAT(KnownNames::missingIn(Table(manifest), ""),
              testing::ElementsAre("addresses of _BText, QuibEntry", "items TM_CUT", "trainer classes RASCAL"));
}

}  // namespace
}  // namespace kirvane
