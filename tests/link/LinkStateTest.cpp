/*
 * Drives one real game's link screen by button presses while the test plays the other end, and
 * checks which stage is reached, what goes out over the link and how the screen ends. The far end
 * is a Session over a loopback pair or a direct connection, or a TcpPeer that answers as the
 * relay. A trade runs through hello, party, pick and confirm, and the tests break it off at each
 * of these points. The fixture's party, save counter and collected reasons last for a whole test,
 * so cases that run in a loop build on what the case before left.
 */
#include "link/screens/LinkState.h"

#include "base/text/Join.h"
#include "host/net/Endpoint.h"
#include "link/GameLink.h"
#include "link/Machine.h"
#include "link/Protocol.h"
#include "mods/loader/Loader.h"
#include "save/OptionsFile.h"
#include "services/presence/DiscordPresence.h"
#include "support/Lua.h"
#include "support/TestHost.h"
#include "support/WidgetTest.h"
#include "support/peers/PresencePeer.h"
#include "support/peers/TcpPeer.h"

namespace kirvane {
namespace {

// What one end sends arrives, but what this end knows of it is for the test to say: the first now, and each other one
// an update later.
class Hearsay : public LinkTransport {
 public:
  using Known = std::deque<State>;
  // The states are held by reference, so a test can replace or extend them while the screen
  // already owns this transport. Pairing is set here because a state is otherwise taken over only
  // at the first update.
  Hearsay(std::unique_ptr<LinkTransport> carrier, Known& known) : carrier_(std::move(carrier)), known_(known) {
    state_.paired = true;
  }
  // The last state is kept and holds from then on. With two states queued, the first update yields
  // the first and drops it, the second yields the other, and later ones repeat that. The queue
  // must not be empty, since front() is read unconditionally.
  void update() override {
    state_ = known_.front();
    if (known_.size() > 1) known_.pop_front();
  }
  std::vector<Value> poll() override { return carrier_->poll(); }
  void send(const Table& message) override { carrier_->send(message); }
  void close() override { carrier_->close(); }

 private:
  std::unique_ptr<LinkTransport> carrier_;
  Known& known_;
};

// The screen of one game, with the test as the other.
class LinkScreen : public WidgetTest {
 public:
  static void TearDownTestSuite() { collectBattles(); }

 protected:
  // The built-in content is merged into the game's own data in place, so the returned table can be
  // dropped.
  LinkScreen() {
    withBuiltIns(game.data());
    game.save().set("party"_n, partyOf(game.data(), {"KINDLET", "NIBBIN", "SPRIGGROVE"}));
    // Reasons are strung together without a separator, so a link that ended twice would show up in
    // ending() as "errorbye", for example.
    game.events->on("link.ended", game.lua("return function(ended) reasons = (reasons or '') .. ended.reason end"));
    // An empty table serves as the bottom screen. An open link screen therefore makes a count of
    // 2, and a count of 1 means that nothing is left above it.
    game.stack().push(Table::make());
  }
  // The screens must go before the members do: a link screen may own a Hearsay that refers to
  // known, and leaving can still read from it. The game belongs to the base class and would
  // outlive known.
  ~LinkScreen() override { game.stack().clear(); }

  // Empty when the top screen has no stage, such as a text box or the bottom table. That is why
  // reaches("") waits for the link screen to be gone.
  std::string stage() { return top().get("stage"_n).text(); }
  void open() { game.stack().push(Held<LinkState>::make(game)); }
  void say(const std::string& source) { say(literal(source)); }
  // One step of the game follows, so the screen has had its chance to react when this returns.
  void say(const Table& message) {
    peer->send(message);
    peer->update();
    game.step();
  }
  // Starts from this game's own hello, so both ends agree in everything but the name. The changes
  // are written as fields of a Lua table, such as "generation = 2", and overwrite single values to
  // make the ends differ.
  Hello hello(const std::string& changes = "") {
    Hello made = Handshake::hello(game, {});
    for (const auto& [key, value] : literal("{name = 'BEA', " + changes + "}").entries()) made.set(key, value);
    return made;
  }
  PartyMessage offer(std::initializer_list<const char*> species) {
    return PartyMessage::of(Protocol::packParty(partyOf(game.data(), species)));
  }
  // Polling empties the queue, so a call tells only what came since the last one. A test that
  // wants to see "pick confirm" must have drained the greeting first, as beginTrade does.
  std::string heard() {
    peer->update();
    return joinedBy(" ", peer->poll(), std::mem_fn(&LinkMessage::type));
  }
  // Moves both ends on between checks. Tests that talk through a bare relay have no peer, hence
  // the check for one.
  bool until(const std::function<bool()>& holds) {
    return eventually([&] {
      if (peer) peer->update();
      game.step();
      return holds();
    });
  }
  bool reaches(const std::string& wanted) {
    return until([&] { return stage() == wanted; });
  }

  // Replaces the peer of an earlier case, so it can be called in a loop. The queue in known is
  // left as it is; a test that needs other states sets them itself.
  void adopt(const std::string& mode, const Table& greeting) {
    auto [near, far] = Net::loopbackPair();
    peer.emplace(std::move(far), LinkRole::guest);
    LinkState::newFromSession(game, std::make_unique<Hearsay>(std::move(near), known), mode, LinkRole::host);
    say(greeting);
  }
  void beginTrade() {
    adopt("trade", hello());
    say(offer({"PECKIT", "COBBIN"}));
    // A failed ASSERT returns from this helper only; the calling test goes on.
    ASSERT_EQ(heard(), "hello farewell party");
  }
  // Only the two YES are missing.
  void bringTradeToItsQuestion(bool saysBye = false) {
    // States, save counter and party are put back first, so that each pass of a loop starts alike.
    // Both ends then pick their first KIRVANE, and a completed trade turns "KINDLET NIBBIN" into
    // "PECKIT NIBBIN".
    known = {{.paired = true, .delivered = true}};
    game.savesWritten = 0;
    game.save().set("party"_n, partyOf(game.data(), {"KINDLET", "NIBBIN"}));
    beginTrade();
    if (saysBye) say("{type = 'farewell'}");
    press("ArA");
    say("{type = 'pick', index = 1}");
  }
  void hostDirectly() {
    // Port 0 lets the system choose a free port. The peer reads the real one from the address the
    // screen offers.
    const TempVariable anyPort("OSTREVAN_LINK_PORT", "0");
    open();
    press("AA");
    const int port = Endpoint::parse(top().table("net"_n).get("address"_n).text(), 0).port;
    peer.emplace(std::move(*Net::join("127.0.0.1:" + std::to_string(port))), LinkRole::guest);
    ASSERT_TRUE(reaches("modeSelect"));
  }

  // What is left once the screen has gone: its reason, and the words of its box.
  std::string ending() {
    // Call it once the screen has been popped or has ended itself. It takes the stack back to the
    // bottom table and clears the reasons, which makes the next case start afresh. Without a text
    // box the result ends in a blank, as in "bye: ".
    EXPECT_FALSE(GameLink(game).isSet());
    const std::string words = wordsOnTop(game);
    EXPECT_EQ(game.stack().count(), words.empty() ? 1 : 2);
    while (game.stack().count() > 1) game.stack().pop();
    return game.lua("local all = reasons reasons = nil return all").text() + ": " + words;
  }
  std::string team() { return game.lua("local p = game.save.party return p[1].species .. ' ' .. p[2].species").text(); }

  Hearsay::Known known{{.paired = true, .delivered = true}};
  std::optional<Session> peer;
};

TEST_F(LinkScreen, ItsMenusLeadOnAndBack) {
  const TempVariable noRelay("OSTREVAN_RELAY_ADDR", "");
  // Up from the first entry wraps to the third, and B out of a submenu returns to the entry that
  // opened it: "dAB" ends on 2.
  const std::tuple<const char*, const char*, int> cases[] = {{"u", "menu", 3},         {"AuB", "menu", 1},
                                                             {"dAB", "menu", 2},       {"AdA", "addrEntry", 1},
                                                             {"dAdA", "codeEntry", 1}, {"dAdAB", "onlineMenu", 2}};
  for (const auto& [buttons, reached, index] : cases) {
    open();
    press(buttons);
    EXPECT_EQ(std::pair(stage(), top().get("index"_n).integer()), std::pair(std::string(reached), index)) << buttons;
    EXPECT_TRUE(GameLink(game).holdsSpeed());
    game.stack().pop();
    EXPECT_EQ(ending(), "error: ");
  }
  open();
  // B at the address entry ends the screen with "bye", whereas at the code entry it only steps
  // back to the online menu.
  press("AdAB");
  EXPECT_EQ(ending(), "bye: ");
  open();
  press("dAA");
  // Gives the text box time to print before its visible text is read.
  game.step(300);
  EXPECT_EQ(game.lua("return table.concat(game.stack:top():visibleText(), '|')").text(),
            "Link error:|can't reach relay ");
  EXPECT_EQ(ending(), "error: Link error: can't reach relay :7778 (no address)");
  LinkState::newJoinOnline(game, "ABC234");
  EXPECT_EQ(ending(), "error: Link error: can't reach relay :7778 (no address)");
  open();
  press("uA");
  EXPECT_TRUE(GameLink(game).linkSession() && game.lua("return not reasons and #game.stack.states == 2").isTrue());
}

TEST_F(LinkScreen, CallsTheCodeThatWasEnteredAndTellsTheRelaysRefusal) {
  TcpPeer relay;
  const TempVariable address("OSTREVAN_RELAY_ADDR", relay.address());
  open();
  // The code starts as 222222. Up turns the first character into 3, right moves on, and down takes
  // the second from 2 round to Z, which gives 3Z2222.
  press("dAdAurdA.");
  EXPECT_TRUE(eventually([&] { return relay.read() == "{\"code\":\"3Z2222\",\"type\":\"join\"}\n"; }));
  // The unknown message in front must be passed over without hiding the refusal behind it.
  relay.write("{\"type\":\"junk\"}\n{\"type\":\"join_error\",\"reason\":\"expired\"}\n");
  ASSERT_TRUE(reaches(""));
  EXPECT_EQ(ending(), "error: Link error: That code has expired.");
}

TEST_F(LinkScreen, FriendsSeeTheCodeWhileTheRoomIsOpenAndMayInviteInTurn) {
  TcpPeer relay;
  PresencePeer client;
  const TempAddresses addresses{{.presenceApplication = "4711"}};
  const TempVariable address("OSTREVAN_RELAY_ADDR", relay.address()), folder("XDG_RUNTIME_DIR", client.folder());
  const TempVariable noDriver("OSTREVAN_DRIVER", std::nullopt), notOff("OSTREVAN_NO_DISCORD", "0");
  DiscordPresence& presence = DiscordPresence::shared();
  // Looks at the last frame alone, so it turns false again once a newer one no longer carries the
  // invitation.
  const auto offered = [&] {
    return presence.update(), client.frames().back().payload.find("join:m:K7QZ2M") != std::string::npos;
  };
  LinkState::provide();
  presence.init(game);
  open();
  press("dAA");
  relay.write("{\"type\":\"hosted\",\"code\":\"K7QZ2M\"}\n");
  EXPECT_TRUE(until([&] { return top().table("net"_n).get("code"_n).truthy(); }));
  client.welcome();
  EXPECT_TRUE(until(offered));
  game.stack().pop();
  EXPECT_TRUE(until(std::not_fn(offered)));

  for (const auto& [secret, reached] : {std::pair{"m:ABC234", "onlineJoining"}, {"t:ABC234", "registering"}}) {
    presence.handleJoinRequest(secret);
    // Asking twice must not open a second screen: the count stays at 2, the bottom table and one
    // link screen.
    presence.handleJoinRequest(secret);
    EXPECT_EQ(std::pair(stage(), game.stack().count()), std::pair(std::string(reached), 2));
    game.stack().pop();
  }
  // The shared presence was given this test's game by init, so it is shut down while that game
  // still exists.
  presence.shutdown();
}

TEST_F(LinkScreen, IsOutOfSightUnderABattleThatIsFoughtOverTheMap) {
  // The bottom table is 1, the link screen 2 and the battle 3. Over the world drawing starts at 1,
  // on white at the battle itself.
  for (const auto& [background, lowestSeen] : {std::pair{"world", 1}, {"white", 3}}) {
    game.options().set("battleBg"_n, background);
    adopt("battle", hello());
    say(offer({"PECKIT"}));
    ASSERT_TRUE(top().get("isBattle"_n).truthy());
    EXPECT_EQ(game.stack().visibleBase(), lowestSeen);
    game.stack().pop();
    game.step();
    EXPECT_EQ(ending(), "bye: ");
  }
}

TEST_F(LinkScreen, AHostWaitsTwoSecondsForAHelloAndThenTakesItsGuestForAnOldOne) {
  hostDirectly();
  press("dA");
  // The peer never greets. Two seconds are 120 steps at 60 a second: 115 and the few that press
  // takes stay below that, and 10 more go past it.
  game.step(115);
  EXPECT_EQ(stage(), "waitHello");
  game.step(10);
  EXPECT_EQ(stage() + " " + top().get("verdict"_n).text(), "battleOptions vanilla_peer");
  press("lA");
  PartyMessage party;
  // take() removes the message it returns, so it is kept in party for the checks below.
  ASSERT_TRUE(until([&] { return !(party = PartyMessage(peer->take("party"))).absent(); }));
  EXPECT_EQ(std::pair(party.forceLevel(), party.ruleset()),
            std::pair(std::optional(100), std::optional<std::string>("gen1_faithful")));
  EXPECT_GE(party.seed(), 1);

  peer->send(PartyMessage::of(Table::make()));
  ASSERT_TRUE(reaches(""));
  EXPECT_THAT(ending(), testing::StartsWith("error: "));
  EXPECT_TRUE(until([&] { return !peer->take("bye").absent(); }));
}

TEST_F(LinkScreen, ATradeIsSavedBeforeItsFilmAndAgainAfterTheEvolution) {
  // The second pass begins with the evolved COBBARD in slot 2 and trades that one away.
  for (const bool writesSucceed : {true, false}) {
    game.writesSucceed = true;
    game.savesWritten = 0;
    beginTrade();
    press("rddA");
    EXPECT_EQ(game.lua("return game.stack:top().mon.species").text(), "COBBIN");
    EXPECT_TRUE(GameLink(game).linkNet());
    game.stack().pop();
    press("ldAdBArA");  // B closes only the row, under which the cursor stays
    EXPECT_FALSE(GameLink(game).linkNet());
    say("{type = 'pick', index = 2}");
    press("A");
    EXPECT_EQ(heard(), "pick confirm");
    EXPECT_EQ(game.savesWritten, 1);
    // Writing fails only from here on, after the save that precedes the YES. The counter still
    // rises to 2 and 3, since it counts attempts.
    game.writesSucceed = writesSucceed;
    say("{type = 'confirm', ok = true}");
    EXPECT_EQ(heard(), "");  // a "bye" would call it off
    EXPECT_EQ(std::pair(team(), game.savesWritten), std::pair(std::string("KINDLET COBBIN"), 2));
    EXPECT_EQ(top().get("enemyName"_n).text(), "BEA");

    told();
    // B is pressed all through the film, and the evolution still takes place.
    ASSERT_TRUE(game.stepUntil([&] { return press("B"), hear(0.1), game.savesWritten == 3; }, 5000));
    EXPECT_EQ(team(), "KINDLET COBBARD");
    EXPECT_EQ(ending(), writesSucceed ? "done: " : "done: The game could not be saved!");
  }
}

TEST_F(LinkScreen, ATradeThatIsNotCompletedChangesNothing) {
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[&] {
         press("B");
         EXPECT_EQ(heard(), "bye");
       },
       "error: The trade was cancelled."},
      {[&] { say("{type = 'bye'}"); }, "error: The trade was cancelled."},
      {[&] { say("{type = 'pick', index = 3}"); },
       "error: The trade stopped: the other game picked a KIRVANE that isn't there."},
      {[&] {
         for (int i = 0; i < 5000; i++) peer->send(LinkMessage::make("noise"));
         game.step();
       },
       "error: Link error: The other side sent bad data."}};
  for (const auto& [happens, told] : cases) {
    beginTrade();
    happens();
    EXPECT_EQ(ending(), told);
    EXPECT_EQ(std::pair(team(), game.savesWritten), std::pair(std::string("KINDLET NIBBIN"), 0));
  }
}

TEST_F(LinkScreen, AfterAYesToATradeNoButtonDoesAnything) {
  bringTradeToItsQuestion();
  // The first A is the YES; the three presses after it must send nothing more.
  press("ABAB");
  EXPECT_EQ(heard(), "pick confirm");
  say("{type = 'confirm', ok = true}");
  EXPECT_EQ(std::pair(team(), game.savesWritten), std::pair(std::string("PECKIT NIBBIN"), 2));
}

TEST_F(LinkScreen, WhoseGameCannotBeSavedSaysNoYesToATrade) {
  bringTradeToItsQuestion();
  // The save that comes before the YES fails, so a "bye" goes out in place of the "confirm".
  game.writesSucceed = false;
  press("A");
  EXPECT_EQ(heard(), "pick bye");
  EXPECT_EQ(ending(), "error: The trade stopped: this game can't be saved.");
  EXPECT_EQ(team(), "KINDLET NIBBIN");
}

// A soft reset, after a YES of one's own.
TEST_F(LinkScreen, WhoLeavesTradesAllTheSameWhereTheOtherMayHaveTraded) {
  const std::string yes = "{type = 'confirm', ok = true}", farewell = "{type = 'bye'}";
  // The transport cannot tell whether its words arrived, which differs from knowing that they did
  // not.
  const std::optional<bool> untold;
  // saysBye means that the other end has sent a "farewell" message earlier on. heardBefore arrives
  // ahead of this game's YES, heardAsHeLeaves only while the screen is being left. The two
  // delivered values are what is known of this game's YES before and during the leaving.
  struct Case {
    bool saysBye;
    std::string heardBefore, heardAsHeLeaves;
    std::optional<bool> delivered, deliveredThen;
    bool linkLives, trades;
  };
  // The first two rows differ in what becomes of a YES not yet delivered: if it arrives after all,
  // the trade is made; if the link dies first, it is not. In the last two rows delivery stays
  // unknown, and a "bye" from the other end decides for the trade, a dead link against it.
  const Case cases[] = {
      {true, yes, "", false, true, true, true},          {true, yes, "", false, false, false, false},
      {true, "", yes, true, true, true, false},  // he waits for what never comes
      {true, "", yes, untold, untold, true, false},      {false, "", yes, untold, untold, true, true},
      {true, yes, farewell, untold, untold, true, true}, {true, yes, "", untold, untold, false, false}};
  for (const Case& each : cases) {
    SCOPED_TRACE(&each - cases);
    bringTradeToItsQuestion(each.saysBye);
    if (!each.heardBefore.empty()) say(each.heardBefore);
    known = {{.paired = true, .delivered = each.delivered}};
    press("A");
    // Unlike say(), this runs no step of the game, so the screen first meets the message while it
    // is leaving.
    if (!each.heardAsHeLeaves.empty()) peer->send(literal(each.heardAsHeLeaves));
    // Added behind the state in force, so the first update on leaving still sees the old one and
    // the next sees this.
    known.push_back({.paired = true, .closed = !each.linkLives, .delivered = each.deliveredThen});
    game.stack().pop();
    // One save was made before the YES; the second is that of the completed trade.
    EXPECT_EQ(std::pair(team(), game.savesWritten),
              each.trades ? std::pair(std::string("PECKIT NIBBIN"), 2) : std::pair(std::string("KINDLET NIBBIN"), 1));
    EXPECT_EQ(ending(), "error: ");
  }
}

TEST_F(LinkScreen, WhoLeavesBeforeTheFilmMissesNoEvolution) {
  beginTrade();
  say("{type = 'farewell'}");
  known = {{.paired = true, .delivered = false}};
  press("ArA");
  say("{type = 'pick', index = 2}");
  press("A");
  // Delivery of this game's YES is never confirmed here, yet the trade is done after the second
  // "confirm".
  for (int i = 0; i < 2; i++) say("{type = 'confirm', ok = true}");
  EXPECT_EQ(std::pair(team(), game.savesWritten), std::pair(std::string("COBBIN NIBBIN"), 2));
  // The screen goes before the film has played, so leaving itself must evolve COBBIN and write the
  // third save.
  known.push_back({.paired = true, .closed = true, .delivered = false});
  game.stack().pop();
  EXPECT_EQ(std::pair(team(), game.savesWritten), std::pair(std::string("COBBARD NIBBIN"), 3));
}

TEST_F(LinkScreen, APeerThatLeavesUnreadWordsBehindStillEndsTheScreen) {
  TcpPeer relay;
  const TempVariable address("OSTREVAN_RELAY_ADDR", relay.address());
  LinkState::newJoinOnline(game, "ABC234");
  relay.write("{\"type\":\"paired\"}\n");
  ASSERT_TRUE(reaches("waitMode"));
  // Both lines come in one write, while the screen waits for a mode and has no use for a pick. The
  // unread pick must not hide that the peer has gone.
  relay.write("{\"type\":\"pick\"}\n{\"type\":\"peer_gone\"}\n");
  ASSERT_TRUE(reaches(""));
  EXPECT_EQ(ending(), "error: The link was broken.");
}

TEST_F(LinkScreen, ANoticeLeadsOnOnlyToATradeThatIsSafe) {
  // A trade survives other data or another engine version, but not another generation. Differing
  // data makes the ends exchange records before their parties. A battle survives none of these.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"trade", "fingerprint = 'other'", "hello farewell records"},
      {"trade", "engineVersion = '0.9'", "hello farewell party"},
      {"trade", "generation = 2", "hello bye"},
      {"battle", "fingerprint = 'other'", "hello bye"},
      {"battle", "engineVersion = '0.9'", "hello bye"}};
  for (const auto& [mode, changes, sent] : cases) {
    adopt(mode, hello(changes));
    EXPECT_EQ(stage(), "notice");
    press("A");
    EXPECT_EQ(heard(), sent) << changes;
    // A trade that goes on leaves its screen open, while after a "bye" it may be gone already.
    if (game.stack().count() > 1) game.stack().pop();
    EXPECT_EQ(ending(), "error: ");
  }
}

TEST_F(LinkScreen, OffersToRestartWithoutTheModsThatBarOnlinePlay) {
  MemoryStore files;
  // The shared save state points to a store local to this test, so it is reset at the end.
  SaveState::shared() = {&files};
  for (const std::string id : {"a-very-long-name", "b", "c"}) {
    must(files.createFolder("mods/" + id));
    must(files.write("mods/" + id + "/main.lua", ""));
    must(files.write("mods/" + id + "/manifest.json",
                     R"({"id": ")" + id + R"(", "name": "n", "version": "1.0.0", "entry": "main.lua", "api": 2})"));
  }
  Loader loader({.game = &game, .files = &files});
  game.face().set("mods"_n, loader.face());
  loader.load({});
  for (const char* relay : {"", "relay:1"}) {
    const TempAddresses built({.linkRelay = relay});
    open();
    press("dA");
    // Names are cut to 12 characters, as in "A-VERY-LONG-". Two of the three are named and the
    // third is counted as "+1". A missing relay is reported first, mods or not.
    EXPECT_THAT(wordsOnTop(game), testing::EndsWith(*relay ? "Turn off A-VERY-LONG-, B +1 and restart?"
                                                           : "No relay is set for online play."));
  }
  const auto asks = [&] { return top().get("labels"_n).truthy(); };
  // Looks for the question before each press, so no A can answer it by accident.
  ASSERT_TRUE(game.stepUntil([&] { return asks() || (press("A"), false); }));
  press("uA");
  ASSERT_TRUE(game.stepUntil([&] { return game.restarts == 1; })) << "it stood on NO";
  // The mod that was only counted in the question is turned off as well.
  EXPECT_FALSE(loader.roster().all().at("c").enabled);
  SaveState::shared() = {};
}

TEST_F(LinkScreen, LooksAsItShould) {
  TcpPeer relay;
  // Cleared so that a port set in the surroundings cannot alter the pictures.
  const TempVariable address("OSTREVAN_RELAY_ADDR", relay.address()), port("OSTREVAN_LINK_PORT", std::nullopt);
  std::vector<PixelData> pictures;
  const auto look = [&](const char* buttons) { press(buttons), pictures.push_back(frame()); };
  open();
  look("");
  look("A");
  look("BdAdAurdr");
  press("BuA");
  relay.write("{\"type\":\"hosted\",\"code\":\"K7QZ2M\"}\n");
  ASSERT_TRUE(until([&] { return top().table("net"_n).get("code"_n).truthy(); }));
  look("");
  relay.write("{\"type\":\"paired\"}\n");
  ASSERT_TRUE(reaches("modeSelect"));
  look("d");
  press("A");
  ASSERT_TRUE(reaches("battleOptions"));
  look("r");
  // Taking the pictures out empties the list, and the trade sheet starts from nothing.
  EXPECT_TRUE(looksLike(sheetOf(std::exchange(pictures, {})), "link-menus"));
  game.stack().pop();

  adopt("trade", hello("fingerprint = 'other', mods = {{id = 'new_friends', version = '1.2.0'}}"));
  look("");
  look("A");
  LinkMessage records = TradeSession::recordsMessage(linkDataset());
  // SPRIGGROVE is third in this game's party, so the two datasets differ in one that is on show.
  records.table("kirvane"_n).set("SPRIGGROVE"_n, {});
  say(records);
  say(offer({"PECKIT", "COBBIN", "RIPPLEMERE", "TOADDLE", "INCHET", "DANGLET"}));
  look("dd");
  look("uAr");
  press("A");
  say("{type = 'pick', index = 3}");
  look("");
  EXPECT_TRUE(looksLike(sheetOf(pictures), "link-trade"));
}

}  // namespace
}  // namespace kirvane
