#include "mods/manager/Managing.h"
#include "save/CartInPlay.h"
#include "save/ModSwitches.h"
#include "save/Slots.h"
#include "support/Crowding.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using ModManager = Managing;
using ManagerPage = ManagerState::Page;
const std::string FIXED_PROFILE_ROWS = "SAVE CURRENT AS..|EXPORT..|IMPORT..|";

TEST_F(ModManager, ListsByCategoryWithWhatBecameOfEachMod) {
  restart();
  press("udAsS");
  EXPECT_EQ(rows(), "NO MODS INSTALLED");

  install("broken", R"("category": "UI")", "error('no', 0)");
  install("fine", R"("category": "UI")");
  install("later", R"("games": ["gen2"])");
  install("needy", R"("dependencies": ["absent"])");
  install("off");
  store("{modsByVersion = {oxa = {off = false}}}");
  restart();
  EXPECT_EQ(rows(), "OTHER|OFF later|? needy|OFF off|UI|! broken|fine");
  EXPECT_EQ(focused(), "later");
  press("ddd");
  EXPECT_EQ(focused(), "broken");
  press("dd");
  EXPECT_EQ(focused(), "later");

  on("broken", "A");
  EXPECT_EQ(rows(), "DISABLE|ABOUT..|VIEW ERROR..|BACK");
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
  EXPECT_EQ(manager().place().scroll, 11);
  press("d");
  EXPECT_EQ(manager().place().scroll, 0);  // with its heading
  on("noisy", "A");
  on("VIEW ERROR..", "Arrlu");  // a text has no cursor that would have to cross the page first
  EXPECT_EQ(manager().place().scroll, 4);
  press(std::string(40, 'r'));
  EXPECT_EQ(manager().place().scroll, std::ssize(manager().rows()) - 5);
}

TEST_F(ModManager, TheLongestNamesKeepToTheirPages) {
  const std::string wide(40, 'W'), words = "WWWWWWWWW WWWWWWWW WWWWWWWWWWWWWWWWWWWWWWW WWWWWWWWWWWWWWWWW ";
  for (const char* id : {"a", "b", "c"})
    install(id, formatText(R"("name": "%s", "description": "%s", "category": "%s", "github": "%s/%s",
        "dependencies": ["%s"], "permissions": ["engine_internals", "network"], "games": ["gen2"])",
                           wide, words + words, wide, wide, wide, wide));
  boot({}, practice::dataset());
  open();
  for (const char* buttons : {"", "dA", "dA", "B", "dA", "BB", "s", "A", "r", "r"}) {
    press(buttons);
    EXPECT_TRUE(hasRoomForItsLetters(data, [&] { game->stack().draw(); })) << "after " << buttons;
  }
}

TEST_F(ModManager, ASwitchTakesAlongWhatDependsOnItAndHoldsFromTheNextBoot) {
  install("a", R"("dependencies": ["b"])");
  install("b", R"("dependencies": ["c"])");
  install("c");
  restart();
  on("b", "s");
  EXPECT_EQ(overlay(), "a NEEDS THIS.|DISABLE BOTH?");
  press("dA");
  on("c", "s");
  EXPECT_THAT(overlay(), testing::EndsWith(" NEEDS THIS.|DISABLE ALL?"));
  press("AB");
  open();
  EXPECT_EQ(rows(), "OTHER|OFF… a|OFF… b|OFF… c");
  EXPECT_TRUE(game->lua("return game.modStatus.available[1].enabled").isFalse());
  EXPECT_EQ(order(), "c b a");
  press("SA");
  EXPECT_EQ(overlay(), "WHAT YOU HAVE NOT SAVED IS LOST.|RESTART NOW?");
  press("A");
  EXPECT_EQ(game->restarts, 0);
  press("AuA");
  EXPECT_EQ(game->restarts, 1);

  restart();
  EXPECT_EQ(order(), "");
  on("a", "As");
  EXPECT_EQ(overlay(), "ALSO ENABLE|b, c?");
  press("A");
  restart();
  EXPECT_EQ(order(), "c b a");
}

TEST_F(ModManager, TakesNoPressThatAModMakes) {
  install("victim");
  restart();
  game->lua("ghost = game.stack:pop()");
  open();
  game->lua("manager, input = game.stack:top(), game.input");
  for (const char* way : {"game.input:sourcePress('select', 'mod:a:1')", "game.input:keypressed('tab')",
                          "game.input:overlayPressed('select')", "game.input.pressQueue[1] = 'select'",
                          "game.mods, game.modStatus = nil, {available = {}}",
                          "function game.input:wasPressed(button) return button ~= 'b' end",
                          "game.input = {wasPressed = function(_, button) return button ~= 'b' end}"}) {
    game->lua(way);
    game->step(2);
    EXPECT_EQ(rows(), "OTHER|victim") << way;
  }
  // One that the player makes counts once, however often a mod has the manager look, and for no manager but the one
  // that he sees.
  game->lua("game.input, input.wasPressed = input, nil");
  game->hold(Button::select);
  game->input().step();
  game->lua("for _ = 1, 2 do ghost:update(1) manager:update(1) end");
  EXPECT_EQ(rows(), "OTHER|OFF… victim");
  game->release(Button::select);

  // The way out is open to one whose keys come by a mod.
  press("A");
  game->hold(Button::b);
  game->input().reset();  // what the mod has caught
  game->step();
  EXPECT_EQ(manager().place().page, ManagerPage::list);
  game->lua("game.input:sourcePress('b', 'mod:a:1')");  // and hands on, later
  game->step();
  EXPECT_EQ(manager().place().page, ManagerPage::list);
  const int screens = game->stack().count();
  game->lua("game.input:sourcePress('b', 'mod:a:2')");
  game->step();
  EXPECT_EQ(game->stack().count(), screens - 1);
}

TEST_F(ModManager, SaysWhatStandsInTheWay) {
  install("rival", R"("conflicts": ["fights"], "name": "The Rival")");
  const std::tuple<const char*, const char*, std::string> CASES[] = {
      {"lonely", R"("dependencies": ["absent"])", "NEEDS absent|NOT INSTALLED"},
      {"fights", "", "CONFLICTS WITH|The Rival|DISABLE IT FIRST"},
      {"picky", R"("dependencies": ["rival@>=2.0.0 <3.0.0"])",
       "NEEDS The Rival|2.0.0 OR NEWER, OLDER THAN 3.0.0|HAVE 1.0.0"},
      {"future", R"("game_version": ">=99.0.0")",
       "NEEDS GAME VERSION|99.0.0 OR NEWER|HAVE " + std::string(Version::ENGINE)}};
  for (const auto& [id, members, said] : CASES) install(id, members);
  store("{mods = {lonely = false, fights = false, picky = false, future = false}}");
  restart();
  for (const auto& [id, members, said] : CASES) {
    on(id, "s");
    EXPECT_EQ(overlay(), said);
    press("AS");
    EXPECT_EQ(notice(), "NO CHANGES");
  }
  game->step(ManagerPrompts::NOTICE_STEPS - 2);
  EXPECT_EQ(notice(), "NO CHANGES");
  game->step();
  EXPECT_EQ(notice(), "");
}

TEST_F(ModManager, AsksBeforeAnExperimentAndCanTakeAllBack) {
  install("bold", R"("experimental": true)");
  install("plain");
  restart();
  on("bold", "s");
  EXPECT_EQ(overlay(), "EXPERIMENTAL MOD|THIS MOD IS MARKED|EXPERIMENTAL.|ENABLE ANYWAY?");
  press("B");
  on("plain", "ssS");
  EXPECT_EQ(notice(), "NO CHANGES");
  on("plain", "s");
  on("bold", "sA");
  EXPECT_EQ(rows(), "OTHER|ON… bold|OFF… plain");
  press("S");
  on("DISCARD CHANGES", "A");
  EXPECT_EQ(notice(), "CHANGES DISCARDED");
  restart();
  EXPECT_EQ(order(), "plain");
}

TEST_F(ModManager, CallsWhatASkippedModNeedsByItsName) {
  install("later-one", R"("games": ["gen2"], "name": "LATER")");
  install("needy", R"("dependencies": ["later-one"])");
  restart();
  on("needy", "A");
  on("ABOUT..", "A");
  EXPECT_THAT(rows(), testing::StartsWith("SKIPPED: depends|on LATER, which|"));
}

TEST_F(ModManager, TriesAModOnAGameThatItIsNotMadeFor) {
  install("later", R"("games": ["gen2"], "github": "some/one", "permissions": ["network", "steps"])");
  restart();
  press("A");
  EXPECT_EQ(rows(), "DISABLE|ABOUT..|PERMISSIONS..|TRY HERE ANYWAY|BACK");
  on("ABOUT..", "A");
  EXPECT_THAT(rows(), testing::EndsWith("|FOR GEN 2|GH some/one"));
  press("B");
  on("PERMISSIONS..", "A");
  EXPECT_EQ(rows(), "! USES THE|NETWORK|READS YOUR STEP|COUNTER");
  press("B");
  on("TRY HERE ANYWAY", "AA");
  EXPECT_EQ(notice(), "WILL TRY ON RESTART");
  press("S");
  EXPECT_EQ(manager().place().page, ManagerPage::apply);

  restart();
  EXPECT_EQ(order(), "later");
  files.full = true;
  press("A");
  on("DON'T TRY HERE", "A");
  EXPECT_EQ(notice(), "COULD NOT SAVE");
  press("S");
  EXPECT_EQ(notice(), "NO CHANGES");
}

TEST_F(ModManager, SafeModeChangesNothingButProfiles) {
  install("a", R"("games": ["gen2"])");
  store("{safeMode = true, modProfilesSeeded = true, modProfiles = {{name = 'P', enabled = {}}}}");
  restart();
  const std::string before = stored("modsByVersion"_n);
  for (const char* buttons : {"s", "As", "BrA", "lSdA"}) {
    game->step(ManagerPrompts::NOTICE_STEPS);
    press(buttons);
    EXPECT_EQ(notice(), "SAFE MODE ACTIVE") << buttons;
  }
  EXPECT_EQ(stored("modsByVersion"_n), before);
  press("BA");
  EXPECT_EQ(rows(), "SAFE MODE ACTIVE|ABOUT..|BACK");
  press("BrSA");
  EXPECT_EQ(stored("modProfiles"_n), "{}");
}

TEST_F(ModManager, ASwitchLeavesTheProfileForTheLauncherToo) {
  install("a");
  restart();
  press("r");
  on("SAVE CURRENT AS..", "A");
  spell("ALL");
  EXPECT_EQ(stored("activeProfile"_n), spelled("ALL"));
  press("l");
  on("a", "s");
  EXPECT_EQ(stored("activeProfile"_n), spelled({}));
}

TEST_F(ModManager, KeepsRenamesAndDeletesProfiles) {
  install("a");
  restart();
  press("r");
  EXPECT_EQ(rows(), "ON PROFILE 1|" + FIXED_PROFILE_ROWS + "NO PROFILE");
  press("lsr");
  EXPECT_EQ(rows(), "PROFILE 1|" + FIXED_PROFILE_ROWS + "ON NO PROFILE");
  on("EXPORT..", "A");
  EXPECT_EQ(notice(), "NO PROFILE");
  for (const char* name : {"", "SAME", "NONE", "NONE"}) {
    on("SAVE CURRENT AS..", "A");
    spell(name);
  }
  EXPECT_EQ(overlay(), "REPLACE NONE?");
  press("A");
  on("NONE", "s");
  spell("BARE");
  EXPECT_EQ(stored("activeProfile"_n), spelled("BARE"));
  press("s");
  spell("SAME");
  EXPECT_EQ(notice(), "NAME TAKEN");
  press("S");
  EXPECT_EQ(overlay(), "DELETE BARE?");
  press("A");

  restart();
  press("rA");
  EXPECT_EQ(rows(), "ON PROFILE 1|SAME|" + FIXED_PROFILE_ROWS + "NO PROFILE");
  EXPECT_EQ(notice(), "PROFILE CHOSEN");
  restart();
  EXPECT_EQ(order(), "a");
}

TEST_F(ModManager, AProfileSwapsRivalsAndBringsItsOptionsAndNewcomers) {
  install("a", R"("conflicts": ["z"])");
  install("new", R"("experimental": true)");
  install("z");
  store(R"({mods = {a = false}, modProfiles = {
      {name = 'SWAP', enabled = {a = true, z = false, gone = true}, options = {a = {level = 3}, gone = {level = 4}},
       enabledByVersion = {oxa = {a = true, z = false}, tulm = {z = false}}},
      {name = 'BOTH', enabled = {}, options = {a = {level = 9}}}}})");
  restart();
  press("r");
  on("BOTH", "A");
  EXPECT_EQ(overlay(), "CONFLICTS WITH|z|DISABLE IT FIRST");
  press("Bl");
  EXPECT_EQ(rows(), "OTHER|OFF a|OFF new|z");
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
  EXPECT_EQ(Slots().active(), played);
  SaveState::shared().endGame();
  EXPECT_EQ(Slots().active(), other);
  SaveState::shared().reset();
  EXPECT_EQ(Slots().active(), other);
}

TEST_F(ModManager, ACartsPlayerChangesNothingOfThePlainGame) {
  for (const char* id : {"a", "b", "own"}) install(id);
  store("{modProfiles = {{name = 'P', enabled = {b = false}}}}");
  boot();
  const std::string before = stored("modsByVersion"_n);
  ASSERT_TRUE(CartInPlay().begin("tour"));
  const PinnedMods cart{
      .id = "tour", .seal = PinnedMods::SEALED_PLUS, .mods = {{"a", CartPin::LOCAL, "1.0.0"}}, .loadOrder = {"a"}};
  restart({.readCart = [&](const std::string&) { return cart; }});
  on("own", "s");
  EXPECT_EQ(overlay(), "THIS CART DECIDES|ABOUT own");
  press("ArA");
  EXPECT_EQ(notice(), "NOT IN A CART");
  press("l");
  on("a", "s");
  EXPECT_EQ(cartModEnabled(OptionsFile().load(), "tour", "a"), false);
  EXPECT_EQ(stored("modsByVersion"_n), before);
  EXPECT_EQ(spelled(game->options().get("modsByVersion"_n)), before);
}

}  // namespace
}  // namespace kirvane
