#include "online/wire/AuthoritativeNet.h"

#include <thread>

#include "Messages.h"
#include "support/peers/TcpPeer.h"

namespace kirvane::online {
namespace {

struct Gateway : testing::Test {
  void SetUp() override { ASSERT_TRUE(net.connect(peer.address())); }

  // Ends early when the connection does.
  void deliver(std::string_view bytes) {
    while (!bytes.empty() && net.connected()) {
      bytes.remove_prefix(peer.write(bytes.substr(0, 65536)));
      net.update();
    }
  }
  std::string awaitMessages() {
    std::string texts;
    for (bool last = false; texts.empty() && !last; std::this_thread::yield()) {
      net.update();
      last = net.closed();
      for (const Table& message : net.poll()) texts += Json::encode(message);
    }
    return texts;
  }
  static Table ofLength(size_t bytes) { return Table::list({std::string(bytes - 4, 'a')}); }

  TcpPeer peer;
  AuthoritativeNet net;
};

TEST_F(Gateway, LinesArriveWholeHoweverTheyAreCut) {
  deliver("{\"a\":1}\r\n\n\r\n[2]\n{\"c\"");
  EXPECT_EQ(awaitMessages(), "{\"a\":1}[2]");
  deliver(":3}\n");
  EXPECT_EQ(awaitMessages(), "{\"c\":3}");
}

TEST_F(Gateway, ItsLastWordsOutliveTheCloseButNotTheNextConnection) {
  peer.write("{\"type\":\"error\"}\n");
  peer.hangUp();
  while (net.connected()) net.update();
  EXPECT_EQ(net.error(), "authority gateway closed");
  EXPECT_FALSE(net.send(Table::make()));
  EXPECT_EQ(net.poll().size(), 1u);

  TcpPeer second, third;
  ASSERT_TRUE(net.connect(second.address()));
  EXPECT_FALSE(net.error() || net.closed());
  second.write("[1]\n5\n[2");
  while (net.connected()) net.update();
  ASSERT_TRUE(net.connect(third.address()));
  third.write("[3]\n");
  EXPECT_EQ(awaitMessages(), "[3]");
}

TEST_F(Gateway, GoodLinesThatHavePiledUpAreAllRead) {
  const std::string line = Json::encode(ofLength(1000)) + "\n";
  size_t written = 0;
  for (size_t taken; (taken = peer.write(std::string_view(line).substr(written % line.size()))); written += taken)
    continue;
  EXPECT_GT(written, AuthoritativeNet::MOST_AT_ONCE);
  size_t read = 0;
  while (net.connected() && read < written / line.size()) {
    net.update();
    read += net.poll().size();
  }
  EXPECT_FALSE(net.error());
}

TEST_F(Gateway, WhatItMustNotSendEndsTheConnection) {
  const std::string longest = Json::encode(ofLength(AuthoritativeNet::MAX_RESPONSE_BYTES));
  deliver(longest + "\r\n");
  EXPECT_EQ(awaitMessages().size(), longest.size());

  const std::pair<std::string, const char*> cases[] = {{"5\n", "authority gateway returned invalid JSON"},
                                                       {"null\n", "authority gateway returned invalid JSON"},
                                                       {"{\"a\":\n", "authority gateway returned invalid JSON"},
                                                       {" " + longest + "\n", "authority response exceeds line limit"},
                                                       {longest + longest + " ", "authority receive buffer exceeded"}};
  for (const auto& [bytes, failure] : cases) {
    TcpPeer gateway;
    ASSERT_TRUE(net.connect(gateway.address()));
    for (std::string_view rest = bytes; net.connected(); net.update()) rest.remove_prefix(gateway.write(rest));
    EXPECT_EQ(net.error(), failure);
  }
}

TEST_F(Gateway, AnInputAlwaysNamesItsDirectionAndOnlyAFlushWrites) {
  const Table input(json("{'type':'input'}"));
  EXPECT_TRUE(net.send(input) && net.send(Table(json("{'type':'ping'}"))) && net.flushAdmission());
  EXPECT_TRUE(input.get("direction"_n).absent());
  EXPECT_TRUE(net.send(input));
  net.close();
  EXPECT_EQ(peer.readToEnd(), "{\"direction\":null,\"type\":\"input\"}\n{\"type\":\"ping\"}\n");
}

TEST_F(Gateway, WhatIsQueuedHasLimits) {
  const Table longest = ofLength(AuthoritativeNet::MAX_LINE_BYTES - 1);
  for (int lines = 0; lines < 64; lines++) ASSERT_TRUE(net.send(longest));
  EXPECT_FALSE(net.send(Table::make()));
  EXPECT_EQ(net.error(), "authority send buffer exceeded");

  ASSERT_TRUE(net.connect(peer.address()));
  EXPECT_FALSE(net.send(ofLength(AuthoritativeNet::MAX_LINE_BYTES)));
  EXPECT_EQ(net.error(), "authority request exceeds line limit");
  EXPECT_TRUE(net.closed());
}

TEST_F(Gateway, AHelloThatCanNotLeaveWholeEndsTheConnection) {
  const Table hello = ofLength(16000);
  while (net.send(hello) && net.flushAdmission()) continue;
  EXPECT_EQ(net.error(), "authority admission write stalled");
}

TEST(GatewayAddress, MustHaveHostAndPortOfEitherFamily) {
  AuthoritativeNet net;
  const std::pair<const char*, const char*> cases[] = {{"", "authority address is required"},
                                                       {"host", "authority address must contain host:port"},
                                                       {"[::1]", "authority address must contain host:port"},
                                                       {":80", "authority address must contain host:port"},
                                                       {"host:0", "authority port is invalid"},
                                                       {"host:65536", "authority port is invalid"},
                                                       {"host:99999999999", "authority port is invalid"}};
  for (const auto& each : cases) EXPECT_EQ(raised([&] { net.connect(each.first); }), each.second);

  const std::string nobody = TcpPeer().address();
  EXPECT_FALSE(net.connect(nobody));
  EXPECT_THAT(*net.error(), testing::StartsWith("authority gateway unavailable: "));
  EXPECT_FALSE(net.closed());
  const TcpPeer six(true);
  EXPECT_TRUE(six.port() == 0 || net.connect("[::1]:" + std::to_string(six.port())));
}

}  // namespace
}  // namespace kirvane::online
