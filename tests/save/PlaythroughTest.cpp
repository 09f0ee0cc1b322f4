/*
 * Checks how a game is tied to its save, so that it keeps one id and never replaces another game
 * unasked. Each test begins games in memory, writes some of them to a fake disk and asks a
 * Playthrough about the others. Resetting the state stands for a restart, after which only what
 * reached the disk counts. A second Save of the same content plays the part of another window.
 */
#include "save/Playthrough.h"

#include "SaveFixture.h"
#include "base/Merge.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "save/NewGame.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"

namespace kirvane {
namespace {

// Each test is run in a game of either generation.
struct Playthroughs : Installation, testing::TestWithParam<const char*> {
  Playthroughs() { GameVersion::set(GetParam()); }
  ~Playthroughs() override { GameVersion::set("oxa"); }

  // Chooses the writer and reader for the helpers below, so that the tests themselves need not
  // know which generation they run in.
  bool isFirst() const { return GameVersion::active().generation == 1; }
  Save begin() {
    return isFirst() ? newGame(Table::make({{"version"_n, GetParam()}}), state)
                     : Save(gen2::newGame({.playerName = "A"}, state));
  }
  void write(const Save& save) {
    ASSERT_TRUE(isFirst() ? progress.save(save) : gen2::SaveFile(state).save(gen2::Save(save)));
  }
  Save read() { return isFirst() ? progress.load()->save : Save(gen2::SaveFile(state).load()->save); }
  // The reset drops what the state holds in memory, so the save comes from the disk as after a
  // restart.
  Save readLater() {
    state.reset();
    return read();
  }
  std::string idOf(const Save& save) { return Playthrough(save, state).ensureId(); }
  // Asks on behalf of a game just begun, which has no id of its own to offer. Yields the id that
  // was found or the code of the refusal, so both can be compared as text.
  std::string idAtTitle() {
    const auto found = Playthrough(begin(), state).selected();
    const auto* stored = std::get_if<Playthrough::Stored>(&found);
    return stored ? stored->id : std::get<Refusal>(found).code;
  }
  std::string file() { return Slots(SaveScope::edition(), state).fileInUse()->name(); }
  // As builds left it that gave a save its id only when a mod asked.
  void writeWithoutId(const Save& save) {
    // The first write makes the file and its slot. The save without its id is then put on the disk
    // directly, past the writers under test.
    write(save);
    const Save old = read();
    old.stamp().set("playthroughId"_n, {});
    disk.put(file(), *GuardedFile::encode(old));
  }
};

TEST_P(Playthroughs, KeepTheirNameThroughAllSavesAndGiveItToNobody) {
  const Save first = begin();
  const std::string id = idOf(first);
  EXPECT_THAT(id, testing::MatchesRegex("[0-9a-f]{32}"));
  EXPECT_EQ(idAtTitle(), id) << "so a game that was never saved can go on from a checkpoint";
  // Naming another game must not move the title's choice away from the first.
  idOf(begin());
  EXPECT_EQ(idAtTitle(), id);
  write(first);
  EXPECT_EQ(idAtTitle(), id);

  const Save second = begin();
  EXPECT_NE(idOf(second), id);
  // An id belongs to what lies in the file, not to the game that was begun last.
  EXPECT_EQ(idOf(readLater()), id) << "the second was never saved";
  write(second);
  EXPECT_EQ(idOf(readLater()), idOf(second));
  EXPECT_EQ(idAtTitle(), idOf(second));
}

TEST_P(Playthroughs, OfOldSavesAreNamedBesideTheirSlot) {
  const Save first = begin();
  writeWithoutId(first);
  // The save itself holds no id here, so the one given now has to be found again both for the copy
  // read from the disk and for the game still in memory.
  const std::string id = idOf(readLater());
  EXPECT_EQ(id, idOf(first));
  EXPECT_EQ(idAtTitle(), id);
  const Save second = begin();
  EXPECT_NE(idOf(second), id);
  EXPECT_EQ(idOf(readLater()), id) << "the second was never saved";
  write(second);
  // With all copies damaged the id cannot come from the save, so it must be remembered outside of
  // it.
  for (const std::string& copy : GuardedFile(disk, file()).copies()) disk.put(copy, "damaged");
  EXPECT_EQ(idAtTitle(), idOf(second)) << "what is kept for it can still be reached";
}

TEST_P(Playthroughs, AreErasedOnlyWhenGivenUpForThatVeryGame) {
  const auto endangers = [&](const Save& live) { return Playthrough(live, state).endangersOther(); };
  const Save old = begin(), fresh = begin();
  EXPECT_FALSE(endangers(fresh));
  write(old);
  // Neither the game that was written nor the same one read after a restart is a stranger to the
  // file.
  EXPECT_FALSE(endangers(old) || endangers(readLater()));
  EXPECT_TRUE(endangers(fresh));
  // The consent holds for this one game and for what lies in the file at this moment. Another new
  // game is still warned, and so is this one once the file has changed.
  Playthrough(fresh, state).decideOnOther(true);
  EXPECT_FALSE(endangers(fresh));
  EXPECT_TRUE(endangers(begin()));
  write(begin());
  EXPECT_TRUE(endangers(fresh)) << "something else lies there now";

  Save mine = readLater();
  // Both start from the same file. When the first of them writes, the second is behind although
  // their ids are equal, so comparing ids would not be enough.
  const Save inAnotherWindow = read();
  mine.set("note"_n, 1);
  write(mine);
  EXPECT_FALSE(endangers(mine));
  EXPECT_TRUE(endangers(inAnotherWindow)) << "the same playthrough has moved on";
  Playthrough(inAnotherWindow, state).decideOnOther(true);
  EXPECT_FALSE(endangers(inAnotherWindow));
  // The consent above was for the file with note 1, so note 2 makes it void.
  mine.set("note"_n, 2);
  write(mine);
  EXPECT_TRUE(endangers(inAnotherWindow)) << "and once more";

  // A file that nobody can read is not taken for one's own, not even by the game that was written
  // there first.
  for (const std::string& copy : GuardedFile(disk, file()).copies()) disk.put(copy, "damaged");
  EXPECT_TRUE(endangers(old)) << "it may be anybody's";
}

TEST_P(Playthroughs, ThatCannotBeReadForAMomentKeepTheirLastSave) {
  Save mine = begin();
  // Two saves leave note 2 in the main file and note 1 in its backup.
  for (const int note : {1, 2}) {
    mine.set("note"_n, note);
    write(mine);
  }
  const std::string newest = disk.text(file());
  // The main file cannot be read but is not damaged. Loading falls back to note 1 and must leave
  // the file as it is, or note 2 would be lost.
  disk.unreadable = {file()};
  const Save older = readLater();
  EXPECT_EQ(older.get("note"_n).integer(), 1);
  EXPECT_TRUE(Playthrough(older, state).endangersOther()) << "so SAVE asks";
  disk.unreadable.clear();
  EXPECT_EQ(disk.text(file()), newest);
  // The file can be read again, but the game in play still began from the older copy.
  EXPECT_TRUE(Playthrough(older, state).endangersOther());
  EXPECT_EQ(readLater().get("note"_n).integer(), 2);
}

// Mods may write to the save in play, and know the names of games that were played earlier.
TEST_P(Playthroughs, AreNotErasedByOneThatTakesTheirName) {
  const Save old = begin(), givenUpFor = begin(), fresh = begin();
  write(old);
  Playthrough(givenUpFor, state).decideOnOther(true);
  // One name belongs to the game on the disk, the other to a game that was allowed to replace it.
  // Neither makes the new game the stored one, nor passes that permission on.
  for (const Save& named : {old, givenUpFor}) {
    fresh.stamp().set("playthroughId"_n, idOf(named));
    const Playthrough playthrough(fresh, state);
    EXPECT_TRUE(playthrough.endangersOther() && !playthrough.isStored());
  }
}

// Theirs then holds what it held under a new name; or it was deleted, and has another game or none by now.
TEST_P(Playthroughs, LeaveTheirNameToTheOtherSlotThatSyncHasGivenIt) {
  enum { renamed, another, none };
  for (const int holds : {renamed, another, none}) {
    const Save ours = begin();
    write(ours);
    const std::string id = idOf(ours);
    const Playthrough playthrough(ours, state);
    // No other slot has the name yet, so this must change nothing.
    playthrough.leaveNameToOther();
    EXPECT_EQ(idOf(ours), id);
    Slots slots(SaveScope::edition(), state);
    // Now a second slot claims the id of our game, as sync may bring about.
    ASSERT_TRUE(slots.bind(*slots.create(), id));
    const std::string here = *slots.active();
    // In the first case it holds the very content of our file, in the others a different game.
    // Both are stamped with a new id.
    const Save theirs(holds == renamed ? *SaveSerializer::decode(disk.text(file())) : begin());
    theirs.stamp().set("playthroughId"_n, "anew");
    ASSERT_TRUE(slots.write(here, theirs));
    if (holds == none) {
      ASSERT_TRUE(slots.remove(here));
      state.slotInUse[GetParam()] = here;  // as in the window that plays it
    }
    // Only a different game that is still there could be lost. The same game under a new name is
    // no stranger, and a deleted one leaves nothing to lose.
    EXPECT_EQ(playthrough.endangersOther(), holds == another);
    playthrough.leaveNameToOther();
    // Our game follows the new name only if the other slot holds the same game. Otherwise it gets
    // an id of its own, but in no case keeps the disputed one.
    EXPECT_EQ(idOf(ours) == "anew", holds == renamed);
    EXPECT_NE(idOf(ours), id);
    write(ours);
  }
}

TEST_P(Playthroughs, GoOnInTheSaveOfACheckpoint) {
  const Save fresh = begin(), old = begin();
  write(old);
  const auto restored = [&](const Save& earlier) {
    // The deep copy is a table of its own, which is tied to nothing on the disk until it takes
    // over from the earlier save.
    const Save copy(Merge::deepCopy(earlier));
    Playthrough(copy, state).takeOverFrom(earlier);
    return Playthrough(copy, state);
  };
  EXPECT_TRUE(restored(old).isStored() && !restored(old).endangersOther());
  EXPECT_TRUE(restored(fresh).endangersOther());
  // A refusal is carried over as well, so the game is not asked again after going back to a
  // checkpoint.
  Playthrough(fresh, state).decideOnOther(false);
  EXPECT_TRUE(restored(fresh).sparesOther());
}

TEST_P(Playthroughs, CopiedToAnotherEditionBelongToIt) {
  write(begin());
  // Name and text are taken before the edition changes, to compare the first edition's file at the
  // end. The other edition is of the same generation, so the same reader fits.
  const std::string text = disk.text(file()), name = file(), other = isFirst() ? "tulm" : "nuvrin";
  GameVersion::set(other);
  disk.put("saves/" + other + "/slot1.lua", text);
  state.reset();
  // The text still names the edition it came from, yet what is played on must go to the edition in
  // play and leave the first file alone.
  Save copy = read();
  copy.set("note"_n, "played here");
  write(copy);
  EXPECT_EQ(readLater().get("note"_n).text(), "played here");
  EXPECT_EQ(disk.text(name), text);
}

INSTANTIATE_TEST_SUITE_P(Generations, Playthroughs, testing::Values("oxa", "orvo"));

}  // namespace
}  // namespace kirvane
