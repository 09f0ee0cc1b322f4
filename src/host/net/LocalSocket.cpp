#include "host/net/LocalSocket.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <utility>

namespace kirvane {

std::optional<LocalSocket> LocalSocket::connect(const std::string& path) {
  sockaddr_un address{AF_UNIX};
  if (path.empty() || path.size() >= sizeof address.sun_path) return std::nullopt;
  path.copy(address.sun_path, path.size());
  LocalSocket made(::socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), false);
  if (::connect(made.descriptor_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) return std::nullopt;
  ucred peer;
  socklen_t size = sizeof peer;
  if (::getsockopt(made.descriptor_, SOL_SOCKET, SO_PEERCRED, &peer, &size) != 0 || peer.uid != ::geteuid())
    return std::nullopt;
  return made;
}

std::optional<LocalSocket> LocalSocket::openPipe(const std::string& name) {
  const int descriptor = ::open(name.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
  return descriptor < 0 ? std::nullopt : std::optional(LocalSocket(descriptor, true));
}

LocalSocket::LocalSocket(LocalSocket&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1)), isPipe_(other.isPipe_) {}

LocalSocket& LocalSocket::operator=(LocalSocket&& other) noexcept {
  std::swap(descriptor_, other.descriptor_);
  isPipe_ = other.isPipe_;
  return *this;
}

LocalSocket::~LocalSocket() {
  if (descriptor_ >= 0) ::close(descriptor_);
}

bool LocalSocket::send(std::string_view bytes) {
  const ssize_t sent = isPipe_ ? ::write(descriptor_, bytes.data(), bytes.size())
                               : ::send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  return sent == std::ssize(bytes);
}

void LocalSocket::receiveInto(std::string& bytes, size_t most) {
  char piece[4096];
  for (ssize_t got; most > 0 && (got = ::recv(descriptor_, piece, std::min(most, sizeof piece), 0)) > 0; most -= got)
    bytes.append(piece, got);
}

int processId() {
  return ::getpid();
}

}  // namespace kirvane
