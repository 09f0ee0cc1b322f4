// The gear, safe mode, and the switches of mods, profiles and carts.
#include "base/text/Join.h"
#include "launcher/AtTheLauncher.h"
#include "support/TestHost.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// Adds lookups by label to the launcher fixture, since a settings row is stepped by its index and
// that index shifts with the game shown, the platform and the mods that are on.
class Switches : public AtTheLauncher {
 protected:
  // Gives the number of rows when no row has the label, which is how offers() tells that it is
  // missing.
  size_t rowOf(const std::string& label) {
    const auto& rows = app().settings.rows();
    return std::ranges::find(rows, label, &launcher::SettingsRow::label) - rows.begin();
  }
  bool offers(const std::string& label) { return rowOf(label) < app().settings.rows().size(); }
  // Looks the row up again after the step, as stepping may change the list. The text returned is
  // what the row shows then, not what was asked for.
  std::string step(const std::string& label, int direction = 1) {
    app().settings.step(rowOf(label), direction);
    return app().settings.valueOf(app().settings.rows().at(rowOf(label)));
  }
  void putSchema(const std::string& id, const std::string& source) {
    putMod(id, R"("options_schema": "options.lua")");
    files.saves.put("mods/" + id + "/options.lua", source);
  }
  void pressAll(std::initializer_list<const char*> names) {
    for (const char* name : names) press(name);
  }
};

TEST_F(Switches, APhonesScreenTurnsAtOnce) {
  // Declared before the host, whose callback writes to it by reference.
  int requested = 0;
  const TempHost phone({.system = "Android", .setRequestedOrientation = [&](int way) { return requested = way; }});
  open();
  press("gear");
  EXPECT_EQ(step("ORIENTATION"), "PORTRAIT");
  EXPECT_TRUE(requested == 1 && stored("orientation") == "portrait");
}

TEST_F(Switches, RowsStoreWhatEachGenerationReadsAndUndoNothingWrittenMeanwhile) {
  open();
  press("gear");
  EXPECT_FALSE(offers("ORIENTATION"));
  // Writes an option behind the open settings. It must still be there after the steps below, which
  // fails if they store an older copy of the options.
  must(launcher::changeOptions([](Options options) { return options.set("lastVersion"_n, "corsel"), true; }));
  // The order matters, for each step starts from what the earlier ones left. TEXT SPEED goes from
  // MEDIUM to FAST and then wraps round to SLOW.
  const std::tuple<const char*, int, const char*> cases[] = {
      {"TEXT SPEED", -1, "FAST"},    {"TEXT SPEED", -1, "SLOW"},    {"MUSIC VOL", 1, "7"},
      {"MUSIC FILTER", -1, "3X"},    {"BATTLE HUD", 1, "STANDARD"}, {"BATTLE LAYOUT", 1, "WIDE"},
      {"BATTLE HUD", 1, "EXTENDED"}, {"BATTLE SIZE", 1, "FILL"},    {"BATTLE BG", 1, "AUTO (FILL HUD)"},
      {"BATTLE LAYOUT", 1, "OG"},    {"COLORS", 1, "ADVANCED"}};
  for (const auto& [label, direction, shown] : cases) EXPECT_EQ(step(label, direction), shown) << label;
  // EXTENDED was the last HUD stepped to, yet "standard" is stored: a later step has put it back.
  EXPECT_EQ(stored("battleHud") + stored("textSpeed") + stored("lastVersion"), "standard5corsel");

  key("escape");
  app().tabs.show("nuvrin");
  press("gear");
  // The operands of + may be evaluated in either order, so the rows joined here must not depend on
  // one another.
  EXPECT_EQ(step("FRAME", -1) + step("TEXT SPEED") + step("VIDEO MODE"), "8SLOWBORDERLESS");
  // Under nuvrin, frame and text speed are stored with the prefix "orvo." while the video mode has
  // none. The plain textSpeed keeps the 5 from before.
  EXPECT_EQ(stored("orvo.frame") + stored("orvo.textSpeed") + stored("videoMode") + stored("textSpeed"),
            "8SLOWborderless5");
  EXPECT_FALSE(offers("RESET REBINDS"));

  key("escape");
  press("tab-mods");
  press("gear");
  EXPECT_TRUE(offers("BATTLE HUD")) << "whichever game was shown before";
}

TEST_F(Switches, AWriteThatFailsIsToldAndWhatIsStoredIsShown) {
  // Reads work as in memory; only writing fails.
  struct : MemoryStore {
    Result<void> write(const std::string&, std::string_view) override { return Failure{"disk full"}; }
  } full;
  putMod("lamp");
  SaveState::shared() = {&full};
  open();
  pressAll({"tab-mods", "mod-toggle-lamp-oxa"});
  EXPECT_THAT(told("mods"), HasSubstr("disk full"));
  // With a store that works again the same press succeeds and has to clear the old message.
  SaveState::shared() = {};
  press("mod-toggle-lamp-oxa");
  EXPECT_EQ(told("mods"), "") << "the next write has succeeded";
  SaveState::shared() = {&full};
  pressAll({"tab-bug", "bug-safe-mode"});
  EXPECT_FALSE(app().settings.safeModeEnabled() || told("bug").empty());
  press("gear");
  // A step that had been kept would show SLOW; the failed write leaves MEDIUM in place.
  EXPECT_EQ(step("TEXT SPEED"), "MEDIUM");
  EXPECT_THAT(told("settings"), HasSubstr("disk full"));
  // The shared state still points at the local store, so the shell has to go while that store is
  // alive.
  shell.reset();
}

TEST_F(Switches, ASchemaRunsOnlyForAModThatIsOnAndCanNeitherHangNorPoisonTheOptions) {
  // One step up from 10 would be 15 and is held at the maximum, 12. The choice whose value is a
  // function and the 'junk' entry are left out, so PICK goes from A straight to B.
  putSchema("good", R"(return {{key = 'n', type = 'number', label = 'COUNT', default = 10, step = 5, min = 0, max = 12},
                               {key = 'c', type = 'choice', label = 'PICK', choices = {{'A', 'a'}, {'F', print}, {'B', 'b'}}}, 'junk'})");
  // A long loop that does end must still deliver its row.
  putSchema("ages", "for i = 1, 2e7 do end return {{key = 'g', type = 'toggle', label = 'LATE'}}");
  // The inner pcall would swallow an ordinary error and the outer loop would start again, so
  // stopping this schema takes more than raising one error.
  putSchema("hanging", "while true do pcall(function() while true do end end) end");
  putSchema("off", "return {{key = 'x', type = 'toggle'}}");
  must(LauncherMods::setAllEnabled({"off"}, false));
  open();
  press("gear");
  // Schemas need not be done when the settings open, so frames are run until the row appears.
  ASSERT_TRUE(until([&] { return offers("COUNT"); }));
  EXPECT_FALSE(offers("Mod hanging") || offers("Mod off"));
  EXPECT_EQ(step("COUNT") + step("PICK"), "12B");
  // A missing LATE would get the index past the last row and fail here too, so this also shows
  // that the slow schema has delivered.
  EXPECT_LT(rowOf("LATE"), rowOf("COUNT")) << "they stand in the order of their mods";
  app().settings.step(rowOf("PICK") + 1, 1);  // RESET DEFAULTS
  // The reset stores the number's declared default, 10, and nothing for the choice, which declares
  // none.
  EXPECT_EQ(stored("modOptions.good.n") + stored("modOptions.good.c"), "10nil");

  key("escape");
  pressAll({"tab-bug", "bug-safe-mode", "gear"});
  EXPECT_FALSE(offers("Mod good"));
}

TEST_F(Switches, AnExperimentalModAsksFirstAndAConflictIsDisabledEverywhere) {
  putMod("odd", R"("experimental": true, "conflicts": ["drums"])");
  putMod("drums");
  open();
  pressAll({"tab-mods", "mod-scope-all", "mod-toggle-odd-tulm", "confirm-no", "mod-toggle-odd-oxa", "confirm-yes"});
  // Joins the editions a mod is on for, so an empty text means that it is on for none.
  const auto onFor = [&](const char* id) {
    return joinedBy("", app().mods.row(id)->enabledByVersion,
                    [](const auto& answer) { return answer.second ? answer.first : ""; });
  };
  // The answer "no" has to leave tulm off; only the edition answered with "yes" remains.
  EXPECT_EQ(onFor("odd"), "oxa");
  app().mods.checkDependencies("odd", true);
  frame();
  pressAll({"dep-dis-1", "depresolver-close"});
  EXPECT_EQ(onFor("drums"), "");
}

TEST_F(Switches, NoTwoProfilesComeToShareAName) {
  putMod("lamp");
  open();
  // Replaces the last character of the first profile's name, which becomes PROFILE 2. The name
  // suggested for the next new profile must then pass over it to PROFILE 3.
  pressAll({"tab-mods", "mod-profile-gear", "prof-ed-1", "profact-2"});
  key("backspace");
  type("2");
  pressAll({"profren-ok", "prof-new-top", "profsave-ok", "prof-ed-2", "profact-2"});
  EXPECT_EQ(app().text.prompt()->text, "PROFILE 3");
  key("backspace");
  type("2");
  key("return");
  // The name is taken, so the prompt stays open and the list below is unchanged.
  ASSERT_TRUE(app().text.prompt());
  EXPECT_EQ(joinedBy(",", LauncherMods::getProfiles().list, [](const ModProfile& one) { return one.name(); }),
            "PROFILE 2,PROFILE 3");
}

TEST_F(Switches, ModsAreFrozenIntoASealedCartWhoseSealBreaksForOneSlot) {
  putMod("lamp");
  open();
  pressAll({"tab-mods", "mods-save-cart"});
  type("?!");
  key("return");
  EXPECT_THAT(app().carts.form().error, HasSubstr("no letters"));
  // Goes on typing after the refused "?!", which the form has kept. The id is made from the
  // letters alone: my_cart.
  type(" My Cart");
  pressAll({"cartsave-ok", "cartpop-id-my_cart-export", "cartpop-id-my_cart", "mod-toggle-lamp-cart"});
  EXPECT_TRUE(files.saves.info("exports/carts/my_cart.dvlcart"));
  EXPECT_THAT(told("mods"), HasSubstr("is sealed"));
  drop("rope.zip", archive("rope"));
  EXPECT_TRUE(shows("mod-row-lamp") && !shows("mod-row-rope")) << "the list still shows what the cart pins";
  press("tab-game");
  // Measured from the gear rather than from the window's top, so a scroll that moves both cancels
  // out.
  const auto footerTop = [&] { return controls.at("patch-notes").rect.y - controls.at("gear").rect.y; };
  TestWindow::resize({480, 360});  // where the page is as long as what it holds
  frame(0.4);
  const double unwarned = footerTop();
  press("seal-cart_my_cart");
  frame(10);
  EXPECT_GT(footerTop(), unwarned + 40) << "the warning stays to be read";
  // Ten seconds have passed, so this counts as a first press again and breaks nothing. Only the
  // press directly after it does.
  press("seal-cart_my_cart");
  EXPECT_FALSE(app().carts.cartPlan("oxa")->broken);
  press("seal-cart_my_cart");
  EXPECT_TRUE(app().carts.cartPlan("oxa")->broken);
  // A new slot starts with the seal whole, though it was broken a moment ago.
  press("slot-new-cart_my_cart");
  EXPECT_FALSE(app().carts.cartPlan("oxa")->broken);
  EXPECT_TRUE(Slots().list().empty());

  pressAll({"tab-skins", "skins-my-skins", "skin-new", "bench-play"});
  ASSERT_TRUE(inGame());
  EXPECT_EQ(SaveState::shared().cart, "my_cart") << "the studio plays what the launcher would";
}

TEST_F(Switches, TheRingWalksAListOfWhichFewRowsAreDrawn) {
  // The numbers have three digits throughout, so sorting by text and by number gives the same
  // order.
  for (int number = 100; number < 140; number++) putMod(formatText("m%d", number));
  open();
  hand = Hand::keys;
  press("tab-mods");
  EXPECT_FALSE(shows("mod-row-m120"));
  // Stops at the last mod whether the ring lands on its row or its checkbox. The limit of 45 moves
  // keeps a stuck ring from looping forever.
  for (int moves = 0; moves < 45 && !kit->ring.focusId().starts_with("mod-row-m139") &&
                      !kit->ring.focusId().starts_with("mod-toggle-m139");
       moves++)
    key("down");
  EXPECT_FALSE(controls.at("mod-row-m139").showing.empty());
}

}  // namespace
}  // namespace kirvane
