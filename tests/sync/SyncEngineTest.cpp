#include "sync/SyncEngine.h"

#include <gmock/gmock.h>

#include "base/text/SaveSerializer.h"
#include "save/Slots.h"
#include "support/Settle.h"
#include "support/peers/SyncPeer.h"
#include "sync/FullStore.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Choice = SyncEngine::Choice;
using Phase = SyncEngine::Phase;

const std::string KEY = "oxa/p";

// A save is told from another by its `note`.
struct Device {
  explicit Device(std::string url) : url(std::move(url)) { restart(); }
  void restart() {
    saves.reset();
    engine.emplace(SyncStorage(saves, credentials), SyncClient(url), [this] { return now; });
  }
  Slots slots() { return Slots(SaveScope::edition("oxa"), saves); }

  static Table saveOf(const std::string& note, int savedAt, const std::string& id) {
    const Table meta = Table::make({{"savedAt"_n, savedAt}, {"sessionStart"_n, savedAt - 10}, {"playthroughId"_n, id}});
    return Table::make(
        {{"note"_n, note}, {"player"_n, Table::make({{"name"_n, note.substr(0, 7)}})}, {"meta"_n, meta}});
  }
  void save(const std::string& note, int savedAt, const std::string& id = "p") {
    const auto held = SyncSaveStore(saves).find("oxa", id);
    must(slots().write(held ? held->slot : *slots().create(), saveOf(note, savedAt, id)));
  }
  std::vector<std::string> notes() {
    std::vector<std::string> all;
    for (const SlotListing& slot : slots().list())
      all.push_back(SaveSerializer::decode(slots().source(slot.id).value_or("")).valueOr({}).get("note"_n).text());
    return all;
  }
  std::string after(const Result<void>& started) {
    if (!started) return started.message();
    settle(*engine);
    return engine->status();
  }
  std::string sync() { return after(engine->syncNow()); }
  std::string choose(Choice choice) { return after(engine->resolveConflict(KEY, choice)); }
  // Goes on until the pass has asked for a download, and no further.
  void beginDownload() {
    must(engine->syncNow());
    ASSERT_TRUE(eventually([&] { return engine->update(0), engine->phase() == Phase::downloading; }));
  }

  std::string url;
  FullStore files;
  SaveState saves{&files};
  std::shared_ptr<FullStore> credentials = std::make_shared<FullStore>();
  int64_t now = 1000;
  std::optional<SyncEngine> engine;
};

struct Sync : testing::Test {
  Sync() {
    desk.save("first", 100);
    EXPECT_EQ(desk.after(desk.engine->createAccount("Desk")), "Ready");
    EXPECT_EQ(
        laptop.after(laptop.engine->linkDevice(desk.engine->codes()->code1, desk.engine->codes()->code2, "Laptop")),
        "Ready");
  }
  void bothPlay(int laptopSavedAt = 300) {
    desk.save("desk", 200);
    desk.sync();
    laptop.save("laptop", laptopSavedAt);
    laptop.sync();
    ASSERT_EQ(laptop.engine->phase(), Phase::conflict);
  }

  SyncPeer service;
  TempAddresses addresses;
  Device desk{service.url()}, laptop{service.url()};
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

  const size_t before = service.http().requests().size();
  for (Device* device : {&desk, &laptop}) {
    device->restart();
    device->sync();
    EXPECT_THAT(*device->files.read("options.lua"), Not(HasSubstr(SyncPeer::TOKEN_START)));
  }
  EXPECT_EQ(service.http().requests().size(), before + 2);
  EXPECT_EQ(desk.engine->state().lastSyncAt, 2000);
}

TEST_F(Sync, BringsBackADeletedSlotAndLeavesThoseOfCartsAlone) {
  Slots ofCart(SaveScope::cart("mine"), laptop.saves);
  must(ofCart.write(*ofCart.create(), Device::saveOf("cart", 1, "c")));
  must(laptop.slots().remove("slot1"));
  laptop.sync();
  EXPECT_THAT(laptop.notes(), ElementsAre("first"));
  EXPECT_EQ(service.saves().size(), 1u);
}

TEST_F(Sync, TakesAFirstSaveThatHasNeitherSlotNorId) {
  Device newcomer(service.url());
  newcomer.slots().active();
  must(newcomer.files.write("save.lua", SaveSerializer::encode(Device::saveOf("flat", 5, ""))));
  newcomer.after(newcomer.engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, ""));
  newcomer.sync();
  desk.sync();
  EXPECT_THAT(desk.notes(), ElementsAre("first", "flat"));
  EXPECT_EQ(service.saves().size(), 2u);
}

TEST_F(Sync, ShowsBothSidesOfAConflictAndWhetherTheyWerePlayedAtOnce) {
  bothPlay(211);
  EXPECT_EQ(laptop.engine->status(), "This save also changed on another device.");
  const SyncConflict& conflict = laptop.engine->conflicts().at(0);
  EXPECT_EQ(conflict.entry.meta.summary.name, "laptop");
  EXPECT_EQ(conflict.remoteMeta.summary.name, "desk");
  laptop.save("laptop", 210);
  EXPECT_EQ(laptop.sync(), "These saves were played at the same time.");
  EXPECT_EQ(laptop.engine->resolveConflict("oxa/q", Choice::local).message(), "no such conflict");
}

struct Chosen : Sync, testing::WithParamInterface<std::pair<Choice, std::vector<std::string>>> {};

TEST_P(Chosen, EndsAConflictWithTheSameSavesEverywhere) {
  const auto& [choice, kept] = GetParam();
  bothPlay();
  EXPECT_EQ(laptop.choose(choice), "Ready");
  for (Device* device : {&laptop, &desk}) {
    EXPECT_EQ(device->sync(), "Ready");
    EXPECT_EQ(device->notes(), kept);
  }
}

INSTANTIATE_TEST_SUITE_P(Sync, Chosen,
                         testing::Values(Chosen::ParamType{Choice::local, {"laptop"}},
                                         Chosen::ParamType{Choice::remote, {"desk"}},
                                         Chosen::ParamType{Choice::both, {"laptop", "desk"}}));

TEST_F(Sync, AsksAgainWhenTheCopyThatWasToBeKeptNeverArrived) {
  bothPlay();
  service.tamper("GET", "/sync/save", [](auto&, auto& reply) { reply.fault = HttpPeer::Fault::breaksOff; });
  EXPECT_THAT(laptop.choose(Choice::both), testing::StartsWith("Sync failed: fetch failed for "));
  laptop.sync();
  EXPECT_EQ(laptop.engine->phase(), Phase::conflict);
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("desk"));
}

TEST_F(Sync, KeepsAConflictOpenWhenTheSaveThatWasToGoIsBeingPlayed) {
  bothPlay();
  laptop.restart();
  EXPECT_EQ(laptop.engine->state().pendingConflicts.size(), 1u);
  laptop.sync();
  laptop.engine->protectPlaythrough("oxa", "p");
  EXPECT_EQ(laptop.choose(Choice::remote), "This save also changed on another device.");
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
  service.tamper("GET", "/sync/state", [](auto&, auto& reply) { reply.body = R"({"saves":{"oxa/p":{"rev":1}}})"; });
  laptop.sync();
  ASSERT_EQ(laptop.engine->phase(), Phase::conflict);
  EXPECT_EQ(laptop.engine->conflicts().at(0).remoteMeta.savedAt, 200);
  EXPECT_THAT(service.saves()[KEY].blob, HasSubstr("desk"));
  EXPECT_THAT(service.saves()["oxa/q"].blob, HasSubstr("other"));
}

TEST_F(Sync, ReplacesNoSaveThatIsBeingPlayedOrWasSavedMeanwhile) {
  desk.save("desk", 200);
  desk.sync();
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
  desk.save(std::string(SyncClient::MAX_BLOB, 'x'), 200);
  desk.save("small", 200, "z");
  desk.now = 2000;
  EXPECT_EQ(desk.sync(), "Sync failed: this save is too large to sync");
  EXPECT_EQ(desk.engine->state().lastSyncAt, 1000);

  service.put("oxa/a", "os.exit()");
  service.put("oxa/b", "");
  service.put("oxa/c", "return {}");
  service.tamper("GET", "/sync/save", [](const HttpPeer::Request& request, HttpPeer::Reply& reply) {
    if (request.query.at("id") == "c") reply = {.body = std::string(65536, ' '), .fault = HttpPeer::Fault::endless};
  });
  service.put("../d", "return {}");
  EXPECT_EQ(laptop.sync(), "Sync failed: could not make a save slot");
  EXPECT_THAT(laptop.notes(), ElementsAre("first", "small"));
}

TEST_F(Sync, LeavesNoSlotOfADownloadThatCouldNotBeWritten) {
  desk.save("other", 200, "q");
  desk.sync();
  laptop.files.fullAt = "saves/";
  EXPECT_EQ(laptop.sync(), "Sync failed: the disk is full");
  laptop.files.fullAt.reset();
  EXPECT_EQ(laptop.sync(), "Ready");
  EXPECT_THAT(laptop.notes(), ElementsAre("first", "other"));
}

TEST_F(Sync, CarriesBytesThatAreNoText) {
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
  const auto startsAfter = [&](double seconds) {
    engine.update(seconds);
    const bool started = engine.busy();
    settle(engine);
    return started;
  };
  engine.noteSaveWritten();
  EXPECT_FALSE(startsAfter(3));
  engine.noteSaveWritten();
  EXPECT_FALSE(startsAfter(4.5));
  EXPECT_TRUE(startsAfter(0.5));
  EXPECT_FALSE(startsAfter(299));
  EXPECT_TRUE(startsAfter(1));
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
  desk.sync();
  ASSERT_EQ(desk.engine->devices().size(), 2u);
  EXPECT_TRUE(desk.engine->devices()[0].current);
  EXPECT_EQ(desk.after(desk.engine->unlinkDevice(desk.engine->devices()[1].id)), "Ready");
  EXPECT_EQ(desk.engine->devices().size(), 1u);
  EXPECT_EQ(laptop.sync(), "Sync failed: unknown device");
  for (Device* device : {&laptop, &desk}) {
    EXPECT_EQ(device->after(device->engine->unlink()), "Not set up");
    device->restart();
    EXPECT_EQ(device->sync(), "this device is not linked");
    EXPECT_THAT(device->notes(), ElementsAre("first"));
  }
}

TEST_F(Sync, LinksNoDeviceThatCannotKeepItsCredential) {
  Device phone(service.url());
  const auto link = [&](const char* code) { return phone.after(phone.engine->linkDevice(code, SyncPeer::CODE2, "")); };
  EXPECT_EQ(link("1234567"), "both codes are 8 digits");
  EXPECT_EQ(phone.engine->status(), "Sync failed: both codes are 8 digits");
  EXPECT_EQ(link("00000000"), "Sync failed: no account has these codes");
  phone.credentials->fullAt = "";
  EXPECT_EQ(link(SyncPeer::CODE1), "Sync failed: could not save sync auth: the disk is full");
  service.http().on("/sync/link", {200, R"({"account":"a"})"});
  EXPECT_EQ(link(SyncPeer::CODE1), "Sync failed: the server sent an unexpected reply");
  EXPECT_FALSE(phone.engine->linked());
}

TEST_F(Sync, TakesNoRevisionOfOneAccountForThatOfAnother) {
  desk.after(desk.engine->createAccount("Desk"));
  desk.save("desk", 200);
  desk.sync();
  laptop.after(laptop.engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, ""));
  EXPECT_EQ(laptop.engine->phase(), Phase::conflict);
}

}  // namespace
}  // namespace kirvane
