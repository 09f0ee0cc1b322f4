/*
 * Checks how a list of installed mods is built, sent to the service and turned into a plan on the
 * receiving side, which is then applied step by step. A list travels either under a share code or
 * with the account, and its options are applied only after a separate yes. The mods and the index
 * come from a local HTTP peer, the sync replies from another. One engine at a time plays the
 * device; since the save state is shared between them, a test that wants a new device also deletes
 * the mods and the options.
 */
#include "base/text/Json.h"
#include "mods/loader/Loader.h"
#include "mods/releases/ModIndex.h"
#include "mods/releases/Published.h"
#include "support/Settle.h"
#include "support/TestGame.h"
#include "support/peers/SyncPeer.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

// The index on loopback lists "m", and "gone", whose archive it doesn't have.
struct ModLists : Published {
  ModLists() {
    const auto listing = [&](const char* id) {
      return formatText(R"({"id": "%s", "update_check": "ok", "latest": {"version": "1.0.0", "zip": {"url": "%s"}}})",
                        id, origin + "/" + id + ".zip");
    };
    peer->on("/data/index.json",
             {.body = R"({"schema_version": 1, "mods": [)" + listing("m") + "," + listing("gone") + "]}"});
    // The script sets a flag on the game, by which a test can tell that the mod was installed,
    // enabled and really run.
    peer->on("/m.zip",
             {.body = zipOf({{"manifest.json", manifest("m")}, {"main.lua", "local mod = ... mod.game.ran = true"}})});
  }
  void readIndex() { ASSERT_TRUE(ended(IndexFetch(*ModIndex::addSource(origin)))); }
  // A call that is refused at once gives its own message; one that has started is run to its end
  // and gives the engine's status. Both kinds of failure can thus be compared as text.
  std::string after(const Result<void>& started) {
    if (!started) return started.message();
    settle(*engine);
    return engine->status();
  }
  // Puts the given text in place of the service's answer, so a plan can come from a list that no
  // device would build.
  std::string receive(const std::string& answer) {
    service.http().on("/sync/modshare", {.body = answer});
    return after(engine->fetchShare(SyncPeer::SHARE_CODE));
  }
  // The entries pile up over several calls, and a full stop marks the step reported as finished.
  std::string apply() {
    return after(engine->applyModPlan([this](int done, int total, const std::string& label, bool finished) {
      progress.push_back(formatText("%d/%d %s%s", done, total, label, finished ? "." : ""));
    }));
  }
  // Replaces the engine by one with an empty credential store, so it is linked to no account. Mods
  // and options remain, as they belong to the shared save state.
  void beAnotherDevice() {
    engine.emplace(SyncStorage(SaveState::shared(), std::make_shared<MemoryStore>()), SyncClient(service.url()));
  }
  void SetUp() override { beAnotherDevice(); }

  SyncPeer service;
  std::optional<SyncEngine> engine;
  std::vector<std::string> progress;
};

TEST_F(ModLists, OneThatIsFetchedByItsCodeInstallsAndEnablesAMod) {
  put("m");
  put("private");
  store("{modOptions = {m = {pace = 3}}}");
  must(LauncherMods::setAllEnabled({"m"}, false));
  must(LauncherMods::setEnabled("m", true, "oxa"));
  EXPECT_EQ(after(engine->shareMods(true)), "this device is not linked");
  after(engine->createAccount("Desk"));
  ASSERT_EQ(after(engine->shareMods(true)), "Share code ABC234");
  const std::string code = *engine->shareCode();

  std::filesystem::remove_all(saves().pathOf("mods"));
  must(OptionsFile().file().remove());
  beAnotherDevice();
  // The new device has an option of its own for the same mod. Applying must add "pace" to it and
  // keep "own".
  store("{modOptions = {m = {own = true}}}");
  must(LauncherMods::setEnabled("m", false, "oxa"));
  readIndex();
  // The new engine was never linked, so fetching by code needs no account.
  EXPECT_EQ(after(engine->fetchShare(code)), "This list carries options for 1 mods.");
  EXPECT_EQ(engine->modPlan()->missing.at(0).id, "private");
  EXPECT_THAT(engine->modOptionsAsk(), ElementsAre("m"));
  // The yes only settles the question about options; nothing is installed until the plan is
  // applied.
  EXPECT_TRUE(engine->answerModOptions(true));
  EXPECT_THAT(engine->modOptionsAsk(), ElementsAre());
  EXPECT_FALSE(LauncherMods::isInstalled("m"));

  // All three steps belong to "m". "private" is in no index, so it takes no step and is only named
  // in the result. The plan is used up by this, which is why applying again finds none.
  EXPECT_EQ(apply(), "Some mods could not be applied: private: in none of your indexes");
  EXPECT_THAT(progress, ElementsAre("1/3 m", "2/3 m", "3/3 m."));
  EXPECT_EQ(Json::encode(LauncherMods::modOptions()), R"({"m":{"own":true,"pace":3}})");
  EXPECT_EQ(apply(), "no mod plan");
  TestGame game;
  Loader loader({.game = &game});
  loader.load(game.data());
  EXPECT_TRUE(game.face().get("ran"_n).isTrue());
  EXPECT_EQ(after(engine->fetchShare(code)), "The missing mods are in none of your indexes");
}

TEST_F(ModLists, TellWhatIsInstalledAndOptionsOnlyWhenAsked) {
  EXPECT_EQ(Json::encode(SyncMods::build(true)), R"({"indexes":[],"mods":[],"rev":2})");
  put("b", R"("github": "some/one")");
  put("a");
  // "deep" holds a table and is left out of the list, and the empty options of "b" are not
  // mentioned at all. The mods come out by id and the indexes by name, not in the order they were
  // added.
  store("{modOptions = {a = {on = false, deep = {1}}, b = {}}}");
  must(LauncherMods::setAllEnabled({"a", "b"}, false));
  for (const char* edition : {"corsel", "tulm"}) must(LauncherMods::setEnabled("a", true, edition));
  for (const char* index : {"z/z", "y/y"}) ASSERT_TRUE(ModIndex::addSource(index));
  EXPECT_EQ(Json::encode(SyncMods::build(true)),
            R"({"hasOptions":true,"indexes":["y/y","z/z"],"mods":[)"
            R"({"enabledFor":["tulm","corsel"],"id":"a","options":{"on":false},"source":"local","version":"1.0.0"},)"
            R"({"enabledFor":[],"id":"b","source":"github:some/one","version":"1.0.0"}],"rev":2})");

  after(engine->createAccount("Desk"));
  EXPECT_EQ(after(engine->uploadMods(false)), "Mod list synced");
  // The shortened word matches both "options" and "hasOptions", so neither may be sent.
  EXPECT_THAT(service.http().requests().back().body, testing::Not(testing::HasSubstr("ptions")));
  // A single difference from the uploaded list, so the plan has a single step.
  must(LauncherMods::setEnabled("a", false, "tulm"));
  EXPECT_EQ(after(engine->fetchModPlan()), "Mod changes ready to apply");
  apply();
  EXPECT_THAT(progress, ElementsAre("1/1 a."));
}

// The sharer's index is new here, and what it lists comes with the same press.
TEST_F(ModLists, ReadTheirIndexesFirstAndTakeNoPasswordAlong) {
  put("m", R"("version": "1.0.0")");
  for (const char* edition : {"oxa", "tulm"}) must(LauncherMods::setEnabled("m", true, edition));
  std::string secret = origin;
  // Puts a user name and password into the address, with "%40" for the @ inside the password. The
  // list must name the index without them, and receiving it must still recognise that index as the
  // one already here.
  ASSERT_TRUE(ModIndex::addSource(secret.insert(secret.find("//") + 2, "ann:p%40ss@")));
  const std::string list = Json::encode(SyncMods::build(true));
  EXPECT_THAT(list, testing::AllOf(testing::HasSubstr(origin), testing::Not(testing::HasSubstr("ann"))));
  EXPECT_EQ(receive(list), "Mods already match");

  std::filesystem::remove_all(saves().pathOf("mods"));
  must(OptionsFile().file().remove());
  receive(list);
  // Before applying, the mod counts as missing because its index is unknown. Applying adds and
  // reads the index first and only then looks for the mod, so one call is enough.
  EXPECT_EQ(engine->modPlan()->missing.size(), 1u);
  EXPECT_EQ(apply(), "Mods applied");
  EXPECT_TRUE(LauncherMods::isInstalled("m"));
}

TEST_F(ModLists, CarryOnlySoManyOptionsAndNoHalfCharacter) {
  put("m");
  // The two numbers that are not finite and the byte that is no UTF-8 are dropped without using up
  // room. "c" and "d" plus k10 to k71 make 2 + 62 = 64 entries. Text ends at 256 bytes, but "d" at
  // 1 + 2 × 127 = 255, as one more byte would split an "é".
  Table values = literal("{a = 0/0, b = 1/0, c = ('x'):rep(300), d = 'x' .. ('é'):rep(200), e = '\\255'}");
  for (int i = 10; i < 80; i++) values.set(Value(formatText("k%d", i)), i);
  const Table document = Table::make({{"mods"_n, Table::make()}});
  document.table("mods"_n).append(Table::make({{"id"_n, "m"}, {"options"_n, values}}));
  const Table kept = SyncMods::plan(document).options.at(0).values;
  EXPECT_EQ(kept.entries().size(), 64u);
  EXPECT_EQ(kept.get("c"_n).text().size(), 256u);
  EXPECT_EQ(kept.get("d"_n).text().size(), 255u);
  EXPECT_EQ(kept.get("k71"_n).integer(), 71);
}

TEST_F(ModLists, LeaveOptionsAloneUnlessThePlayerSaysYes) {
  put("m");
  receive(R"({"mods": [{"id": "m", "options": {"pace": 3}}]})");
  // The question about the options was not answered, which counts as no: there is nothing to do
  // and nothing is stored.
  EXPECT_EQ(apply(), "Mods already match");
  EXPECT_THAT(progress, ElementsAre("0/0 ."));
  EXPECT_TRUE(LauncherMods::modOptions().empty());
  // Values of the wrong kind and an unknown edition are passed over, and the rest of the list
  // still counts.
  for (const char* odd : {R"({"manifest": 5})",
                          R"({"indexes": ["", 7], "mods": [3, {"id": 4}, {"id": "m", "enabledFor": ["", "other"]}]})"})
    EXPECT_EQ(receive(odd), "Mods already match");
  // Differs from the valid ABC234 in its last character alone, so the length is not all that is
  // checked.
  EXPECT_EQ(after(engine->fetchShare("ABC230")), "share codes are 6 characters");
  EXPECT_EQ(engine->phase(), SyncEngine::Phase::error);
}

TEST_F(ModLists, GoOnPastWhatFailsAndTellEachFailureOnce) {
  readIndex();
  // The same index three times, twice with a slash at the end, and already added here: the result
  // names that once. "gone" is wanted for two editions, but its failed download is also told once,
  // and "m" is installed after it.
  receive(formatText(
      R"({"indexes": ["%s", "%s/", "%s/"], "mods": [{"id": "gone", "enabledFor": ["oxa", "tulm"]}, {"id": "m"}]})",
      origin, origin, origin));
  must(engine->applyModPlan());
  engine->update(0);
  EXPECT_EQ(engine->status(), "Applying mods... 1 of 5");
  EXPECT_EQ(apply(), "the mods are already being applied");
  EXPECT_EQ(after(engine->fetchShare(SyncPeer::SHARE_CODE)), "sync is busy");
  // An empty result counts as started, so this only lets the running work finish.
  EXPECT_EQ(after({}), "Some mods could not be applied: that index is already added; gone: download failed");
  EXPECT_TRUE(LauncherMods::isInstalled("m"));

  must(LauncherMods::setEnabled("m", false, "oxa"));
  // In this mode both steps for "m" fail. They are different failures, so both are told, in the
  // order they were tried.
  store("{safeMode = true}");
  receive(R"({"mods": [{"id": "m", "enabledFor": ["oxa"], "options": {"pace": 3}}]})");
  engine->answerModOptions(true);
  EXPECT_EQ(apply(), "Some mods could not be applied: m: could not enable; m: could not set the mod options");
}

}  // namespace
}  // namespace kirvane
