/*
 * Checks how the sync state in the options and the credential in a store of its own are read,
 * cleaned and kept apart. Loading both as a bundle also moves a token that still lies in the
 * options over to the credential store, and repairs what one side lacks from the other. The tests
 * therefore look at the files after a load as well as at what it returned.
 */
#include "sync/SyncStorage.h"

#include <gmock/gmock.h>

#include "host/Process.h"
#include "save/OptionsFile.h"
#include "support/Lua.h"
#include "support/TempFolder.h"
#include "sync/FullStore.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::Not;

const std::string OLD_OPTIONS = R"(return { textSpeed = 1, saveSync = { account = "me", deviceToken = "old-token" } })";

struct Storage : testing::Test {
  // Joins all files of the store, temporary and backup copies included, so a token left in any one
  // of them is found.
  std::string everyOptionsFile() {
    std::string text;
    for (const std::string& name : options.list("")) text += *options.read(name);
    return text;
  }
  // The order matters: the save state points to the options, and the storage is built from the
  // save state and the credentials.
  MemoryStore options;
  SaveState saves{&options};
  std::shared_ptr<FullStore> credentials = std::make_shared<FullStore>();
  SyncStorage storage{saves, credentials};
};

TEST(SyncState, KeepsOnlyWhatItKnowsInItsRightKind) {
  // Text is no yes, so "enabled" becomes false, while the text '3' passes as a revision. NaN,
  // infinity and the numbered key are dropped, as are conflicts without a usable key. The device
  // token does not appear in the record at all.
  const Table raw = literal(R"({enabled = 'true', account = '', deviceId = 4, deviceLabel = 'Desk', deviceToken = 't',
      lastSyncAt = 1 / 0, revs = {a = '3', b = 0 / 0, [1] = 2}, stamps = 5, digests = {a = 'd', b = 1},
      pendingConflicts = {{key = ''}, 7, {key = 'k', version = 1, overlap = 1}}})");
  EXPECT_EQ(spelled(SyncState::sanitize(raw).record()),
            spelled(literal(R"({enabled = false, deviceLabel = 'Desk', lastSyncAt = 0, revs = {a = 3}, stamps = {},
                                played = {}, digests = {a = 'd'}, sent = {}, resumed = {}, pendingConflicts = {{key = 'k', overlap = false}}})")));
  // Only the first slash divides, so an id may contain more of them.
  EXPECT_EQ(SyncState::splitKey("oxa/a/b")->playthroughId, "a/b");
  for (const char* key : {"/a", "oxa/", "oxa"}) EXPECT_FALSE(SyncState::splitKey(key));
}

TEST_F(Storage, MovesAnOldTokenOutOfEveryCopyOfTheOptions) {
  for (const char* copy : {"options.lua", "options.lua.tmp", "options.lua.bak"}) {
    // Clears what the round before has stored. In the later rounds options.lua itself has no
    // token, so it can only come from the copy, which must be searched although the main file is
    // sound.
    must(storage.saveAuth({}));
    must(options.write("options.lua", R"(return { textSpeed = 1, saveSync = { account = "me" } })"));
    must(options.write(copy, OLD_OPTIONS));
    const auto bundle = storage.loadBundle();
    EXPECT_TRUE(bundle.state.linked(bundle.auth));
    EXPECT_EQ(storage.loadAuth(), (SyncAuth{"me", "old-token"}));
    EXPECT_THAT(everyOptionsFile(), testing::AllOf(Not(HasSubstr("old-token")), HasSubstr("textSpeed = 1")));
  }
}

TEST_F(Storage, PrefersTheStoredTokenToAnOldOne) {
  must(storage.saveAuth({"me", "new-token"}));
  must(options.write("options.lua", OLD_OPTIONS));
  EXPECT_EQ(storage.loadBundle().auth.deviceToken, "new-token");
  EXPECT_THAT(everyOptionsFile(), Not(HasSubstr("token")));
}

TEST_F(Storage, LeavesAnOldTokenWhereItIsUntilItCanBeStored) {
  must(options.write("options.lua", OLD_OPTIONS));
  // While the credential can't be stored, the old token is still used and the bundle says why it
  // was not kept.
  credentials->fullAt = "";
  const auto bundle = storage.loadBundle();
  EXPECT_EQ(bundle.auth.deviceToken, "old-token");
  EXPECT_THAT(bundle.authNotStored.value_or(""), HasSubstr("the disk is full"));

  const OptionsFile file(saves);
  EXPECT_THAT(spelled(file.load()), Not(HasSubstr("old-token")));
  // Other code saves options that know nothing of the token. It is hidden from that code's load,
  // yet must survive its save, or the device would lose its link before the store has room again.
  ASSERT_TRUE(file.save(Options::defaults()));
  credentials->fullAt.reset();
  EXPECT_EQ(storage.loadBundle().auth, (SyncAuth{"me", "old-token"}));
  EXPECT_THAT(everyOptionsFile(), Not(HasSubstr("old-token")));
}

TEST_F(Storage, RecoversTheCredentialFromACopyAndTheAccountFromTheCredential) {
  // The main copy is broken and the temporary one whole. The options name no account, so being
  // linked shows that it was taken from the credential. Once the temporary copy is removed, the
  // token must still load, so the first load has mended the store.
  must(credentials->write("sync_auth.lua", "return {"));
  must(credentials->write("sync_auth.lua.tmp", R"(return { account = "me", token = "t" })"));
  const auto bundle = storage.loadBundle();
  EXPECT_TRUE(bundle.state.linked(bundle.auth));
  must(credentials->remove("sync_auth.lua.tmp"));
  EXPECT_EQ(storage.loadAuth(), (SyncAuth{"me", "t"}));
}

TEST(SyncStorage, OfTheGameLetsNobodyElseReadTheCredential) {
  TempGameFiles files;
  must(SyncStorage::ofGame().saveAuth({"me", "t"}));
  EXPECT_THAT(files.saves.list(""), testing::ElementsAre("sync_auth.lua", "sync_auth.lua.bak"));
  // Mode 600 lets only the owner read and write. The backup holds the same credential, so it is
  // checked too.
  for (const std::string& name : files.saves.list(""))
    EXPECT_EQ(runProcess({"stat", "-c", "%a", files.saves.pathOf(name)})->output, "600\n");
}

}  // namespace
}  // namespace kirvane
