// What a running game tells the services, and when it tells nobody anything.
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>

#include "app/Booted.h"
#include "base/text/Ascii.h"
#include "mods/services/Storage.h"
#include "save/ProgressFile.h"
#include "support/Settle.h"
#include "support/peers/PresencePeer.h"
#include "support/peers/SyncPeer.h"

// Atomic because a library may connect from a thread of its own.
static std::atomic<int> connections = 0;

// Takes the system's place for the whole test program, its libraries included.
extern "C" int connect(int socket, const sockaddr* address, socklen_t length) {
  connections++;
  // Goes to the kernel by number, since a call to connect here would come back to this very
  // function. syscall also reports failure as connect does, by -1 and errno.
  return static_cast<int>(::syscall(SYS_connect, socket, address, length));
}

namespace kirvane {
namespace {

using testing::HasSubstr;

class Services : public Booted {
 protected:
  // The engine is shared by the whole process, so one from an earlier test would bring its account
  // along.
  Services() { SyncEngine::forgetShared(); }
  ~Services() override {
    // The game goes first, then the engine it may be using. The service and the addresses are
    // members and outlast both.
    shell.reset();
    SyncEngine::forgetShared();
  }
  SyncEngine& linkedEngine() {
    // The address is set before shared() is asked for an engine, as the constructor has forgotten
    // any earlier one.
    Addresses::use({.syncOrigin = service.url()});
    SyncEngine& engine = *SyncEngine::shared();
    must(engine.createAccount("Desk"));
    settle(engine);
    return engine;
  }
  // Saves, and plays on until the pass that follows has ended.
  void saveAndSync(SyncEngine& engine) {
    lua("game:writeSave()");
    // One second past the delay makes the upload due within a single update. busy() is checked
    // before the wait, which would otherwise succeed at once if no pass had begun.
    shell->update(SyncEngine::UPLOAD_DEBOUNCE + 1);
    EXPECT_TRUE(engine.busy());
    EXPECT_TRUE(eventually([&] { return frames(1), !engine.busy(); }));
  }

  SyncPeer service;
  TempAddresses addresses;
};

TEST_F(Services, WithoutAddressesAStartAWalkAndASaveOpenNoConnection) {
  // Account, token and the enabled option are all there, so a missing address is the only thing
  // that can keep the session quiet.
  files.saves.put("sync_auth.lua", R"(return { account = "me", deviceToken = "t" })");
  files.saves.put("options.lua", R"(return { saveSync = { enabled = true, account = "me" } })");
  const auto connectionsOfASession = [&] {
    const int before = connections;
    play();
    lua("game.input:sourcePress('down', 'test')");
    frames(30);
    lua("game:writeSave() game:focus(true)");
    // Lets a whole interval pass, so that a sync by the clock would come due as well.
    shell->update(SyncEngine::AUTO_INTERVAL);
    if (SyncEngine* engine = SyncEngine::shared()) settle(*engine);
    EXPECT_FALSE(Fetch::busy());
    shell.reset();
    return connections - before;
  };
  EXPECT_EQ(connectionsOfASession(), 0);
  // The same session again, now with an address. It must connect, or the zero above would prove
  // nothing about the counter.
  SyncEngine::forgetShared();
  Addresses::use({.syncOrigin = service.url()});
  EXPECT_GT(connectionsOfASession(), 0);
}

TEST_F(Services, ADeviceThatSavesAgainAndAgainIsInNoConflictWithItself) {
  SyncEngine& engine = linkedEngine();
  play();
  saveAndSync(engine);
  // These writes follow the pass and are not sent. The service must still have one save, and the
  // revision noted for it stays at 1.
  lua("game:writeOptions() game:writeSave()");
  ASSERT_EQ(service.saves().size(), 1u);
  EXPECT_EQ(SyncStorage::ofGame().loadBundle().state.exchanged(service.saves().begin()->first).rev, 1);
}

TEST_F(Services, TheSaveThatIsPlayedIsSafeFromDownloadsUntilTheGameEnds) {
  SyncEngine& engine = linkedEngine();
  play();
  saveAndSync(engine);
  // The service's copy now holds 77. A pass during play must leave the file alone without using up
  // the download, because the pass after the game's end still has to bring it.
  service.put(service.saves().begin()->first, "return { money = 77, playTime = 90000, player = {} }");
  const auto moneyAfterAPass = [&] {
    must(engine.syncNow());
    settle(engine);
    return ProgressFile().peek("oxa").money();
  };
  EXPECT_NE(moneyAfterAPass(), 77);
  shell.reset();
  EXPECT_EQ(moneyAfterAPass(), 77);
}

TEST_F(Services, AGameThatIsKeptApartInTheLauncherGoesOnWithAllThatModsHaveStored) {
  play();
  lua("game:writeSave()");
  // The path contains the playthrough's id, so it changes as soon as the running game gets another
  // one.
  const auto stored = [&] {
    return Storage::folderOf("oxa", lua("return game.save.meta.playthroughId").text()) + "/m/seen.lua";
  };
  const std::string before = stored();
  const SyncSaveStore slots(SaveState::shared());
  ASSERT_TRUE(slots.keepApart(slots.list().at(0)));
  // What the mod stored lies under the old id and is put there only after the parting. Once the
  // game has saved, it must be found under the new id too.
  files.saves.put(before, "return {}");
  EXPECT_TRUE(lua("return game:writeSave()").isTrue()) << "nothing else is saved here";
  EXPECT_NE(stored(), before);
  EXPECT_TRUE(files.saves.info(stored()));
  EXPECT_EQ(slots.list().size(), 1u);
}

TEST_F(Services, AnOldTokenIsGoneBeforeModsSeeTheOptions) {
  files.saves.put("options.lua", R"(return { saveSync = { account = "me", deviceToken = "old-token" } })");
  play();
  EXPECT_THAT(*files.saves.read("options.lua"), testing::Not(HasSubstr("old-token")));
  EXPECT_THAT(files.saves.read("sync_auth.lua").valueOr(""), HasSubstr("old-token"));
}

TEST_F(Services, FriendsSeeTheTitleTheTownAndTheEndAndMayAskToJoin) {
  PresencePeer peer;
  // Both have to stand before boot(): the folder leads to the test's peer, and nullopt removes a
  // variable that may be set on this machine.
  const TempVariable runtime("XDG_RUNTIME_DIR", peer.folder()), wanted("OSTREVAN_NO_DISCORD", std::nullopt);
  Addresses::use({.presenceApplication = "4711"});
  lua("on('discord.join_requested', function(event) tell(event.kind, event.code) end)");
  boot();
  lua("game:returnToTitle()");
  peer.welcome();
  frames(1);
  lua("game:startNewGame({intro = false}) game.overworld:queueScript({{'warp', 'WISKET_TOWN', 5, 6, 'down'}})");
  EXPECT_TRUE(eventually([&] { return frames(1), lowerCase(peer.activities().back()).starts_with("wisket town|"); }));
  // The secret comes apart at its colons: "m" arrives as the kind and "ROOM" as the code.
  peer.askToJoin("join:m:ROOM");
  frames(1);
  EXPECT_EQ(told(), "m ROOM");
  shell.reset();
  EXPECT_EQ(peer.activities().front(), "Title screen|At the title screen");
  EXPECT_EQ(peer.activities().back(), "cleared");
}

}  // namespace
}  // namespace kirvane
