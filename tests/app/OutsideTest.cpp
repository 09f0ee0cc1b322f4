// The real program and the world outside it, all on this machine.
#include <gmock/gmock.h>

#include <future>

#include "app/Home.h"
#include "base/text/SaveSerializer.h"
#include "support/SampleReport.h"
#include "support/Settle.h"
#include "support/peers/KeyringPeer.h"
#include "support/peers/PresencePeer.h"
#include "support/peers/SyncPeer.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Choice = SyncEngine::Choice;

// For drivers. A pass has ended when the options say that there was one.
const std::string VERBS = R"(
  local function holds(path, pattern)
    local file = io.open(path)
    local text = file and file:read('*a') or ''
    if file then file:close() end
    return text:find(pattern)
  end
  local function await(path, pattern) repeat coroutine.yield() until holds('under-test/' .. path, pattern) end
  local function awaitPass() await('options.lua', 'lastSyncAt = [1-9]') end
  local function continue() game:makeTitleState().onContinue() print('money ' .. game.save.money) end
  local function save(money)
    -- No frames in the meantime: a quick build would draw five minutes' worth of them, after which a pass begins by itself.
    while os.time() <= (game.save.meta and game.save.meta.savedAt or 0) do end
    game.save.money = money
    assert(game:writeSave())
  end
  game.draw = function() end
)";

// The script is put behind the verbs in the same function, so it can call their locals. They also
// replace the game's draw with an empty function. Each run has to end with 0 and must never print
// the start of a token, whatever else the test wants of it.
std::string played(Home& home, const std::string& script, const Home::Variables& variables) {
  const ProcessEnd end = home.drive(VERBS + script, variables, {"--speed", "10"});
  EXPECT_EQ(end.status, 0) << end.output;
  EXPECT_THAT(end.output, Not(HasSubstr(SyncPeer::TOKEN_START)));
  return end.output;
}

// The game runs in a process of its own. Between its runs the test does what the launcher's dialog does.
struct Computer {
  explicit Computer(SyncPeer& service) : service(service) {}

  // Builds a new engine on every call, because the game may have changed the files since the last
  // one. The old engine is destroyed, so a reference from an earlier call must not be used any
  // more.
  SyncEngine& dialog() {
    saves.reset();
    return engine.emplace(SyncStorage(saves, std::make_shared<DiskFiles>(home.saves)), SyncClient(service.url()),
                          [] { return 0; });
  }
  // The caller starts the work through dialog(), and arguments are evaluated before the body, so
  // the engine settled here is the one that was just made. A step that could not be started fails
  // at once in must().
  std::string after(const Result<void>& started) {
    must(started);
    settle(*engine);
    return engine->status();
  }
  std::string choose(Choice choice) {
    // The first pass only serves to find the conflict. If there is none, at(0) throws, so a test
    // cannot go on without one.
    after(dialog().syncNow());
    return after(engine->resolveConflict(engine->conflicts().at(0).key(), choice));
  }
  std::string play(const std::string& script) {
    SyncState state = dialog().state();
    // awaitPass() waits for a time that begins with a digit other than 0. Were the time of an
    // earlier pass left here, it would return at once, before the run's own pass.
    state.lastSyncAt = 0;
    must(SyncStorage(saves, nullptr).save(state));
    return played(home, script,
                  {{"OSTREVAN_SYNC_URL", service.url()}, {"OSTREVAN_TRUST_CERT", service.http().certificateFile()}});
  }
  std::vector<int> moneyAfterAPass() {
    // A pass comes first, so the list shows what the device holds once it has heard from the
    // service. There is one number for each save, so it also tells whether a copy was kept or
    // lost.
    EXPECT_EQ(after(dialog().syncNow()), "Ready");
    std::vector<int> money;
    for (const SyncSaveEntry& entry : SyncSaveStore(saves).list())
      money.push_back(SaveSerializer::decode(entry.blob)->get("money"_n).integer());
    return money;
  }

  SyncPeer& service;
  Home home;
  // It points into the home, so it has to stay declared after it. The engine comes last and is
  // destroyed first, before the saves it works on.
  SaveState saves{&home.saves};
  std::optional<SyncEngine> engine;
};

TEST(Outside, TwoDevicesPlayOneGameAndLoseNothing) {
  SyncPeer service(HttpPeer::Speaks::https);
  // This makes the test's own process trust the service. The game's processes are told separately,
  // through their environment.
  const TempAddresses addresses({.trustedCertificate = service.http().certificateFile()});
  Computer desk(service), laptop(service);
  desk.after(desk.dialog().createAccount("Desk"));
  // The codes are read from the desk's engine, so its account has to be made first and that engine
  // must still be the current one.
  laptop.after(laptop.dialog().linkDevice(desk.engine->codes()->code1, desk.engine->codes()->code2, "Laptop"));
  desk.play("game:startNewGame({intro = false}) save(1) awaitPass()");
  // The line break in the expected text keeps "money 1" from matching 10 or 11.
  EXPECT_THAT(laptop.play("game:focus(true) awaitPass() continue()"), HasSubstr("money 1\n"));

  // The desk waits until its save has gone up, the laptop does not wait for a pass. Both went on
  // from the same progress, so the laptop's next pass meets a conflict.
  const auto bothPlay = [&](int money) {
    desk.play("continue() save(" + std::to_string(money) + ") awaitPass()");
    laptop.play("continue() save(" + std::to_string(money + 1) + ")");
  };
  // Local and remote are seen from the laptop. With 10 the desk saves 10 and the laptop 11, and
  // local keeps 11. With 20 they save 20 and 21, and remote keeps 20.
  for (const auto& [choice, money, kept] : {std::tuple{Choice::local, 10, 11}, {Choice::remote, 20, 20}}) {
    bothPlay(money);
    laptop.choose(choice);
    // The laptop passes first, so that its choice is with the service before the desk asks for it.
    // A single number means that no second copy has remained.
    for (Computer* computer : {&laptop, &desk}) EXPECT_THAT(computer->moneyAfterAPass(), ElementsAre(kept));
  }
  bothPlay(30);
  // A game stays open on the laptop while the conflict is settled there. It has no sync origin,
  // loads 31, reports through the file "open" and saves 32 only after it is told that the choice
  // was made.
  auto openBeside = std::async(std::launch::async, [&] {
    return played(laptop.home, "continue() io.open('under-test/open', 'w'):close() await('chosen', 'yes') save(32)",
                  {});
  });
  EXPECT_TRUE(eventually([&] { return laptop.home.saves.info("open").has_value(); }));
  // The upload breaks off in the middle of the choice. The choice is not made again afterwards, so
  // the passes at the end have to complete it.
  service.tamper("PUT", "/sync/save", [](auto&, auto& reply) { reply.fault = HttpPeer::Fault::breaksOff; });
  EXPECT_THAT(laptop.choose(Choice::both), HasSubstr("Sync failed"));
  service.tamper("PUT", "/sync/save", nullptr);
  // Written after the failed attempt, so the open game saves on top of a choice that is only half
  // carried out.
  must(laptop.home.saves.write("chosen", "yes"));
  EXPECT_THAT(openBeside.get(), HasSubstr("money 31\n"));
  for (Computer* computer : {&laptop, &desk}) {
    // The desk's 30 and the laptop's progress both survive. The latter is 32 and not 31, since the
    // open game went on with it.
    EXPECT_THAT(computer->moneyAfterAPass(), testing::UnorderedElementsAre(30, 32));
    for (const char* file : {"options.lua", "options.lua.bak", "quenvik-client.log"})
      EXPECT_THAT(*computer->home.saves.read(file), Not(HasSubstr(SyncPeer::TOKEN_START)));
  }
}

TEST(Outside, AServiceThatStallsHoldsUpNeitherFramesNorTheEnd) {
  SyncPeer service;
  const TempAddresses addresses;
  Computer computer(service);
  computer.after(computer.dialog().createAccount("Desk"));
  // The note is written when the request arrives, so the script starts and saves its game while
  // the answer is outstanding. The run must still end with 0, which played() checks.
  service.tamper("GET", "/sync/state", [&](auto&, auto& reply) {
    reply.fault = HttpPeer::Fault::stalls;
    must(computer.home.saves.write("asked", "yes"));
  });
  computer.play("game:focus(true) await('asked', 'yes') game:startNewGame({intro = false}) save(5)");
  // play() had set this to 0, and it stays so because the stalled pass never finished.
  EXPECT_EQ(computer.dialog().state().lastSyncAt, 0);
}

TEST(Outside, TheCredentialMovesIntoTheKeyringAndIsFoundThereAgain) {
  const KeyringPeer keyring;
  SyncPeer service;
  const TempAddresses addresses;
  Computer computer(service);
  computer.after(computer.dialog().createAccount("Desk"));
  const Home::Variables noOrigin{{"DBUS_SESSION_BUS_ADDRESS", keyring.busAddress()}};
  played(computer.home, "", noOrigin);
  // If the file were gone already, the next run could not show that it is the one that moves the
  // credential.
  ASSERT_TRUE(computer.home.saves.info("sync_auth.lua")) << "nobody asks the keyring without a sync origin";

  Home::Variables variables = noOrigin;
  variables["OSTREVAN_SYNC_URL"] = service.url();
  played(computer.home, "", variables);
  // Searches for part of the name, so a backup or a temporary copy of the file would be found as
  // well.
  EXPECT_THAT(computer.home.saves.list(""), Not(testing::Contains(HasSubstr("sync_auth"))));
  // The file is gone by now, so a pass can succeed only with the credential from the keyring. The
  // one save at the service proves that it did.
  played(computer.home, "game:startNewGame({intro = false}) save(1) awaitPass()", variables);
  EXPECT_EQ(service.saves().size(), 1u);
}

TEST(Outside, AReportOfAnEarlierRunArrivesOnce) {
  HttpPeer endpoint(HttpPeer::Speaks::https);
  endpoint.answer(DIAGNOSTICS_PATH, acknowledge);
  Home home;
  must(home.saves.createFolder("diagnostics"));
  // The record has the present time and is marked as unsent, as if an earlier run had ended before
  // it could deliver it.
  must(home.saves.write("diagnostics/client-queue-v1.json", R"({"schema_version":1,"records":[{"created":)" +
                                                                std::to_string(wallClockSeconds()) +
                                                                R"(,"sent":false,"payload":)" + SAMPLE_REPORT + "}]}"));
  // The first run waits until the record is marked as sent. The second finds that mark at once,
  // and the 600 further frames give it time to send the report again if it were going to.
  for (int run = 0; run < 2; run++)
    played(home, R"(await('diagnostics/client-queue-v1.json', '"sent":true') for _ = 1, 600 do coroutine.yield() end)",
           {{"OSTREVAN_DIAGNOSTICS_URL", endpoint.url(DIAGNOSTICS_PATH)},
            {"OSTREVAN_TRUST_CERT", endpoint.certificateFile()}});
  // An assertion and not an expectation, because the next line reads the first request.
  ASSERT_EQ(endpoint.requests().size(), 1u);
  EXPECT_EQ(endpoint.requests()[0].body, SAMPLE_REPORT);
}

TEST(Outside, AFriendsRequestToJoinReachesAnInstalledMod) {
  Home home;
  must(home.saves.createFolder("mods/m"));
  must(
      home.saves.write("mods/m/manifest.json", R"({"id": "m", "name": "M", "entry": "main.lua", "version": "1.0.0"})"));
  // The request waits until the player stands in a game that he may leave. It begins once the title was shown.
  must(home.saves.write("mods/m/main.lua", R"(local mod, begun = ...
    mod.hooks:wrap('core.update', function(next, game)
      next()
      if not begun and mod:info('begin') then begun = true game:startNewGame({intro = false}) end
    end)
    mod.events:on('discord.join_requested', function(event) mod.log:info('joins ' .. event.kind .. ' ' .. event.code) end))"));
  PresencePeer peer;
  // The game is closed as soon as it prints the mod's words, so the run ends by itself once the
  // request has arrived. Until then the test plays the other side of the connection.
  auto run = std::async(std::launch::async, [&] {
    return home.closeAfter("joins t ROOM", {{"OSTREVAN_DISCORD_APP_ID", "4711"}, {"XDG_RUNTIME_DIR", peer.folder()}},
                           {"--game=oxa"});
  });
  // The peer may welcome the game only after the game has spoken first.
  ASSERT_TRUE(eventually([&] { return !peer.frames().empty(); }));
  peer.welcome();
  peer.askToJoin("join:t:ROOM");
  // The title has to be shown as an activity before the mod may begin a game. Otherwise the first
  // activity could already be another one.
  EXPECT_TRUE(eventually([&] { return !peer.activities().empty(); }));
  // The mod looks for this file on each update and starts the new game when it appears. Only then
  // can the waiting request "join:t:ROOM" be passed on, as kind "t" and code "ROOM".
  must(home.saves.write("mods/m/begin", ""));
  const ProcessEnd end = run.get();
  EXPECT_EQ(end.status, 0);
  EXPECT_THAT(end.output, HasSubstr("joins t ROOM"));
  // With two or more, the first and the last activity are different entries, so both checks below
  // say something of their own.
  ASSERT_GE(peer.activities().size(), 2u);
  EXPECT_THAT(peer.activities().front(), HasSubstr("|At the title screen"));
  EXPECT_EQ(peer.activities().back(), "cleared");
}

TEST(Outside, TheDiagnosticsLogTellsOfAResumeAndTheTlsLibraryIsLoaded) {
  Home home;
  // Has to be there before the game starts, and its content does not matter to the test.
  must(home.saves.write("switch-debug.txt", ""));
  // The list of mapped files names the libraries that the process has loaded. holds() takes its
  // path as it is, while await() looks in the game's data folder. The log is awaited because the
  // line may be written some frames after the game becomes visible.
  played(
      home,
      "assert(holds('/proc/self/maps', 'libdrevtls')) game:visible(true) await('switch.log', 'lifecycle event=resume')",
      {});
}

}  // namespace
}  // namespace kirvane
