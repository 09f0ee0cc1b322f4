/*
 * Drives the mod manager's screens by key presses and reads back what they show. A test installs
 * mods, stores options, boots with restart() and presses keys: s switches the mod under the
 * cursor, S goes to the page for applying changes, A confirms, B goes back, r and l lead to the
 * profiles and back. Switches take hold with the next restart(), so marks() can differ from
 * order(): a dot marks a changed mod, a dash one that is off or skipped, an exclamation mark a
 * failed mod or the active profile.
 */
#include "mods/manager/Managing.h"
#include "save/CartInPlay.h"
#include "save/ModSwitches.h"
#include "save/Slots.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using ModManager = Managing;
using ManagerPage = ManagerState::Page;

TEST_F(ModManager, SaysItInTheseWords) {
  const TempGameFiles home;
  // A file where the export folder belongs makes the export fail, for EXPORT FAILED below.
  must(Files::game().write(ModProfile::FOLDER, "in the way of exports"));
  restart();
  press("udAsS");
  EXPECT_EQ(rows(), "NO MODS INSTALLED");
  must(OptionsFile().file().remove());

  install("a", R"("dependencies": ["b"])");
  install("b", R"("dependencies": ["c"])");
  install("bold", R"("experimental": true)");
  install("broken", "", "error('no', 0)");
  install("c");
  install("fights");
  install("future", R"("game_version": ">=99.0.0")");
  install("later", R"("games": ["gen2"], "github": "some/one", "permissions": ["network", "steps"])");
  install("lonely", R"("dependencies": ["absent"])");
  install("picky", R"("dependencies": ["rival@>=2.0.0"])");
  install("rival", R"("conflicts": ["fights"], "name": "The Rival")");
  store("{mods = {fights = false, future = false, lonely = false, picky = false}}");
  restart();
  // The cases run on one manager and build on each other. back closes what a case has opened, and
  // an empty one stays on the page for the next. With A as its back, the case of c agrees to
  // switch off c, b and a, which is what lets the next case ask to switch b and c on again with a.
  const struct {
    const char *row, *buttons;
    std::string said;
    const char* back = "B";
  } CASES[] = {{"lonely", "s", "NEEDS absent|NOT INSTALLED"},
               {"fights", "s", "CONFLICTS WITH|The Rival|DISABLE IT FIRST"},
               {"picky", "s", "NEEDS rival >=2.0.0"},
               {"future", "s", "NEEDS ENGINE >=99.0.0|HAVE " + std::string(Version::ENGINE)},
               {"bold", "s", "EXPERIMENTAL MOD|THIS MOD IS MARKED|EXPERIMENTAL.|ENABLE ANYWAY?"},
               {"broken", "A", "DISABLE|FOR GEN 1|VIEW ERROR..|BACK"},
               {"later", "A", "DISABLE|PERMISSIONS..|TRY HERE ANYWAY|FOR GEN 2|GH some/one|BACK"},
               {"later", "AdA", "!USES THE|NETWORK|?steps", "BB"},
               {"later", "AddA", "NOT MADE FOR|THIS GAME.|TRY IT ANYWAY?", "BB"},
               {"later", "AddAA", "WILL TRY ON RESTART"},
               {"later", "AddA", "WILL BE SKIPPED"},
               {"b", "s", "a NEEDS THIS.|DISABLE BOTH?"},
               {"c", "s", "b NEEDS THIS.|DISABLE ALL?", "A"},
               {"a", "s", "ALSO ENABLE|b, c?"},
               {"a", "S", "APPLY & RESTART|DISCARD CHANGES|BACK"},
               {"a", "SA", "WHAT YOU HAVE NOT SAVED IS LOST.|RESTART NOW?", "BB"},
               {"a", "SdA", "CHANGES DISCARDED"},
               {"a", "r", "PROFILE 1|SAVE CURRENT AS..|EXPORT..|IMPORT..|[AD-HOC] (LIVE)", ""},
               {"EXPORT..", "A", "NO PROFILE", ""},
               {"IMPORT..", "A", "NO MODLISTS", ""},
               {"PROFILE 1", "S", "DELETE PROFILE 1?"},
               {"PROFILE 1", "A", "PROFILE STAGED", ""},
               {"PROFILE 1", "", "!PROFILE 1|SAVE CURRENT AS..|EXPORT..|IMPORT..|[AD-HOC]", ""},
               {"EXPORT..", "A", "EXPORT FAILED", ""},
               {"[AD-HOC]", "A", "AD-HOC SET ACTIVE", ""}};
  for (const auto& each : CASES) {
    on(each.row, each.buttons);
    EXPECT_EQ(!overlay().empty()  ? overlay()
              : !notice().empty() ? notice()
                                  : rows(),
              each.said)
        << each.buttons << " on " << each.row;
    press(each.back);
    // Waits the notice out, or the next case would read it in place of its rows.
    game->step(ManagerPrompts::NOTICE_STEPS);
  }
}

TEST_F(ModManager, ListsByCategoryWithWhatBecameOfEachMod) {
  install("broken", R"("category": "UI")", "error('no', 0)");
  install("fine", R"("category": "UI")");
  install("later", R"("games": ["gen2"])");
  install("needy", R"("dependencies": ["absent"])");
  install("off");
  store("{modsByVersion = {oxa = {off = false}}}");
  restart();
  // Mods that name no category stand under OTHER. The signs in front tell off or skipped (-),
  // unmet dependency (?) and failed (!).
  EXPECT_EQ(rows(), "OTHER|-later|?needy|-off|UI|!broken|fine");
  EXPECT_EQ(focused(), "later");
  // Headings are stepped over: three steps lead from later past needy and off to broken, and two
  // more past fine and round to later.
  press("ddd");
  EXPECT_EQ(focused(), "broken");
  press("dd");
  EXPECT_EQ(focused(), "later");

  on("broken", "A");
  on("VIEW ERROR..", "A");
  EXPECT_THAT(rows(), testing::StartsWith("FAILED: no|"));
  press("B");
  on("BACK", "A");
  EXPECT_EQ(focused(), "broken");
  press("B");
  EXPECT_EQ(game->stack().count(), 0);
}

TEST_F(ModManager, ScrollsAndPagesThroughLongLists) {
  for (char letter = 'a'; letter <= 'n'; letter++) install({letter});
  install("noisy", "", "error(('word '):rep(100), 0)");
  restart();
  press("u");
  // 14 mods of one letter, noisy and one heading make 16 rows; 11 fit, so the last is shown with 5
  // scrolled away.
  EXPECT_EQ(manager().place().scroll, 5);
  press("d");
  EXPECT_EQ(manager().place().scroll, 0);  // with its heading
  on("noisy", "A");
  on("VIEW ERROR..", "Arr");
  // A page is 11 rows: the cursor goes from 1 to 12 to 23, and 23 - 11 = 12 rows are scrolled
  // away.
  EXPECT_EQ(manager().place().cursor, 23);
  EXPECT_EQ(manager().place().scroll, 12);
}

TEST_F(ModManager, ASwitchTakesAlongWhatDependsOnItAndHoldsFromTheNextBoot) {
  install("a", R"("dependencies": ["b"])");
  install("b", R"("dependencies": ["c"])");
  install("c");
  restart();
  on("b", "sdA");
  EXPECT_EQ(marks(), "a b c") << "NO";
  on("c", "sAB");
  open();
  EXPECT_EQ(marks(), ".a .b .c");
  // The status shows the new switch, while order() still gives the mods that this boot runs.
  EXPECT_TRUE(game->lua("return game.modStatus.available[1].enabled").isFalse());
  EXPECT_EQ(order(), "c b a");
  // This question starts on NO, unlike the one about dependent mods: S opens the page, A asks, A
  // picks NO. Further down, u reaches the other answer.
  press("SAA");
  EXPECT_EQ(game->restarts, 0) << "NO is marked first";
  press("AuA");
  EXPECT_EQ(game->restarts, 1);

  restart();
  EXPECT_EQ(order(), "");
  on("a", "AsA");
  restart();
  EXPECT_EQ(order(), "c b a");
}

TEST_F(ModManager, TakesPressesThatAModMakes) {
  install("layout");
  restart();
  game->lua("game.input:sourcePress('select', 'mod:layout:1')");
  game->step();
  EXPECT_EQ(marks(), ".layout");
}

TEST_F(ModManager, SwitchesNothingOnThatCouldNotRun) {
  install("fights");
  install("future", R"("game_version": ">=99.0.0")");
  install("lonely", R"("dependencies": ["absent"])");
  install("picky", R"("dependencies": ["rival@>=2.0.0"])");
  install("rival", R"("conflicts": ["fights"])");
  store("{mods = {fights = false, future = false, lonely = false, picky = false}}");
  restart();
  for (const char* id : {"fights", "future", "lonely", "picky"}) {
    on(id, "s");
    EXPECT_TRUE(refuses()) << id;
    // A closes the message; NO CHANGES then proves that nothing was staged.
    press("AS");
    EXPECT_EQ(notice(), "NO CHANGES");
  }
  game->step(ManagerPrompts::NOTICE_STEPS - 2);
  EXPECT_NE(notice(), "");
  game->step();
  EXPECT_EQ(notice(), "");
}

TEST_F(ModManager, AsksBeforeAnExperimentAndCanTakeAllBack) {
  install("bold", R"("experimental": true)");
  install("plain");
  restart();
  on("bold", "s");
  EXPECT_TRUE(asks());
  press("B");
  on("plain", "ssS");
  EXPECT_EQ(manager().place().page, ManagerPage::list) << "nothing is left to apply";
  on("plain", "s");
  on("bold", "sA");
  EXPECT_EQ(marks(), ".bold .plain");
  press("S");
  on("DISCARD CHANGES", "A");
  restart();
  EXPECT_EQ(order(), "plain");
}

TEST_F(ModManager, TriesAModOnAGameThatItIsNotMadeFor) {
  install("later", R"("games": ["gen2"])");
  restart();
  press("A");
  on("TRY HERE ANYWAY", "AAS");
  EXPECT_EQ(manager().place().page, ManagerPage::apply);

  restart();
  EXPECT_EQ(order(), "later");
  files.full = true;
  press("A");
  on("DON'T TRY HERE", "A");
  // With the disk full the answer is dropped, not staged, so S finds nothing to apply and the page
  // stays.
  EXPECT_EQ(notice(), "COULD NOT SAVE");
  press("S");
  EXPECT_EQ(manager().place().page, ManagerPage::detail);
}

TEST_F(ModManager, SafeModeChangesNothingButProfiles) {
  install("a", R"("games": ["gen2"])");
  store("{safeMode = true, modProfilesSeeded = true, modProfiles = {{name = 'P', enabled = {}}}}");
  restart();
  const std::string before = stored("modsByVersion"_n);
  // Each string goes on from where the last one ended: the list, a mod's page, the profiles and
  // back. The steps in between clear the old notice, so each must raise its own.
  for (const char* buttons : {"s", "As", "BrA", "lSdA"}) {
    game->step(ManagerPrompts::NOTICE_STEPS);
    press(buttons);
    EXPECT_EQ(notice(), "SAFE MODE ACTIVE") << buttons;
  }
  EXPECT_EQ(stored("modsByVersion"_n), before);
  press("BA");
  EXPECT_EQ(rows(), "SAFE MODE ACTIVE|FOR GEN 2|BACK");
  // Deleting a profile switches no mod, so it stays possible in safe mode.
  press("BrSA");
  EXPECT_EQ(stored("modProfiles"_n), "{}");
}

TEST_F(ModManager, WithoutALoaderItShowsTheLastStatus) {
  install("a");
  install("b", "", "error('no')");
  boot();
  // The status is kept while the loader is taken from Lua, so the switch goes to the game's
  // options and the marks stay as they were.
  game->lua("game.modStatus = game.mods:status() game.mods = nil");
  open();
  on("a", "s");
  EXPECT_EQ(marks(), "a !b");
  EXPECT_TRUE(game->lua("return game.save.options.modsByVersion.oxa.a").isFalse());
}

TEST_F(ModManager, KeepsRenamesAndDeletesProfiles) {
  install("a");
  restart();
  press("r");
  EXPECT_EQ(marks(), "!PROFILE 1");
  // Switching a off departs from the profile, which then is no longer the active one.
  press("lsr");
  EXPECT_EQ(marks(), "PROFILE 1") << "the setup has left it";
  // The empty name saves nothing, and the second NONE asks before it replaces the first.
  for (const char* name : {"", "SAME", "NONE", "NONE"}) {
    on("SAVE CURRENT AS..", "A");
    answer(name);
  }
  EXPECT_EQ(overlay(), "REPLACE NONE?");
  press("A");
  // s renames, and activeProfile follows the new name; a name in use is refused. SA then deletes
  // BARE.
  on("NONE", "s");
  answer("BARE");
  EXPECT_EQ(stored("activeProfile"_n), spelled("BARE"));
  press("s");
  answer("SAME");
  EXPECT_EQ(notice(), "NAME TAKEN");
  press("SA");

  restart();
  press("rA");
  EXPECT_EQ(marks(), "!PROFILE 1 SAME");
  on("[AD-HOC]", "AB");
  open();
  press("r");
  EXPECT_EQ(marks(), "PROFILE 1 SAME");
  restart();
  // PROFILE 1 was made while a was on and has brought that back; AD-HOC drops the active name, not
  // the switches.
  EXPECT_EQ(order(), "a");
}

TEST_F(ModManager, AProfileKnowsWhatHoldsForThisGameAlone) {
  install("a");
  // What stands under oxa beats the general answer, so OWN leaves a off. OFF says nothing of a
  // under oxa, so its general answer counts, which is off too.
  const std::string profile = "{name = 'OWN', enabled = {a = true}, enabledByVersion = {oxa = {a = false}}}";
  store("{mods = {a = true}, modsByVersion = {oxa = {a = false}}, activeProfile = 'OWN', modProfiles = {" + profile +
        ", {name = 'OFF', enabled = {a = false}, enabledByVersion = {oxa = {b = true}}}}}");
  restart();
  press("r");
  EXPECT_EQ(marks(), "!OWN OFF");
  for (const char* name : {"OWN", "OFF"}) {
    on(name, "A");
    EXPECT_EQ(notice(), "PROFILE STAGED");
    press("l");
    EXPECT_EQ(marks(), "-a");
    EXPECT_EQ(ModSwitches(OptionsFile().load()).enabled("a", "oxa"), false);
    press("r");
  }
}

TEST_F(ModManager, NeitherSafeModeNorACartTellsOfProfiles) {
  install("a");
  for (const bool safe : {true, false}) {
    store(formatText("{activeProfile = 'P', safeMode = %s, modProfiles = {{name = 'P', enabled = {a = true}}}}",
                     safe ? "true" : "false"));
    // In neither round does a run, though P wants it on; P stays the active one all the same. Safe
    // mode goes first, because the cart, once begun, would still be in play.
    if (!safe) {
      ASSERT_TRUE(CartInPlay().begin("tour"));
    }
    restart({.readCart = [](const std::string&) {
      return PinnedMods{.id = "tour",
                        .mods = {{.id = "a", .source = CartPin::LOCAL, .version = "1.0.0", .enabled = false}},
                        .loadOrder = {"a"}};
    }});
    press("r");
    EXPECT_EQ(marks(), "!P");
  }
}

TEST_F(ModManager, AProfileSwapsRivalsAndBringsItsOptionsAndNewcomers) {
  install("a", R"("conflicts": ["z"])");
  install("new", R"("experimental": true)");
  install("z");
  // a conflicts with z, and SWAP turns both over at once. BOTH names neither, which counts as on
  // for both, and is refused. gone is not installed: it is reported as missing and its options are
  // not stored. new is not named by SWAP either, and so comes on although it is an experiment.
  store(R"({mods = {a = false}, modProfiles = {
      {name = 'SWAP', enabled = {a = true, z = false, gone = true}, options = {a = {level = 3}, gone = {level = 4}},
       enabledByVersion = {oxa = {a = true, z = false}, tulm = {z = false}}},
      {name = 'BOTH', enabled = {}, options = {a = {level = 9}}}}})");
  restart();
  press("r");
  on("BOTH", "A");
  EXPECT_TRUE(refuses());
  press("Bl");
  EXPECT_EQ(marks(), "-a -new z");
  press("r");
  on("SWAP", "A");
  EXPECT_EQ(notice(), "1 MODS MISSING");
  restart();
  EXPECT_EQ(order(), "a new");
  EXPECT_EQ(stored("activeProfile"_n), spelled("SWAP"));
  EXPECT_EQ(stored("modOptions"_n), spelled(literal("{a = {level = 3}}")));
  EXPECT_EQ(ModSwitches(OptionsFile().load()).enabled("z", "tulm"), false);
}

TEST_F(ModManager, TheRunningGameKeepsItsSlotWhenAProfileNamesAnother) {
  const std::string played = *Slots().create(), other = *Slots().create();
  ASSERT_TRUE(Slots().select(played));
  store("{modProfiles = {{name = 'P', enabled = {}, slots = {oxa = '" + other + "'}}}}");
  restart();
  press("rA");
  // Staging the profile does not move a running game to another slot. The change holds once that
  // game has ended, and a reset of the shared state keeps it.
  EXPECT_EQ(Slots().active(), played);
  SaveState::shared().endGame();
  EXPECT_EQ(Slots().active(), other);
  SaveState::shared().reset();
  EXPECT_EQ(Slots().active(), other);
}

TEST_F(ModManager, ACartsPlayerDecidesAboutWhatItsSealLeavesToHim) {
  for (const char* id : {"a", "b", "own"}) install(id);
  store("{modProfiles = {{name = 'P', enabled = {}}}}");
  boot();
  const std::string before = stored("modsByVersion"_n);
  ASSERT_TRUE(CartInPlay().begin("tour"));
  const auto play = [&](const char* seal) {
    const PinnedMods cart{.id = "tour",
                          .seal = seal,
                          .mods = {{"a", CartPin::LOCAL, "1.0.0"},
                                   {.id = "b", .source = CartPin::LOCAL, .version = "1.0.0", .enabled = false}},
                          .loadOrder = {"a", "b"}};
    restart({.readCart = [cart](const std::string&) { return cart; }});
  };
  // Under this seal the player may switch a, which the cart pins, with the answer kept under the
  // cart's id. own is not pinned, so the cart leaves it out and he cannot change that.
  play(PinnedMods::SEALED_PLUS);
  on("own", "s");
  EXPECT_EQ(overlay(), "THIS CART DECIDES|ABOUT own");
  press("ArA");
  EXPECT_EQ(notice(), "NOT IN A CART");
  press("l");
  on("a", "s");
  EXPECT_EQ(cartModEnabled(OptionsFile().load(), "tour", "a"), false);
  EXPECT_EQ(stored("modsByVersion"_n), before);
  EXPECT_EQ(spelled(game->options().get("modsByVersion"_n)), before);

  // With an open cart it is the other way round: a is refused, and own follows the player's normal
  // switches, stored for oxa.
  play(PinnedMods::OPEN);
  on("a", "s");
  EXPECT_TRUE(refuses());
  press("A");
  on("own", "s");
  EXPECT_FALSE(refuses());
  EXPECT_EQ(ModSwitches(OptionsFile().load()).enabled("own", "oxa"), false);
}

}  // namespace
}  // namespace kirvane
