/*
 * Checks how options are brought to today's form, merged with what the disk holds, recovered from
 * copies and laid over by a cart, and how mod switches are kept per cart and edition. The central
 * rule is that a save merges: options that came from a load carry over what changed since,
 * deletions included, while a table made afresh can only add or replace. Tables are handles that
 * are changed in place, so a test edits one and then looks at the same object or saves it.
 */
#include <thread>

#include "SaveFixture.h"
#include "save/CartInPlay.h"
#include "save/ModSwitches.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using OptionsOnDisk = SaveTest;

TEST(Options, TakeTodaysFormAndDropCredentials) {
  const Table given = literal("{speed = 3, saveSync = {token = 'a', deviceToken = 'b', on = true}, unknown = 1}");
  const Options options = Options::merged(given);
  EXPECT_EQ(options.get("speedMenu"_n).integer(), 3);
  EXPECT_TRUE(options.get("speed"_n).absent());
  EXPECT_EQ(spelled(options.get("saveSync"_n)), "{on = true,}");
  // The merge works on a copy; the table that was given keeps its token.
  EXPECT_EQ(given.table("saveSync"_n).get("token"_n).text(), "a");
  EXPECT_EQ(options.get("unknown"_n).integer(), 1);
  // Once speedBattle is there, the old speed of 3 is no longer carried over, and speedMenu reads
  // 1.
  EXPECT_EQ(Options::merged(literal("{speed = 3, speedBattle = 2}")).get("speedMenu"_n).integer(), 1);
}

TEST_F(OptionsOnDisk, ThatWereNeverReadAddWhatTheyHoldAndReadOnesChangeTheRest) {
  disk.put("options.lua", "damaged");
  disk.put("options.lua.bak", "return {bindings = {}, musicVol = 2, modOptions = {a = {x = 1, y = 1}, b = {z = 1}}}");
  // This table was never loaded, so the save can't take the keys it lacks for deleted. It adds to
  // what the backup holds, as the main file is damaged.
  ASSERT_TRUE(options.save(literal("{sfxVol = 1, modOptions = {a = {y = 2}}}")));
  EXPECT_EQ(options.load().get("musicVol"_n).integer(), 2);
  EXPECT_FALSE(options.load().get("bindings"_n).absent());
  Options read = options.load();
  // Setting nil in loaded options is a deletion, and the next save carries it to the disk.
  read.set("bindings"_n, {});
  ASSERT_TRUE(options.save(read));
  EXPECT_TRUE(options.load().get("bindings"_n).absent());
  EXPECT_EQ(spelled(options.load().get("modOptions"_n)), spelled(literal("{a = {x = 1, y = 2}, b = {z = 1}}")));
  EXPECT_THAT(disk.list(""), testing::ElementsAre("options.lua", "options.lua.bak"));
  EXPECT_EQ(disk.text("options.lua"), disk.text("options.lua.bak"));
}

TEST_F(OptionsOnDisk, AreRecoveredFromTheStagedCopyFirst) {
  disk.put("options.lua", "");
  disk.put("options.lua.tmp", "return {textSpeed = 1}");
  disk.put("options.lua.bak", "return {textSpeed = 5}");
  // The staged copy is tried before the backup, so 1 wins over 5. The load also writes it back to
  // the main file, as the last check shows.
  EXPECT_EQ(options.load().textSpeed(), 1);
  EXPECT_TRUE(logged("[error] options load failed: parse error at byte 1: expected return"));
  EXPECT_TRUE(logged("[warn] options.lua corrupt; recovered from tmp copy"));
  EXPECT_EQ(disk.text("options.lua"), "return {textSpeed = 1}");
}

TEST_F(OptionsOnDisk, AreNotReplacedWhileNoCopyCanBeRead) {
  ASSERT_TRUE(options.save(literal("{zoom = 2}")));
  disk.unreadable = {"options.lua", "options.lua.bak"};
  ASSERT_TRUE(progress.save(saveWith(1))) << "the game is saved all the same";
  // Neither copy can be read, so there is nothing to merge with. Writing anyway would lose the
  // zoom of 2, so the save fails instead.
  EXPECT_EQ(options.save(literal("{musicVol = 1}")).message(), "unreadable: options.lua");
  disk.unreadable.clear();
  EXPECT_EQ(options.load().get("zoom"_n).integer(), 2);
  EXPECT_EQ(moneyAfterRestart(), 1);
}

TEST_F(OptionsOnDisk, ThatCannotBeEncodedTouchNoFile) {
  EXPECT_EQ(options.save(literal("{zoom = print}")).message(), "cannot serialize function");
  EXPECT_TRUE(logged("[error] options save failed: cannot serialize function"));
  // The encoding fails before the first file is opened, so not even a staged copy is left.
  EXPECT_TRUE(disk.list("").empty());
}

// Two windows read the file, then each changes something and writes it, one after the other and then the first again.
TEST_F(OptionsOnDisk, OfTwoWindowsUndoNothingOfEachOther) {
  // The second window writes first, so its new entries come before the first one's: 'd' stands
  // before 'c'. A row edited on one side counts as taken out and added again, which puts P behind
  // Q. When both sides change the same row, or a list of numbers such as color, the later write
  // wins and nothing is doubled. An emptied list stays empty.
  const struct {
    const char *before, *one, *other, *after;
  } CASES[] = {
      {"{}", "o.safeMode = true", "o.zoom = 2", "{safeMode = true, zoom = 2}"},
      {"{safeMode = true}", "o.safeMode = nil", "o.zoom = 2", "{zoom = 2}"},
      {"{m = {a = true, b = {x = 1}}}", "o.m.a = false o.m.b.y = 2", "o.m.c = true o.m.b.x = nil",
       "{m = {a = false, b = {y = 2}, c = true}}"},
      {"{list = {'a', 'b'}}", "o.list = {'b', 'c'}", "o.list[3] = 'd'", "{list = {'b', 'd', 'c'}}"},
      {"{rows = {{name = 'P'}}}", "o.rows[1].on = true", "o.rows[2] = {name = 'Q'}",
       "{rows = {{name = 'Q'}, {name = 'P', on = true}}}"},
      {"{rows = {{name = 'P'}}}", "o.rows = {}", "o.zoom = 2", "{rows = {}, zoom = 2}"},
      {"{rows = {{name = 'P'}}}", "o.rows[1].on = true", "o.rows[1].on = false", "{rows = {{name = 'P', on = true}}}"},
      {"{rows = {}}", "o.rows = {{name = 'P'}}", "o.rows = {{name = 'P', on = true}}",
       "{rows = {{name = 'P', on = true}}}"},
      {"{rows = {{name = 'P'}}}", "o.rows[2] = {name = 'P', on = true}", "o.rows[2] = {name = 'Q'}",
       "{rows = {{name = 'P'}, {name = 'Q'}, {name = 'P', on = true}}}"},
      {"{color = {1, 2, 3}}", "o.color = {3, 2, 1}", "o.color = {1, 1, 1}", "{color = {3, 2, 1}}"},
      {"{}", "o.new = {a = 1}", "o.new = {b = 2}", "{new = {a = 1, b = 2}}"},
  };
  for (const auto& [before, one, other, after] : CASES) {
    // Without this the next save would merge into the result of the case before.
    ASSERT_TRUE(options.file().remove());
    ASSERT_TRUE(options.save(literal(before)));
    const Options mine = options.load(), theirs = options.load();
    const auto change = [](const char* how, const Options& what) {
      // The script gets the options as its argument and edits them in place, so the change shows
      // in the caller's object.
      Function::compile(std::string("local o = ... ") + how, "change")({what});
    };
    change(other, theirs);
    ASSERT_TRUE(options.save(theirs));
    change(one, mine);
    // Neither window loads again, so each still lacks the other's change when it writes once more.
    // Those stale values must not count as changes of its own.
    ASSERT_TRUE(options.save(mine) && options.save(theirs) && options.save(mine));
    const Options expected = Options::merged(literal(after));
    EXPECT_EQ(spelled(options.load()), spelled(expected)) << one << " and " << other;
  }
}

TEST(OptionsFile, TakesTheWritesOfTwoWindowsAtTheSameTime) {
  TempGameFiles files;
  constexpr int WRITES = 20;
  const auto write = [](const char* key) {
    // Both threads have a SaveState of their own, so they meet only in the files. Each loads once
    // and keeps writing a table in which the other's key is out of date; a lost or undone write
    // would leave a key below 20 at the end.
    SaveState state;
    Options live = OptionsFile(state).load();
    for (int value = 1; value <= WRITES; value++) {
      live.set(Value(key), value);
      EXPECT_TRUE(OptionsFile(state).save(live));
    }
  };
  std::thread other(write, "zoom");
  write("tilt");
  other.join();
  for (const Name& key : {"zoom"_n, "tilt"_n}) EXPECT_EQ(OptionsFile().load().get(key).integer(), WRITES);
}

TEST_F(OptionsOnDisk, OfACartStayWithTheCart) {
  disk.put("options.lua",
           "return {textSpeed = 3, speed = 2, cartOptions = {a = {ruleset = \"own\"}, b = {textSpeed = 5}}}");
  CartInPlay cart(state);
  ASSERT_TRUE(cart.begin("a"));
  const Table shipped = literal("{textSpeed = 1, animations = false, ruleset = 'shipped', musicVol = 3}");
  EXPECT_TRUE(cart.seedOptions(shipped));
  const auto seen = [&] {
    const Options now = options.load();
    return formatText("%s %s %s %s %s", now.textSpeed(), now.animations(), now.get("ruleset"_n), now.get("musicVol"_n),
                      now.get("speedMenu"_n));
  };
  // Seeding gives the cart the shipped textSpeed and animations, but the ruleset it already had
  // stays, and so does the volume of 7: the shipped 3 isn't taken.
  EXPECT_EQ(seen(), "1 false own 7 2");
  ASSERT_TRUE(options.save(literal("{textSpeed = 5, musicVol = 4}")));
  // A second seeding is refused, or it would put the shipped textSpeed of 1 over the 5 just
  // chosen.
  EXPECT_FALSE(cart.seedOptions(shipped));
  EXPECT_EQ(seen(), "5 false own 4 2");
  cart.end();
  // Outside the cart textSpeed is the player's 3 again, while the volume set during the cart stays
  // at 4 for everywhere.
  EXPECT_EQ(seen(), "3 true gen1_faithful 4 2");
  ASSERT_TRUE(cart.begin("b"));
  EXPECT_EQ(seen(), "5 true gen1_faithful 4 2");
}

TEST_F(OptionsOnDisk, KeepACartsModSwitchesApart) {
  const Options changed = options.load();
  EXPECT_TRUE(setCartModEnabled(changed, "a", "mod", false));
  // A cart id that looks like a path is turned down.
  EXPECT_FALSE(setCartModEnabled(changed, "../a", "mod", false));
  ASSERT_TRUE(options.save(changed));
  EXPECT_EQ(cartModEnabled(options.load(), "a", "mod"), false);
  EXPECT_EQ(cartModEnabled(options.load(), "b", "mod"), std::nullopt);
  EXPECT_EQ(ModSwitches(options.load()).enabled("mod"), std::nullopt);
}

TEST(ModSwitches, KeepForAnEditionOnlyWhatDiffers) {
  const Table options = literal("{mods = {a = true}}");
  ModSwitches switches(options);
  // This matches the general answer for a, so orvo gets an empty table and no entry. For b there
  // is no general answer, so its true is stored for oxa, and tulm has nothing to fall back on.
  switches.enable("a", true, "orvo");
  switches.enable("a", false, "oxa");
  switches.enable("b", true, "oxa");
  EXPECT_EQ(spelled(options.get("modsByVersion"_n)), spelled(literal("{orvo = {}, oxa = {a = false, b = true}}")));
  EXPECT_EQ(switches.enabled("a", "oxa"), false);
  EXPECT_EQ(switches.enabled("a", "tulm"), true);
  EXPECT_EQ(switches.enabled("b", "tulm"), std::nullopt);
}

TEST(ModSwitches, AreSplitByEditionOnce) {
  EXPECT_FALSE(ModSwitches(Table::make()).migrate({}));
  const Table options = literal("{mods = {off = false}, modsByVersion = {oxa = {off = true}, nowhere = {x = true}}}");
  // The general answers and the listed mods are written out for the editions, the experimental one
  // as off. An answer that an edition already has wins, so off stays true for oxa. A second call
  // changes nothing, so late is not added.
  EXPECT_TRUE(ModSwitches(options).migrate(literal("{'plain', {id = 'trial', experimental = true}}")));
  const Table answers = options.table("modsByVersion"_n);
  EXPECT_EQ(spelled(answers.get("belmire"_n)), "{off = false,plain = true,trial = false,}");
  EXPECT_EQ(spelled(answers.get("oxa"_n)), "{off = true,plain = true,trial = false,}");
  EXPECT_FALSE(ModSwitches(options).migrate(literal("{'late'}")));
}

TEST(ModSwitches, ForceAModOntoSingleEditions) {
  const Table options = literal("{modsGen2 = {a = true}}");
  ModSwitches switches(options);
  EXPECT_TRUE(switches.forced("a", "nuvrin"));
  EXPECT_FALSE(switches.forced("a", "oxa"));
  // Forcing needs an edition to apply to; an empty one is refused.
  EXPECT_FALSE(switches.force("a", false, ""));
  EXPECT_TRUE(switches.force("a", false, "nuvrin") && switches.force("b", false, "oxa"));
  // The single true stood for three editions. Taking nuvrin out spells out the other two, and
  // switching off b, which was never forced, leaves no entry.
  EXPECT_EQ(spelled(options.get("modsGen2"_n)), spelled(literal("{a = {orvo = true, belmire = true}}")));
  EXPECT_TRUE(switches.forced("a", "", 2));
  EXPECT_FALSE(switches.forced("a", "", 1));
}

}  // namespace
}  // namespace kirvane
