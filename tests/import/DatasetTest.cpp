/*
 * Checks how generated data modules get from the save store into one data table, and what
 * hydration then fills in. The fixture writes minimal modules for the active edition, a test
 * damages, removes or replaces one of them, and loading either raises a message or leaves a table
 * that is examined through Lua expressions. The active edition is process-wide state that decides
 * the module paths, so it has to be set before a module is put in place. The hydration tests at
 * the end need no files: they parse a literal, complete it for an edition and look at the result.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "core/Data.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "import/DatasetHydration.h"
#include "import/DatasetLoader.h"
#include "import/Gen2Dataset.h"
#include "support/Raised.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::StartsWith;

// What a mod sees of this in the dataset.
std::string seen(const Table& data, const std::string& expression) {
  // The expression runs as mod code whose environment holds the table under the name data, and the
  // first result is turned into text. That is why the tests compare strings such as "nil" and
  // "true".
  return ModCode::run(Function::compile("return " + expression, "=test", Table::make({{"data"_n, data}})), {})[0]
      .shown();
}

Table completed(const std::string& edition, const std::string& literal) {
  const Table data = *DataText::read("return " + literal);
  DatasetHydration::apply(data, *GameVersion::info(edition));
  return data;
}

// Starts each test with loadable oxa modules. The destructor selects oxa again because tests that
// switch to orvo would otherwise leave that choice to whatever runs next in the process.
struct Dataset : testing::Test {
  Dataset() { fill("oxa"); }
  ~Dataset() override { GameVersion::set("oxa"); }
  // The edition is selected first, since put() takes its folder from the active edition. The
  // module list is that of generation 1 even when orvo is filled.
  void fill(const std::string& edition) {
    GameVersion::set(edition);
    for (const std::string& module : CacheContract::semanticModules(1)) put(module, "return {}");
  }
  void put(const std::string& module, const std::string& text) { files.saves.put(pathOf(module), text); }
  static std::string pathOf(const std::string& module) {
    return GameVersion::active().cachePrefix + modulePath(module);
  }
  // Loads into the shared table and gives the error message, or an empty string on success.
  // Repeated calls within a test use the same table.
  std::string failure() {
    return raised([&] { DatasetLoader::load(data); });
  }
  TempGameFiles files;
  Table data = Table::make();
};

// The sign resolves in two steps: text_pointers gives the key "Hello", and text gives "Hi!" for
// it. The palettes module contains a call instead of plain data, so it is refused, and being
// optional it only leaves a log entry.
TEST_F(Dataset, ComesBackAsItIsOnDiskAfterModsChangedIt) {
  put("text", R"(return {Hello = "Hi!"})");
  put("text_pointers", R"(return {Town = {SIGN = {text = "Hello"}}})");
  put("palettes", "return os.exit()");
  DatasetLoader::load(data);
  EXPECT_EQ(seen(data, "data:resolveText('Town', 'SIGN')"), "Hi!");
  EXPECT_EQ(seen(data, "data.palettes"), "nil");
  EXPECT_THAT(Logger::history(), testing::Contains(testing::HasSubstr("optional data module 'palettes' missing")));

  // One value is overwritten and one table is added. The expression after the reload yields "Hi!"
  // only if data.strings is gone again and the old text is back.
  Data(data).text().set("Hello"_n, "Changed");
  data.ensure("strings"_n);
  DatasetLoader::reloadGenerated(data);
  EXPECT_EQ(seen(data, "data.strings or data.text.Hello"), "Hi!");
  DatasetLoader::unloadGenerated(data);
  EXPECT_TRUE(data.empty());
}

// A good copy of maps lies at the path without the edition's prefix, while the prefixed one is a
// single byte over the limit. The refused module must be reported, not silently replaced by the
// other copy; only once it is removed does the unprefixed one count.
TEST_F(Dataset, NeverTakesAnotherCopyOfAModuleThatIsRefused) {
  files.saves.put(modulePath("maps"), "return {SHARED = {}}");
  put("maps", std::string(DataTextLimits().maxBytes + 1, ' '));
  EXPECT_EQ(failure(),
            "missing generated data module 'data/generated/maps.lua'.\nImport the ROM again or rebuild developer "
            "data.\n(@oxa/data/generated/maps.lua: data source is too large)");
  ASSERT_TRUE(files.saves.remove(pathOf("maps")));
  EXPECT_EQ(failure(), "");
  EXPECT_EQ(seen(data, "data.maps.SHARED ~= nil"), "true");
}

// In oxa a missing field module is an error. In orvo the load succeeds and the start money of 3000
// comes from hydration, as no module supplies it.
TEST_F(Dataset, DoesWithoutTheFieldModuleOnlyInTheSecondGeneration) {
  ASSERT_TRUE(files.saves.remove(pathOf("field")));
  EXPECT_THAT(failure(), StartsWith("missing generated data module 'data/generated/field.lua'."));
  fill("orvo");
  ASSERT_TRUE(files.saves.remove(pathOf("field")));
  EXPECT_EQ(failure(), "");
  EXPECT_EQ(seen(data, "data.field.boot.startMoney"), "3000");
}

TEST_F(Dataset, OfTheSecondGenerationIsImportedAnewOnceAModuleIsDamaged) {
  const EditionRecord& orvo = GameVersion::set("orvo");
  for (const char* damaged : {"", "return {ORVO = ", "return 1"}) {
    // The marker is written anew in each round because the failed load takes it away, which is
    // what causes the next start to import again. The three texts stand for an empty module, one
    // that is cut off and one that returns no table.
    must(CacheFs(orvo.cachePrefix).write(MARKER_PATH, CacheContract::markerFor(orvo, orvo.sha1())));
    put("font", damaged);
    const std::string said = raised([&] { gen2::Gen2Dataset::load(data); });
    EXPECT_THAT(said, StartsWith("missing generated data module 'data/generated/font.lua'."));
    EXPECT_THAT(said, testing::HasSubstr("Start the game again to import it anew. Your saves are not touched."));
    EXPECT_FALSE(CacheContract::readMarker(orvo));
  }
}

TEST_F(Dataset, ThatCannotBeReadForAMomentStaysImported) {
  const EditionRecord& oxa = GameVersion::active();
  must(CacheFs(oxa.cachePrefix).write(MARKER_PATH, CacheContract::markerFor(oxa, oxa.sha1())));
  // The module has to go first, as a symlink cannot be created over an existing file. Reading
  // through the link then fails although the file exists, and such a read error must not cost the
  // import its marker.
  ASSERT_TRUE(files.saves.remove(pathOf("maps")));
  std::filesystem::create_symlink("/proc/self/mem",
                                  files.saves.pathOf(pathOf("maps")));  // whose first page has no bytes
  EXPECT_THAT(failure(), testing::AllOf(StartsWith("missing generated data module 'data/generated/maps.lua'."),
                                        testing::Not(testing::HasSubstr("import it anew"))));
  EXPECT_TRUE(CacheContract::readMarker(oxa));
}

TEST_F(Dataset, ComesFromAFolderOfFixturesWhenOneIsNamed) {
  TempFolder fixtures;
  fixtures.put("constants.lua", "return {bagSize = 5}");
  const TempVariable named("OSTREVAN_DATA_DIR", fixtures.folder());
  EXPECT_THAT(failure(),
              StartsWith("missing data module '" + fixtures.pathOf("maps.lua") + "' (OSTREVAN_DATA_DIR).\n(@"));
  // The failure over maps does not undo what was read before it, so the constants from the folder
  // are still in the table.
  EXPECT_EQ(seen(data, "data.constants.bagSize"), "5");
}

TEST(DatasetHydration, AddsOnlyWhatIsAbsent) {
  struct Case {
    const char *edition, *given, *looked, *expected;
  };
  // Expressions of the form "a or b" show b only if a is absent, so one row checks both. In the
  // first row the given bagSize of 30 stays and a coinCap of 9999 is added, which makes 10029. The
  // dex size is the highest dex number, 1025, and its digits are counted but never fall below
  // three; the text under source is passed over. A given screens table is kept whole, so no splash
  // is added to it.
  for (const Case& c : std::vector<Case>{
           {"oxa", "{constants = {bagSize = 30}}", "data.constants.bagSize + data.constants.coinCap", "10029"},
           {"oxa", "{}", "data.constants.dexSize .. '/' .. data.constants.dexDigits", "0/3"},
           {"oxa", "{kirvane = {A = {dex = 1025}, B = {dex = 4}, source = 'x'}}",
            "data.constants.dexSize .. '/' .. data.constants.dexDigits", "1025/4"},
           {"corsel", "{field = {boot = {screens = {title = 'Mine'}}}}", "data.field.boot.screens.splash", "nil"},
           {"corsel", "{}", "data.field.boot.screens.splash", "CorselIntro"},
           {"tulm", "{}", "data.field.trades or data.field.boot.screens.splash", "IntroMovie"},
           {"corsel", "{field = {trades = {1}, tobrinSpeech = {}}}",
            "#data.field.trades .. data.field.tobrinSpeech.demoSpecies", "10BRAMBLIT"},
           {"oxa", "{field = {presetNames = {player = {'A'}}}}",
            "data.field.boot.namePresets.player[1] .. data.field.boot.namePresets.rival[1]", "ATULM"},
           {"oxa", "{}", "data.trainer_headers", "nil"},
           {"oxa", "{trainer_headers = {}}", "data.trainer_headers.EmberholmGym[8].event",
            "EVENT_EMBERHOLM_GYM_TRAINER_6_BEATEN"},
           {"oxa", "{trainer_headers = {EmberholmGym = {[3] = {}}}}", "data.trainer_headers.EmberholmGym[2]", "nil"},
           {"oxa", "{trainer_headers = {OstmereDojo = {[2] = {}}}}",
            "data.trainer_headers.OstmereDojo[1].event or data.trainer_headers.OstmereDojo[1].range", "0"},
           {"orvo", "{type_chart = {matchups = {'a'}, foresightMatchups = {'b'}}}",
            "data.constants or data.type_chart.matchups[2]", "b"},
           {"orvo", "{items = {BERRY = {heldEffect = 'HEAL'}, ROCK = {}}}",
            "data.gen2HeldItems.ROCK or data.gen2HeldItems.BERRY.heldParameter", "0"},
       }) {
    SCOPED_TRACE(c.given);
    EXPECT_EQ(seen(completed(c.edition, c.given), c.looked), c.expected);
  }
}

// The given warps cross over: the corridor's door at x = 9 leads to the cabin door at x = 0, and
// the one at x = 3 to that at x = 10. Afterwards 9 pairs with 10 and 3 with 0, in both directions,
// while the warp to the dock keeps its 7.
TEST(DatasetHydration, JoinsTheShipsDoorsToTheCabinsBehindThem) {
  const Table data = completed("oxa", R"({maps = {
    SS_CORVELLE_CORRIDOR = {warps = {{x = 0, y = 0, destMap = "DOCK", destWarp = 7},
                               {x = 9, y = 8, destMap = "SS_CORVELLE_CABINS", destWarp = 1},
                               {x = 3, y = 8, destMap = "SS_CORVELLE_CABINS", destWarp = 2}}},
    SS_CORVELLE_CABINS = {warps = {{x = 0, y = 0, destMap = "SS_CORVELLE_CORRIDOR", destWarp = 2},
                                     {x = 10, y = 0, destMap = "SS_CORVELLE_CORRIDOR", destWarp = 3}}}}})");
  std::string targets;
  for (const char* warp :
       {"CORRIDOR.warps[1]", "CORRIDOR.warps[2]", "CORRIDOR.warps[3]", "CABINS.warps[1]", "CABINS.warps[2]"})
    targets += seen(data, std::string("data.maps.SS_CORVELLE_") + warp + ".destWarp");
  EXPECT_EQ(targets, "72132");
}

}  // namespace
}  // namespace kirvane
