/*
 * Tests the link that shows the player's activity in a Discord client and takes join requests from
 * it. A local peer plays the client: the presence sends a greeting, waits for the welcome, then
 * subscribes and sends activities made from the game's events. Time is a plain number that moves
 * only through pass, which also runs one update, so retry, timeout and spacing rules are tested
 * exactly. Later tests cover broken connections, odd frames, join secrets, the settings that keep
 * the link off and the places where it looks for a client.
 */
#include "services/presence/DiscordPresence.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestGame.h"
#include "support/TestHost.h"
#include "support/peers/PresencePeer.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using JoinKind = DiscordPresence::JoinKind;

// Activities are compared as their two shown lines, joined by a bar.
const std::string AT_TITLE = "Title screen|At the title screen";

struct Presence : testing::Test {
  void pass(double seconds) {
    now += seconds;
    presence.update();
  }
  // The last pass reads the welcome and sends the first activity, so tests begin with the title
  // already shown.
  void connect() {
    presence.init(game, [this] { return isFree; });
    peer.welcome();
    pass(0);
  }
  void emit(const std::string& event, const std::string& payload) { game.events->emit(event, literal(payload)); }

  TempAddresses addresses{{.presenceApplication = "4711"}};
  // The driver variable must be unset, since even an empty value turns the presence off, while "0"
  // here leaves it on.
  TempVariable noDriver{"OSTREVAN_DRIVER", std::nullopt}, notOff{"OSTREVAN_NO_DISCORD", "0"};
  TestGame game{literal(R"({field = {townMap = {locations = {TOWN = {name = 'Wisket Town'}}}},
                            maps = {TOWN = {label = 'Town'}, LAB = {label = 'TobrinsLab2F'}},
                            kirvane = {PECKIT = {name = 'Peckit'}}})")};
  PresencePeer peer;
  // The first path does not exist and the second is too long for a Unix socket address, so each
  // connection must get past both to reach the peer.
  std::vector<std::string> endpoints{peer.path() + "-none", std::string(200, 'x'), peer.path()};
  double now = 100;
  bool isFree = true;
  // Declared last, so it is destroyed before the clock and the endpoints that its functions read.
  DiscordPresence presence{{[this] { return now; }, [this] { return endpoints; }}};
};

TEST_F(Presence, GreetsSubscribesShowsAndClears) {
  presence.init(game);
  // Just under the one second after which an unanswered greeting is given up.
  pass(0.9);
  ASSERT_EQ(peer.frames().size(), 1u) << "nothing follows before the client has answered";
  // The header is two little-endian 32-bit numbers, the opcode 0 and the length 0x1A, which is the
  // 26 bytes of the JSON text.
  EXPECT_EQ(PresencePeer::packed(peer.frames()[0]),
            std::string("\0\0\0\0\x1A\0\0\0", 8) + R"({"client_id":"4711","v":1})");
  peer.welcome();
  pass(5);
  presence.shutdown();
  const auto& frames = peer.frames();
  ASSERT_EQ(frames.size(), 5u);
  EXPECT_THAT(frames[1].payload, HasSubstr(R"({"cmd":"SUBSCRIBE","evt":"ACTIVITY_JOIN","nonce":")"));
  EXPECT_THAT(frames[2].payload, HasSubstr(R"("assets":{"large_image":"logo","large_text":"Quenvik Vardel"})"));
  // Arguments with the process id and no activity clear what is shown.
  EXPECT_THAT(frames[3].payload, HasSubstr(R"({"args":{"pid":)" + std::to_string(::getpid()) + "}"));
  EXPECT_EQ(PresencePeer::packed(frames[4]), PresencePeer::packed({PresencePeer::CLOSE, "{}"}));
  EXPECT_THAT(peer.activities(), ElementsAre(AT_TITLE, "cleared"));
  // Shutdown must also take its listeners off the game, whether or not an empty list remains.
  EXPECT_TRUE(game.events->listeners().find(std::string("map.entered")) == nullptr ||
              game.events->listeners().find(std::string("map.entered"))->empty());
}

TEST_F(Presence, FollowsTheGamesEvents) {
  connect();
  // A town map name goes before the label, so TOWN reads "Wisket Town". A label is split into
  // words, and an id without data has its underscores turned into spaces. The start menu changes
  // nothing, and a state with onNewGame is taken for the title screen.
  const std::tuple<const char*, const char*, std::string> story[] = {
      {"screen.pushed", "{state = {screenId = 'IntroMovie'}}", "Watching the intro|At the title screen"},
      {"map.entered", "{mapId = 'TOWN'}", "Wisket Town|Exploring the overworld"},
      {"screen.pushed", "{state = {screenId = 'StartMenu'}}", "Wisket Town|Exploring the overworld"},
      {"battle.started", "{kind = 'wild', species = 'PECKIT', level = 5}", "Battling wild Peckit Lv5|Wisket Town"},
      {"battle.started", "{kind = 'wild', species = 'MOD_MON'}", "Battling wild MOD MON|Wisket Town"},
      {"battle.started", "{kind = 'wild'}", "Wild battle|Wisket Town"},
      {"battle.started", "{kind = 'trainer', battle = {trainer = {name = 'TULM'}}}", "Battling TULM|Wisket Town"},
      {"battle.started", "{kind = 'trainer'}", "Trainer battle|Wisket Town"},
      {"battle.started", "{kind = 'link'}", "Link battle|Wisket Town"},
      {"battle.started", "{kind = 'safari'}", "In battle|Wisket Town"},
      {"battle.ended", "{}", "Wisket Town|Exploring the overworld"},
      {"map.entered", "{mapId = 'LAB'}", "Tobrins Lab2F|Exploring the overworld"},
      {"map.entered", "{mapId = 'MOD_CAVE'}", "MOD CAVE|Exploring the overworld"},
      {"screen.pushed", "{state = {onNewGame = print}}", AT_TITLE}};
  for (const auto& [event, payload, shown] : story) {
    emit(event, payload);
    // Two seconds is the least time between two activities, so each step can be sent at once.
    pass(2);
    EXPECT_EQ(peer.activities().back(), shown);
  }
}

TEST_F(Presence, SendsOnlyChangesAndTwoSecondsApart) {
  connect();
  emit("map.entered", "{mapId = 'LAB'}");
  // LAB is replaced before its turn comes, so only TOWN is sent at two seconds.
  emit("map.entered", "{mapId = 'TOWN'}");
  pass(1.5);
  EXPECT_EQ(peer.activities().size(), 1u);
  pass(0.5);
  emit("map.entered", "{mapId = 'LAB'}");
  // Back to what is already shown, so even a minute later nothing is sent.
  emit("map.entered", "{mapId = 'TOWN'}");
  pass(60);
  EXPECT_THAT(peer.activities(), ElementsAre(AT_TITLE, "Wisket Town|Exploring the overworld"));

  presence.setJoinCode("ROOM", JoinKind::tournament, 3, 16);
  pass(2);
  EXPECT_THAT(peer.frames().back().payload,
              HasSubstr(R"("party":{"id":"ostrevan-ROOM","size":[3,16]},"secrets":{"join":"join:t:ROOM"})"));
  presence.setJoinCode({});
  pass(2);
  EXPECT_THAT(peer.frames().back().payload, Not(HasSubstr("ROOM")));
}

TEST_F(Presence, LooksForAMissingClientEveryHalfMinuteAndSaysSoOnce) {
  const LogWatch log;
  // The list is emptied so that the tries at 0 and 30 seconds find no client.
  const auto all = std::exchange(endpoints, {});
  presence.init(game);
  pass(30);
  endpoints = all;
  pass(29);
  EXPECT_TRUE(peer.frames().empty());
  // The retry at 60 seconds sends the first greeting. It goes unanswered for a second, and the
  // half minute starts again from there.
  pass(1);
  pass(1);  // unanswered
  pass(30);
  // A close frame also leads to a new try after 30 seconds, which makes the third greeting.
  peer.send({PresencePeer::CLOSE, "{}"});
  pass(0);
  pass(30);
  EXPECT_EQ(peer.frames().size(), 3u);
  peer.welcome();
  pass(0);

  peer.hangUp();
  // This change comes while the link is broken and must be shown after the reconnection.
  emit("map.entered", "{mapId = 'TOWN'}");
  pass(2);
  pass(30);
  pass(1);
  pass(30);
  peer.welcome();
  pass(0);
  EXPECT_THAT(peer.activities(), ElementsAre(AT_TITLE, "Wisket Town|Exploring the overworld"));
  const auto absent = HasSubstr("unavailable (Discord not running)"), connected = HasSubstr("connected");
  // One line for each change between absent and connected; the retries in between log nothing.
  EXPECT_THAT(log.lines(), ElementsAre(absent, connected, absent, connected));
}

TEST_F(Presence, KeepsInStepWithFramesThatComeInPiecesAndLeavesAnOversizedOne) {
  connect();
  // An update after each byte makes the reader keep a partial header or payload until the rest
  // arrives.
  for (const char byte : PresencePeer::packed({PresencePeer::PING, "anybody?"})) {
    peer.sendBytes({&byte, 1});
    pass(0);
  }
  EXPECT_EQ(PresencePeer::packed(peer.frames().back()), PresencePeer::packed({PresencePeer::PONG, "anybody?"}));
  peer.send({PresencePeer::PING, std::string(65536, 'x')});
  pass(0);
  EXPECT_EQ(peer.frames().back().payload.size(), 65536u);
  // One byte over the 65536 that were still echoed above; the link is dropped, so the peer has
  // nobody left to welcome.
  peer.send({PresencePeer::PING, std::string(65537, 'x')});
  pass(0);
  EXPECT_THROW(peer.welcome(), std::runtime_error);
}

TEST_F(Presence, TakesARequestToJoinToModsAndToItsScreenOnceThePlayerIsFree) {
  std::string heard;
  game.events->on("discord.join_requested", Function([&](const Values& given) {
                    heard += Table(given[0]).get("kind"_n).text() + "/" + Table(given[0]).get("code"_n).text();
                    return Values{};
                  }));
  presence.registerJoinScreen(JoinKind::match, [&](Game&, auto& code) { heard += " match " + code; });
  presence.registerJoinScreen(JoinKind::tournament, [&](Game&, auto& code) { heard += " tournament " + code; });
  const auto answerTo = [&](const char* secret) {
    peer.askToJoin(secret);
    pass(0);
    // Takes the text and empties it, so each answer stands alone.
    return std::exchange(heard, "");
  };
  connect();
  // An unknown letter such as x still reaches mods but opens the match screen. Text without the
  // prefix is a whole match code, and so is "t:" when nothing follows it. An empty code is
  // ignored. Mods hear of the request before the screen opens.
  const std::pair<const char*, const char*> cases[] = {{"join:t:CUP", "t/CUP tournament CUP"},
                                                       {"join:x:ROOM", "x/ROOM match ROOM"},
                                                       {"ab:ROOM", "m/ab:ROOM match ab:ROOM"},
                                                       {"join:t:", "m/t: match t:"},
                                                       {"join:", ""}};
  for (const auto& [secret, expected] : cases) EXPECT_EQ(answerTo(secret), expected);
  emit("battle.started", "{}");
  EXPECT_EQ(answerTo("ROOM"), "");
  emit("battle.ended", "{}");
  // A request made during a scene waits up to five minutes: after 299 seconds it opens, after 301
  // it is dropped.
  for (const double seconds : {299, 301}) {
    isFree = false;  // a scene follows
    EXPECT_EQ(answerTo("LATER"), "");
    pass(seconds);
    isFree = true;
    pass(0);
    EXPECT_EQ(std::exchange(heard, ""), seconds < 300 ? "m/LATER match LATER" : "");
  }
  game.stack().push(literal("{stage = 'trade', net = {}}"));
  EXPECT_EQ(answerTo("ROOM"), "");
  game.stack().push(literal("{screenId = 'ManagerState'}"));
  EXPECT_EQ(answerTo("ROOM"), "") << "the trade goes on below";
  game.stack().clear();
  // The request was refused during the trade, not put off, so nothing opens once the stack is
  // clear.
  pass(0);
  EXPECT_EQ(heard, "");
}

TEST_F(Presence, StaysOffWhenItIsNotWanted) {
  // Being set is enough for the last two variables, even when empty or "0".
  for (const auto& [name, value] :
       {std::pair{"OSTREVAN_NO_DISCORD", "1"}, {"OSTREVAN_DRIVER", ""}, {"OSTREVAN_AUTOPILOT", "0"}}) {
    const TempVariable off(name, value);
    presence.init(game);
  }
  {
    const TempHost phone({.system = "Android"});
    presence.init(game);
  }
  Addresses::use({});
  presence.init(game);
  // Long enough for two retries, so a link that was merely waiting would show itself.
  pass(60);
  EXPECT_TRUE(peer.frames().empty());
}

TEST_F(Presence, TellsNothingToAnotherUsersSocket) {
  constexpr uid_t NOBODY = 65534;
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  PresencePeer stranger;
  stranger.listenAs(NOBODY);
  endpoints.insert(endpoints.begin(), stranger.path());
  presence.init(game);
  EXPECT_TRUE(stranger.frames().empty());
  // The stranger's socket comes first in the list, yet the greeting goes to the player's own in
  // the same attempt.
  EXPECT_EQ(peer.frames().size(), 1u);
}

TEST_F(Presence, WaitsForNoAnswerOnThePipeOfWindows) {
  const TempHost windows({.system = "Windows"});
  EXPECT_EQ(PresenceLink::endpoints().at(9), R"(\\.\pipe\discord-ipc-9)");
  TempFolder folder;
  folder.put("pipe", "");
  // A plain file takes the place of the pipe. It cannot answer, so the activity must be written
  // without waiting for a welcome.
  endpoints = {folder.pathOf("pipe")};
  presence.init(game);
  EXPECT_THAT(*folder.read("pipe"), HasSubstr("At the title screen"));
}

TEST(PresenceLink, TriesEveryPlaceWithOneNumberBeforeTheNext) {
  // The first two name one folder, with and without the final slash, and must count once. The
  // empty and the unset variable add none.
  const TempVariable runtime("XDG_RUNTIME_DIR", "/run/me/"), same("TMPDIR", "/run/me"), empty("TMP", ""),
      unset("TEMP", std::nullopt);
  const auto paths = PresenceLink::endpoints();
  // Twelve places times ten numbers: paths[11] is the last place for number 0 and paths[12] the
  // first for number 1.
  ASSERT_EQ(paths.size(), 120u);
  EXPECT_EQ(paths[0], "/run/me/discord-ipc-0");
  EXPECT_EQ(paths[11], "/tmp/snap.discord-canary/discord-ipc-0");
  EXPECT_EQ(paths[12], "/run/me/discord-ipc-1");
}

}  // namespace
}  // namespace kirvane
