/*
 * Checks what the launcher says about installed mods and what it stores for them: a verdict for
 * each row, dependency reports, merged translations, switches, option values and profiles. The
 * tests lay manifests in the save folder and settings in the options file, call LauncherMods, then
 * read back rows or stored tables. Because the options file carries the state from call to call,
 * the order of calls within a test is part of what it checks. Setting optionsDisk.savesLeft to 0
 * makes saving fail and -1 lifts the limit again.
 */
#include "host/net/Addresses.h"
#include "mods/installed/Shelf.h"
#include "mods/manifest/Manifest.h"
#include "save/ModSwitches.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Status = LauncherModRow::Status;
using Listing = Shelf;

// Keying by id makes the comparison independent of the order of the rows.
std::map<std::string, std::string> details(const std::vector<LauncherModRow>& rows) {
  std::map<std::string, std::string> all;
  for (const LauncherModRow& row : rows) all[row.manifest.id] = row.statusDetail;
  return all;
}

TEST_F(Listing, GivesEachModTheFirstVerdictThatFits) {
  const std::string dump =
      R"("required_imports": [{"id": "r", "name": "A dump", "file": "r", "md5": ")" + std::string(32, '0') + "\"}]";
  // Several mods fit more than one verdict, and the detail shows which wins. forced lacks gone,
  // but the player's override is named first. a skips x, which is for tulm, passes forced, which
  // is on, and names gone before its missing import. off is experimental and so starts disabled,
  // which is why its conflict with plain leaves both at Ready. One side declaring a conflict is
  // enough to mark rival and victim alike.
  const struct {
    const char* id;
    std::string members, detail;
  } cases[] = {
      {"plain", R"("category": "Maps")", "Ready"},
      {"later", R"("games": ["gen2"])", "For Gen 2, not Oxa"},
      {"forced", R"("games": ["gen2"], "dependencies": ["gone"])", "Forced onto Oxa by you (untested)"},
      {"rival", R"("conflicts": ["victim"])", "Conflicts with Mod victim"},
      {"victim", "", "Conflicts with Mod rival"},
      {"off", R"("conflicts": ["plain"], "experimental": true)", "Ready"},
      {"future", R"("game_version": ">=99")", std::string("Needs engine >=99 (have ") + Version::ENGINE + ")"},
      {"a", R"("dependencies": [{"id": "x", "games": "tulm"}, "forced", "gone"], )" + dump,
       "Needs gone (not installed)"},
      {"b", R"("dependencies": ["off"], "experimental": true)", "Needs off (disabled)"},
      {"c", R"("dependencies": ["later"])", "Needs later (not for Oxa)"},
      {"d", R"("dependencies": ["plain@^2"])", "Needs plain ^2"},
      {"e", dump, "Needs import: A dump"},
  };
  std::map<std::string, std::string> expected;
  for (const auto& [id, members, detail] : cases) put(id, members), expected[id] = detail;
  // This stored override is what lets forced run on oxa; later has the same games entry without it
  // and is turned away.
  store("{modsGen2 = {forced = {oxa = true}}}");
  const auto rows = LauncherMods::list("oxa");
  EXPECT_EQ(details(rows), expected);
  const auto row = [&](const std::string& id) {
    return *std::ranges::find(rows, id, [](auto& one) { return one.manifest.id; });
  };
  // The four texts run together: MAPS from the category, EXPERIMENTAL, CONTENT for a mod with no
  // category, and GEN 2 as the target.
  EXPECT_EQ(row("plain").badge + row("off").badge + row("a").badge + row("later").targets,
            "MAPSEXPERIMENTALCONTENTGEN 2");
  EXPECT_EQ(row("e").status, Status::needsImport);
  EXPECT_TRUE(row("forced").targetsHere == true && row("later").targetsHere == false &&
              !row("off").enabledByVersion["orvo"]);
  // Listing for a version also writes: it leaves this migration mark in the options file.
  EXPECT_EQ(stored("modsByVersionMigrated"_n), "true");

  // Without a version there is no game for later to be wrong for. Likewise, an engine of 0.0.0-dev
  // satisfies even >=99.
  EXPECT_EQ(details(LauncherMods::list())["later"], "Ready");
  EXPECT_EQ(details(LauncherMods::deriveList(LauncherMods::discover(), {}, {.engine = "0.0.0-dev"}))["future"],
            "Ready");
  store("{safeMode = true}");
  for (const LauncherModRow& one : LauncherMods::list("oxa"))
    EXPECT_TRUE(one.status == Status::safeMode && !one.enabled && !one.enabledByVersion.at("oxa"));
}

TEST_F(Listing, ReportsDependenciesAndConflictsWithWhereToGetThem) {
  // A made-up host gives the links below a fixed start. It is set back at the end so that it
  // doesn't reach other tests.
  Addresses::use({.githubWeb = "forge.test"});
  put("old", R"("github": "own/old")");
  put("fine");
  put("foe", R"("conflicts": ["m@<2"])");
  put("named", R"("experimental": true)");
  // m itself isn't installed; its manifest is checked as a candidate. The dependency on x is for
  // orvo and drops out under oxa, and the conflict with fine needs version 2 while 1.0.0 is there.
  const ModManifest mod =
      *Manifest::decode(manifest("m", R"("dependencies": ["gone", "old@>=2", "fine", {"id": "x", "game": "orvo"}],
                       "dependency_sources": {"gone": "some/where"}, "conflicts": ["named", "fine@>=2"])"),
                        "");
  const auto lines = [&](const Table& options) {
    std::vector<std::string> all;
    for (const auto& entry : LauncherMods::checkDependencies(mod, options, "oxa").deps)
      all.push_back(
          formatText("%d %s %s %s", static_cast<int>(entry.status), entry.name, entry.installedVersion, entry.safeUrl));
    return all;
  };
  // The leading digit is the status: 1 for a mod that isn't there, 2 for one of the wrong version,
  // 0 for one that fits, 3 for a conflict. The link for gone comes from m's dependency_sources,
  // the one for old from old's own manifest. foe appears because it declares the conflict with m,
  // not the other way round.
  EXPECT_THAT(lines({}),
              ElementsAre("1 gone  https://forge.test/some/where", "2 Mod old 1.0.0 https://forge.test/own/old",
                          "0 Mod fine 1.0.0 ", "3 Mod named 1.0.0 ", "3 Mod foe 1.0.0 "));
  // Five lines become three: foe is switched off, and named, being experimental, counts as off
  // once options are given.
  EXPECT_EQ(lines(literal("{modsByVersion = {oxa = {foe = false}}}")).size(), 3);
  EXPECT_FALSE(
      LauncherMods::checkDependencies(*Manifest::decode(manifest("n", R"("dependencies": ["fine"])"), "")).hasIssues());
  Addresses::use({});
}

TEST_F(Listing, TranslatesWithoutLettingAFileHoldUpTheStart) {
  EXPECT_TRUE(LauncherMods::translationStrings().absent());
  // Later ids override earlier ones, so Play ends as 'b', but an empty text, a number and a list
  // item replace nothing. Catalogues that loop, grow or recurse without end contribute nothing,
  // nor do those that call string functions. In f-copies the text doubles 22 times to 4,194,304
  // characters and is then stored under 9,999 keys, which would be about 42 GB if each were
  // copied.
  const std::pair<std::string, std::string> catalogues[] = {
      {"a", "local t = {Play = 'a', Quit = 'a', Back = 'a'} t['Q' .. 2] = 'made' return t"},
      {"b", "return {Play = 'b', Quit = '', Back = 5, 'listed'}"},
      {"c-loops", "while true do end"},
      {"d-grows", "local s = 'x' while true do s = s .. s end"},
      {"e-recurses", "local function f() return 1 + f() end f()"},
      {"f-copies",
       "local s, t = 'x', {} for i = 1, 22 do s = s .. s end for i = 1, 9999 do t['k' .. i] = s end return t"},
      {"g-global", "return {Play = string.upper('g')}"},
      {"h-method", "return {Play = ('h'):upper()}"},
      {"i-packed", "\x1BLJ"},
      {"off", "return {Play = 'off'}"}};
  for (const auto& [id, source] : catalogues) put(id), saves().put("mods/" + id + "/lang/strings.lua", source);
  store("{mods = {off = false}}");
  EXPECT_EQ(spelled(LauncherMods::translationStrings()),
            spelled(literal("{Play = 'b', Quit = 'a', Back = 'a', Q2 = 'made'}")));
  EXPECT_EQ(timesLogged("i-packed/lang/strings.lua is skipped: translation catalogs must be Lua source"), 1);
}

TEST_F(Listing, WritesSwitchesAndValuesWithTheActiveProfileOrSaysWhyNot) {
  put("a");
  put("b", R"("experimental": true)");
  ASSERT_TRUE(LauncherMods::setAllEnabled({"a", "b"}, false));
  ASSERT_TRUE(LauncherMods::setEnabled("a", true, "tulm"));
  ASSERT_TRUE(LauncherMods::setModOptions("a", literal("{n = 1, s = 'x'}")));
  // Values are merged into the stored ones: n becomes 2 and s stays, while the table value and the
  // empty key are dropped.
  ASSERT_TRUE(LauncherMods::setModOptions("a", literal("{n = 2, t = {}, [''] = 1}")));
  EXPECT_EQ(spelled(LauncherMods::modOptions()), spelled(literal("{a = {n = 2, s = 'x'}}")));
  EXPECT_TRUE(LauncherMods::list("tulm")[0].enabled && !LauncherMods::list("orvo")[0].enabled);
  // The writes above also went into the active profile. It records a as on although the switch was
  // set for tulm alone.
  const ModProfile first = ModProfiles(OptionsFile().load()).find("PROFILE 1");
  EXPECT_EQ(spelled(first.enabled()) + spelled(first.options()),
            spelled(literal("{a = true, b = false}")) + spelled(LauncherMods::modOptions()));

  optionsDisk.savesLeft = 0;
  EXPECT_FALSE(LauncherMods::setEnabled("a", true, "oxa"));
  optionsDisk.savesLeft = -1;
  store("{safeMode = true}");
  const std::string before = *optionsDisk.read("options.lua");
  // All four calls run, since || goes on as long as each returns false. Safe mode must refuse each
  // of them and leave the file exactly as it was.
  EXPECT_FALSE(LauncherMods::setEnabled("a", true) || LauncherMods::setAllEnabled({"a"}, true) ||
               LauncherMods::setModOptions("a", literal("{n = 3}")) || LauncherMods::applyProfile("PROFILE 1"));
  EXPECT_EQ(*optionsDisk.read("options.lua"), before);
}

TEST_F(Listing, KeepsProfiles) {
  // Lists the profiles in stored order, with a star behind the active one.
  const auto names = [] {
    const auto [list, active] = LauncherMods::getProfiles();
    std::string all;
    for (const ModProfile& profile : list) all += profile.name() + (profile.name() == active ? "*" : "") + ", ";
    return all;
  };
  const auto isOn = [] { return LauncherMods::list("oxa")[0].enabled; };
  put("a");
  EXPECT_TRUE(isOn());
  const Options seeded = OptionsFile().load();
  LauncherMods::getProfiles(seeded);
  // The first copy takes the name PROFILE 1 (Copy), so the second becomes PROFILE 1 (2). That one
  // is then active, which is why switching a off goes into it and PROFILE 1 keeps a on.
  ASSERT_TRUE(LauncherMods::duplicateProfile("PROFILE 1", seeded) && LauncherMods::duplicateProfile("PROFILE 1"));
  ASSERT_TRUE(LauncherMods::renameProfile("PROFILE 1 (2)", "BARE") && LauncherMods::setEnabled("a", false, "oxa"));
  EXPECT_EQ(names(), "PROFILE 1, PROFILE 1 (Copy), BARE*, ");
  EXPECT_FALSE(LauncherMods::renameProfile("BARE", "") || LauncherMods::applyProfile("NONE") ||
               LauncherMods::duplicateProfile("NONE"));

  ASSERT_TRUE(LauncherMods::applyProfile("PROFILE 1"));
  EXPECT_TRUE(isOn());
  // Deleting the active profile hands over to the remaining one, and its switches take effect:
  // BARE has a off.
  ASSERT_TRUE(LauncherMods::deleteProfile("PROFILE 1 (Copy)") && LauncherMods::deleteProfile("PROFILE 1"));
  EXPECT_EQ(names(), "BARE*, ");
  EXPECT_FALSE(isOn());

  store("{safeMode = true}");
  // In safe mode profiles can still be saved and deleted, but after the active one is deleted none
  // takes its place, so BARE shows without a star.
  ASSERT_TRUE(LauncherMods::saveProfile("SAFE") && LauncherMods::deleteProfile("SAFE"));
  EXPECT_EQ(names(), "BARE, ");
  optionsDisk.savesLeft = 0;
  EXPECT_FALSE(LauncherMods::saveProfile("X") || LauncherMods::deleteProfile("BARE"));
  optionsDisk.savesLeft = -1;
  ASSERT_TRUE(LauncherMods::deleteProfile("BARE"));
  EXPECT_EQ(names(), "");
}

TEST_F(Listing, ASetupThatFollowsNoProfileIsStoredInNone) {
  put("a");
  ASSERT_TRUE(LauncherMods::setEnabled("a", true));
  const Options options = OptionsFile().load();
  ModProfiles(options).activate(std::nullopt);  // as a switch in the game does
  ASSERT_TRUE(OptionsFile().save(options));
  const std::string before = spelled(options.get("modProfiles"_n));
  // With no active profile the switch is stored, but the profiles must stay as they were and none
  // may become active.
  ASSERT_TRUE(LauncherMods::setEnabled("a", false));
  EXPECT_EQ(spelled(OptionsFile().load().get("modProfiles"_n)), before);
  EXPECT_EQ(LauncherMods::getProfiles().active, "");

  // bare is another handle on the same options, needed because options is const. Removing the
  // profiles through it also removes them from what is saved next, and the switch then has to
  // create PROFILE 1 anew.
  Options bare = options;
  bare.set("modProfiles"_n, {});
  ASSERT_TRUE(OptionsFile().save(options) && LauncherMods::setEnabled("a", true));
  EXPECT_EQ(LauncherMods::getProfiles().active, "PROFILE 1") << "which was missing";
}

}  // namespace
}  // namespace kirvane
