#include "host/net/TcpSocket.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cmath>
#include <cstring>
#include <memory>
#include <utility>

#include "host/Clock.h"

namespace kirvane {
namespace {

constexpr size_t UNREAD_AT_CLOSE = 1 << 20;

bool wouldWait() {
  return errno == EAGAIN || errno == EINTR;
}

}  // namespace

Result<TcpSocket> TcpSocket::connect(const std::string& host, int port, double seconds) {
  if (port < 1 || port > UINT16_MAX) return Failure{"there is no such port"};
  if (host.empty() || host.find('\0') != host.npos) return Failure{"no address"};
  const addrinfo wanted{.ai_flags = AI_NUMERICSERV, .ai_socktype = SOCK_STREAM};
  addrinfo* found = nullptr;
  if (::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0)
    return Failure{"the host is not known"};
  const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, ::freeaddrinfo);

  int left = 0, fault = 0;
  for (const addrinfo* each = found; each; each = each->ai_next) left++;
  const double deadline = monotonicSeconds() + seconds;
  for (const addrinfo* each = found; each; each = each->ai_next, left--) {
    TcpSocket made(::socket(each->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    socklen_t size = sizeof fault;
    if (made.descriptor_ < 0 ||
        (::connect(made.descriptor_, each->ai_addr, each->ai_addrlen) != 0 && errno != EINPROGRESS))
      fault = errno;
    else if (!made.awaitRoom((deadline - monotonicSeconds()) / left))  // a silent address leaves time for the next
      fault = ETIMEDOUT;
    else if (::getsockopt(made.descriptor_, SOL_SOCKET, SO_ERROR, &fault, &size) != 0)
      fault = errno;
    if (fault) continue;
    const int on = 1;
    ::setsockopt(made.descriptor_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    return made;
  }
  return Failure{std::strerror(fault)};
}

TcpSocket::TcpSocket(TcpSocket&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}

TcpSocket& TcpSocket::operator=(TcpSocket&& other) noexcept {
  std::swap(descriptor_, other.descriptor_);
  return *this;
}

// A socket that is closed over unread bytes resets the stream, and what it has not yet sent is lost.
TcpSocket::~TcpSocket() {
  if (descriptor_ < 0) return;
  std::string unread;
  static_cast<void>(receiveInto(unread, UNREAD_AT_CLOSE));
  ::close(descriptor_);
}

Result<size_t> TcpSocket::send(std::string_view bytes) {
  const ssize_t sent = ::send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  if (sent < 0 && !wouldWait()) return Failure{std::strerror(errno)};
  return static_cast<size_t>(std::max<ssize_t>(sent, 0));
}

bool TcpSocket::awaitRoom(double seconds) {
  const double deadline = monotonicSeconds() + seconds;
  pollfd watched{descriptor_, POLLOUT};
  for (;;) {
    const double milliseconds = std::ceil(std::max(deadline - monotonicSeconds(), 0.0) * 1000);
    const int ready = ::poll(&watched, 1, static_cast<int>(milliseconds));
    if (ready >= 0 || errno != EINTR) return ready > 0;
  }
}

Result<TcpSocket::Received> TcpSocket::receiveInto(std::string& bytes, size_t most) {
  char piece[8192];
  size_t count = 0;
  while (count < most) {
    const ssize_t got = ::recv(descriptor_, piece, std::min(most - count, sizeof piece), 0);
    if (got == 0) return Received{count, true};
    if (got < 0 && wouldWait()) break;
    if (got < 0) return Failure{std::strerror(errno)};
    bytes.append(piece, got);
    count += got;
  }
  return Received{count, false};
}

// To connect a datagram socket only chooses its route. The address is one that is kept for documentation.
std::optional<std::string> localAddress() {
  const int descriptor = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (descriptor < 0) return std::nullopt;
  sockaddr_in nowhere{AF_INET, htons(9)}, own{};
  ::inet_pton(AF_INET, "192.0.2.1", &nowhere.sin_addr);
  socklen_t size = sizeof own;
  const bool routed = ::connect(descriptor, reinterpret_cast<sockaddr*>(&nowhere), sizeof nowhere) == 0 &&
                      ::getsockname(descriptor, reinterpret_cast<sockaddr*>(&own), &size) == 0;
  ::close(descriptor);
  if (!routed || own.sin_addr.s_addr == INADDR_ANY) return std::nullopt;
  char text[INET_ADDRSTRLEN];
  return ::inet_ntop(AF_INET, &own.sin_addr, text, sizeof text);
}

}  // namespace kirvane
