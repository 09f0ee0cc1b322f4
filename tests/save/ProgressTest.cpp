/*
 * Checks the life of a save: writing it with a backup, recovering it, migrating it, beginning a
 * new one and continuing it. Most tests put text on a fake disk, go through ProgressFile and then
 * look at the files or the loaded tables. Tests of mods pass chains of Lua steps through several
 * rounds of loading, continuing and saving. The tests on a real disk are about links, a pipe and a
 * second thread that writes at the same time.
 */
#include <sys/stat.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

#include "SaveFixture.h"
#include "base/Random.h"
#include "core/GameVersion.h"
#include "save/Continue.h"
#include "save/Migrations.h"
#include "save/NewGame.h"
#include "support/TempFolder.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

using Progress = SaveTest;
using Migrations = SaveTest;
using NewGame = SaveTest;

TEST_F(Progress, GoesToItsOwnEditionAndItsOptionsToTheirs) {
  // The save's own version decides on the file, not the edition in play. Its options are taken out
  // on the way and joined to it again when it is loaded.
  ASSERT_TRUE(progress.save(Save(literal("{version = 'tulm', player = {}, money = 4, options = {textSpeed = 1}}"))));
  EXPECT_THAT(disk.text("save_tulm.lua"), testing::Not(testing::HasSubstr("textSpeed")));
  // Without an argument the edition in play is looked up, and that has no save.
  EXPECT_FALSE(progress.load());
  const auto loaded = progress.load("tulm");
  EXPECT_EQ(loaded->save.money(), 4);
  EXPECT_EQ(Options::of(loaded->save).textSpeed(), 1);
  EXPECT_EQ(loaded->recovered, std::nullopt);
}

TEST_F(Progress, KeepsTheSlotsThatWereMadeSinceItsOptionsWereRead) {
  const Save save = newGame({}, state);
  // The new game has read its options before these slots exist. Were they written back whole with
  // the save, the list of slots would be lost.
  ASSERT_TRUE(slots.select("slot1") && slots.select("mine") && slots.rename("mine", "Mine"));
  ASSERT_TRUE(progress.save(save));
  // Makes the list come from the disk, not from memory.
  state.reset();
  EXPECT_EQ(slots.active(), "mine");
  ASSERT_THAT(slotIds(), testing::ElementsAre("slot1", "mine"));
  EXPECT_EQ(slots.list()[1].label, "Mine");
}

TEST_F(Progress, WithoutAPlayerIsUnreadableAndNeverTakesTheBackupsPlace) {
  // Leaves money 2 in the main file and money 1 in the backup.
  ASSERT_TRUE(progress.save(saveWith(1)) && progress.save(saveWith(2)));
  // This parses well, but its player is no table, so the backup is read instead.
  disk.put("save.lua", "return {player = 0, money = 3}");
  EXPECT_EQ(progress.peek().money(), 1);
  EXPECT_FALSE(progress.save(Save(literal("{version = 'oxa', money = 4}"))));
  // The main file is replaced, but what it held was no save and must not become the backup. So
  // money 1 is still there when the main file is spoilt once more.
  ASSERT_TRUE(progress.save(saveWith(5)));
  disk.put("save.lua", "return {}");
  const auto loaded = progress.load();
  EXPECT_EQ(loaded->save.money(), 1);
  EXPECT_EQ(loaded->recovered, "bak");
}

TEST_F(Progress, IsRecoveredFromTheBackupAndTheMainFileHealed) {
  ASSERT_TRUE(progress.save(saveWith(1)) && progress.save(saveWith(2)));
  // Cut off in the middle, as after a write that was broken off.
  disk.put("save.lua", "return {");
  const auto loaded = progress.load();
  EXPECT_EQ(loaded->save.money(), 1);
  EXPECT_EQ(loaded->recovered, "bak");
  EXPECT_TRUE(logged("[warn] save.lua corrupt; recovered from bak copy"));
  EXPECT_FALSE(prepareToContinue(*loaded, {}).nothingToShow());
  // The first load has put the main file right, so the second needs no backup.
  EXPECT_EQ(progress.load()->recovered, std::nullopt);
  // Without any copy that can be read there is no save, and the log tells why.
  disk.put("save.lua", "");
  disk.put("save.lua.bak", "");
  EXPECT_FALSE(progress.load());
  EXPECT_TRUE(logged("[error] load failed: parse error at byte 1: expected return"));
}

TEST_F(Progress, NeverBacksUpAFileThatWasDamagedSinceItWasWritten) {
  const Save save = saveWith(1);
  // The second save is there to make a backup of the first.
  ASSERT_TRUE(progress.save(save) && progress.save(save));
  const std::string good = disk.text("save.lua");
  disk.put("save.lua", "damaged");
  // Saving replaces the damaged file, but its text must not push the good one out of the backup.
  ASSERT_TRUE(progress.save(save));
  EXPECT_EQ(disk.text("save.lua.bak"), good);
}

TEST_F(Progress, IsSavedDespiteAModsBadData) {
  ASSERT_TRUE(progress.save(Save(literal("{player = {}, modData = {bad = {n = 1}}}"))));
  Save save = progress.load()->save;
  // A function and a number that is none cannot be written. For "bad" the data last saved stands
  // in, "good" is saved as it is, and "new" is left out, as nothing earlier exists.
  save.set("modData"_n, literal("{bad = {n = 2, f = print}, good = {n = 2}, new = {0 / 0}}"));
  // Saved twice, as what stands in must also outlast the next save.
  ASSERT_TRUE(progress.save(save) && progress.save(save));
  EXPECT_EQ(spelled(progress.load()->save.modData()), spelled(literal("{bad = {n = 1}, good = {n = 2}}")));
  // The game goes on with its own data; only the file has the older.
  EXPECT_EQ(save.modData().table("bad"_n).get("n"_n).integer(), 2);
}

TEST(SaveMeta, CarriesOverWhatItIsNotGiven) {
  const Table previous = literal("{mods = {{id = 'a'}}, sessionStart = '7', playthroughId = 'p', sealBroken = false}");
  // An absent list of mods keeps the previous one, and a session start that is no number keeps the
  // previous '7'. A seal that is not broken leaves no entry.
  const SaveMeta kept = SaveMeta::build({}, previous, "soon");
  EXPECT_EQ(formatText("%s %s %s %s", kept.mods().at(1).id(), kept.get("sessionStart"_n), kept.get("playthroughId"_n),
                       kept.get("sealBroken"_n)),
            "a 7 p nil");
  // Mods are sorted by id and lose their path. A session start of 1e15 ends up equal to the time
  // of saving.
  const SaveMeta fresh = SaveMeta::build(literal("{{id = 'z', api = 2, path = 'x'}, {id = 'b'}}"), previous, 1e15);
  EXPECT_EQ(spelled(fresh.mods()), spelled(literal("{{id = 'b'}, {id = 'z', api = 2}}")));
  EXPECT_TRUE(fresh.get("sessionStart"_n).is(fresh.get("savedAt"_n)));
  // An empty list, unlike an absent one, says that no mods are active.
  EXPECT_EQ(SaveMeta::build(Table::make(), previous).mods().length(), 0);
}

TEST(SaveMeta, TellsHowTheModsDiffer) {
  const Save save(literal("{meta = {mods = {{id = 'a', version = '1.0'}, {id = 'b', version = '2.0'}}}}"));
  // Versions that differ only in spelling count as changed, so '2.0' and '2.0.0' are reported.
  // With 'a' gone and 'c' new, each number in the notice is 1, beside the 2 mods of the save.
  const ModsDiff diff = ModsDiff::of(save, literal("{{id = 'c', version = '1'}, {id = 'b', version = '2.0.0'}}"));
  EXPECT_EQ(spelled(diff),
            spelled(literal("{added = {'c'}, removed = {'a'}, changed = {{id = 'b', from = '2.0', to = '2.0.0'}}}")));
  EXPECT_EQ(diff.notice(save.stamp()),
            "This save was made with 2 mods; 1 is no longer active, 1 changed version, 1 newly active");
  EXPECT_EQ(ModsDiff::of(save, save.stamp().table("mods"_n)).notice(save.stamp()), std::nullopt);
}

TEST_F(Progress, LosesNoMoreThanWhatAModHasLeftInItThatIsNoData) {
  ASSERT_TRUE(progress.save(Save(literal("{player = {}, money = 1, party = {{hp = 5}}}"))));
  Save save = progress.load()->save;
  save.player().name("IVY");
  // Not a number, so the money that was saved last stands in for it.
  save.set("money"_n, literal("{0 / 0}").get(1));
  // Only the function is dropped. The rest of its table, and the monster after it, are saved with
  // their new values.
  save.set("party"_n, literal("{{hp = 6, run = print}, {hp = 7}}"));
  Table battle = literal("{turn = 1, run = print}");
  battle.meta(Table::make());
  // A table with a metatable and a save that contains itself are left out whole, as no earlier
  // data could stand in for them.
  for (const auto& [key, value] : {std::pair{"battle"_n, battle}, {"itself"_n, save}}) save.set(key, value);
  ASSERT_TRUE(progress.save(save));
  const Save loaded = progress.load()->save;
  EXPECT_EQ(loaded.player().name() + spelled(loaded.get("party"_n)), "IVY" + spelled(literal("{{hp = 6}, {hp = 7}}")));
  EXPECT_EQ(loaded.money(), 1);
  EXPECT_TRUE(loaded.get("itself"_n).absent() && loaded.get("battle"_n).absent());
  // Leaving things out must not change the save that is being played.
  EXPECT_EQ(save.party().length(), 2);
}

TEST_F(Progress, IsSavedInAMomentWithTablesThatLeadToOneAnother) {
  Save save(literal("{player = {}, party = {{hp = 6}, {hp = 7}}}"));
  // The board is 6 by 6, each cell leading to its neighbours: that at 7 has 6 to its left, 1
  // above, 8 to its right and 13 below. Index 0 holds nothing, which ends the rows. A search that
  // followed every path would take far too long here, and the chain is 2000 tables deep.
  save.set("modsOwn"_n, literal(R"((function(board, chain)
    for at = 0, 35 do board[at + 1] = {cell = at} end
    for at = 0, 35 do
      board[at + 1].left, board[at + 1].up = board[at % 6 > 0 and at or 0], board[at - 5]
      board[at + 1].right, board[at + 1].down = board[at % 6 < 5 and at + 2 or 0], board[at + 7]
    end
    for at = 1, 2000 do chain = {before = chain} end
    return {board = board, chain = chain}
  end)({}))"));
  // The two lead to one another, as 3 - 1 is 2 and 3 - 2 is 1. Only these links are lost, not the
  // monsters.
  for (const int at : {1, 2}) save.party().at(at).set("partner"_n, save.party().at(3 - at));
  ASSERT_TRUE(progress.save(save));
  const Save loaded = progress.load()->save;
  EXPECT_EQ(spelled(loaded.get("party"_n)), spelled(literal("{{hp = 6}, {hp = 7}}")));
  EXPECT_EQ(loaded.table("modsOwn"_n).table("board"_n).table(36).get("cell"_n).integer(), 35);
}

TEST_F(Migrations, RepairWhatTheSavesFormatStillHad) {
  struct Case {
    const char *edition, *meta, *repaired;
  };
  // A save gets each repair that came after its format: one of format 3 lacks two, one without a
  // format all five. The other generation gets none of them, nor does a format of 5 or above.
  for (const Case& c :
       {Case{"oxa", "nil", "sleeper boxes version guard traded "}, Case{"oxa", "{format = 2}", "version guard traded "},
        Case{"oxa", "{format = 3}", "guard traded "}, Case{"oxa", "{format = 4}", "traded "}, Case{"orvo", "nil", ""},
        Case{"oxa", "{format = 5}", ""}, Case{"oxa", "{format = 9}", ""}}) {
    GameVersion::set(c.edition);
    // Only the first monster is marked as traded although it bears the player's own id, 7. The
    // second has a foreign id and the third is not marked, so both must keep theirs.
    const Save save(literal(formatText(R"({meta = %s, player = {id = 7}, flags = {}, box = {},
        party = {{traded = true, otId = 7}, {traded = true, otId = 8}, {otId = 7}},
        objectToggles = {PIER_ROAD = {PIER_ROAD_SLEEPER = false}, MEADOW_ROAD = {}},
        defeatedTrainers = {TESSOCH_GAME_HALL_obj_11 = true}})",
                                       c.meta)));
    runCoreMigrations(save, state);
    std::string repaired;
    if (save.table("flags"_n).entries().size() == 1) repaired += "sleeper ";
    // An empty box became a full set of twelve.
    if (save.table("boxes"_n).length() == 12) repaired += "boxes ";
    if (save.version() == "oxa") repaired += "version ";
    if (!save.objectToggles().get("TESSOCH_GAME_HALL"_n).absent()) repaired += "guard ";
    if (!save.party().at(1).otId()) repaired += "traded ";
    EXPECT_EQ(repaired, c.repaired) << c.edition << c.meta;
    EXPECT_TRUE(save.party().at(2).otId() && save.party().at(3).otId());
    // All end at format 5, also those that began at 9 or needed no repair.
    EXPECT_EQ(SaveMeta(save.stamp()).format(), 5);
  }
}

TEST_F(Migrations, TakeOverTheOptionsOfAVeryOldSave) {
  // There is no options file yet, so the options inside the save are the only ones.
  disk.put("save.lua", "return {player = {}, options = {textSpeed = 5}}");
  const Save save = progress.load()->save;
  EXPECT_EQ(Options::of(save).textSpeed(), 5);
  EXPECT_TRUE(save.player().id());
}

TEST_F(Migrations, OfAModGoOnAtTheStepThatFailedAlsoAfterASave) {
  // The save was made with 1.0 and the mod is now at 1.2.0, so the steps after 1.0 up to 1.2 are
  // due: a, b, C, d. They run by version, and equal versions in the order of the list. Those
  // marked x are too old, too new or have no version, and must not run.
  const Table chains = literal(R"((function(step) return {a = {step('1.3', 'x'), step('1.2', 'b'), step('1.2', 'C'),
      step('1.2', 'd'), step('1.1', 'a'), step('1.0', 'x'), step('soon', 'x')}, bucketless = {step('1', 'x')}} end)(
    function(since, mark) return {since = since, apply = function(bucket, save)
      assert(mark ~= 'C' or save.mended)
      bucket.ran = bucket.ran .. mark
    end} end))");
  const ModsInPlay mods{literal("{{id = 'a', version = '1.2.0'}, {id = 'bucketless', version = '1'}}"), chains};
  ASSERT_TRUE(progress.save(Save(literal("{player = {}, modData = {a = {ran = ''}}}")),
                            literal("{{id = 'a', version = '1.0'}}")));
  // C fails until the save is mended, and d has to wait behind it. What a and b did is kept and
  // not repeated, and once all are done nothing runs again.
  for (const auto& [mended, ran] : {std::pair{false, "ab"}, {false, "ab"}, {true, "abCd"}, {true, "abCd"}}) {
    auto loaded = progress.load();
    loaded->save.set("mended"_n, mended);
    prepareToContinue(*loaded, {}, mods);
    EXPECT_EQ(loaded->save.modData().table("a"_n).get("ran"_n).text(), ran);
    // The manifests already name 1.2.0 here, so the version alone cannot tell that C and d are
    // still due.
    ASSERT_TRUE(progress.save(loaded->save, mods.manifests));
  }
}

TEST_F(Migrations, OfAModRunAgainOnOlderDataThatStoodInForWhatCouldNotBeSaved) {
  const Table chains =
      literal(R"((function(step) return {a = {step('1.0', 'x'), step('1.1', 'a'), step('1.2', 'b')}} end)(
    function(since, mark) return {since = since, apply = function(bucket, save)
      assert(mark ~= 'b' or save.mended)
      bucket.ran = bucket.ran .. mark
    end} end))");
  const ModsInPlay mods{literal("{{id = 'a', version = '1.2'}}"), chains};
  ASSERT_TRUE(progress.save(Save(literal("{player = {}, modData = {a = {ran = ''}}}")),
                            literal("{{id = 'a', version = '1.0'}}")));
  struct Session {
    bool mended;
    const char* ran;
    std::vector<bool> savesSpoilt;
  };
  // Spoilt data is replaced by what was saved before, and the steps must fit that. After the first
  // session the file still has an empty mark, so a runs again. The second saves "a", which stands
  // in during the third. The fourth saves "ab" at last, and from then on nothing is due.
  for (const Session& session :
       {Session{true, "ab", {true, true}}, Session{false, "a", {false}}, Session{true, "ab", {true}},
        Session{true, "ab", {true, false}}, Session{true, "ab", {true}}, Session{true, "ab", {}}}) {
    auto loaded = progress.load();
    loaded->save.set("mended"_n, session.mended);
    prepareToContinue(*loaded, {}, mods);
    Table bucket = loaded->save.modData().table("a"_n);
    EXPECT_EQ(bucket.get("ran"_n).text(), session.ran);
    for (const bool spoilt : session.savesSpoilt) {
      // A bucket that contains itself cannot be saved.
      bucket.set("itself"_n, spoilt ? bucket : Table());
      ASSERT_TRUE(progress.save(loaded->save, mods.manifests));
    }
  }
}

TEST_F(NewGame, BeginsInTheBedroomWithoutTouchingTheGamesDice) {
  // A new game has to find its player's id elsewhere: drawing from the game's dice would change
  // all that follows.
  const std::string dice = gameRandom().state();
  Save save = newGame({}, state);
  EXPECT_EQ(gameRandom().state(), dice);
  EXPECT_TRUE(save.player().id() && !Options::of(save).absent());
  // The id, the options and the playthrough's name are taken out, so that the rest can be compared
  // with fixed text.
  save.player().set("id"_n, {});
  save.set("options"_n, {});
  save.stamp().set("playthroughId"_n, {});
  EXPECT_EQ(spelled(save), spelled(literal(R"({
    meta = {format = 5, mods = {}}, version = 'oxa', money = 3000, repelSteps = 0, pcItems = {POTION = 1},
    player = {map = 'OXAS_ATTIC', x = 3, y = 6, facing = 'up', name = 'OXA', rival = 'TULM'},
    lastHeal = {map = 'WISKET_TOWN', x = 5, y = 6}, lastOutdoor = {id = 'WISKET_TOWN', x = 5, y = 6},
    flags = {}, inventory = {}, party = {}, defeatedTrainers = {}, modData = {}, box = {},
    voskdex = {seen = {}, owned = {}}})")));
  // A game that was only begun leaves no trace on the disk.
  EXPECT_TRUE(disk.list("").empty());
}

TEST_F(NewGame, FollowsTheBootConfigAndMods) {
  EXPECT_EQ(newGame(literal("{version = 'corsel'}"), state).player().facing(), Direction::down);
  // No startY is given, so 6 stays. The place to wake up in moves along with the start.
  const Save moved = newGame(literal("{startMap = 'CAMP', startX = 1, startFacing = 'left'}"), state);
  EXPECT_EQ(moved.player().facing(), Direction::left);
  EXPECT_EQ(Spot::of(moved.lastHeal()), (Spot{"CAMP", 1, 6}));
  TestGame game;
  // Answers with a table that has only money, or with false if there is none to begin with. The
  // first is filled up from the usual new game, the second is ignored.
  game.hooks->wrap("save.new_game", game.lua("return function(next, s) return s.money > 0 and {money = 1} end"));
  const Save bare = newGame({}, state);
  EXPECT_EQ(bare.money(), 1);
  EXPECT_EQ(bare.player().name(), "OXA") << "what it lacks is there";
  EXPECT_EQ(newGame(literal("{startMoney = 0}"), state).player().name(), "OXA") << "an answer that is no save";
}

TEST(Continuing, RescuesThePlayerFromTheHallOfFameOnceAfterModsHaveSeenTheSave) {
  const Table data = literal("{maps = {WISKET_TOWN = {width = 9, height = 9}, HALL_OF_FAME = {}}, kirvane = {A = {}}}");
  // The party's monster has fainted and has no owner yet, while the one in the box was traded. The
  // first is healed and gets the player's id; the second gets a name but no id.
  const Save save(literal(R"({player = {map = 'HALL_OF_FAME', name = 'ME'}, hallOfFame = {{}},
    party = {{species = 'A', level = 5, hp = 0, stats = {hp = 9}}}, boxes = {{{species = 'A', level = 5, traded = true}}}})"));
  TestGame game;
  // Notes the map as the mods see it, to show that the rescue comes only after them.
  game.events->on("save.loading", game.lua("return function(event) event.raw.stood = event.raw.player.map end"));
  EXPECT_TRUE(prepareToContinue({save}, data).nothingToShow());
  EXPECT_EQ(save.get("stood"_n).text(), "HALL_OF_FAME");
  EXPECT_EQ(save.player().spot(), (Spot{"WISKET_TOWN", 5, 6}));
  const auto monsters = save.monsters();
  EXPECT_EQ(monsters[0].hp(), 9);
  EXPECT_TRUE(monsters[0].otId() && monsters[0].otId() == save.player().id());
  EXPECT_TRUE(monsters[1].ot() == "ME" && !monsters[1].otId());
  // Standing there again does not count, as the rescue has been done.
  save.player().spot({"HALL_OF_FAME"});
  EXPECT_FALSE(needsPostGameRescue(save));
}

TEST(ProgressOnDisk, GoesWhereALinkLeads) {
  const TempGameFiles files;
  TempFolder elsewhere;
  SaveState state;
  ASSERT_TRUE(ProgressFile(state).save(Installation::saveWith(1)));
  const std::string link = files.saves.pathOf(ProgressFile(state).filename("")), target = elsewhere.pathOf("mine.lua");
  // The save is moved elsewhere and a link left in its place, as a player might do to have it
  // synced.
  std::filesystem::copy(link, target);
  std::filesystem::remove(link);
  std::filesystem::create_symlink(target, link);
  ASSERT_TRUE(ProgressFile(state).save(Installation::saveWith(2)));
  // Replacing the file at the link's own name would have cut the link and left the target with
  // money 1.
  EXPECT_TRUE(std::filesystem::is_symlink(link));
  EXPECT_THAT(elsewhere.read("mine.lua").valueOr(""), testing::HasSubstr("money = 2"));
  SaveState nextStart;  // at which the file becomes a slot
  ASSERT_TRUE(ProgressFile(nextStart).save(Installation::saveWith(3)));
  // The link has gone from the old name, but the save still reaches its target, so it was the link
  // that moved to the slot.
  EXPECT_FALSE(std::filesystem::is_symlink(link));
  EXPECT_THAT(elsewhere.read("mine.lua").valueOr(""), testing::HasSubstr("money = 3"));
}

TEST(ProgressOnDisk, AndOptionsFollowALinkOnlyToAFile) {
  const TempGameFiles files;
  TempFolder elsewhere;
  SaveState state;
  const std::string link = files.saves.pathOf("options.lua"), device = elsewhere.pathOf("device");
  // Opening a pipe to write waits for a reader, so this test would hang if the options were sent
  // there.
  ASSERT_EQ(mkfifo(device.c_str(), 0600), 0);
  // The first target does not exist yet and is made through the link. The second has to stay a
  // pipe.
  for (const auto& [target, stays] : {std::pair{elsewhere.pathOf("new.lua"), true}, {device, false}}) {
    std::filesystem::remove(link);
    std::filesystem::create_symlink(target, link);
    static_cast<void>(OptionsFile(state).save(Table::make({{"zoom"_n, 2}})));
    EXPECT_EQ(std::filesystem::is_regular_file(target), stays);
  }
  EXPECT_TRUE(std::filesystem::is_fifo(device));
}

TEST(ProgressOnDisk, IsNotTakenForDamagedWhileAnotherWindowWritesIt) {
  const TempGameFiles files;
  SaveState state;
  ASSERT_TRUE(ProgressFile(state).save(Installation::saveWith(1)));
  const auto file = Slots(SaveScope::inPlay(state), state).fileInUse();
  // The thread writes this same text over and over, so whatever copy is read should be whole. Only
  // a file caught halfway could look damaged.
  const std::string text = file->read().text;
  // The first is set after a whole round of writing, so that the looks below do not begin before
  // the other window does.
  std::atomic<bool> begun = false, done = false;
  std::thread otherWindow([&] {  // which may neither log nor decode, as those belong to this one
    for (; !done; begun = true) {
      EXPECT_FALSE(file->write(text, GuardedFile::Backup::previous, text));
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // or nobody else would ever find the folder unlocked
    }
  });
  while (!begun) std::this_thread::yield();
  for (int look = 0; look < 1000; look++) EXPECT_FALSE(file->read().recovered) << look;
  // The same once more through a whole load, which also decodes the save and might heal it.
  for (int look = 0; look < 200; look++) {
    const auto loaded = ProgressFile(state).load();
    EXPECT_TRUE(loaded && !loaded->recovered) << look;
  }
  // Has to come before the join, or the thread would go on for ever.
  done = true;
  otherWindow.join();
}

}  // namespace
}  // namespace kirvane
