/*
 * Drives a running game by Lua and by keys, then compares what it holds with what its files hold.
 * A sum of money marks each write, so storedMoney() shows whose save is in the file, or that the
 * backup was read in its place. Here f1 saves and f2 loads, and a test that presses f2 writes a
 * save first. noticesAfter() compares pictures, since a notice shows only on the screen.
 */
#include <thread>

#include "app/Booted.h"
#include "base/Logger.h"
#include "display/DisplayOptions.h"
#include "display/Tilt.h"
#include "host/Clock.h"
#include "save/GuardedFile.h"
#include "save/Playthrough.h"
#include "save/ProgressFile.h"
#include "save/Slots.h"

namespace kirvane {
namespace {

class Saves : public Booted {
 protected:
  // Gives -1 when no save can be loaded, a sum that no test stores, so "nothing written" can't be
  // mistaken for an amount.
  int storedMoney() {
    const auto stored = ProgressFile().load();
    return stored ? stored->save.money() : -1;
  }
  // Whether the key makes a notice appear. It goes by itself.
  bool noticesAfter(const std::string& pressed) {
    // Nine seconds go by first, so that a notice left by an earlier call is gone before the
    // picture that the key is measured against.
    shell->update(9);
    const PixelData before = picture();
    key(pressed);
    return picture() != before;
  }
};

TEST_F(Saves, ModsHearOfAWriteAndOnlyFalseVetoesIt) {
  play();
  // The hook returns a global, so one registration serves both attempts. The vetoed one tells just
  // its result, false; had save.writing been sent, a true would stand before it. In the second the
  // listener's 7 reaches the file, so the event hands out the record that gets written.
  lua(R"(hook('save.write', function() return answer end)
         on('save.writing', function(event) tell(event.meta == game.save.meta) event.save.money = 7 end)
         answer = false tell(game:writeSave()))");
  EXPECT_EQ(storedMoney(), -1);
  lua("answer = nil tell(game:writeSave())");
  EXPECT_EQ(told(), "false; true; true");
  EXPECT_EQ(storedMoney(), 7);
}

TEST_F(Saves, TheQuickSaveIsRefusedWithANoticeWhereItWouldDoHarm) {
  play();
  lua("game.save.money = 5");
  // A quick save that works is silent. It leaves 5 in the file, and every refusal below must leave
  // that sum alone.
  EXPECT_FALSE(noticesAfter("f1"));
  // In turn: a script that is still waiting, a battle beneath another screen, a poisoned party
  // member with 1 hp during a step, a stack without screens, and the talk that opens a new game.
  for (const char* moment : {"game.overworld:queueScript({{'wait', 600}})", "push({isBattle = true}) push({})",
                             "game.save.party = {{species = 'PECKIT', hp = 1, status = 'PSN'}} "
                             "game.save.poisonSteps = 3 game.overworld:onStepComplete()",
                             "game:returnToTitle() game.stack:clear()",
                             "game.data.screens = {Talk = function() return {} end} "
                             "game:bootConfig().screens = {newGame = 'Talk'} game:startNewGame()"}) {
    lua("game:startNewGame({intro = false})");
    lua(moment);
    // The fresh game is another playthrough than the stored one, which alone would stop the save
    // with a question. Once it has taken over the slot, the moment is the only reason left for a
    // refusal.
    Playthrough(Table(lua("return game.save"))).takeOverSelected();
    EXPECT_TRUE(noticesAfter("f1")) << moment;
    EXPECT_EQ(storedMoney(), 5) << moment;
  }
}

TEST_F(Saves, NothingTouchesAnotherPlaythroughAndItsBackupWithoutAYes) {
  play();
  // Two writes, so that 5 is in the file and 4 in its backup.
  lua("game.save.money = 4 game:writeSave() game.save.money = 5 game:writeSave()");
  lua("game:startNewGame({intro = false}) tell(game:writeSave())");
  EXPECT_TRUE(noticesAfter("f1") && noticesAfter("f1"));
  EXPECT_EQ(told(), "false");
  EXPECT_EQ(storedMoney(), 5);
  // With the file damaged, loading falls back on the backup. It must still be 4: a write by the
  // new game would have pushed the 5 into its place.
  files.saves.put(ProgressFile().filename(), "cut");
  EXPECT_EQ(storedMoney(), 4);
}

TEST_F(Saves, TheQuestionTellsThisGameSavedElsewhereFromAnotherOne) {
  play();
  lua("game:writeSave()");
  for (const auto& [playthrough, asks] :
       {std::pair{"", "This game was also saved elsewhere."}, {"another's", "Another game is saved here."}}) {
    Save theirs = ProgressFile().load()->save;
    theirs.money(6);
    // With its id unchanged the file still belongs to this game, yet holds a sum that this game
    // did not write. With a foreign id it counts as another game. The 6 must outlast the question
    // in both cases.
    if (*playthrough) theirs.ensure("meta"_n).set("playthroughId"_n, playthrough);
    ASSERT_TRUE(ProgressFile().save(theirs));
    key("f1");
    EXPECT_EQ(lua("return table.concat(game.stack:top().pages[1], ' ')").text(), asks);
    EXPECT_EQ(storedMoney(), 6);
    lua("game.stack:pop()");
  }
}

// Whoever comes second finds the other's game, and asks.
TEST_F(Saves, AnotherWindowWaitsWhileThisOneSaves) {
  play();
  lua("game:writeSave()");
  Save theirs = ProgressFile().load()->save;
  theirs.money(6);
  theirs.set("options"_n, {});
  // Name and text are made ready here, so that the other thread needs nothing but the file.
  const std::string name = ProgressFile().filename(), text = *GuardedFile::encode(theirs);
  std::thread otherWindow;
  const Function listener(lua("return function(run) on('save.writing', run) end"));
  // The other write starts inside save.writing, when this window is already in the middle of its
  // own. If it did not have to wait, it would be done within the 0.2 seconds, this game's save
  // would then replace it, and the file would not end up with 6.
  listener({Function([&](const Values&) {
    otherWindow = std::thread(
        [&] { static_cast<void>(GuardedFile(files.saves, name).write(text, GuardedFile::Backup::previous)); });
    sleepSeconds(0.2);  // would be plenty
    return Values{};
  })});
  // An EXPECT and not an ASSERT, because the join below must be reached: a thread that is
  // destroyed while joinable ends the program, and this one refers to locals of the test.
  EXPECT_TRUE(lua("return game:writeSave()").isTrue());
  otherWindow.join();
  EXPECT_EQ(storedMoney(), 6);
}

TEST_F(Saves, AQuickSaveThatFailsSaysSo) {
  play();
  // Putting a file below the temporary file's name turns that name into a folder, so the write
  // can't use it.
  files.saves.put(ProgressFile().filename() + ".tmp/in-the-way", "");
  EXPECT_TRUE(noticesAfter("f1"));
  EXPECT_EQ(storedMoney(), -1);
}

TEST_F(Saves, AnOptionThatCannotBeWrittenHoldsAndSaysSo) {
  play();
  // The first press stores 2 without a notice. The second can't be written: the running game goes
  // on with 3 while the file keeps 2.
  EXPECT_FALSE(noticesAfter("1"));
  files.saves.put("options.lua.tmp/in-the-way", "");
  EXPECT_TRUE(noticesAfter("1"));
  EXPECT_EQ(lua("return game.save.options.speedOverworld").integer(), 3);
  EXPECT_EQ(storedOptions().get("speedOverworld"_n).integer(), 2);
}

TEST_F(Saves, AContinueRebuildsTheStackAndOurReportOpensWhereAModsFails) {
  play();
  // The unknown item gives the load something to report. save.loading still sees both pieces in
  // the raw record, before the old screens are left; save.loaded comes when game.save is already
  // the new one and lists one lost item. The mod's report fails on entering, so the second screen
  // over the map has to be the engine's.
  lua(R"(game.save.inventory.GONE_WITH_ITS_MOD = 2
         game:writeSave()
         push({exit = function() tell('left') end})
         on('save.loading', function(event) tell('loading', event.raw.inventory.GONE_WITH_ITS_MOD) end)
         on('save.loaded', function(event) tell('loaded', event.save == game.save, #game.saveReport.lostItems) end)
         game.data.screens = {QuarantineReport = function() return {theirs = true, enter = function() error('no room') end} end})");
  key("f2");
  EXPECT_EQ(told(), "loading 2; left; loaded true 1");
  EXPECT_EQ(lua("return #game.stack.states").integer(), 2);
  EXPECT_TRUE(
      lua("local top = game.stack:top() return top.screenId == 'QuarantineReport' and not top.theirs").isTrue());
}

TEST_F(Saves, WhoeverStandsInAWallWakesWhereHeWasHealedLast) {
  play();
  lua("game:writeSave()");
  const Spot wall{"WISKET_TOWN", 0, 0};
  // The first place of healing can be stood on and is used as it is. The second is the wall cell
  // itself, so using it would leave him stuck; he wakes on 5,6 of the same town.
  for (const auto& [healed, wakes] : {std::pair{Spot{"SORVALE_VOSKCENTER", 3, 7}, "SORVALE_VOSKCENTER 3,7"},
                                      {wall, "WISKET_TOWN 5,6"}}) {  // as a cartridge's save has it
    Save stored = ProgressFile().load()->save;
    stored.player().spot(wall);
    stored.set("lastHeal"_n, healed.record());
    ASSERT_TRUE(ProgressFile().save(stored));
    key("f2");
    EXPECT_EQ(lua(R"(local map, player = game.overworld.map, game.overworld.player
                     return map.id .. ' ' .. player.cellX .. ',' .. player.cellY)")
                  .text(),
              wakes);
    // The report names the map from the save and not the one he wakes on, so it says WISKET_TOWN
    // in both cases.
    EXPECT_EQ(lua("return game.saveReport.remappedMaps[1].id .. game.stack:top().screenId").text(),
              "WISKET_TOWNQuarantineReport");
  }
}

TEST_F(Saves, AContinueAppliesTheStoredOptions) {
  play();
  lua("game.save.options.tilt = 2 game:writeSave()");
  // Writing the option has not applied it. The 2 below can therefore come only from the load.
  ASSERT_EQ(Tilt::level(), 0);
  key("f2");
  EXPECT_EQ(Tilt::level(), 2);
}

TEST_F(Saves, ACheckpointComesBackWithoutReplayingAnything) {
  play();
  // The first try is refused because an extra screen lies over the map. restoreCheckpointSave
  // leaves the map alone on the stack, and the battle then becomes the second screen. Neither
  // "loaded", "pushed" nor "entered" may be told: the battle is resumed and not begun again.
  lua(R"(local battle = {enter = function() tell('entered') end, resumeCheckpoint = function() tell('resumed') end}
         push({})
         tell(pcall(game.restoreCheckpointBattle, game, battle))
         on('save.loaded', function() tell('loaded') end)
         game.save.player.x = 5
         game:restoreCheckpointSave(game.save)
         on('screen.pushed', function() tell('pushed') end)
         game:restoreCheckpointBattle(battle)
         tell(#game.stack.states, game.stack:top() == battle, game.overworld.player.cellX))");
  EXPECT_EQ(told(), "false battle checkpoint requires a reconstructed overworld base; resumed; 2 true 5");
}

TEST_F(Saves, WritingTheOptionsKeepsSlotsThatWereMadeMeanwhile) {
  play();
  // The slot is made and named past the running game, so options written from the game's own copy
  // alone would lose it.
  ASSERT_TRUE(Slots().create());
  ASSERT_TRUE(Slots().rename("slot1", "Mine"));
  lua("game.save.options.musicVol = 2 game:writeOptions()");
  EXPECT_EQ(storedOptions().get("musicVol"_n).integer(), 2);
  EXPECT_EQ(Slots().list().at(0).label, "Mine");
}

TEST_F(Saves, ALowTierLimitsWhatIsLiveAndNotWhatIsStored) {
  play();
  const auto live = [] { return std::tuple(Tilt::level(), Zoom::offset, FrameCap::current()); };
  // The low tier turns 2, -2 and 144 into 0, 0 and 60, but leaves the options themselves alone;
  // that is why switching to high is enough to bring the three back.
  lua(R"(options = game.save.options
         options.tilt, options.zoom, options.fpsCap, options.performance = 2, -2, 144, 'low'
         game:applyOptions())");
  EXPECT_EQ(live(), std::tuple(0, 0, 60));
  lua("options.performance = 'high' game:applyOptions()");
  EXPECT_EQ(live(), std::tuple(2, -2, 144));
  // An option that the table lacks goes back to its default and does not stay as it was.
  lua("game:applyOptions({})");
  EXPECT_EQ(live(), std::tuple(0, 0, 60));
}

TEST_F(Saves, AreWrittenOnceWhenAModsWrapperFailsBeforeOrAfter) {
  play();
  lua("write = game.writeSave on('save.writing', function() tell('writing') end)");
  // The first wrapper fails before it has called the original, so the save still has to be
  // written. The second fails when that is done, and writing again would tell "writing" twice.
  for (const char* body : {"error('before')", "write(self) error('after')"}) {
    lua(std::string("function game:writeSave() tell('mod') ") + body + " end");
    EXPECT_FALSE(noticesAfter("f1"));
    EXPECT_EQ(told(), "mod; writing");
  }
}

}  // namespace
}  // namespace kirvane
