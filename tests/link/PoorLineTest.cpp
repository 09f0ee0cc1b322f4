// Players who trade over a line that delays and loses packets, or dies between their two YES.
#include "support/peers/PoorLine.h"

#include <gtest/gtest.h>

#include <list>

#include "base/Random.h"
#include "base/text/Json.h"
#include "host/net/Endpoint.h"
#include "kirvane/Save.h"
#include "link/DirectEnds.h"
#include "link/LinkData.h"
#include "link/Protocol.h"
#include "link/net/Net.h"
#include "link/screens/LinkState.h"
#include "support/TestHost.h"
#include "support/peers/PlainTrader.h"
#include "support/peers/RelayPeer.h"

namespace kirvane {
namespace {

// The two species differ, so what a player owns at the end tells whether the trade took place.
constexpr const char *HOSTS = "KINDLET", *GUESTS = "NIBBIN";

// Plays one end of a trade without a person: step and fumble read the stage from the top screen,
// press at most one button and step the game once.
class Trader {
 public:
  Trader(const Table& data, const char* owned, LinkRole role, std::unique_ptr<LinkTransport> way) : game_(data) {
    game_.save().set("party"_n, partyOf(data, {owned}));
    // This empty state has no "net". It stays at the bottom when the link screen goes, which is
    // how isOver can tell the end.
    game_.stack().push(Table::make());
    LinkState::newFromSession(game_, std::move(way), Hello::TRADE, role);
  }
  ~Trader() { game_.stack().clear(); }

  // Asks the top state, so call it only while isOver is false: the empty state at the bottom has
  // no tradeStage to call.
  std::string stage() const { return game_.stack().top().call("tradeStage"_n, {})[0].text(); }
  bool isOver() const {
    for (const Table screen : ListOf<Table>(game_.stack().states()))
      if (screen.get("net"_n).truthy()) return false;
    return true;
  }
  bool isPaired() const {
    for (const Table screen : ListOf<Table>(game_.stack().states()))
      if (screen.table("net"_n).get("paired"_n).isTrue()) return true;
    return false;
  }
  // Means that step has pressed A at the question, not that the YES has reached the other side. It
  // stays true, and fumble leaves it alone.
  bool hasConfirmed() const { return confirmed_; }
  std::string owned() { return Save(game_.save()).party().at(1).species(); }

  // Picks the only monster, and then says YES unless told to wait.
  void step(bool mayConfirm = true) {
    constexpr Button PICK[] = {Button::a, Button::right, Button::a};
    if (isOver()) return;
    const std::string reached = stage();
    if (reached == "picking")
      game_.press(PICK[presses_++ % std::size(PICK)]);
    else if (reached == "confirming" && mayConfirm)
      game_.press(Button::a), confirmed_ = true;
    game_.step();
  }

  void press(Button button) { game_.press(button); }

  // Mostly what leads on, and now and then what takes it back: above all while the two YES are on their way.
  void fumble(Random& luck) {
    constexpr Button BUTTONS[] = {Button::a, Button::a, Button::right, Button::left};
    if (isOver()) return;
    // One step in four presses a button. Of those presses B is one in 12 at the question and one
    // in 60 elsewhere, so it comes in about one step of 48 against one of 240.
    const int doubt = stage() == "confirming" ? 12 : 60;
    if (luck.below(4) == 0) game_.press(luck.below(doubt) ? BUTTONS[luck.below(std::size(BUTTONS))] : Button::b);
    game_.step();
  }

 private:
  TestGame game_;
  int presses_ = 0;
  bool confirmed_ = false;
};

struct Pair {
  Trader host, guest;
  // A host whom no guest has reached waits on for the next.
  bool isOver() const { return guest.isOver() && (host.isOver() || !host.isPaired()); }
  std::string owned() { return host.owned() + " " + guest.owned(); }
};
// The host's monster comes first, as in Pair::owned: "NIBBIN KINDLET" is a trade, "KINDLET NIBBIN"
// none. Anything else, say "KINDLET KINDLET", is half a trade: one monster doubled and the other
// lost.
const std::string TRADED = std::string(GUESTS) + " " + HOSTS, KEPT = std::string(HOSTS) + " " + GUESTS;

// Puts a PoorLine between two direct ends: the line is given the host's port, and the guest calls
// the line's port instead of the host's.
struct DirectPair {
  DirectPair(const Table& data, PoorLine::Quality quality, double patience = EnetLimits().patience)
      : DirectPair(data, quality, patience, hostingEnd(patience)) {}
  // Must stay before pair: the guest's end needs line.port() when pair is built, and the line
  // outlives both traders. The loops that unpack a DirectPair into [line, pair] rely on the order
  // too.
  PoorLine line;
  Pair pair;

 private:
  // Takes the host's end ready made, because its address has to be read for the line before the
  // end is moved into the host.
  DirectPair(const Table& data, PoorLine::Quality quality, double patience, std::unique_ptr<LinkTransport> hosting)
      : line(Endpoint::parse(*hosting->state().address, 0).port, quality),
        pair{{data, HOSTS, LinkRole::host, std::move(hosting)},
             {data, GUESTS, LinkRole::guest, joiningEnd(line.port(), patience)}} {}
};

// Brings both ends together before a game sees either. The guest can't join until the host has a
// code, and since no game steps the ends yet, each wait updates them itself.
std::array<std::unique_ptr<LinkTransport>, 2> endsThrough(const RelayPeer& relay) {
  auto hosting = opened(Net::hostOnline(relay.address()));
  eventually([&] { return hosting->update(), hosting->state().code.has_value(); });
  auto joining = opened(Net::joinOnline(hosting->state().code.value(), relay.address()));
  eventually([&] { return hosting->update(), joining->update(), hosting->state().paired && joining->state().paired; });
  return {std::move(hosting), std::move(joining)};
}

struct RelayPair {
  RelayPair(const Table& data, const RelayPeer& relay) : RelayPair(data, endsThrough(relay)) {}
  Pair pair;

 private:
  RelayPair(const Table& data, std::array<std::unique_ptr<LinkTransport>, 2> ends)
      : pair{{data, HOSTS, LinkRole::host, std::move(ends[0])}, {data, GUESTS, LinkRole::guest, std::move(ends[1])}} {}
};

struct Line {
  int pairs;
  PoorLine::Quality quality;
};

class OverAPoorLine : public testing::TestWithParam<Line> {
 public:
  static void TearDownTestSuite() { collectAllGarbage(); }
};

TEST_P(OverAPoorLine, EachTradeComesAboutOnBothSides) {
  const Table data = linkDataset();
  std::list<DirectPair> pairs;
  const auto step = [&] {
    for (auto& [line, pair] : pairs) pair.host.step(), pair.guest.step();
  };
  // Who has called waits ten seconds for an answer, and a busy machine takes longer to make them all.
  for (int i = 0; i < GetParam().pairs; i++) pairs.emplace_back(data, GetParam().quality), step();
  EXPECT_TRUE(eventually([&] { return step(), std::ranges::all_of(pairs, &Pair::isOver, &DirectPair::pair); }));
  std::map<std::string, int> outcomes;
  for (auto& [line, pair] : pairs) outcomes[pair.owned()]++;
  // Looking up an outcome that didn't occur gives 0, and the message then shows what the pairs
  // ended with instead.
  EXPECT_EQ(outcomes[TRADED], GetParam().pairs) << testing::PrintToString(outcomes);
}

INSTANTIATE_TEST_SUITE_P(Link, OverAPoorLine, testing::Values(Line{6, {60, 0.1}}));
INSTANTIATE_TEST_SUITE_P(Long, OverAPoorLine, testing::Values(Line{60, {300, 0.15}}, Line{25, {300, 0}}));

// Two who press whatever comes to their minds, directly and through the relay.
class Fumblers : public testing::TestWithParam<int> {
 public:
  static void TearDownTestSuite() { collectAllGarbage(); }
};

TEST_P(Fumblers, NeverHalveATrade) {
  const Table data = linkDataset();
  RelayPeer relay;
  std::list<DirectPair> direct;
  std::list<RelayPair> relayed;
  // Pointers into the two lists stay valid while the lists grow, so one loop can drive both kinds
  // of pair.
  std::vector<Pair*> all;
  for (int i = 0; i < GetParam(); i++) {
    all.push_back(&direct.emplace_back(data, PoorLine::Quality{.mostDelay = 100, .lost = 0.05}, SOON).pair);
    all.push_back(&relayed.emplace_back(data, relay).pair);
  }
  Random luck(7);
  EXPECT_TRUE(eventually([&] {
    for (Pair* pair : all) pair->host.fumble(luck), pair->guest.fumble(luck);
    return std::ranges::all_of(all, &Pair::isOver);
  }));
  std::map<std::string, int> outcomes;
  for (Pair* pair : all) outcomes[pair->owned()]++;
  EXPECT_GT(outcomes[TRADED], 0);
  EXPECT_GT(outcomes[KEPT], 0);
  // The two lookups above have put both keys into the map, even with a count of 0, so a size of 2
  // means that no third outcome occurred.
  EXPECT_EQ(outcomes.size(), 2u);
}

INSTANTIATE_TEST_SUITE_P(Link, Fumblers, testing::Values(12));
INSTANTIATE_TEST_SUITE_P(Long, Fumblers, testing::Values(30));

// Whoever said the word falls silent with it, and the other says his YES all the same. The second YES is missing here:
// if it arrives and nothing comes back, one side cannot know of it.
constexpr const char* LAST_WORDS[] = {"hello", "party", "pick", "confirm", "bye"};

struct WhenTheLineDies : testing::Test {
  static void TearDownTestSuite() { collectAllGarbage(); }
  // A "bye" follows a finished trade, so silence after it changes nothing. Silence after an
  // earlier word must leave both with their own monster.
  static std::string expectedAfter(std::string_view word) { return word == "bye" ? TRADED : KEPT; }
  const Table data = linkDataset();
};

TEST_F(WhenTheLineDies, ADirectTradeHappensOnBothSidesOrOnNeither) {
  std::list<DirectPair> pairs;
  for (const char* word : LAST_WORDS) pairs.emplace_back(data, PoorLine::Quality{.lastWord = word}, SOON);
  EXPECT_TRUE(eventually([&] {
    for (auto& [line, pair] : pairs) pair.host.step(), pair.guest.step();
    return std::ranges::all_of(pairs, &Pair::isOver, &DirectPair::pair);
  }));
  for (const char* word : LAST_WORDS) {
    // A line that is still alive was not put to the test, and KEPT would then prove nothing about
    // its word. The front belongs to this word because both loops go through LAST_WORDS in the
    // same order.
    EXPECT_TRUE(pairs.front().line.isDead()) << word;
    EXPECT_EQ(pairs.front().pair.owned(), expectedAfter(word)) << word;
    pairs.pop_front();
  }
}

// The host's YES has arrived. A game that stands still, on a phone that shows something else for a while, say, finds
// all that was sent to it when it goes on.
TEST_F(WhenTheLineDies, WhateverHappensBetweenTheTwoYesBothTradeOrNobody) {
  constexpr double LINES_OWN_THREAD = 0.5;
  // Steps the guest alone, until he has said YES or, if it is for too long, until his link is
  // over. The inner lambda copies the flag, since it runs after this call has returned.
  const auto hostStandsStill = [](bool isForTooLong) {
    return [=](DirectPair& linked) {
      Trader& guest = linked.pair.guest;
      EXPECT_TRUE(eventually([&] { return guest.step(), isForTooLong ? guest.isOver() : guest.hasConfirmed(); }));
      sleepSeconds(LINES_OWN_THREAD);
    };
  };
  const auto guestStandsStill = [](DirectPair& linked) {  // and finds the end behind the second YES
    auto& [host, guest] = linked.pair;
    EXPECT_TRUE(eventually([&] { return guest.step(), guest.hasConfirmed(); }));
    EXPECT_TRUE(eventually([&] { return host.step(), host.isOver(); }));
    sleepSeconds(LINES_OWN_THREAD);
  };
  struct Case {
    const char* what;
    std::function<void(DirectPair& linked)> happens;
    std::string outcome;
  };
  for (const auto& [what, happens, outcome] :
       {Case{"one direction dies", [](DirectPair& linked) { linked.line.muteFarEnd(); }, KEPT},
        {"the host's game stands still", hostStandsStill(false), TRADED},
        {"the host's game stands still for too long", hostStandsStill(true), KEPT},
        {"the guest's game stands still for too long", guestStandsStill, KEPT}}) {
    SCOPED_TRACE(what);
    DirectPair linked(data, {}, SOON);
    auto& [host, guest] = linked.pair;
    // The guest holds his YES back here, so the host's is the first. The hundred steps that follow
    // give it time to arrive.
    ASSERT_TRUE(eventually([&] { return host.step(), guest.step(false), host.hasConfirmed(); }));
    for (int i = 0; i < 100; i++) host.step(), guest.step(false);
    happens(linked);
    EXPECT_TRUE(eventually([&] { return host.step(), guest.step(), linked.pair.isOver(); }));
    // Rules out that a KEPT outcome merely comes from a guest who didn't answer.
    EXPECT_TRUE(guest.hasConfirmed());
    EXPECT_EQ(linked.pair.owned(), outcome);
  }
}

TEST_F(WhenTheLineDies, ATradeThroughTheRelayHappensOnBothSidesOrOnNeither) {
  constexpr int UNNOTICED = 300;  // steps
  for (const std::string word : LAST_WORDS) {
    SCOPED_TRACE(word);
    RelayPeer relay(word);
    RelayPair linked(data, relay);
    Pair& pair = linked.pair;
    ASSERT_TRUE(eventually([&] {
      pair.host.step();
      // For "confirm" the guest waits with his YES until the relay has lost one, so the lost one
      // is the host's. For the other words he may answer at once.
      pair.guest.step(word != "confirm" || relay.hasLostOne());
      return relay.hasLostOne();
    }));
    for (int i = 0; i < UNNOTICED; i++) pair.host.step(), pair.guest.step();
    relay.lookForLost();
    EXPECT_TRUE(eventually([&] { return pair.host.step(), pair.guest.step(), pair.isOver(); }));
    EXPECT_EQ(pair.owned(), expectedAfter(word));
  }
}

// Who trades on both YES, and knows neither receipts nor a "bye" after a trade.
TEST(PlainTraders, EachMonsterHasOneOwner) {
  const Table data = linkDataset();
  TestGame theirs(data);
  const std::string hello = Json::encode(Handshake::hello(theirs, {})),
                    monster = Json::encode(Protocol::packMon(partyOf(data, {GUESTS}).at(1)));
  RelayPeer relay;
  for (const bool isDirect : {true, false}) {
    // Who says YES last, and when the player presses B: his friend's YES may be under way already.
    for (const auto& [peerIsLast, playersB, outcome] : {std::tuple(true, "", TRADED),
                                                        {false, "", TRADED},
                                                        {true, "after", TRADED},
                                                        {false, "after", TRADED},
                                                        {false, "before", KEPT}}) {
      SCOPED_TRACE(formatText("%s, the peer %s, B %s", isDirect ? "directly" : "relay", peerIsLast ? "last" : "first",
                              playersB));
      PlainTrader peer(hello, monster);
      auto hosting = isDirect ? hostingEnd() : opened(Net::hostOnline(relay.address()));
      // A direct host has no code to wait for. Port or code must reach the peer before the end is
      // moved into player below.
      ASSERT_TRUE(isDirect || eventually([&] { return hosting->update(), hosting->state().code.has_value(); }));
      if (isDirect)
        peer.callDirectly(Endpoint::parse(*hosting->state().address, 0).port);
      else
        peer.callThroughRelay(relay.address(), *hosting->state().code);
      Trader player(data, HOSTS, LinkRole::host, std::move(hosting));
      // With "after", B is pressed in every step from the player's own YES on, which is too late
      // to undo it. With "before", the player doesn't say YES at all and presses B once the peer
      // has said his, so nobody trades.
      ASSERT_TRUE(eventually([&] {
        peer.step(!peerIsLast || player.hasConfirmed());
        if (*playersB && (player.hasConfirmed() || (playersB[0] == 'b' && peer.hasConfirmed())))
          player.press(Button::b);
        player.step(playersB[0] != 'b' && (peerIsLast || peer.hasConfirmed()));
        return peer.isGone() && player.isOver();
      }));
      EXPECT_EQ(player.owned() + " " + peer.owned(), outcome);
    }
  }
  collectAllGarbage();
}

}  // namespace
}  // namespace kirvane
