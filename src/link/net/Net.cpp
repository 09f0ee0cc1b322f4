/*
 * Opens each kind of link and returns it as a LinkTransport, or as a Failure with a text for the
 * player. The direct ways make an ENet host and wrap it in a DirectTransport. The relay ways share
 * one blocking TCP connect and differ only in the request they pass on. Loopback ends use no
 * network and write straight into each other's inbox.
 */
#include "link/net/Net.h"

#include "base/Numbers.h"
#include "base/text/Json.h"
#include "core/Strings.h"
#include "host/Environment.h"
#include "host/net/Addresses.h"
#include "host/net/Endpoint.h"
#include "link/net/DirectTransport.h"
#include "link/net/RelayTransport.h"

namespace kirvane {

namespace {

constexpr double RELAY_CONNECT_SECONDS = 5;

class LoopbackEnd : public LinkTransport {
 public:
  explicit LoopbackEnd(LoopbackEnd* peerEnd) : peerEnd_(peerEnd) {
    state_.paired = true;
    state_.delivered = true;
    // The first end was made with null and learns of its peer here.
    if (peerEnd) peerEnd->peerEnd_ = this;
  }
  ~LoopbackEnd() override {
    // The end that lives longer then drops what it sends, instead of reaching into a destroyed
    // one.
    if (peerEnd_) peerEnd_->peerEnd_ = nullptr;
  }
  void update() override {}
  void send(const Table& message) override {
    if (state_.closed || !peerEnd_ || peerEnd_->state_.closed) return;
    // Encoding and decoding gives the peer a copy of its own, under the same MAX_LINE limit as
    // text from the network.
    if (Value copy = decoded(Json::encode(message), "link: bad message %q"); !copy.absent())
      peerEnd_->inbox_.push_back(std::move(copy));
  }
  void close() override { state_.closed = true; }

 private:
  LoopbackEnd* peerEnd_;
};

Net::Opened dialRelay(const std::string& relay, const Table& request) {
  const auto [host, port] = Endpoint::parse(relay, Net::RELAY_PORT);
  auto socket = TcpSocket::connect(host, port, RELAY_CONNECT_SECONDS);
  if (!socket) return Failure{Strings::get("can't reach relay %s:%d\n(%s)", host, port, socket.message())};
  return {std::make_unique<RelayTransport>(std::move(*socket), request)};
}

}  // namespace

int Net::defaultPort() {
  // An unset value, or one that is no whole number from 0 to 65535, gives way to DEFAULT_PORT.
  return wholeNumber(environment("OSTREVAN_LINK_PORT").value_or(""), 0, UINT16_MAX).value_or(DEFAULT_PORT);
}

std::string Net::defaultRelayAddress() {
  return environment("OSTREVAN_RELAY_ADDR").value_or(Addresses::current().linkRelay);
}

Net::Opened Net::host(int port) {
  auto end = EnetHost::listen(EnetHost::EVERY_INTERFACE, port, DirectTransport::HOST_LIMITS);
  if (!end) return Failure{formatText("can't open UDP port %d (%s)", port, end.message())};
  // The port is read back from the open host, because with port 0 the system picks a free one.
  const std::string address = formatText("%s:%d", localAddress().value_or("?"), end->port());
  return {std::make_unique<DirectTransport>(std::move(*end), address)};
}

Net::Opened Net::join(const std::string& address) {
  const auto [host, port] = Endpoint::parse(address, defaultPort());
  const std::string target = formatText("%s:%d", host, port);
  auto end = EnetHost::client(DirectTransport::GUEST_LIMITS);
  if (!end) return Failure{"can't create network socket"};
  // ENet only starts the handshake here, so a successful join returns a transport that is not yet
  // paired.
  const auto called = end->connect(host, port);
  if (!called) return Failure{formatText("bad address %s", target)};
  return {std::make_unique<DirectTransport>(std::move(*end), *called, target)};
}

Net::Opened Net::connectTCP(const std::string& relay) {
  // With an absent request the RelayTransport queues nothing on its own.
  return dialRelay(relay, {});
}

Net::Opened Net::hostOnline(const std::string& relay) {
  return dialRelay(relay, Table::make({{"type"_n, "host"}}));
}

Net::Opened Net::joinOnline(const std::string& code, const std::string& relay) {
  return dialRelay(relay, Table::make({{"type"_n, "join"}, {"code"_n, code}}));
}

std::array<std::unique_ptr<LinkTransport>, 2> Net::loopbackPair() {
  auto first = std::make_unique<LoopbackEnd>(nullptr);
  auto second = std::make_unique<LoopbackEnd>(first.get());
  return {std::move(first), std::move(second)};
}

}  // namespace kirvane
