// Which mods run, and in which order.
#include "hooks/Runtime.h"
#include "mods/loader/Modded.h"
#include "save/CartInPlay.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// One row: the mods with their extra manifest members, the ids that must load, in order, and the
// errors, also in order. A row without a feed demands a boot without errors.
struct Lineup {
  const char* name;
  std::vector<std::pair<const char*, const char*>> mods;
  const char* order;
  std::vector<std::string> feed = {};
};

class Lineups : public Modded, public testing::WithParamInterface<Lineup> {};

TEST_P(Lineups, LoadWhatCanStandTogether) {
  for (const auto& [id, members] : GetParam().mods) install(id, members);
  boot();
  EXPECT_EQ(order(), GetParam().order);
  EXPECT_EQ(feed(), GetParam().feed);
}

// Lower priorities load first and ties go by bytes, so 'B' (66) precedes 'b' (98); a priority that
// is no number ranks like none given. Dependencies come before priority: c has 20, yet it precedes
// a, which names it as optional, while d with 30 stays last. In Cycles each member of the loop
// gets the whole loop as its reason, and beside merely that a failed. In Conflicts the mod that
// declares a matching conflict falls, so a goes and b stays, as b's own c@>=2 does not match
// 1.0.0.
const Lineup LINEUPS[] = {
    {"ByPriorityThenId", {{"a", R"("priority": 5)"}, {"b", ""}, {"B", R"("priority": "nan")"}}, "B b a"},
    {"DependenciesFirst",
     {{"a", R"("dependencies": ["b@^1"], "optional_dependencies": ["c", "absent", "a"])"},
      {"b", R"("priority": 10)"},
      {"c", R"("priority": 20)"},
      {"d", R"("priority": 30)"}},
     "b c a d"},
    {"OptionalLoop", {{"a", R"("dependencies": ["b"])"}, {"b", R"("optional_dependencies": ["a"])"}}, "a b"},
    {"Cycles",
     {{"a", R"("dependencies": ["c"])"},
      {"b", R"("dependencies": ["a", "ok"])"},
      {"c", R"("dependencies": ["b", "x"])"},
      {"beside", R"("dependencies": ["a"], "priority": -1)"},
      {"ok", ""},
      {"x", R"("dependencies": ["x"])"}},
     "ok",
     {"x: circular dependency: x -> x", "a: circular dependency: a -> b -> c -> a",
      "b: circular dependency: a -> b -> c -> a", "c: circular dependency: a -> b -> c -> a",
      "beside: dependency a failed to load"}},
    {"UnmetDependencies",
     {{"a", R"("dependencies": ["b"])"},
      {"b", R"("dependencies": ["gone", "also-gone"])"},
      {"c", R"("dependencies": ["old@>=2"])"},
      {"d", R"("dependencies": ["off"])"},
      {"e", R"("dependencies": [{"id": "gone", "games": "gen2"}])"},
      {"off", R"("experimental": true)"},
      {"old", ""}},
     "e old",
     {"b: missing dependency: gone", "c: needs old@>=2, found 1.0.0", "d: dependency off is disabled",
      "a: dependency b failed to load"}},
    {"Conflicts",
     {{"a", R"("conflicts": ["b"])"},
      {"b", R"("conflicts": ["c@>=2", "gone"])"},
      {"c", R"("incompatible": ["d"])"},
      {"d", R"("conflicts": ["c", "b"])"},
      {"e", R"("dependencies": ["a"])"}},
     "b",
     {"a: conflicts with b 1.0.0", "c: conflicts with d 1.0.0", "d: conflicts with c 1.0.0",
      "e: dependency a failed to load"}},
    {"FilesAndEngine",
     {{"a", R"("entry": "gone.lua", "options_schema": "gone.lua")"},
      {"b", R"("options_schema": "o.lua")"},
      {"c", R"("assets_transforms": "t.lua")"},
      {"d",
       R"("required_imports": [{"id": "r", "name": "A dump", "file": "r", "md5": "00000000000000000000000000000000"}])"},
      {"e", R"("game_version": ">=99")"},
      {"engine", ""}},
     "",
     {"a: entry file missing: gone.lua", "b: options_schema file missing: o.lua",
      "c: assets_transforms file missing: t.lua", "d: required import missing: A dump",
      std::string("e: needs game version >=99, engine is ") + Version::ENGINE, "engine: this id is the engine's own"}},
    {"OtherGamesAreNoErrors", {{"a", R"("games": ["gen2"], "entry": "gone")"}, {"b", R"("dependencies": ["a"])"}}, ""},
};

INSTANTIATE_TEST_SUITE_P(Loader, Lineups, testing::ValuesIn(LINEUPS), [](const auto& test) { return test.param.name; });

TEST_F(Modded, FoldersWithoutASoundManifestAreIgnoredAndTheFirstOfAnIdStands) {
  install("a");
  install("twin", R"("id": "a")");
  install("future", R"("api": 3)");
  put("mods/torn/manifest.json", "{");
  put("mods/readme.txt", "");
  boot();
  EXPECT_EQ(record("a").manifest.path, "mods/a");
  // A duplicate is an error in the feed, whereas a torn or too new manifest is just logged, and a
  // loose file not even that.
  EXPECT_THAT(feed(), ElementsAre("a: duplicate mod id (ignored mods/twin)"));
  EXPECT_EQ(timesLogged("mod mods/future ignored: requires mod API 3; this engine provides 2"), 1);
  EXPECT_EQ(timesLogged("mod mods/torn ignored: "), 1);
  EXPECT_EQ(timesLogged("readme.txt"), 0);
}

TEST_F(Modded, AModForOtherGamesIsSkippedUnlessThePlayerInsists) {
  install("first");
  install("second", R"("games": ["gen2"])");
  install("third", R"("games": ["orvo"], "dependencies": ["first"])");
  boot();
  EXPECT_EQ(record("second").skipReason, "For Gen 2, not Oxa");
  EXPECT_EQ(loader->setGen2Forced("second", true), Loader::Toggled::stored);
  ASSERT_TRUE(OptionsFile().save(game->options()));
  boot();
  EXPECT_EQ(order(), "first second");
  EXPECT_EQ(record("second").skipReason, "forced onto this Gen 1 game; not verified by its author");
  EXPECT_TRUE(game->lua(R"(
    local first, second = game.mods.loaded[1], game.mods.loaded[2]
    return not first.forcedGen2 and second.forcedGen2 and second.skipReason:find('^forced') ~= nil)")
                  .isTrue());

  // The answer was given for oxa, so in tulm, of the same generation, second is left out again.
  GameVersion::set("tulm");
  boot();
  EXPECT_EQ(order(), "first");
  // third is made for orvo, but its dependency first names no games and so does not run in a Gen 2
  // game. Being skipped is no error: the feed stays empty.
  GameVersion::set("orvo");
  boot();
  EXPECT_EQ(record("third").skipReason,
            "depends on first, which does not run here (not marked gen2compat; this is a Gen 2 game)");
  EXPECT_THAT(feed(), IsEmpty());

  // Without an edition to go by, any of the generation counts, and nothing can be stored.
  boot({.generation = 1});
  EXPECT_EQ(order(), "first second");
  EXPECT_EQ(record("third").skipReason, "not made for a Gen 1 game");
  EXPECT_EQ(loader->setGen2Forced("third", true), Loader::Toggled::thisBootOnly);
  EXPECT_TRUE(loader->isGen2Forced("third"));
}

TEST_F(Modded, ASwitchStoresItsOwnAnswerForThisEditionAndTheNextBoot) {
  const TempVariable insist("INSIST", "1");
  // With the flag set, the older mods table is not copied into modsByVersion, so the check below
  // finds plain's answer alone. insistent runs although it is switched off there, since INSIST is
  // set.
  store("{modsByVersionMigrated = true, mods = {insistent = false}}");
  install("plain", "", "mod.exports.x = 1 mod.game.finds = function() return mod.find('plain') ~= nil end");
  install("trial", R"("experimental": true)");
  install("insistent", R"("force_enable_env": "INSIST")");
  boot();
  EXPECT_EQ(order(), "insistent plain");

  EXPECT_EQ(loader->setEnabled("plain", false), Loader::Toggled::stored);
  EXPECT_EQ(loader->setEnabled("unknown", false), Loader::Toggled::refused);
  ASSERT_TRUE(OptionsFile().save(game->options()));
  EXPECT_EQ(stored("modsByVersion"_n), spelled(literal("{oxa = {plain = false}}")));
  // Switching off does not stop a mod that runs: plain still answers from its own function, while
  // the status already shows it, the second of the loaded, as switched off.
  EXPECT_TRUE(game->lua("return game.finds()").isTrue());
  EXPECT_FALSE(loader->status().table("loaded"_n).table(2).get("enabled"_n).truthy());

  // No save by the test is needed here, for setEnabled writes the options file itself, and the
  // next boot reads trial's answer from there.
  loader->setEnabled("trial", true);
  boot();
  EXPECT_EQ(order(), "insistent trial");
  files.full = true;
  EXPECT_EQ(loader->setEnabled("plain", true), Loader::Toggled::thisBootOnly);
  EXPECT_EQ(loader->setGen2Forced("plain", true), Loader::Toggled::thisBootOnly);
  GameVersion::set("tulm");
  boot();
  EXPECT_EQ(order(), "insistent plain");
}

TEST_F(Modded, OlderSwitchesAreTakenOver) {
  // The older file lists what was switched off, so its answers are turned round: off = true
  // becomes off = false.
  put("mod_state.lua", "return {off = true, on = false}");
  for (const char* id : {"off", "on"}) install(id);
  install("trial", R"("experimental": true)");
  for (int time = 0; time < 2; time++) {
    boot();
    EXPECT_EQ(order(), "on");
  }
  // The answers are written for other editions too, here orvo although oxa is running, and an
  // experiment gets an explicit false.
  EXPECT_EQ(spelled(OptionsFile().load().table("modsByVersion"_n).get("orvo"_n)),
            spelled(literal("{off = false, on = true, trial = false}")));
}

TEST_F(Modded, NoCodeOfAModRunsInSafeModeOrBesideCredentials) {
  const TempVariable insist("INSIST", "1");
  install("a", R"("force_enable_env": "INSIST", "options_schema": "o.lua")");
  put("mods/a/o.lua", "return {{key = 'k'}}");
  boot({.reviewedOnly = true});
  EXPECT_EQ(record("a").state, ModState::disabled);
  EXPECT_TRUE(loader->optionSchemaFor("a").absent());

  store("{safeMode = true}");
  CartInPlay().begin("trip");
  boot();
  EXPECT_TRUE(Runtime::safeMode);
  EXPECT_EQ(record("a").state, ModState::disabled);
  EXPECT_TRUE(loader->optionSchemaFor("a").absent());
  EXPECT_EQ(loader->setEnabled("a", true), Loader::Toggled::refused);
  EXPECT_FALSE(loader->cartStatus());
  EXPECT_FALSE(data.table("commands"_n).empty());
  // The flag is static and the fixture's destructor leaves it as it is, so it is put back by hand
  // for the tests that follow.
  Runtime::safeMode = false;
}

class Carted : public Modded {
 protected:
  Carted() {
    for (const char* id : {"on", "off", "loose"}) install(id, "", "tell(mod.options:get('a'), mod.options:get('b'))");
    CartInPlay().begin("trip");
  }
  void play() {
    // The reader hands out cart as it is at that moment, so a test may change the seal or the pins
    // between two calls.
    boot({.readCart = [this](const std::string&) { return cart; }});
  }
  // The build suffix of on still matches the installed 1.0.0, and 0.0.0 stands for any version.
  // stranger, neither pinned nor installed, and the second on drop out of the order. loose is
  // pinned at a version that is not installed, which does no harm while loadOrder leaves it out.
  PinnedMods cart{.title = "Trip",
                  .mods = {{.id = "on",
                            .source = CartPin::GITHUB,
                            .version = "1.0.0+build",
                            .options = literal("{a = 'cart', b = 'cart'}")},
                           {.id = "off", .source = CartPin::LOCAL, .version = "0.0.0", .enabled = false},
                           {"loose", CartPin::LOCAL, "9.0.0"}},
                  .loadOrder = {"on", "off", "stranger", "on"}};
};

// on is switched off in both tables and off is switched on under cartMods, while the cart says the
// opposite. A sealed cart follows its own answers and runs on; sealed+ follows cartMods and runs
// off; an unknown seal counts as sealed. Once either seal is broken, loose, which the cart's order
// does not name, runs as well.
TEST_F(Carted, SealsDecideWhoseSwitchCounts) {
  store("{mods = {on = false}, cartMods = {trip = {on = false, off = true}}}");
  const struct {
    const char* seal;
    bool broken;
    const char* order;
  } cases[] = {{"sealed", false, "on"},        {"sealed", true, "on off loose"}, {"sealed+", false, "off"},
               {"sealed+", true, "off loose"}, {"open", false, "on off loose"},  {"other", false, "on"}};
  for (const auto& [seal, broken, loaded] : cases) {
    cart.seal = seal;
    SaveState::shared().sealBroken = broken;
    play();
    EXPECT_EQ(order(), loaded) << seal << " " << broken;
  }
}

TEST_F(Carted, ValuesAndSwitchesStayInTheCartsScope) {
  store("{modsByVersionMigrated = true, mods = {loose = false}, modOptions = {on = {b = 'own'}}}");
  play();
  // One pair means that on alone ran, with the cart's values for both. Opened, the cart gives way
  // to the player's own b, and a, which he has not set, stays the cart's.
  EXPECT_EQ(told(), "cart cart");
  cart.seal = "open";
  play();
  EXPECT_EQ(told(), "cart own");

  loader->setEnabled("off", true);
  ASSERT_TRUE(OptionsFile().save(game->options()));
  EXPECT_EQ(stored("cartMods"_n), spelled(literal("{trip = {off = true}}")));
  EXPECT_EQ(stored("modsByVersion"_n), "nil");
  EXPECT_EQ(stored("modOptions"_n), spelled(literal("{on = {b = 'own'}}")));
  EXPECT_EQ(
      spelled(game->lua("local cart = game.mods:cartStatus() return {cart.id, cart.order, cart.rank.off, cart.floor}")),
      spelled(literal("{'trip', {'on', 'off'}, 2, 3}")));
}

TEST_F(Carted, ASealedCartRunsWholeOrNotAtAll) {
  cart.mods.push_back({"gone", CartPin::LOCAL, "0.0.0"});
  cart.loadOrder = {"loose", "gone", "on"};
  play();
  EXPECT_EQ(order(), "");
  // loose counts now that the order names it. Both shortfalls share one line, and even on, which
  // is installed as pinned, does not run.
  EXPECT_THAT(
      feed(),
      ElementsAre("Trip: gone (any version) is not installed; loose is pinned at 9.0.0 but 1.0.0 is installed"));

  CartInPlay().breakSeal();
  play();
  // gone is passed over, and off, which the order does not name, comes last.
  EXPECT_EQ(order(), "loose on off");
  EXPECT_THAT(feed(), IsEmpty());

  boot({.readCart = [](const std::string&) { return Failure{"BAD CART"}; }});
  EXPECT_EQ(order(), "");
  EXPECT_THAT(feed(), ElementsAre("trip: BAD CART"));
}

}  // namespace
}  // namespace kirvane
