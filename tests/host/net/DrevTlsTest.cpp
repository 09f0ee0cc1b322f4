/*
 * Installs the TLS functions of DrevTls into the native host and uses them against local HTTPS
 * peers. A connection is a handle: tlsOpen returns it, tlsSend and tlsReceive move bytes, and
 * tlsStatus is asked repeatedly until the state changes. The tests cover a full exchange, servers
 * whose certificate or address does not fit, and the conditions under which install succeeds.
 */
#include "host/net/DrevTls.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"
#include "support/TestHost.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
constexpr int FAILED = -1, CONNECTING = 0, OPEN = 1;

struct Tls : testing::Test {
  static bool install(const std::string& trusted) {
    // Empties the host in place, so the fixture's reference to it stays valid and functions from
    // an earlier install are gone.
    nativeHost() = {};
    Addresses::use({.trustedCertificate = trusted});
    return DrevTls::install(parentOf(parentOf(executablePath())) + "/kirvane-native");
  }
  TempHost restored{{}};
  TempAddresses addresses;
  NativeHost& host = nativeHost();
};

TEST_F(Tls, CarriesBytesBothWaysWithoutWaiting) {
  HttpPeer peer(HttpPeer::Speaks::https);
  const std::string body(300000, 'x');
  peer.on("/page", {.body = body, .fault = HttpPeer::Fault::stalls});
  ASSERT_TRUE(install(peer.certificateFile()));
  const int handle = host.tlsOpen("localhost", peer.port());
  const std::string request = "PUT /page HTTP/1.1\r\nContent-Length: 300000\r\n\r\n" + body;
  // Nobody has waited for the connection yet, but the whole request of over 300000 bytes is
  // accepted at once.
  EXPECT_EQ(host.tlsSend(handle, request), std::ssize(request));

  std::string reply;
  // The peer stalls partway through its answer, so the test waits for just over half of it and
  // finds the connection still open.
  EXPECT_TRUE(eventually([&] { return (reply += host.tlsReceive(handle, 100000)).size() > body.size() / 2; }));
  EXPECT_EQ(host.tlsStatus(handle), OPEN);
  EXPECT_EQ(host.tlsError(handle), std::nullopt);
  peer.letGo();
  // A limit of zero yields nothing, even if bytes have arrived.
  EXPECT_EQ(host.tlsReceive(handle, 0), "");
  EXPECT_TRUE(eventually([&] {
    reply += host.tlsReceive(handle, {});
    return host.tlsStatus(handle) != OPEN;
  }));
  EXPECT_TRUE(reply.ends_with("\r\n\r\n" + body));
  EXPECT_EQ(peer.requests()[0].body, body);
  // The peer ending the connection is no error, although sending then fails with -1.
  EXPECT_EQ(host.tlsError(handle), std::nullopt);
  EXPECT_EQ(host.tlsSend(handle, "more"), -1);
  host.tlsClose(handle);
  EXPECT_EQ(host.tlsStatus(handle), FAILED);
}

TEST_F(Tls, TellsWhyAServerIsNotTheOneAskedFor) {
  HttpPeer stranger(HttpPeer::Speaks::https), impostor(HttpPeer::Speaks::httpsUnderAnotherName);
  // The environment trusts the stranger while install is given only the impostor's certificate.
  // The first case would therefore connect if the variable were heeded.
  const TempVariable environmentTrusts("SSL_CERT_FILE", stranger.certificateFile());
  ASSERT_TRUE(install(impostor.certificateFile()));
  // The impostor's certificate is trusted, so its two cases fail on the name alone. Port 1 has no
  // listener and port 0 is no valid port.
  const std::tuple<const char*, int, const char*> cases[] = {{"127.0.0.1", stranger.port(), "self-signed"},
                                                             {"localhost", impostor.port(), "hostname mismatch"},
                                                             {"127.0.0.1", impostor.port(), "IP address mismatch"},
                                                             {"127.0.0.1", 1, "refused"},
                                                             {"127.0.0.1", 0, "no host and port"}};
  for (const auto& [name, port, why] : cases) {
    const int handle = host.tlsOpen(name, port);
    // Sent while the connection is still being made; the check after the loop shows that no
    // request got through to either server.
    host.tlsSend(handle, "GET /secret HTTP/1.1\r\n\r\n");
    EXPECT_TRUE(eventually([&] { return host.tlsStatus(handle) != CONNECTING; }));
    EXPECT_EQ(host.tlsStatus(handle), FAILED);
    EXPECT_THAT(host.tlsError(handle).value_or(""), HasSubstr(why));
    host.tlsClose(handle);
  }
  EXPECT_TRUE(stranger.requests().empty() && impostor.requests().empty());
}

TEST_F(Tls, ComesOnlyFromBesideTheExecutableAndLeavesAPhoneItsOwn) {
  EXPECT_FALSE(DrevTls::install(TempFolder().pathOf("game")));
  EXPECT_FALSE(DrevTls::install("build/check/kirvane-native"));
  // Neither failed install may leave a function behind.
  EXPECT_FALSE(host.tlsOpen);
  // A function that is already there stays: install reports success, yet the call still returns
  // 77.
  host.tlsOpen = [](auto&, int) { return 77; };
  EXPECT_TRUE(DrevTls::install(parentOf(parentOf(executablePath())) + "/kirvane-native"));
  EXPECT_EQ(host.tlsOpen("", 0), 77);
}

}  // namespace
}  // namespace kirvane
