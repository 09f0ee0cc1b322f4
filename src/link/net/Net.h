#pragma once
#include <array>
#include <memory>

#include "base/Result.h"
#include "link/net/LinkTransport.h"

namespace kirvane {

// The ways to another game. Each gives a transport, or the text that tells the player why there is none.
struct Net {
  static constexpr int DEFAULT_PORT = 7777, RELAY_PORT = 7778;
  using Opened = Result<std::unique_ptr<LinkTransport>>;

  static int defaultPort();                  // OSTREVAN_LINK_PORT
  static std::string defaultRelayAddress();  // OSTREVAN_RELAY_ADDR, or else the build's, which may be empty

  // Reliable UDP, with no server between.
  static Opened host(int port = defaultPort());
  static Opened join(const std::string& address);  // "host" or "host:port"

  // Through the relay. These wait for the connection, five seconds at most.
  static Opened connectTCP(const std::string& relay = defaultRelayAddress());  // into no room: for tournaments
  static Opened hostOnline(const std::string& relay = defaultRelayAddress());
  static Opened joinOnline(const std::string& code, const std::string& relay = defaultRelayAddress());

  // Two paired ends within this process. What one sends the other has at once; neither learns of the other's close.
  static std::array<std::unique_ptr<LinkTransport>, 2> loopbackPair();
};

}  // namespace kirvane
