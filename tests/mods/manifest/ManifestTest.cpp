/*
 * Checks how a mod's manifest is read from JSON, filled with defaults, normalised or refused,
 * along with the path and target rules it relies on. Most tests lay a few members over a minimal
 * manifest and look at one field of the record or at the message of the failure. The fixture swaps
 * the web address that repository links are held against, so these tests don't depend on the real
 * one. At API 1 unknown words only cause a warning, while API 2 refuses them.
 */
#include <gmock/gmock.h>

#include "host/net/Addresses.h"
#include "mods/manifest/Manifest.h"
#include "mods/manifest/ModTargets.h"
#include "mods/manifest/SafePath.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The smallest manifest, with these members laid over it.
Result<ModManifest> with(const std::string& members) {
  // A member given again comes later in the text and wins over the minimal one, which is how the
  // cases below replace id, name or entry.
  return Manifest::decode(R"({"id": "m", "name": "M", "version": "1", "entry": "./main.lua")" +
                              (members.empty() ? "" : ", " + members) + "}",
                          "mods/m");
}

// The addresses are shared by the whole process, so the destructor puts the defaults back for the
// tests that follow.
class Manifests : public testing::Test {
 protected:
  Manifests() { Addresses::use({.githubWeb = "forge.test"}); }
  ~Manifests() override { Addresses::use({}); }
};

TEST(SafePath, NormalisesWhatStaysInsideAndRefusesTheRest) {
  // Empty and "." parts are dropped, so "a//b/" becomes "a/b". Parts that merely begin with dots
  // are ordinary names, and "1:x" passes because a drive is a letter.
  for (const auto& [given, normal] : std::initializer_list<std::pair<const char*, const char*>>{
           {"./entry.txt", "entry.txt"}, {"a//b/", "a/b"}, {"a/./b", "a/b"}, {".../..x", ".../..x"}, {"1:x", "1:x"}})
    EXPECT_EQ(SafePath::safe(given), normal);
  // Any ".." part is refused, even in "a/../b", which would stay inside, and so is a path of which
  // nothing is left. A drive letter is also found behind "./". The last string is given its length
  // of four, or it would end at its zero byte.
  for (const Value& given : Values{"", ".", "./", "/", "../x", "a/../b", "a/..", "/etc/x", "C:x", "./C:x", "a\\b", 5,
                                   Value(), Table::make(), std::string("a\0/b", 4)})
    EXPECT_EQ(SafePath::safe(given), std::nullopt) << given.shown();
  EXPECT_EQ(SafePath::join("mods/demo", "./a/b.txt"), "mods/demo/a/b.txt");
  // Where safe returns nothing, join raises, and the quote in the path is escaped in the message.
  EXPECT_EQ(raised([] { SafePath::join("mods/demo", "../\"o"); }), R"(path must stay inside its root, got "../\"o")");
}

TEST_F(Manifests, NeedOnlyFourMembers) {
  // The entry loses its "./" in the record, while raw keeps it as written. Without an api the
  // manifest counts as level 1, and without games it is for oxa, tulm and corsel.
  EXPECT_EQ(spelled(with("")->record()), spelled(literal(R"({
      id = 'm', name = 'M', version = '1', entry = 'main.lua', api = 1, priority = 0, category = 'OTHER',
      description = '', experimental = false, language = false, profile = 'content', games = {'oxa', 'tulm', 'corsel'},
      gen2compat = false, affects_link = false, path = 'mods/m', dependencies = {}, optional_dependencies = {},
      conflicts = {}, incompatible = {}, dependencySpecs = {}, optionalSpecs = {}, conflictSpecs = {}, permissions = {},
      permissionSet = {}, required_imports = {}, optional_imports = {},
      raw = {id = 'm', name = 'M', version = '1', entry = './main.lua'}})")));
}

TEST_F(Manifests, AreReadAsTheirAuthorsMeantThem) {
  // The hash is given twice in capitals and comes out once in small letters.
  const std::string md5(32, 'A');
  // Numbers may come as text, but "nan" falls back to 0. An overhaul affects the link unless it is
  // a language mod or says otherwise itself. The two conflict lists are merged without repeats. In
  // a dependency, "@" starts the range and "#" the repository. The "#" of b, though empty,
  // overrides its entry in dependency_sources, while c, having none, takes its own from there.
  // What follows the "#" of d is no owner/repo and is dropped.
  const struct {
    std::string members;
    const char *field, *value;
  } cases[] = {
      {R"("api": "2")", "api", "2"},
      {R"("priority": "-1.5")", "priority", "-1.5"},
      {R"("priority": "nan")", "priority", "0"},
      {R"("games": [" Gen 2 "])", "gen2compat", "true"},
      {R"("games": ["OXA"], "gen2compat": true)", "games", "{'oxa', 'orvo', 'nuvrin', 'belmire'}"},
      {R"("profile": "overhaul")", "affects_link", "true"},
      {R"("profile": "overhaul", "language": true)", "affects_link", "false"},
      {R"("profile": "overhaul", "affects_link": false)", "affects_link", "false"},
      {R"("github": " https://forge.test/own/repo.git/ ")", "github", "'own/repo'"},
      {R"("log_url": "https://x")", "log_url", "nil"},
      {R"("api": 2, "permissions": ["network"], "log_url": "https://x")", "log_url", "'https://x'"},
      {R"("conflicts": ["x", "x"], "incompatible": ["x", "y"])", "conflictSpecs", "{{id = 'x'}, {id = 'y'}}"},
      {R"("dependencies": ["a@>=1.2 <2#some/lib", "b#", "c", "d#no"], "dependency_sources": {"b": "o/b", "c": "o/c"})",
       "dependencySpecs",
       "{{id = 'a', range = '>=1.2 <2', github = 'some/lib'}, {id = 'b'}, {id = 'c', github = 'o/c'}, {id = 'd'}}"},
      {R"("optional_dependencies": [{"id": "a", "version": "^1", "repo": "o/a", "game": "orvo", "game_version": "<9"}])",
       "optionalSpecs", "{{id = 'a', range = '^1', github = 'o/a', games = {'orvo'}, game_version = '<9'}}"},
      {R"("optional_imports": [{"id": "r", "file": "./r.gb", "hint": "h", "size": 4, "md5": [")" + md5 + "\", \"" +
           md5 + "\"]}]",
       "optional_imports",
       "{{id = 'r', name = 'r', description = 'h', file = 'r.gb', size = 4, format = 'raw', required = false, "
       "md5 = {('a'):rep(32)}}}"},
  };
  for (const auto& [members, field, value] : cases) {
    const auto manifest = with(members);
    ASSERT_TRUE(manifest) << members << ": " << manifest.message();
    // The expected value is spelled as Lua inside a table of one, so that nil and nested tables
    // compare in the same way as numbers.
    EXPECT_EQ(spelled(manifest->record().get(Value(field))), spelled(literal("{" + std::string(value) + "}").get(1)));
  }
}

TEST_F(Manifests, HoldOnlyTextThatCanBeDrawn) {
  Table raw = with("")->raw;
  // Bytes that form no valid UTF-8 are dropped and not replaced, while the valid characters at the
  // end stay.
  raw.set("name"_n, "\xEF\xBB\xBF\xC3\x28\xED\xA0\x80\xC3\xA9\xEF\xBF\xBD");
  EXPECT_EQ(Manifest::validate(raw, "")->name, "(\xC3\xA9\xEF\xBF\xBD");
}

TEST_F(Manifests, AreRefusedWithTheirFirstFault) {
  // Builds a list with one import that is valid by itself. Members passed in come last, so a
  // second file or md5 replaces the good one.
  const auto import = [](const std::string& list, const std::string& members) {
    return "\"" + list + R"(_imports": [{"id": "r", "file": "r.gb", "md5": ")" + std::string(32, '0') + "\"" + members +
           "}]";
  };
  // Checks run in a fixed order and the first fault wins: in the first case both id and name are
  // bad, and only the id is named. A fault in incompatible is reported under conflicts, as the two
  // are read as one list. The max_size of 2147483649 is one byte above 2 GiB. Ids and file names
  // of imports must be unique across the required and the optional list together.
  const std::pair<std::string, const char*> cases[] = {
      {R"("id": "a b", "name": "")", "manifest id must contain only letters, numbers, _ or -"},
      {R"("name": "\uFEFF")", "manifest name is required"},
      {R"("version": 1)", "manifest version is required"},
      {R"("entry": "../x")", R"(manifest entry must stay inside its root, got "../x")"},
      {R"("api": "two")", "manifest api must be a number"},
      {R"("api": 1.5)", "manifest api must be a positive integer"},
      {R"("api": 3)", "requires mod API 3; this engine provides 2"},
      {R"("permissions": "network")", "manifest arrays must be tables"},
      {R"("incompatible": 5)", "manifest arrays must be tables"},
      {R"("game_version": 5)", R"(malformed game_version "5": range must be a string)"},
      {R"("github": "own/repo/extra")", "github must be owner/repo or a forge.test URL"},
      {R"("github": "https://other.test/own/repo")", "github must be owner/repo or a forge.test URL"},
      {R"("api": 2, "log_url": "https://x")", "log_url requires the network permission"},
      {R"("api": 2, "permissions": ["network"], "log_url": "http://x")", "log_url must be an https:// URL"},
      {R"("language": 1)", "language must be a boolean"},
      {R"("games": "oxa")", "games must be an array"},
      {R"("dependencies": [5])", "dependencies entries must be non-empty strings or tables"},
      {R"("dependencies": ["core@#o/r"])", R"(malformed dependencies entry "core@")"},
      {R"("dependencies": ["#o/r"])", R"(malformed dependencies entry "")"},
      {R"("incompatible": [{"range": "1"}])", "malformed conflicts entry"},
      {R"("dependencies": ["a@x.y"])", R"(malformed dependencies range in "a@x.y": )"},
      {R"("dependencies": [{"id": "a", "game_version": "x"}])", R"(malformed dependencies game_version range in "a")"},
      {R"("dependencies": [{"id": "a", "games": ["x", "oxa", "y"]}])", "unknown game in dependencies: x, y"},
      {R"("options_schema": "")", "options_schema must be a file path"},
      {R"("assets_transforms": "/x")", R"(assets_transforms must stay inside its root, got "/x")"},
      {import("required", R"(, "file": "roms/r.gb")"), "required_imports file must be a filename inside baseroms"},
      {import("required", R"(, "file": ".r")"), "required_imports file must not use a hidden metadata filename"},
      {import("required", R"(, "md5": [])"), "required_imports md5 must be a hash or non-empty array"},
      {import("required", R"(, "md5": "abc")"), "required_imports md5 values must be 32 hex characters"},
      {import("optional", R"(, "format": "z64")"), "optional_imports format must be raw or n64"},
      {import("optional", R"(, "size": 0)"), "optional_imports size must be a positive integer"},
      {import("optional", R"(, "max_size": 2147483649)"), "optional_imports max_size exceeds the 2 GiB hard limit"},
      {import("optional", R"(, "size": 3, "max_size": 2)"), "optional_imports size must not exceed max_size"},
      {import("required", "") + ", " + import("optional", ""), "duplicate import id: r"},
      {import("required", "") + ", " + import("optional", R"(, "id": "s")"), "duplicate import file: r.gb"},
  };
  // Only the start is compared, since some messages go on with the reason the range was refused.
  for (const auto& [members, fault] : cases)
    EXPECT_THAT(with(members).message(), testing::StartsWith(fault)) << members;
  // This is valid JSON, but not an object.
  EXPECT_EQ(Manifest::decode("5", "").message(), "manifest must be an object");
}

TEST_F(Manifests, OfTheFirstLevelGetAwayWithUnknownWords) {
  const std::string members = R"("profile": "mega", "permissions": ["root", "steps"], "games": ["gen3"])";
  // The watch must stand before the manifest is read, or the warnings would be missed.
  const LogWatch log;
  const auto manifest = with(members);
  ASSERT_TRUE(manifest);
  // The unknown profile falls back to content and the unknown permission is left out. As no known
  // game remains, the mod counts for all versions of generation 1.
  EXPECT_EQ(manifest->profile, "content");
  EXPECT_THAT(manifest->permissions, ElementsAre("steps"));
  EXPECT_EQ(manifest->games, ModTargets::generationVersions(1));
  EXPECT_THAT(log.lines(),
              ElementsAre(HasSubstr(R"([m] unknown profile "mega")"), HasSubstr(R"([m] unknown permission "root")"),
                          HasSubstr(R"([m] unknown game "gen3")"), HasSubstr("[m] games names no game this engine")));
  // The same members at level 2 are refused, with the profile as the first fault.
  EXPECT_EQ(with(members + R"(, "api": 2)").message(), R"(unknown profile "mega")");
}

TEST(ModTargets, AreLabelledByGenerationWhereTheyCoverWholeOnes) {
  const auto labelOf = [](const char* games) {
    return ModTargets::label({.games = ModTargets::normalize(literal(games)).versions});
  };
  // Unknown names are ignored, and 'all' already includes tulm.
  EXPECT_EQ(labelOf("{'tulm', 'all', 'bogus'}"), "Gen 1+2");
  EXPECT_EQ(labelOf("{'gen2'}"), "Gen 2");
  // Generation 1 is complete here but generation 2 is not, so each game is named instead. A chip
  // names the games in any case.
  EXPECT_EQ(labelOf("{'orvo', 'GEN1'}"), "Oxa/Tulm/Corsel/Orvo");
  EXPECT_EQ(ModTargets::chip({.games = {"oxa", "orvo"}}), "OXA/ORVO");
}

TEST(ModTargets, TellWhereADependencyCounts) {
  const DependencySpec ofTulm{.games = Editions{"tulm"}}, ofTheFuture{.gameVersion = ">=99.0"};
  // A dependency meant for tulm also counts in oxa if the target says generation 1. With the
  // edition alone it has to match exactly, and with no target at all it counts.
  EXPECT_TRUE(ModTargets::specApplies(ofTulm, {"oxa", 1}));
  EXPECT_FALSE(ModTargets::specApplies(ofTulm, {"oxa"}));
  EXPECT_FALSE(ModTargets::specApplies(ofTulm, {"orvo", 2}));
  EXPECT_TRUE(ModTargets::specApplies(ofTulm, {}));
  EXPECT_FALSE(ModTargets::specApplies(ofTheFuture, {}));
  EXPECT_FALSE(ModTargets::specApplies(ofTheFuture, {.engine = "0.3.0-dev"}));
  // A development engine numbered 0.0.0 passes even >=99.0, whereas 0.3.0-dev is compared by its
  // number and fails.
  EXPECT_TRUE(ModTargets::specApplies(ofTheFuture, {.engine = "0.0.0-dev"}));
}

}  // namespace
}  // namespace kirvane
