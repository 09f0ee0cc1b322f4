/*
 * Checks the list of save slots together with the files behind it: how slots are made, found,
 * renamed and deleted, and when the flat file turns into one. The list is kept with the options
 * and the saves lie in folders by edition, so many tests change one and look at the other. Several
 * installations on one disk, or a second process, stand for windows open at once. The last tests
 * are about the cards that sum up a save and about the seals of carts.
 */
#include <sys/wait.h>
#include <unistd.h>

#include "SaveFixture.h"
#include "save/CartInPlay.h"
#include "save/Playthrough.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using SaveSlots = SaveTest;

TEST_F(SaveSlots, AFreshInstallationPlaysFlatFilesAndWritesNothing) {
  EXPECT_TRUE(slots.list().empty());
  EXPECT_EQ(progress.filename(), "save.lua");
  EXPECT_EQ(progress.filename("tulm"), "save_tulm.lua");
  EXPECT_FALSE(progress.load() || progress.exists());
  // While a cart is in play its own file is used, whatever edition is asked for.
  CartInPlay(state).begin("a.b");
  EXPECT_EQ(progress.filename("tulm"), "save_cart_a.b.lua");
  EXPECT_TRUE(disk.list("").empty());
}

TEST_F(SaveSlots, OneThatWasDeletedUnderTheGameIsListedAgainByItsNextSave) {
  Installation launcher;
  // Both now use the same disk but remember on their own, as two windows do.
  launcher.state.injected = &disk;
  ASSERT_TRUE(slots.select("slot1") && progress.save(saveWith(1)));
  ASSERT_TRUE(launcher.slots.remove("slot1"));
  // This window still plays the slot that the other has deleted. Its save must not end in a file
  // that no list names.
  ASSERT_TRUE(progress.save(saveWith(2)));
  // Otherwise the launcher might answer from the list it remembers.
  launcher.state.reset();
  EXPECT_THAT(launcher.slotIds(), testing::ElementsAre("slot1"));
  EXPECT_EQ(launcher.moneyAfterRestart(), 2);
}

TEST_F(SaveSlots, TheFlatFileBecomesTheFirstWithItsCopies) {
  // There is no main file, only what surrounds it. Both copies have to move along, and the newer
  // of them, with money 2, is the one that loads.
  disk.put("save.lua.tmp", "return {player = {}, money = 2}");
  disk.put("save.lua.bak", "return {player = {}, money = 1}");
  EXPECT_EQ(slots.active(), "slot1");
  EXPECT_THAT(disk.list(""), ElementsAre("options.lua", "options.lua.bak", "saves"));
  EXPECT_THAT(disk.list("saves/oxa"), ElementsAre("slot1.lua.bak", "slot1.lua.tmp"));
  EXPECT_EQ(moneyAfterRestart(), 2);
}

TEST_F(SaveSlots, TheFirstGameGoesOnInTheSlotThatAnotherLauncherMakesOfIt) {
  Installation launcher, continuing;
  launcher.state.injected = continuing.state.injected = &disk;
  EXPECT_FALSE(continuing.progress.exists());
  const Save played = saveWith(1);
  // Both windows have met the game as a flat file before the launcher makes a slot of it.
  ASSERT_TRUE(progress.save(played) && continuing.progress.load());
  EXPECT_THAT(launcher.slotIds(), ElementsAre("slot1"));
  EXPECT_TRUE(progress.exists() && continuing.progress.exists());
  // Must go to the slot. A new flat file would be taken for one more game at the next look.
  ASSERT_TRUE(progress.save(played));
  EXPECT_THAT(launcher.slotIds(), ElementsAre("slot1"));
}

TEST_F(SaveSlots, TheFirstGameStaysListedHoweverTheListBegins) {
  ASSERT_TRUE(progress.save(saveWith(5)));
  // The flat game takes slot1 first, so the new slot is the second, and making it does not select
  // it.
  EXPECT_EQ(slots.create().valueOr(""), "slot2");
  EXPECT_EQ(slots.active(), "slot1");
  EXPECT_EQ(moneyAfterRestart(), 5);

  Installation selecting;
  ASSERT_TRUE(selecting.progress.save(saveWith(5)) && selecting.slots.select("other"));
  EXPECT_THAT(selecting.slotIds(), ElementsAre("slot1", "other"));

  Installation savingLater;
  // Here the list begins before there is a save, and no slot is active. What is saved then still
  // has to be found after a restart.
  ASSERT_TRUE(savingLater.slots.create() && !savingLater.slots.active() && savingLater.progress.save(saveWith(5)));
  EXPECT_EQ(savingLater.moneyAfterRestart(), 5);
}

TEST_F(SaveSlots, AreFoundAgainWhenTheOptionsAreLost) {
  // A slot counts even if only its tmp copy is left, while the endings .old and other names do
  // not. The order is by number, so 10 comes after 7.
  for (const char* name : {"slot10.lua", "slot7.lua.tmp", "slot2.lua", "slot3.lua.old", "notes.lua"})
    disk.put(std::string("saves/oxa/") + name, "return {player = {}}");
  EXPECT_THAT(slotIds(), ElementsAre("slot2", "slot7", "slot10"));
  EXPECT_EQ(slots.active(), "slot2");
  EXPECT_TRUE(logged("[info] auto-recovered 3 save slot(s) for oxa from disk"));
}

TEST_F(SaveSlots, AreFoundOnTheDiskWhileTheOptionsCannotBeRead) {
  ASSERT_TRUE(slots.select("slot1") && slots.select("slot2") && progress.save(saveWith(1)));
  const auto before = disk.list("saves/oxa");
  // With both copies unreadable the list can only come from the folder. Since slot1 was never
  // saved, it has no file and is not found.
  disk.unreadable = {"options.lua", "options.lua.bak"};
  state.reset();
  EXPECT_THAT(slotIds(), ElementsAre("slot2"));
  const std::string made = slots.create().valueOr("");
  // The new slot could not be entered in the list, so its save is refused and no file is left
  // behind.
  EXPECT_FALSE(slots.fill(made, saveWith(2))) << "nobody would ever see it";
  EXPECT_EQ(disk.list("saves/oxa"), before);
}

TEST_F(SaveSlots, AreNumberedPastWhatIsListedOrOnDisk) {
  ASSERT_TRUE(slots.select("slot4"));
  // Only a backup is left of slot5, but a new slot of that number would inherit it. So 6 follows,
  // not 5.
  disk.put("saves/oxa/slot5.lua.bak", "return {player = {}}");
  EXPECT_EQ(slots.create().valueOr(""), "slot6");
  EXPECT_EQ(slots.active(), "slot4");
}

TEST_F(SaveSlots, ADeletedOneLeavesNothingForTheNextOfItsNumber) {
  ASSERT_TRUE(slots.select("slot1") && slots.select("slot2") && slots.rename("slot2", " Run "));
  const Save save = saveWith(1);
  // Saved twice so that there is a backup to delete as well.
  ASSERT_TRUE(progress.save(save) && progress.save(save));
  EXPECT_EQ(slots.list().at(1).label, "Run");
  ASSERT_TRUE(slots.remove("slot2"));
  EXPECT_EQ(slots.active(), "slot1");
  // The number 2 is free again and is given out anew. Nothing of the old slot may show in it: no
  // label, no save and no playthrough.
  ASSERT_TRUE(slots.select(slots.create().valueOr("")));
  const SlotListing row = slots.list().at(1);
  EXPECT_TRUE(row.id == "slot2" && !row.label && !row.summary);
  EXPECT_EQ(std::get<Refusal>(Playthrough(saveWith(0), state).selected()).code, "no_selected_playthrough");
  ASSERT_TRUE(slots.remove("slot1") && slots.remove("slot2"));
  // With the last slot gone the game is back at its flat file.
  EXPECT_EQ(progress.filename(), "save.lua");
}

TEST_F(SaveSlots, RefuseIdsThatAreNoFileNames) {
  // The first id would lead out of the folder. It is passed over in the list and as the active
  // one, so "a" is used.
  disk.put("options.lua", R"(return {saveSlots = {oxa = {list = {[1] = "../x", [2] = "a"}, active = "../x"}}})");
  EXPECT_EQ(progress.filename(), "saves/oxa/a.lua");
  EXPECT_EQ(slots.write("../../options", Table::make()).message(), "invalid slot id");
  EXPECT_EQ(slots.select("").message(), "missing slot id");
  EXPECT_EQ(slots.rename("b", "x").message(), "slot not registered");
  EXPECT_EQ(Slots(SaveScope::edition("cart_a"), state).remove("a").message(), "unknown version");
  EXPECT_EQ(progress.save(Save(literal("{version = '../x', player = {}}"))).message(), "unknown version");
  // Empty, hidden by a dot, with a space, and one character longer than 64.
  for (const std::string& id : {std::string(), std::string(".a"), std::string("a b"), std::string(65, 'a')}) {
    EXPECT_FALSE(CartInPlay(state).begin(id));
    EXPECT_EQ(Slots(SaveScope::cart(id), state).create().message(), "unknown cart");
  }
}

TEST(SlotsOnDisk, LieInTheSaveFolder) {
  TempGameFiles game;
  SaveState state;
  Slots slots(SaveScope::edition("tulm"), state);
  ASSERT_TRUE(slots.write("slot1", literal("{money = 1, player = {}}")));
  EXPECT_EQ(slots.diskPath("slot1"), game.saves.pathOf("saves/tulm/slot1.lua"));
  EXPECT_THAT(game.saves.list("saves/tulm"), ElementsAre("slot1.lua"));
}

TEST(SlotsOnDisk, MadeInTwoWindowsAtOnceAreNeverTheSame) {
  constexpr int EACH = 25;
  const TempGameFiles game;
  SaveState state;
  Slots slots(SaveScope::edition("tulm"), state);
  // From here on each process has a memory of its own and only the folder is shared. What the
  // other has just made can be learnt only from the disk.
  const pid_t otherWindow = ::fork();
  for (int made = 0; made < EACH; made++) static_cast<void>(slots.create());
  // Ends the child at once, before it could delete the shared folder or go on with the tests.
  if (otherWindow == 0) ::_exit(0);
  ASSERT_EQ(::waitpid(otherWindow, nullptr, 0), otherWindow);
  // One id given out twice would make the list shorter than 50.
  EXPECT_EQ(slots.list().size(), 2 * EACH);
}

TEST(SlotCards, SumUpSavesOfBothGenerations) {
  // Play time is cut, not rounded: 3599.9 seconds are 59 minutes. In the first generation each
  // entry under owned counts, even a false one; in the second only true ones do, which gives the
  // badges a and c but none caught. Values of a wrong type count as nothing.
  for (const auto& [save, card] : std::vector<std::pair<std::string, std::string>>{
           {"{player = {name = 'A'}, playTime = 3599.9, inventory = {TIDEBADGE = 1}, voskdex = {owned = {a = false}}}",
            "A 0:59 1 1"},
           {"{version = 'orvo', playTime = {hours = 101, minutes = 5, seconds = 59}, voskdex = {caught = {a = false}},"
            " player = {badges = {a = true, b = false}, ambrelBadges = {c = true}}}",
            "? 101:05 2 0"},
           {"{playTime = 'long', player = 1}", "? 0:00 0 0"}}) {
    const SlotSummary s = SlotSummary::of(literal(save));
    EXPECT_EQ(formatText("%s %s %d %d", s.name.value_or("?"), s.timeText, s.badges, s.dexCount), card);
  }
}

TEST_F(SaveSlots, OfACartRememberItsHashAndABrokenSeal) {
  Slots own(SaveScope::cart("a"), state);
  CartInPlay cart(state);
  EXPECT_EQ(own.markSealBroken("slot1").message(), "slot not registered");
  // The seal is broken before the cart begins, so it has to be taken over from the slot.
  ASSERT_TRUE(own.select("slot1") && own.markSealBroken("slot1") && cart.begin("a", "one"));
  EXPECT_TRUE(cart.adoptSeal());
  ASSERT_TRUE(progress.save(saveWith(3)));
  // The cart's slot is loaded although an edition is named.
  const Save loaded = progress.load("tulm")->save;
  EXPECT_TRUE(loaded.stamp().get("sealBroken"_n).isTrue());
  EXPECT_EQ(own.cartHash("slot1"), "one");
  // The slot's hash follows the save that was written last, not the cart in play.
  loaded.stamp().set("cartHash"_n, "two");
  ASSERT_TRUE(own.write("slot1", loaded));
  EXPECT_EQ(own.list().at(0).cartHash, "two");
  ASSERT_TRUE(cart.begin("b"));
  // The broken seal belongs to the first cart and must not pass to the next.
  EXPECT_FALSE(cart.adoptSeal() || cart.sealBroken());
  // The restart also ends the cart's play, so the edition's own save is looked for.
  EXPECT_EQ(moneyAfterRestart(), 0) << "the edition has no save";
}

}  // namespace
}  // namespace kirvane
