/*
 * Wraps one listening socket and at most one accepted connection in blocking calls. The
 * constructor binds to the loopback address, and whatever needs the caller goes through
 * connection(), which accepts on first use and keeps the result until awaitNext drops it.
 */
#include "support/peers/TcpPeer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

namespace kirvane {

// Ends at the caller's close or, with MSG_DONTWAIT, as soon as nothing more has arrived.
static std::string receivedOn(int connection, int flags) {
  std::string bytes;
  char piece[65536];
  for (ssize_t got; (got = ::recv(connection, piece, sizeof piece, flags)) > 0;) bytes.append(piece, got);
  return bytes;
}

TcpPeer::TcpPeer(bool ipv6)
    : listener_(::socket(ipv6 ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)), ipv6_(ipv6) {
  sockaddr_in four{AF_INET, 0, {htonl(INADDR_LOOPBACK)}};
  sockaddr_in6 six{AF_INET6, 0, 0, in6addr_loopback};
  auto* own = ipv6 ? reinterpret_cast<sockaddr*>(&six) : reinterpret_cast<sockaddr*>(&four);
  socklen_t size = ipv6 ? sizeof six : sizeof four;
  // Port 0 lets the system choose, and getsockname tells which it took. If any step fails, port_
  // stays 0.
  if (::bind(listener_, own, size) == 0 && ::listen(listener_, 1) == 0 && ::getsockname(listener_, own, &size) == 0)
    port_ = ntohs(ipv6 ? six.sin6_port : four.sin_port);
}

TcpPeer::~TcpPeer() {
  ::close(connection_);
  ::close(listener_);
}

std::string TcpPeer::address() const {
  return (ipv6_ ? "[::1]:" : "127.0.0.1:") + std::to_string(port_);
}

int TcpPeer::connection() {
  if (connection_ >= 0) return connection_;
  connection_ = ::accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
  const int atOnce = 1;  // also behind a message that the game hasn't acknowledged yet
  ::setsockopt(connection_, IPPROTO_TCP, TCP_NODELAY, &atOnce, sizeof atOnce);
  return connection_;
}

size_t TcpPeer::write(std::string_view bytes) {
  // A full buffer or a caller who has gone counts as 0 bytes; MSG_NOSIGNAL keeps the latter from
  // ending the process.
  return std::max<ssize_t>(::send(connection(), bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT), 0);
}

std::string TcpPeer::read() {
  return receivedOn(connection(), MSG_DONTWAIT);
}

std::string TcpPeer::readToEnd() {
  return receivedOn(connection(), 0);
}

void TcpPeer::hangUp() {
  ::shutdown(connection(), SHUT_WR);
}

// The -1 makes the next connection() accept again.
void TcpPeer::awaitNext() {
  ::close(std::exchange(connection_, -1));
}

}  // namespace kirvane
