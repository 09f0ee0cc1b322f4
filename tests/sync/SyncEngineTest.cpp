/*
 * Runs simulated devices against one HTTP peer and checks what ends up in their save slots, in the
 * service's store and in the engine's status text. A save usually travels by a sync on the device
 * that wrote it and then a sync on the other, so the order of the calls decides which side is the
 * newcomer and gets the question. A conflict stays open until an answer is carried out, and the
 * tests check that neither side is lost before that. Restarting a device separates what is
 * remembered in its files from what only the running engine knows. Faults come from stores that
 * refuse reads or writes and from tampered replies.
 */
#include "sync/SyncEngine.h"

#include <gmock/gmock.h>

#include "save/ProgressFile.h"
#include "support/peers/SyncPeer.h"
#include "sync/SyncingDevice.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Choice = SyncEngine::Choice;
using Phase = SyncEngine::Phase;

// Edition and playthrough id, joined by a slash. The service's saves are looked up by this key,
// and saves made without an id of their own in these tests land under it.
const std::string KEY = "oxa/p";

// Each test starts with the save "first" of time 100 on both devices and in the service, since
// linking the laptop already fetches it. The constructor uses EXPECT because the ASSERT macros
// return from the function and can't be used in a constructor.
struct Sync : testing::Test {
  Sync() {
    desk.save("first", 100);
    EXPECT_EQ(desk.after(desk.engine->createAccount("Desk")), "Ready");
    EXPECT_EQ(
        laptop.after(laptop.engine->linkDevice(desk.engine->codes()->code1, desk.engine->codes()->code2, "Laptop")),
        "Ready");
  }
  // The desk syncs first, so its save of 200 is what the service holds. The laptop then comes from
  // the same "first" with a save of its own and gets the conflict. A failed ASSERT here leaves
  // only this helper, not the test that called it.
  void bothPlay(int laptopSavedAt = 300) {
    desk.save("desk", 200);
    desk.sync();
    laptop.save("laptop", laptopSavedAt);
    laptop.sync();
    ASSERT_EQ(laptop.engine->phase(), Phase::conflict);
  }

  // The service is declared before the devices because their initialisers ask for its URL; it is
  // also destroyed after them.
  SyncPeer service;
  TempAddresses addresses;
  SyncingDevice desk{service.url()}, laptop{service.url()};
};

TEST_F(Sync, CarriesASaveToAndFroAndNothingThatHasNotChanged) {
  EXPECT_EQ(desk.engine->codes()->code1, "1234-5678");
  EXPECT_EQ(laptop.slots().active(), "slot1");
  EXPECT_THAT(laptop.notes(), ElementsAre("first"));
  laptop.save("second", 200);
  laptop.sync();
  desk.restart();
  desk.now = 2000;
  EXPECT_EQ(desk.sync(), "Ready");
  EXPECT_THAT(desk.notes(), ElementsAre("second"));

  // With nothing new on either side a sync costs one request per device, hence two more in all. A
  // second request from either would mean that an unchanged save was sent or fetched again. The
  // restarts make the engines rely on the stored state for this.
  const size_t before = service.http().requests().size();
  for (SyncingDevice* device : {&desk, &laptop}) {
    device->restart();
    device->sync();
    EXPECT_THAT(*device->files.read("options.lua"), Not(HasSubstr(SyncPeer::TOKEN_START)));
  }
  EXPECT_EQ(service.http().requests().size(), before + 2);
  EXPECT_EQ(desk.engine->state().lastSyncAt, 2000);
}

TEST_F(Sync, LeavesTheSlotsOfCartsAlone) {
  // The slot is written in the scope of a cart but through the laptop's own save state, so the
  // sync could come across it. The service must still hold just the one save of the fixture.
  Slots ofCart(SaveScope::cart("mine"), laptop.saves);
  must(ofCart.write(*ofCart.create(), SyncingDevice::saveOf("cart", 1, "c")));
  laptop.sync();
  EXPECT_EQ(service.saves().size(), 1u);
}

TEST_F(Sync, KeepsADeletedSaveAwayUntilItIsPlayedOnElsewhere) {
  must(laptop.slots().remove("slot1"));
  // The second round starts from a restart after a completed sync, so the deletion has to be
  // remembered in the files. The service still has the save all the while, and merely lacking it
  // must not count as a reason to fetch it.
  for (int start = 0; start < 2; start++) {
    laptop.restart();
    EXPECT_EQ(laptop.sync(), "Ready");
    EXPECT_THAT(laptop.notes(), ElementsAre());
  }
  desk.save("second", 200);
  // The desk goes first: its newer save has to be in the service before the laptop asks, as only
  // that change brings the deleted playthrough back.
  for (SyncingDevice* device : {&desk, &laptop}) device->sync();
  EXPECT_THAT(laptop.notes(), ElementsAre("second"));
}

// A damaged save is fetched again. Neither its backup nor nothing at all takes the place of what the service has.
struct DamagedSave : Sync, testing::WithParamInterface<std::vector<std::string>> {};

// The parameter lists the suffixes of the copies to damage: the slot file alone, or the slot file
// and its backup. "return {" is an unfinished Lua table, so it cannot be parsed. In both cases
// "second" must come back from the service and must not be overwritten there.
TEST_P(DamagedSave, ComesBackAsItWasLastExchanged) {
  desk.save("second", 200);
  desk.sync();
  for (const std::string& copy : GetParam()) must(desk.files.write("saves/oxa/slot1.lua" + copy, "return {"));
  desk.restart();
  EXPECT_EQ(desk.sync(), "Ready");
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("second"));
  desk.restart();
  // The slot in use is looked up anew after the restart instead of assuming slot1, and the same
  // name then serves for the removal. The last check asks only that "second" is gone and stays
  // gone after a sync, whatever else the desk lists.
  const std::string played = *desk.slots().active();
  EXPECT_THAT(*desk.slots().source(played), HasSubstr("second"));
  desk.sync();
  laptop.sync();
  EXPECT_THAT(laptop.notes(), ElementsAre("second"));
  must(desk.slots().remove(played));
  desk.sync();
  EXPECT_THAT(desk.notes(), Not(testing::Contains("second")));
}

INSTANTIATE_TEST_SUITE_P(Sync, DamagedSave,
                         testing::Values(std::vector<std::string>{""}, std::vector<std::string>{"", ".bak"}));

// Where one side has gone back, it may be damage or the player's wish.
TEST_F(Sync, AsksBeforeAnOlderSaveReplacesANewerOne) {
  // A copy of the service's saves while they still hold "first", for turning the service back
  // later on.
  const auto stale = service.saves();
  desk.save("second", 200);
  for (SyncingDevice* device : {&desk, &laptop}) device->sync();
  // The laptop has already exchanged the save of 200, so one of 100 is a step back. It is neither
  // sent over the newer one nor silently replaced by it; the player is asked.
  laptop.save("first", 100);
  EXPECT_EQ(laptop.sync(), "This save also changed on another device.");
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("second"));
  EXPECT_EQ(laptop.choose(Choice::remote), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre("second"));

  // Now the service is the side that went back. The laptop keeps "second" and asks, and the answer
  // for the local side puts it into the service again, from where the desk agrees without a
  // question.
  service.restore(stale);
  EXPECT_EQ(laptop.sync(), "This save also changed on another device.");
  EXPECT_THAT(laptop.notes(), ElementsAre("second"));
  EXPECT_EQ(laptop.choose(Choice::local), "Ready");
  EXPECT_EQ(desk.sync(), "Ready");
  EXPECT_THAT(desk.notes(), ElementsAre("second"));
}

// The time played climbs 20, 30, 40, 50, 60 while the time saved stands still, falls to 50, leaps
// to 5000 and falls back to 100. Each save must still pass as the newer one on both devices, with
// no conflict.
TEST_F(Sync, GoesByTheTimePlayedWhereTheClocksStandStillOrDiffer) {
  int played = 10;
  for (const int savedAt : {100, 100, 50, 5000, 100}) {
    desk.save("at " + std::to_string(savedAt), savedAt, "p", played += 10);
    for (SyncingDevice* device : {&desk, &laptop}) {
      EXPECT_EQ(device->sync(), "Ready");
      EXPECT_THAT(device->notes(), ElementsAre("at " + std::to_string(savedAt)));
    }
  }
  // Time saved and time played both equal those of the last round, 100 and 60, so only the content
  // tells that there is something to send.
  desk.save("edited", 100, "p", played);
  desk.sync();
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("edited"));
}

TEST_F(Sync, AsksNothingAboutASaveThatIsItsOwn) {
  desk.save("second", 200);
  // The reply to the upload breaks off, so the desk never learns the revision its save was given.
  // After a restart it must still send "third" without taking the service's copy for another
  // device's work.
  service.tamper("PUT", "/sync/save", [](auto&, auto& reply) { reply.fault = HttpPeer::Fault::breaksOff; });
  EXPECT_THAT(desk.sync(), testing::StartsWith("Sync failed: "));
  service.tamper("PUT", "/sync/save", {});
  desk.save("third", 300);
  desk.restart();
  EXPECT_EQ(desk.sync(), "Ready");
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("third"));

  // Unlinking and linking again brings the desk back to an account that holds the very save it
  // has. That must end in one slot, not in a conflict or a second copy.
  desk.after(desk.engine->unlink());
  EXPECT_EQ(desk.after(desk.engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, "")), "Ready");
  EXPECT_THAT(desk.notes(), ElementsAre("third"));
}

TEST_F(Sync, RefusesASaveOfAnotherPlaythrough) {
  // The key says playthrough "q" while the save inside carries the id "other". The mismatch fails
  // the sync, and no slot is made of it.
  service.put("oxa/q", SaveSerializer::encode(SyncingDevice::saveOf("other", 500, "other")));
  EXPECT_EQ(laptop.sync(), "Sync failed: the server sent another save");
  EXPECT_THAT(laptop.notes(), ElementsAre("first"));
}

TEST_F(Sync, TakesAFirstSaveThatHasNeitherSlotNorId) {
  SyncingDevice newcomer(service.url());
  newcomer.slots().active();
  // This save lies in save.lua, outside the slots, and has no id to build a key from. The service
  // ends up with two saves, so it went up under a key of its own instead of colliding with
  // "first".
  must(newcomer.files.write("save.lua", SaveSerializer::encode(SyncingDevice::saveOf("flat", 5, ""))));
  newcomer.after(newcomer.engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, ""));
  newcomer.sync();
  desk.sync();
  EXPECT_THAT(desk.notes(), ElementsAre("first", "flat"));
  EXPECT_EQ(service.saves().size(), 2u);
}

TEST_F(Sync, LeavesTheSlotInUseThatAnotherWindowHasMade) {
  SyncingDevice newcomer(service.url());
  EXPECT_FALSE(newcomer.slots().active());
  // A second SaveState over the same files plays the other window. The newcomer has already looked
  // and found no slot in use, so linking must notice the slot1 made since then: the download goes
  // into another slot, and slot1 stays selected after a restart.
  SaveState game{&newcomer.files};
  Slots played(SaveScope::edition("oxa"), game);
  must(played.write("slot1", SyncingDevice::saveOf("played", 5, "own")));
  must(played.select("slot1"));
  newcomer.after(newcomer.engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, ""));
  EXPECT_THAT(newcomer.notes(), ElementsAre("played", "first"));
  newcomer.restart();
  EXPECT_EQ(newcomer.slots().active(), "slot1");
}

// Early builds sent a save under an id that lay in the options alone.
TEST_F(Sync, HasASaveOfAnEarlyBuildOnce) {
  const auto inFile = [&](const char* id) { return SaveSerializer::encode(SyncingDevice::saveOf("first", 100, id)); };
  // The file is written without an id while the options say that slot1 of this edition is "p". The
  // sync has to take the id from there; a fresh one would give the service a second save and the
  // laptop a second slot.
  must(desk.files.write("saves/oxa/slot1.lua", inFile("")));
  Options options = OptionsFile(desk.saves).load();
  options.ensure("playthroughIds"_n).ensure("oxa"_n).set("slot1"_n, "p");
  must(OptionsFile(desk.saves).save(options));
  desk.restart();
  for (SyncingDevice* device : {&desk, &laptop}) EXPECT_EQ(device->sync(), "Ready");
  EXPECT_EQ(service.saves().size(), 1u);
  EXPECT_THAT(laptop.notes(), ElementsAre("first"));
}

TEST_F(Sync, OfTwoWindowsUndoNothingOfEachOther) {
  // A second engine over the same files and credentials, built before the desk's engine is
  // switched off. Each holds its own state in memory, so whichever writes last could undo what the
  // other has stored.
  SyncEngine game(SyncStorage(desk.saves, desk.credentials), SyncClient(service.url()));
  desk.engine->setEnabled(false);
  desk.save("second", 200);
  must(game.syncNow());
  settle(game);
  desk.save("third", 300);
  EXPECT_EQ(desk.sync(), "Ready") << "the other has sent the second";
  desk.restart();
  EXPECT_FALSE(desk.engine->state().enabled);
  // "first", "second" and "third" make revisions 1, 2 and 3. The desk's engine did not send the
  // second itself, yet it goes on from it. The setting also survives, and a sync asked for by hand
  // runs although syncing is disabled.
  EXPECT_EQ(desk.engine->state().exchanged(KEY).rev, 3);
}

TEST_F(Sync, KnowsWhatItHasSentAlsoWhileTheOptionsCannotBeWritten) {
  // The revisions cannot be stored, so the running engine has to remember them itself. Otherwise
  // the second upload would find its own first one in the service and take it for a foreign
  // change.
  desk.files.fullAt = "options.lua";
  for (const int savedAt : {200, 300, 400}) {
    desk.save("another", savedAt);
    EXPECT_EQ(desk.sync(), "Ready");
  }
}

TEST_F(Sync, ShowsBothSidesOfAConflictAndWhetherTheyWerePlayedAtOnce) {
  // The desk saved at 200. A laptop save at 211 gives the plain message and one at 210 the other,
  // so a distance of 10 still counts as the same time and 11 does not.
  bothPlay(211);
  EXPECT_EQ(laptop.engine->status(), "This save also changed on another device.");
  // This refers into the engine's own list, so it is read before the laptop syncs again.
  const SyncConflict& conflict = laptop.engine->conflicts().at(0);
  EXPECT_EQ(conflict.ours.meta.summary.name, "laptop");
  EXPECT_EQ(conflict.theirs.meta.summary.name, "desk");
  laptop.save("laptop", 210);
  EXPECT_EQ(laptop.sync(), "These saves were played at the same time.");
  EXPECT_EQ(laptop.engine->resolveConflict("oxa/q", Choice::local).message(), "no such conflict");
}

struct Chosen : Sync, testing::WithParamInterface<std::pair<Choice, std::vector<std::string>>> {};

// Whatever the answer, both devices must end with the kept saves and a further sync must raise no
// new question. For "both", one playthrough gets a new id, and what mods stored under "p" has to
// exist under each of the two.
TEST_P(Chosen, EndsAConflictWithTheSameSavesEverywhere) {
  const auto& [choice, kept] = GetParam();
  const std::string storage = "mod_storage/oxa", file = "/a-mod/maps/seen.lua";
  must(laptop.files.createFolder(storage + "/p/a-mod/maps"));
  must(laptop.files.write(storage + "/p" + file, "return {}"));
  bothPlay();
  EXPECT_EQ(laptop.choose(choice), "Ready");
  for (SyncingDevice* device : {&laptop, &desk}) {
    EXPECT_EQ(device->sync(), "Ready");
    EXPECT_THAT(device->notes(), testing::UnorderedElementsAreArray(kept));
  }
  if (kept.size() == 2) {
    // The first slot listed is "laptop" on the laptop and "desk" on the desk, so neither player
    // finds the other's game in the place of their own.
    EXPECT_EQ(laptop.notes()[0] + desk.notes()[0], "laptopdesk") << "each goes on with its own";
  }
  const auto playthroughs = laptop.files.list(storage);
  EXPECT_EQ(playthroughs.size(), kept.size()) << "what mods have stored stays with both";
  for (const std::string& id : playthroughs) EXPECT_TRUE(laptop.files.info(storage + "/" + id + file)) << id;
}

INSTANTIATE_TEST_SUITE_P(Sync, Chosen,
                         testing::Values(Chosen::ParamType{Choice::local, {"laptop"}},
                                         Chosen::ParamType{Choice::remote, {"desk"}},
                                         Chosen::ParamType{Choice::both, {"laptop", "desk"}}));

// What the question has shown is what the answer changes.
TEST_F(Sync, AsksAnewWhereOneSideHasMovedOnSinceTheQuestion) {
  bothPlay();
  desk.save("desk again", 400);
  desk.sync();
  // The question showed the desk's save of 200, but the service now has the one of 400. Sending
  // the local save would wipe out something the player never saw, so the conflict is put anew with
  // 400 in it.
  laptop.choose(Choice::local);
  ASSERT_EQ(laptop.engine->phase(), Phase::conflict);
  EXPECT_EQ(laptop.engine->conflicts()[0].theirs.meta.savedAt, 400);
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("desk again"));

  // The same in the other direction: the local save that the answer would discard is newer than
  // the one shown.
  laptop.save("laptop again", 500);
  laptop.choose(Choice::remote);
  ASSERT_EQ(laptop.engine->phase(), Phase::conflict);
  EXPECT_THAT(laptop.notes(), ElementsAre("laptop again"));

  // Here the service's side moves on once more and the answer is still carried out. Taking the
  // remote side discards only the local save, which is the one shown, and the newest remote save
  // is what arrives.
  desk.save("desk at last", 600);
  desk.sync();
  EXPECT_EQ(laptop.choose(Choice::remote), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre("desk at last"));
}

// The answer kept the desk's save of 200 over the laptop's of 300, so going by the time saved
// alone would favour the side that was turned down. With the slot file damaged the engine must ask
// and leave the service's copy as it is.
TEST_F(Sync, AsksBeforeTheBackupOfADamagedSaveUndoesAnAnswer) {
  bothPlay();
  laptop.choose(Choice::remote);
  must(laptop.files.write("saves/oxa/slot1.lua", "return {"));
  EXPECT_EQ(laptop.sync(), "This save also changed on another device.");
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("desk"));
}

TEST_F(Sync, AsksOnceWhenTheGameWentOnFromABackupThatIsOlderThanWhatWasExchanged) {
  desk.save("second", 200, "p", 600);
  desk.sync();
  laptop.sync();
  must(laptop.files.write("saves/oxa/slot1.lua", "return {"));
  ProgressFile game(laptop.saves);
  ASSERT_TRUE(game.load("oxa"));  // which mends the file, and then the game is closed
  Save played = game.load("oxa")->save;
  // 1800 is well above the 600 of the exchanged save, so by the time played this one looks newer.
  // It descends from an older backup, however, and sending it unasked would drop "second".
  played.set("playTime"_n, 1800);
  // The first round expects a conflict and settles it for the local side. The second saves once
  // more on the same line and expects none, as the answer has made this the exchanged save.
  for (const bool isFirst : {true, false}) {
    played.set("note"_n, isFirst ? "from the backup" : "and on");
    must(game.save(played));
    laptop.sync();
    ASSERT_EQ(laptop.engine->phase() == Phase::conflict, isFirst);
    if (!isFirst) break;
    EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("second"));
    EXPECT_EQ(laptop.choose(Choice::local), "Ready");
  }
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("and on"));
}

TEST_F(Sync, KeepsAConflictOpenWhenTheAnswerCouldNotBeStored) {
  bothPlay();
  laptop.files.fullAt = "saves/";
  // Both answers have to write the desk's save on the laptop, which the full disk prevents. The
  // error is returned, the conflict stays open for another try, and neither side has changed.
  for (const Choice choice : {Choice::both, Choice::remote}) {
    EXPECT_EQ(laptop.choose(choice), "the disk is full");
    EXPECT_EQ(laptop.engine->phase(), Phase::conflict);
  }
  EXPECT_THAT(laptop.notes(), ElementsAre("laptop"));
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("desk"));
}

TEST_F(Sync, PutsNothingInThePlaceOfASaveThatCannotBeReadForAMoment) {
  laptop.save("later", 200);
  laptop.sync();
  // A file that exists but cannot be read is not the same as a damaged one: its content may be
  // fine a moment later. The sync therefore fails for it instead of writing the waiting "later"
  // over it, and so does an answer that would replace it.
  desk.files.unreadable = {"saves/oxa/slot1.lua"};
  EXPECT_EQ(desk.sync(), "Sync failed: unreadable: saves/oxa/slot1.lua");
  desk.files.unreadable.clear();
  EXPECT_THAT(desk.notes(), ElementsAre("first"));
  desk.save("desk", 300);
  desk.sync();
  ASSERT_EQ(desk.engine->phase(), Phase::conflict);
  desk.files.unreadable = {"saves/oxa/slot1.lua"};
  EXPECT_EQ(desk.choose(Choice::remote), "unreadable: saves/oxa/slot1.lua");
  desk.files.unreadable.clear();
  EXPECT_THAT(desk.notes(), ElementsAre("desk"));
}

TEST_F(Sync, KeepsAConflictOpenWhenTheSaveThatWasToGoIsBeingPlayed) {
  bothPlay();
  laptop.restart();
  // The open conflict is remembered in the stored state. The sync that follows the restart comes
  // before the answer is given.
  EXPECT_EQ(laptop.engine->state().pendingConflicts.size(), 1u);
  laptop.sync();
  // Marks the playthrough as being played, which forbids replacing its save. The call with empty
  // names further down lifts the mark, and the same answer then goes through.
  laptop.engine->protectPlaythrough("oxa", "p");
  EXPECT_EQ(laptop.choose(Choice::remote), "this save is being played");
  EXPECT_THAT(laptop.notes(), ElementsAre("laptop"));
  laptop.engine->protectPlaythrough("", "");
  EXPECT_EQ(laptop.choose(Choice::remote), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre("desk"));
  laptop.restart();
  EXPECT_TRUE(laptop.engine->state().pendingConflicts.empty());
}

TEST_F(Sync, TakesAnUploadThatCollidesForAConflictAndGoesOn) {
  desk.save("desk", 200);
  desk.sync();
  laptop.save("laptop", 300);
  laptop.save("other", 300, "q");
  // The state claims revision 1 though the desk has already sent revision 2, as if it had done so
  // just after the laptop asked. The laptop's upload thus collides, which becomes a conflict
  // showing the desk's save, and the upload of "q" is still made.
  service.tamper("GET", "/sync/state", [](auto&, auto& reply) { reply.body = R"({"saves":{"oxa/p":{"rev":1}}})"; });
  laptop.sync();
  ASSERT_EQ(laptop.engine->phase(), Phase::conflict);
  EXPECT_EQ(laptop.engine->conflicts().at(0).theirs.meta.savedAt, 200);
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("desk"));
  EXPECT_THAT(service.saves()["oxa/q"].blob, HasSubstr("other"));
}

TEST_F(Sync, ReplacesNoSaveThatIsBeingPlayedOrWasSavedMeanwhile) {
  desk.save("desk", 200);
  desk.sync();
  // The mark is set only once the download is under way, so checking at the start of a sync would
  // not be enough. The second half does the same with a save written meanwhile, which must survive
  // and show up as a conflict in the next sync.
  laptop.beginDownload();
  laptop.engine->protectPlaythrough("oxa", "p");
  settle(*laptop.engine);
  EXPECT_EQ(laptop.sync(), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre("first"));

  laptop.engine->protectPlaythrough("", "");
  laptop.beginDownload();
  laptop.save("laptop", 300);
  settle(*laptop.engine);
  EXPECT_THAT(laptop.notes(), ElementsAre("laptop"));
  laptop.sync();
  EXPECT_EQ(laptop.engine->phase(), Phase::conflict);
}

TEST_F(Sync, GoesOnPastASaveThatCannotBeExchangedAndFailsAtTheEnd) {
  // The note alone fills the limit, so the save around it goes beyond it. "small" is still sent,
  // but the sync as a whole counts as failed and the time of the last sync stays 1000.
  desk.save(std::string(SyncClient::MAX_BLOB, 'x'), 200);
  desk.save("small", 200, "z");
  desk.now = 2000;
  EXPECT_EQ(desk.sync(), "Sync failed: this save is too large to sync");
  EXPECT_EQ(desk.engine->state().lastSyncAt, 1000);

  // A call instead of data, nothing at all, a table without a game in it, and below a key that
  // would lead out of the folder. None may become a slot or keep "first" and "small" from
  // arriving.
  service.put("oxa/a", "os.exit()");
  service.put("oxa/b", "");
  service.put("oxa/c", "return {}");
  service.tamper("GET", "/sync/save", [](const HttpPeer::Request& request, HttpPeer::Reply& reply) {
    // Only the reply for "c" is swapped, for blanks that never end.
    if (request.query.at("id") == "c") reply = {.body = std::string(65536, ' '), .fault = HttpPeer::Fault::endless};
  });
  service.put("../d", "return {player = {}}");
  EXPECT_EQ(laptop.sync(), "Sync failed: could not make a save slot");
  EXPECT_THAT(laptop.notes(), ElementsAre("first", "small"));
}

TEST_F(Sync, LeavesNoSlotOfADownloadThatCouldNotBeWritten) {
  desk.save("other", 200, "q");
  desk.sync();
  laptop.files.fullAt = "saves/";
  EXPECT_EQ(laptop.sync(), "Sync failed: the disk is full");
  // The retry must find the laptop as if the failed download had not begun: one new slot, and the
  // save not mistaken for one that was already fetched.
  laptop.files.fullAt.reset();
  EXPECT_EQ(laptop.sync(), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre("first", "other"));
}

TEST_F(Sync, CarriesBytesThatAreNoText) {
  // The literal is split because a hex escape takes in every hex digit that follows, so the "1"
  // would join "\xFF". 0xFF never occurs in UTF-8 and the closing 0xC3 lacks its second byte, so
  // treating the save as text on the way would change it.
  const std::string note =
      "é\\\xFF"
      "1\x01\xC3";
  desk.save(note, 200);
  desk.sync();
  EXPECT_EQ(laptop.sync(), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre(note));
}

TEST_F(Sync, StartsByItselfAfterASaveAResumeAndFiveMinutes) {
  SyncEngine& engine = *desk.engine;
  // Reports whether the step started a sync, then runs that sync to its end so that the next step
  // begins with an idle engine.
  const auto startsAfter = [&](double seconds) {
    engine.update(seconds);
    const bool started = engine.busy();
    settle(engine);
    return started;
  };
  engine.noteSaveWritten();
  EXPECT_FALSE(startsAfter(3));
  // The second save starts the wait over: 4.5 seconds are not enough though 7.5 have passed since
  // the first, and 0.5 more make the 5. Without a save it takes 299 + 1 = 300 seconds.
  engine.noteSaveWritten();
  EXPECT_FALSE(startsAfter(4.5));
  EXPECT_TRUE(startsAfter(0.5));
  EXPECT_FALSE(startsAfter(299));
  EXPECT_TRUE(startsAfter(1));
  // Resuming 59 seconds after the last sync does nothing, and one second more starts one. That
  // sync is left running on purpose, for the busy check and the cancel that follow.
  for (const auto& [later, starts] : {std::pair{59, false}, {1, true}}) {
    desk.now += later;
    engine.noteResumed();
    EXPECT_EQ(engine.busy(), starts);
  }
  EXPECT_EQ(engine.syncNow().message(), "sync is busy");
  engine.cancel();
  EXPECT_EQ(engine.status(), "Ready");

  engine.setEnabled(false);
  engine.noteSaveWritten();
  engine.noteResumed();
  EXPECT_FALSE(startsAfter(1000));
}

TEST_F(Sync, UnlinksAnotherDeviceWhichThenForgetsItsAccount) {
  // The desk's list must be fetched again to include the laptop, which was linked after the
  // account was made.
  desk.sync();
  ASSERT_EQ(desk.engine->devices().size(), 2u);
  EXPECT_TRUE(desk.engine->devices()[0].current);
  EXPECT_EQ(desk.after(desk.engine->unlinkDevice(desk.engine->devices()[1].id)), "Ready");
  EXPECT_EQ(desk.engine->devices().size(), 1u);
  EXPECT_EQ(laptop.sync(), "Sync failed: unknown device");
  // The laptop is no longer known to the service and must still be able to forget the account. On
  // both devices this survives a restart and leaves the saves alone.
  for (SyncingDevice* device : {&laptop, &desk}) {
    EXPECT_EQ(device->after(device->engine->unlink()), "Not set up");
    device->restart();
    EXPECT_EQ(device->sync(), "this device is not linked");
    EXPECT_THAT(device->notes(), ElementsAre("first"));
  }
}

TEST_F(Sync, LinksNoDeviceThatCannotKeepItsCredential) {
  SyncingDevice phone(service.url());
  const auto link = [&](const char* code) { return phone.after(phone.engine->linkDevice(code, SyncPeer::CODE2, "")); };
  EXPECT_EQ(link("1234567"), "both codes are 8 digits");
  EXPECT_EQ(phone.engine->status(), "Sync failed: both codes are 8 digits");
  EXPECT_EQ(link("00000000"), "Sync failed: no account has these codes");
  phone.credentials->fullAt = "";
  EXPECT_EQ(link(SyncPeer::CODE1), "Sync failed: could not save sync auth: the disk is full");
  // This reply names an account but no token. The store still refuses writes, so the message shows
  // that the reply is checked before anything is stored.
  service.http().on("/sync/link", {200, R"({"account":"a"})"});
  EXPECT_EQ(link(SyncPeer::CODE1), "Sync failed: the server sent an unexpected reply");
  EXPECT_FALSE(phone.engine->linked());
}

// The laptop comes to the new account with a revision from the old one. If that still counted, its
// save would look like an earlier state of the desk's and be replaced without a question.
TEST_F(Sync, TakesNoRevisionOfOneAccountForThatOfAnother) {
  desk.after(desk.engine->createAccount("Desk"));
  desk.save("desk", 200);
  desk.sync();
  laptop.after(laptop.engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, ""));
  EXPECT_EQ(laptop.engine->phase(), Phase::conflict);
}

}  // namespace
}  // namespace kirvane
