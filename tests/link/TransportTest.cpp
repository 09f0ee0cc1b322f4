/*
 * Runs the link transports over real local sockets and then the Session that sits on top of them.
 * A transport is held by a Listener, and nothing moves unless it is pumped: a test names one end
 * with until() and pumps the other inside the condition when both must act. The direct tests share
 * a host opened by their fixture, the relay tests play the relay's part by hand over TCP, and the
 * session tests use a scripted transport or a loopback pair. Text read so far is collected and
 * compared as a whole, which checks order, loss and repetition together.
 */
#include <gmock/gmock.h>

#include "base/text/Join.h"
#include "base/text/Json.h"
#include "host/net/Endpoint.h"
#include "link/DirectEnds.h"
#include "link/Session.h"
#include "link/net/Net.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestHost.h"
#include "support/peers/PoorLine.h"
#include "support/peers/TcpPeer.h"

namespace kirvane {
namespace {

using testing::StartsWith;
using Transport = std::unique_ptr<LinkTransport>;

// What a transport has delivered so far.
struct Listener {
  // Owned here until a test moves it into a Session. From then on it is null, and pump() must not
  // be called.
  Transport end;
  // The JSON of the polled values run together without a separator, so "[1][2][3]" means three
  // messages in that order.
  std::string heard{};

  // Updates before polling, so what the update brings in is heard in the same round.
  void pump() {
    end->update();
    for (const Value& value : end->poll()) heard += Json::encode(value);
  }
  // Pumps before each look at the condition, so `holds` sees fresh state. The comma operator
  // discards the pumping and returns the condition's result.
  bool until(const std::function<bool()>& holds) {
    return eventually([&] { return pump(), holds(); });
  }
  bool untilClosed() {
    return until([&] { return end->state().closed; });
  }
};

// The members are initialised in the order they are declared, and each needs the one before it:
// the port is read from the host's address, and the address is built from the port.
struct Direct : testing::Test {
  // Port 0 lets the system choose a free port, so the real number has to be read back from the
  // host's state.
  Listener host{opened(Net::host(0))};
  int port = Endpoint::parse(*host.end->state().address, 0).port;
  std::string address = "127.0.0.1:" + std::to_string(port);
};

TEST_F(Direct, KeepsEarlyMessagesTurnsALatecomerAwayAndDeliversTheLastWords) {
  Listener guest{opened(Net::join(address))};
  EXPECT_EQ(guest.end->state().target, address);
  guest.end->send(literal("{1}"));
  guest.end->send(literal("{2}"));
  // Pairing takes both ends, so the condition pumps the guest while until() pumps the host.
  ASSERT_TRUE(host.until([&] { return guest.pump(), guest.end->state().paired; }));
  guest.end->send(literal("{3}"));
  ASSERT_TRUE(host.until([&] { return guest.pump(), host.heard == "[1][2][3]"; }));

  // The host already has its partner, so this one must be closed without ending the existing link.
  // Its message must not show up in host.heard, which is checked again at the end.
  Listener late{opened(Net::join(address))};
  late.end->send(literal("{'late'}"));
  ASSERT_TRUE(late.until([&] { return host.pump(), late.end->state().closed; }));
  EXPECT_FALSE(host.end->state().closed);

  host.end->send(literal("{'bye'}"));
  host.end->close();
  // A second close must not disturb the first, nor the message sent just before it.
  host.end->close();
  // Only the guest is pumped from here on, so the host's last message has to get out without
  // another update() of the host.
  ASSERT_TRUE(guest.until([&] { return guest.heard == R"(["bye"])"; }));
  EXPECT_EQ(host.heard, "[1][2][3]");
}

// The guest reaches the host through a line that can be cut. Sending makes `delivered` false at
// once, and it turns true again only when word of the arrival has come back.
TEST_F(Direct, KnowsWhetherAllHasArrived) {
  PoorLine line(port, {});
  Listener guest{joiningEnd(line.port())};
  // The host is pumped as well, because the guest learns of an arrival only through the host's
  // answer.
  const auto guestKnows = [&](bool arrived) {
    return guest.until([&] { return host.pump(), guest.end->state().delivered == arrived; });
  };
  guest.end->send(literal("{1}"));
  ASSERT_TRUE(guestKnows(true));
  EXPECT_EQ(host.heard, "[1]");
  guest.end->send(literal("{2}"));
  EXPECT_EQ(guest.end->state().delivered, false);
  ASSERT_TRUE(guestKnows(true));
  line.cut();
  // Sent into the cut line, this can be neither heard nor confirmed, so the guest must close with
  // `delivered` still false.
  guest.end->send(literal("{3}"));
  ASSERT_TRUE(guest.untilClosed());
  EXPECT_EQ(guest.end->state().delivered, false);
  EXPECT_EQ(host.heard, "[1][2]");
}

TEST_F(Direct, WhatComesAfterACutIsNotConfirmed) {
  Listener guest{joiningEnd(port)};
  guest.end->send(literal("{1}"));
  ASSERT_TRUE(guest.until([&] { return host.pump(), guest.end->state().delivered == true; }));
  // The first message was confirmed, but that must not carry over to the one sent after the cut.
  host.end->cut();
  guest.end->send(literal("{2}"));
  ASSERT_TRUE(guest.untilClosed());
  EXPECT_EQ(guest.end->state().delivered, false);
}

TEST_F(Direct, TellsWhyThereIsNoLink) {
  // The fixture's host already holds this port, so opening it again fails. The reason in the
  // brackets comes from the system, hence only the start is compared.
  EXPECT_THAT(Net::host(port).message(), StartsWith("can't open UDP port " + std::to_string(port) + " ("));
  // Ports end at 65535, so this address is refused when it is read.
  EXPECT_EQ(Net::join("127.0.0.1:99999").message(), "bad address 127.0.0.1:99999");

  double now = 0;
  auto calling = EnetHost::client();
  const auto called = calling->connect(EnetHost::LOOPBACK, port);
  // The transport reads its time from `now`, so the test needs no real waiting. The fixture's host
  // is not pumped here and cannot answer: at 9.9 the guest must still be trying, at 10.1 it must
  // have given up.
  DirectTransport guest(std::move(*calling), *called, address, [&] { return now; });
  now = 9.9;
  guest.update();
  EXPECT_FALSE(guest.state().closed);
  now = 10.1;
  guest.update();
  EXPECT_TRUE(guest.state().closed);
  EXPECT_EQ(guest.state().error, "no answer from\n" + address);
}

TEST_F(Direct, AFloodNeitherHoldsTheFrameNorFillsTheMemoryOrTheLog) {
  auto rogue = EnetHost::client();
  const auto peer = rogue->connect(EnetHost::LOOPBACK, port);
  // ENet completes a connection only while both sides are serviced, so the rogue is serviced by
  // hand.
  ASSERT_TRUE(host.until([&] { return static_cast<void>(rogue->service()), host.end->state().paired; }));
  const LogWatch log;
  // This empties host.end. Further pumping goes through session.update().
  Session session(std::move(host.end), LinkRole::host);
  for (int i = 0; i < 100; i++) must(rogue->send(*peer, "{not JSON"));
  // Well-formed JSON, but the padding alone is MAX_LINE long, so the line is over the limit. It
  // must be dropped and not be taken as a goodbye, and "first" must be the first message to come
  // out.
  must(rogue->send(*peer, R"({"type":"bye","pad":")" + std::string(LinkTransport::MAX_LINE, 'x') + "\"}"));
  must(rogue->send(*peer, R"({"type":"first"})"));
  const auto pumpUntil = [&](const std::function<bool()>& holds) {
    return eventually([&] { return static_cast<void>(rogue->service()), session.update(), holds(); });
  };
  ASSERT_TRUE(pumpUntil([&] { return session.hasPending(); }));
  EXPECT_EQ(session.pollOne().type(), "first");
  EXPECT_EQ(std::ssize(log.lines()), MOST_LINK_WARNINGS);

  // The `<=` sends one message more than may wait, and none is polled meanwhile, so the session
  // has to end.
  for (size_t i = 0; i <= Session::MOST_WAITING; i++) must(rogue->send(*peer, R"({"type":"x"})"));
  ASSERT_TRUE(pumpUntil([&] { return session.closed(); }));
  EXPECT_EQ(session.error(), "The other side\nsent bad data.");
}

TEST(Net, TakesItsDefaultsFromTheEnvironmentAtEachAsking) {
  const TempAddresses built({.linkRelay = "built:1"});
  // "many" is no number and 70000 is above the highest port, so both fall back to 7777. The
  // variable changes between rounds, so a value remembered from the first would fail the second.
  for (const auto& [set, port] : {std::pair{"4242", 4242}, {"many", 7777}, {"70000", 7777}}) {
    const TempVariable variable("OSTREVAN_LINK_PORT", set);
    EXPECT_EQ(Net::defaultPort(), port);
  }
  const TempVariable unset("OSTREVAN_RELAY_ADDR", std::nullopt);
  EXPECT_EQ(Net::defaultRelayAddress(), "built:1");
  const TempVariable empty("OSTREVAN_RELAY_ADDR", "");
  EXPECT_EQ(Net::hostOnline().message(), "can't reach relay :7778\n(no address)");
}

TEST(Relay, FramesLinesAndKeepsTheRoomsOwnMessages) {
  TcpPeer relay;
  Listener host{opened(Net::hostOnline(relay.address()))};
  host.end->send(literal("{type = 'early'}"));
  EXPECT_EQ(relay.read(), "");
  std::string written;
  // TCP may hand over the text in pieces, so they are added up until both lines are there. The
  // transport's own "host" line must come before the message sent early.
  ASSERT_TRUE(host.until([&] { return (written += relay.read()) == "{\"type\":\"host\"}\n{\"type\":\"early\"}\n"; }));

  // The numeric code, the blank line, null and the broken JSON must be passed over without ending
  // the link, while [1] and "two" are delivered. The last line stops in the middle of a word to
  // show that pieces are joined.
  relay.write("{\"type\":\"hosted\",\"code\":7}\n\nnull\n{oops\n[1]\n\"two\"\n{\"type\":\"pai");
  ASSERT_TRUE(host.until([&] { return host.heard == "[1]\"two\""; }));
  EXPECT_FALSE(host.end->state().code);
  EXPECT_FALSE(host.end->state().paired);
  // Completes the "paired" line. Of the 50 letters in the code 40 are kept, and [4] is not
  // delivered because its newline never comes.
  relay.write("red\"}\n{\"type\":\"hosted\",\"code\":\"" + std::string(50, 'C') + "\"}\n[3]\n[4]");
  relay.hangUp();
  ASSERT_TRUE(host.untilClosed());
  EXPECT_EQ(host.heard, "[1]\"two\"[3]");
  EXPECT_TRUE(host.end->state().paired);
  EXPECT_EQ(host.end->state().code, std::string(40, 'C'));
  EXPECT_FALSE(host.end->state().error);
}

TEST(Relay, EndsWithTheReasonInThePlayersWords) {
  // A reason without wording of its own is shown as sent, with braces turned into parentheses and
  // the form feed into a space. A partner's leaving closes the link without an error. The last
  // case has no newline: the length alone must end the link.
  const std::pair<std::string, std::optional<std::string>> cases[] = {
      {"{\"type\":\"join_error\",\"reason\":\"not_found\"}\n", "That code wasn't\nfound."},
      {"{\"type\":\"join_error\",\"reason\":\"full\"}\n", "That game already\nhas two players."},
      {"{\"type\":\"join_error\",\"reason\":\"expired\"}\n", "That code has\nexpired."},
      {"{\"type\":\"join_error\",\"reason\":\"{RIVAL}\\f\"}\n", "Couldn't join:\n(RIVAL) "},
      {"{\"type\":\"peer_gone\"}\n", std::nullopt},
      {std::string(LinkTransport::MAX_LINE + 1, 'x'), "The other side\nsent bad data."}};
  for (auto [unsent, error] : cases) {
    TcpPeer relay;
    Listener guest{opened(Net::joinOnline("ABC234", relay.address()))};
    // write() returns how much was taken. That part is erased and the rest offered in the next
    // round, since the long line may not fit at once.
    ASSERT_TRUE(guest.until([&] { return unsent.erase(0, relay.write(unsent)), guest.end->state().closed; }));
    EXPECT_EQ(guest.end->state().error, error);
    guest.end->close();
    EXPECT_EQ(relay.readToEnd(), "{\"code\":\"ABC234\",\"type\":\"join\"}\n");
  }
}

TEST(Relay, KeepsWhatTheSocketDoesNotTakeAndWritesTheRestAtItsClose) {
  TcpPeer relay;
  Listener end{opened(Net::connectTCP(relay.address()))};
  const Table large = Table::list({std::string(1 << 20, 'x')});
  // Eight messages of over a mebibyte each are sent before anything is read, so the transport has
  // to keep what the socket does not take.
  for (int i = 0; i < 8; i++) end.end->send(large);
  size_t bytes = 0;
  // Each line is the text plus two brackets, two quotes and a newline, hence the 5: 8 * 1048581 =
  // 8388648 bytes.
  ASSERT_TRUE(end.until([&] { return (bytes += relay.read().size()) >= 8 * ((1 << 20) + 5); }));
  end.end->send(literal("{type = 'bye'}"));
  // Nobody pumps after this, so close() itself has to write the goodbye.
  end.end->close();
  EXPECT_EQ(relay.readToEnd(), "{\"type\":\"bye\"}\n");
}

// One that does what a test tells it.
struct Puppet : LinkTransport {
  using LinkTransport::inbox_;
  using LinkTransport::state_;
  // The operation that throws, "update" or "close". With other text neither does.
  std::string raisesIn;
  int closes = 0, sent = 0;
  void mayRaise(const std::string& operation) const {
    if (raisesIn == operation) throw Error(operation + " broke");
  }
  void update() override { mayRaise("update"); }
  void send(const Table&) override { sent++; }
  // Counts before it may throw, so a failed close is counted too.
  void close() override { closes++, mayRaise("close"); }
};

TEST(Session, DrainsWhatCameBeforeItsEndAndKeepsTheFirstOutcome) {
  struct Case {
    bool closed;
    std::optional<std::string> error;
    std::string raisesIn;
    std::optional<std::string> told;
  };
  // `told` is the error expected at the end. A failing close does not replace "lost", but becomes
  // the error where there was none. When update() throws, its message wins over the "lost" in the
  // state.
  for (const auto& [closed, error, raisesIn, told] : {Case{true, {}, "", {}},
                                                      {true, "lost", "close", "lost"},
                                                      {false, "lost", "update", "update broke"},
                                                      {true, {}, "close", "close broke"}}) {
    auto owned = std::make_unique<Puppet>();
    // The session takes the ownership, and this reference is kept to steer the puppet and read its
    // counters.
    Puppet& puppet = *owned;
    Session session(std::move(owned), LinkRole::guest);
    EXPECT_EQ(session.getStatus(), Session::Status::connecting);
    puppet.state_ = {true, closed, error};
    puppet.raisesIn = raisesIn;
    // The 7 is not a message. It must be skipped and counted as the one dropped.
    puppet.inbox_ = {literal("{type = 'party'}"), 7, literal("{type = 'hello'}"), literal("{type = 'bye'}")};
    session.update();
    session.close();
    session.send(literal("{}"));
    // take() picks a message out of the middle. The others keep their order, as the poll below
    // shows.
    EXPECT_EQ(session.take("hello").type(), "hello");
    EXPECT_TRUE(session.take("hello").absent());
    // Messages still wait, so the end is not yet reported: status is draining, and closed() and
    // error() stay quiet.
    EXPECT_EQ(session.getStatus(), Session::Status::draining);
    EXPECT_FALSE(session.closed() || session.error());

    EXPECT_EQ(joinedBy(" ", session.poll(), std::mem_fn(&LinkMessage::type)), "party bye");
    puppet.state_.error = "later";
    session.update();
    EXPECT_EQ(session.face().get("status"_n).text(), told ? "failed" : "closed");
    EXPECT_EQ(session.error(), told);
    // One value dropped, one close in spite of the repeated calls, and nothing sent after the end.
    EXPECT_EQ(std::tuple(session.dropped(), puppet.closes, puppet.sent), std::tuple(1u, 1, 0));
  }
}

TEST(Session, EndsWhenFewButLargeMessagesPileUp) {
  auto [near, far] = Net::loopbackPair();
  Session session(std::move(near), LinkRole::host);
  // The first 30 are read at once. The other 30 stay unread, about 6 million characters in all,
  // and must end the session.
  const Table party = literal("{type = 'party', mons = {{extra = {string.rep('x', 200000)}}}}");
  for (int i = 0; i < 60; i++) {
    far->send(party);
    session.update();
    if (i >= 30) continue;
    ASSERT_FALSE(session.pollOne().absent());  // what has been read does not count
  }
  EXPECT_EQ(session.error(), "The other side\nsent bad data.");
}

}  // namespace
}  // namespace kirvane
