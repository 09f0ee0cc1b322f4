/*
 * Connects an EnetHost guest to a listening one over loopback and checks delivery, patience and
 * refusals. Nothing moves unless service or flush is called, so the tests decide which side is
 * awake by whom they service. A replacement for sendmsg cuts the network off for the whole program
 * while isNetworkGone is set, and each test that sets it has to clear it again.
 */
#include "host/net/EnetHost.h"

#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "support/TestHost.h"

static std::atomic<bool> isNetworkGone = false;

// Takes the system's place for the whole test program, its libraries included.
extern "C" ssize_t sendmsg(int socket, const msghdr* message, int flags) {
  // Goes straight to the kernel, since calling sendmsg by name would end up here again.
  if (!isNetworkGone) return ::syscall(SYS_sendmsg, socket, message, flags);
  errno = ENETUNREACH;
  return -1;
}

namespace kirvane {
namespace {

TEST(EnetHost, RefusesAPortThatIsTakenOrIsNone) {
  // Port 0 lets the system pick a free one. The host must stay alive, as it keeps that port taken
  // for the next check.
  const auto first = EnetHost::listen(EnetHost::LOOPBACK, 0);
  ASSERT_TRUE(first);
  EXPECT_THAT(EnetHost::listen(EnetHost::LOOPBACK, first->port()).message(), testing::HasSubstr("in use"));
  // One above the highest possible port, 65535.
  EXPECT_FALSE(EnetHost::listen(EnetHost::LOOPBACK, 65536));
  EXPECT_FALSE(EnetHost::client()->connect("", first->port()));
}

TEST(EnetHost, LeavesItsLastPacketsToAPeerThatIsAsleep) {
  auto host = EnetHost::listen(EnetHost::LOOPBACK, 0), guest = EnetHost::client({.largestPacket = 5000});
  const EnetHost::Peer peer = *guest->connect(EnetHost::LOOPBACK, host->port());
  EXPECT_FALSE(guest->send(peer, "too early"));
  // The handshake needs both sides, so each attempt services the guest and then the host until the
  // host reports an event.
  ASSERT_TRUE(eventually([&] { return guest->service() && host->service()->has_value(); }));
  EXPECT_FALSE(guest->send(peer, std::string(5001, 'x')));
  const std::string last(5000, 'x');
  must(guest->send(peer, last));
  // The guest is not serviced after this, so the call itself must get the packet out while the
  // host is asleep.
  guest->disconnectAfterDelivery(peer, 0.02);
  std::optional<EnetHost::Event> event;
  ASSERT_TRUE(eventually([&] { return (event = *host->service()).has_value(); }));
  EXPECT_EQ(event->bytes, last);
}

TEST(EnetHost, HearsWhatWasAnsweredWhileTheGameStoodStill) {
  constexpr double PATIENCE = 1.5;
  auto host = EnetHost::listen(EnetHost::LOOPBACK, 0), guest = EnetHost::client({.patience = PATIENCE});
  const EnetHost::Peer peer = *guest->connect(EnetHost::LOOPBACK, host->port());
  ASSERT_TRUE(eventually([&] { return guest->service() && host->service()->has_value(); }));
  must(guest->send(peer, "still there?"));
  guest->flush();
  ASSERT_TRUE(eventually([&] { return host->service()->has_value(); }));
  // There is no second event, but servicing again gives the host a chance to send its
  // acknowledgement, which the guest has not read yet.
  EXPECT_FALSE(host->service()->has_value());
  EXPECT_FALSE(guest->hasAll(peer));
  // The guest sleeps through its entire patience. It must then read the waiting answer before it
  // judges the peer lost, or service would report a disconnect.
  sleepSeconds(PATIENCE);
  EXPECT_FALSE(guest->service()->has_value());
  EXPECT_TRUE(guest->hasAll(peer));
}

TEST(EnetHost, OutlastsAMomentWithoutItsOwnNetworkButCallsNobodyThen) {
  constexpr double PATIENCE = 1.5;
  auto host = EnetHost::listen(EnetHost::LOOPBACK, 0), guest = EnetHost::client({.patience = PATIENCE});
  isNetworkGone = true;
  const EnetHost::Peer peer = *guest->connect(EnetHost::LOOPBACK, host->port());
  // While still connecting, the failed send comes back as an error, but the attempt survives and
  // completes once the network returns.
  EXPECT_EQ(guest->service().message(), "Network is unreachable");
  isNetworkGone = false;
  ASSERT_TRUE(eventually([&] { return guest->service() && host->service()->has_value(); }));

  isNetworkGone = true;
  must(guest->send(peer, "still there?"));
  // Once connected, the same failure is neither an error nor an event; the packet is sent again
  // later.
  EXPECT_FALSE(guest->service()->has_value());
  isNetworkGone = false;
  std::optional<EnetHost::Event> event;
  ASSERT_TRUE(eventually([&] { return guest->service() && (event = *host->service()).has_value(); }));
  EXPECT_EQ(event->bytes, "still there?");

  isNetworkGone = true;
  // This time the network stays away until the patience runs out, which ends in a disconnect
  // event.
  EXPECT_TRUE(eventually([&] { return (event = *guest->service()).has_value(); }));
  isNetworkGone = false;
  EXPECT_EQ(event->kind, EnetHost::Event::Kind::disconnect);
}

}  // namespace
}  // namespace kirvane
