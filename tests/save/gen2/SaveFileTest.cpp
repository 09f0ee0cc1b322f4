/*
 * Checks saving and loading against a disk that the tests can edit and make fail. A save goes to
 * the slot of the edition or cart being played at that moment, with the former file kept as a
 * backup, and a load falls back on the copies beside it. Data that cannot be written is replaced
 * from the last save. The options block and the save summary are checked on the same fixture.
 */
#include "save/gen2/SaveFile.h"

#include "../SaveFixture.h"
#include "core/GameVersion.h"
#include "save/CartInPlay.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/OptionsBlock.h"
#include "support/Logged.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

// The edition is a global, so the destructor sets it back for the tests that follow.
struct Gen2Files : SaveTest {
  Gen2Files() { GameVersion::set("orvo"); }
  ~Gen2Files() override { GameVersion::set("oxa"); }

  static Save named(const std::string& name) { return newGame({.playerName = name}); }
  // The player's name and the copy that it came from, or why there is none.
  std::string loaded() {
    const auto found = file.load();
    return found ? *found->save.player().name() + found->recovered.value_or("") : found.message();
  }
  // Built before the constructor's body sets the edition, so it has to look the edition up on use;
  // the tests that switch edition halfway rely on this too.
  SaveFile file{state};
  const std::string slot1 = "saves/orvo/slot1.lua";
};

TEST_F(Gen2Files, TheFirstSaveMakesASlotAndTheNextKeepsItAsBackup) {
  EXPECT_FALSE(file.exists());
  EXPECT_EQ(loaded() + " " + file.filename(), "missing save_orvo.lua");
  EXPECT_EQ(file.save({}).message(), "no save");
  ASSERT_TRUE(file.save(named("A")));
  EXPECT_TRUE(logged("[info] saved orvo game"));
  const std::string first = disk.text(slot1);
  // With the state reset, the second save must still find slot1 and not open another slot.
  state.reset();
  ASSERT_TRUE(file.save(named("B")));
  EXPECT_EQ(disk.text(slot1 + ".bak"), first);
  EXPECT_EQ(disk.text(slot1 + ".tmp"), "no file");
  EXPECT_EQ(loaded() + " " + file.filename(), "B " + slot1);
  EXPECT_EQ(Slots(SaveScope::edition(), state).list().at(0).summary->name, "B");
}

TEST_F(Gen2Files, ALoadFallsBackOnACopyAndLeavesTheMainFileAlone) {
  ASSERT_TRUE(file.save(named("A")));
  const std::string whole = disk.text(slot1), cut = whole.substr(0, whole.size() / 2);
  // This is valid Lua but no table, and must count as corrupt just like the half file below.
  disk.put(slot1, "return 5");
  EXPECT_THAT(loaded(), testing::AllOf(StartsWith("corrupt: "), testing::HasSubstr("table")));
  disk.put(slot1, cut);
  EXPECT_THAT(loaded(), StartsWith("corrupt: "));
  const LogWatch log;
  disk.put(slot1 + ".bak", whole);
  EXPECT_EQ(loaded(), "Abak");
  disk.put(slot1 + ".tmp", "return {format = 1, player = 5}");
  // The .tmp copy is preferred to the .bak. Its player is no table, so the name falls back to
  // ORVO.
  EXPECT_EQ(loaded(), "ORVOtmp");
  EXPECT_EQ(disk.text(slot1), cut);
  EXPECT_THAT(log.lines(), ElementsAre());

  ASSERT_TRUE(disk.remove(slot1) && disk.remove(slot1 + ".bak"));
  // A lone .tmp still counts as a game, and saving what it holds writes slot1 in the current
  // format.
  EXPECT_TRUE(file.exists());
  ASSERT_TRUE(file.save(file.load()->save));
  EXPECT_THAT(disk.text(slot1), testing::HasSubstr("format = 7"));
}

TEST_F(Gen2Files, ALoadTellsTheLogWhatItDropped) {
  // No slot exists here, so the load reads the single file save_orvo.lua.
  disk.put("save_orvo.lua", "return {player = {}, events = {[300] = 1, [301] = 1}, playerState = 5}");
  EXPECT_EQ(file.load()->report.lostEvents().length(), 2);
  EXPECT_TRUE(
      logged("[warn] orvo load report: 0 script memory byte(s), 0 MAIL struct(s), 2 event byte(s), 0 map "
             "scene(s) and 1 player state(s) dropped"));
}

TEST_F(Gen2Files, AGameOfTheOtherGenerationInACartsSlotIsNoneToContinue) {
  CartInPlay(state).begin("dusk");
  ASSERT_TRUE(progress.save(saveWith(5)));
  EXPECT_EQ(loaded(), "it is a save of oxa");
  // The other direction, in another cart: the file is there, so exists is true, but it can be
  // neither peeked at nor loaded.
  CartInPlay(state).begin("dawn");
  ASSERT_TRUE(file.save(named("A")));
  EXPECT_TRUE(progress.exists("oxa") && progress.peek("oxa").absent() && !progress.load("oxa"));
}

TEST_F(Gen2Files, ASaveGoesWhereItIsPlayedAndLeavesEveryOtherAlone) {
  ASSERT_TRUE(file.save(named("OWN")));
  const std::string own = disk.text(slot1);
  const Save copied = file.load()->save;
  copied.player().name("COPY");
  GameVersion::set("nuvrin");
  // The save was loaded from orvo, yet it goes to nuvrin, because the edition in play decides.
  ASSERT_TRUE(file.save(copied));
  EXPECT_EQ(loaded() + " " + file.filename(), "COPY saves/nuvrin/slot1.lua");

  GameVersion::set("orvo");
  CartInPlay(state).begin("quest", "abc");
  EXPECT_FALSE(file.exists());
  ASSERT_TRUE(file.save(named("CART")));
  EXPECT_EQ(loaded(), "CART");
  EXPECT_EQ(Slots(SaveScope::cart("quest"), state).cartHash("slot1"), "abc");
  // Neither the copy nor the cart's save may alter a byte of the first game.
  EXPECT_EQ(disk.text(slot1), own);
}

TEST_F(Gen2Files, AModsUnwritableDataGoesBackAndTheRestIsSaved) {
  Save first = named("A");
  first.set("modData"_n, literal("{good = {n = 1}, bad = {n = 1}}"));
  ASSERT_TRUE(file.save(first));
  Save live = file.load()->save;
  // A function cannot be written. The whole entry of bad returns to its last saved value, while
  // good keeps its new one.
  live.set("modData"_n, literal("{good = {n = 2}, bad = {n = print}}"));
  ASSERT_TRUE(file.save(live));
  EXPECT_EQ(spelled(file.load()->save.get("modData"_n)), spelled(literal("{good = {n = 2}, bad = {n = 1}}")));
  live.player().set("money"_n, std::nan(""));
  ASSERT_TRUE(file.save(live));
  EXPECT_EQ(file.load()->save.player().money(), first.player().money());
  // This member has no earlier value to return to; it must still be in the party after the load.
  live.party().append(literal("{extra = print}"));
  ASSERT_TRUE(file.save(live));
  EXPECT_EQ(file.load()->save.party().length(), 1);
}

TEST_F(Gen2Files, OptionsKeepToTheirBlockButForTheSharedOnes) {
  disk.put("options.lua", R"(return {textSpeed = 1, battleStyle = "set", haptics = "off", modOptions = {demo = {a = 1}},
    orvo = {sound = "STEREO", pipelines = {crt = 1}, haptics = "strong", vrShadows = true, menuAccount = false}})");
  OptionsBlock live = OptionsBlock::loadOptions(state);
  // textSpeed and battleStyle at the top belong to the other games, so the defaults apply here.
  // The shared haptics works the other way round: the top value wins over the one in the block.
  EXPECT_TRUE(live.textSpeed() == "MID" && live.shiftsInBattle() && live.stereo() && !live.menuAccount());
  EXPECT_EQ(live.get("haptics"_n).text(), "off");

  ASSERT_TRUE(file.save(named("A")));  // which lists a slot there meanwhile
  live.set("textSpeed"_n, "SLOW");
  live.set("speed"_n, 4);
  live.set("videoMode"_n, "borderless");
  live.set("menuAccount"_n, {});
  // Read after the slot was listed, so the comparison fails if saveOptions writes back the older
  // file contents it was loaded from.
  Options expected = options.load();
  ASSERT_TRUE(live.saveOptions(state));
  const Options written = options.load();
  const Table block = written.table("orvo"_n);
  for (const Name& shared : {"haptics"_n, "vrShadows"_n, "videoMode"_n, "screenPos"_n, "modOptions"_n}) {
    EXPECT_TRUE(block.get(shared).absent()) << shared.text();
    expected.set(shared, live.get(shared));
  }
  expected.set("orvo"_n, block);
  EXPECT_EQ(spelled(written), spelled(expected));
  // The setting was removed before saving and reads back as true, its default.
  live.set("menuAccount"_n, true);
  EXPECT_EQ(spelled(OptionsBlock::loadOptions(state)), spelled(live));

  disk.failAt(0, FaultyDisk::Fault::fullDisk);
  EXPECT_FALSE(live.saveOptions(state));
}

TEST_F(Gen2Files, TheSummaryCountsWhatIsHeldAndPlayTimeStopsAtItsEnd) {
  const Save save(literal(R"({spawn = 'HOME', player = {badges = {A = true, B = false}, ambrelBadges = {C = 1}},
    voskdex = {caught = {PUP = true}}, playTime = {hours = 998, minutes = 59, seconds = 59, frames = 59}})"));
  // One frame carries through seconds, minutes and hours, from 998:59:59 to 999:00.
  tickPlayTime(save);
  const SaveSummary summary = SaveSummary::of(save);
  EXPECT_EQ(std::tie(summary.name, summary.badges, summary.caught, summary.hours, summary.minutes, summary.map),
            std::tuple("?", 2, 1, 999, 0, "HOME"));
  save.playTime().set("minutes"_n, 58);
  // From 999:58 it takes 3600 frames to reach 999:59, where the clock stops; the other 100 must
  // change nothing, so seconds and frames stay 0.
  for (int step = 0; step < 3700; step++) tickPlayTime(save);
  EXPECT_EQ(spelled(save.playTime()), spelled(literal("{hours = 999, minutes = 59, seconds = 0, frames = 0}")));
}

}  // namespace
}  // namespace kirvane::gen2
