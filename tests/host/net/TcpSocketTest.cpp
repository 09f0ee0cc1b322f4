/*
 * Runs TcpSocket against a peer in the same process, and Endpoint::parse on texts alone. The
 * socket does not wait: a receive or send may move nothing, so the tests repeat a receive until
 * data or the end arrives. Assigning a Failure over the result destroys the socket, which closes
 * the connection and lets the peer's readToEnd return.
 */
#include "host/net/TcpSocket.h"

#include <gmock/gmock.h>

#include "host/net/Endpoint.h"
#include "support/TestHost.h"
#include "support/peers/TcpPeer.h"

namespace kirvane {
namespace {

TEST(TcpSocket, CarriesBothWaysInEitherFamilyAndTellsTheEnd) {
  for (const bool ipv6 : {false, true}) {
    TcpPeer peer(ipv6);
    if (ipv6 && peer.port() == 0) GTEST_SKIP() << "this machine has no IPv6";
    const auto [host, port] = Endpoint::parse(peer.address(), 0);
    auto socket = TcpSocket::connect(host, port, 30);
    ASSERT_TRUE(socket) << socket.message();
    std::string got;
    // The peer has written nothing yet, so this returns without data, which must not be taken for
    // the end.
    EXPECT_FALSE(socket->receiveInto(got, 9)->ended);

    peer.write("abcdef");
    peer.hangUp();
    // At most 4 of the 6 bytes are taken, and later calls append the rest to the same string.
    ASSERT_TRUE(eventually([&] { return socket->receiveInto(got, 4)->count > 0; }));
    EXPECT_EQ(got, "abcd");
    ASSERT_TRUE(eventually([&] { return socket->receiveInto(got, 4)->ended; }));
    EXPECT_EQ(got, "abcdef");
    // The peer has finished writing, but the other direction still works.
    EXPECT_EQ(*socket->send("back"), 4u);
    socket = Failure{};
    EXPECT_EQ(peer.readToEnd(), "back");
  }
}

TEST(TcpSocket, TakesOnlyWhatThereIsRoomForAndNeverWaits) {
  TcpPeer peer;
  auto socket = TcpSocket::connect("localhost", peer.port(), 30);
  ASSERT_TRUE(socket) << socket.message();
  const std::string much(1 << 20, 'x');
  size_t sent = 0;
  // The peer is not reading, so the buffers fill up until send takes 0 bytes.
  for (size_t taken; (taken = *socket->send(much)) > 0;) sent += taken;
  // Input left unread at closing must not cost the peer any of the bytes already sent.
  peer.write("never read");
  socket = Failure{};
  EXPECT_EQ(peer.readToEnd().size(), sent);
}

TEST(TcpSocket, SaysWhyItCannotConnect) {
  // The temporary peer is gone at the end of this statement, so nothing listens on its port any
  // more.
  const int closedPort = TcpPeer().port();
  EXPECT_THAT(TcpSocket::connect("127.0.0.1", closedPort, 30).message(), testing::HasSubstr("refused"));
  EXPECT_EQ(TcpSocket::connect("", 7, 30).message(), "no address");
  EXPECT_EQ(TcpSocket::connect("127.0.0.1", 70000, 30).message(), "there is no such port");
}

TEST(Endpoint, HasAPortOnlyWhereDigitsEndIt) {
  // The default port 7 stands in where no digits follow the colon up to the end, and the text then
  // stays whole as the host. A number too large to hold gives -1 and not the default.
  const std::tuple<const char*, const char*, int> cases[] = {{"relay:81", "relay", 81},
                                                             {"relay", "relay", 7},
                                                             {"relay:", "relay:", 7},
                                                             {"relay:8a", "relay:8a", 7},
                                                             {"[::1]:81", "::1", 81},
                                                             {"[::1]", "::1", 7},
                                                             {"relay:99999999999", "relay", -1},
                                                             {"", "", 7}};
  for (const auto& [text, host, port] : cases) {
    EXPECT_EQ(Endpoint::parse(text, 7).host, host);
    EXPECT_EQ(Endpoint::parse(text, 7).port, port) << text;
  }
}

}  // namespace
}  // namespace kirvane
