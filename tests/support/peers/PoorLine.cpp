/*
 * Passes UDP packets between callers and one far port, and spoils them on the way. The thread
 * reads whatever has come, gives each copy a time at which it is due, and keeps the copies sorted
 * by that time in `underWay` until they are sent or dropped. Each caller gets a socket of its own
 * towards the far end, so that an answer finds its way back to the right one. The test's thread
 * steers it through atomic flags alone.
 */
#include "support/peers/PoorLine.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "base/Random.h"
#include "host/Clock.h"

namespace kirvane {
namespace {

sockaddr_in localAddress(int port) {
  return {AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}};
}

int udpSocket() {
  return ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
}

constexpr double MOST_WAIT = 0.05;  // seconds until it looks whether it should stop

struct Packet {
  int from, to;  // the socket that sends it, and the port that gets it
  std::string bytes;
};

}  // namespace

PoorLine::PoorLine(int farPort, Quality quality) : listener_(udpSocket()) {
  sockaddr_in own = localAddress(0);
  socklen_t size = sizeof own;
  // Binding to port 0 lets the system choose a free port, which `getsockname` then writes back
  // into `own`.
  if (::bind(listener_, reinterpret_cast<sockaddr*>(&own), size) != 0 ||
      ::getsockname(listener_, reinterpret_cast<sockaddr*>(&own), &size) != 0)
    throw std::runtime_error("the line has no port");
  port_ = ntohs(own.sin_port);
  thread_ = std::thread([this, farPort, quality] { serve(farPort, quality); });
}

PoorLine::~PoorLine() {
  // The thread uses the listener, so it has to end before that is closed. It sees the flag within
  // one wait, 50 ms at most.
  stops_ = true;
  thread_.join();
  ::close(listener_);
}

void PoorLine::serve(int farPort, Quality quality) {
  Random random(static_cast<uint64_t>(port_));
  std::map<int, int> callers;  // a socket towards the far end, and the port of whoever it speaks for
  std::multimap<double, Packet> underWay;

  // Reads until the non-blocking socket is empty. Delay and loss are drawn for each copy, so of a
  // doubled packet one copy may be lost, or overtake the other. With a `mostDelay` of 200, a draw
  // of 0.25 makes a copy 0.05 seconds late.
  const auto receive = [&](int socket, const auto& forward) {
    char piece[65536];
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    for (ssize_t got;
         (got = ::recvfrom(socket, piece, sizeof piece, 0, reinterpret_cast<sockaddr*>(&sender), &size)) >= 0;)
      for (int copies = random.next() < quality.doubled ? 2 : 1; copies > 0; copies--)
        if (const double late = random.next() * quality.mostDelay / 1000; random.next() >= quality.lost)
          underWay.emplace(monotonicSeconds() + late, forward(ntohs(sender.sin_port), std::string(piece, got)));
  };
  const auto socketOf = [&](int caller) {
    for (const auto& [socket, port] : callers)
      if (port == caller) return socket;
    return callers.emplace(udpSocket(), caller).first->first;
  };

  while (!stops_) {
    std::vector<pollfd> watched{{listener_, POLLIN}};
    for (const auto& [socket, port] : callers) watched.push_back({socket, POLLIN});
    // Sleeps no longer than until the next packet is due: 12.3 ms are rounded up to 13, and an
    // overdue packet means no wait at all.
    const double next = underWay.empty() ? MOST_WAIT : underWay.begin()->first - monotonicSeconds();
    ::poll(watched.data(), watched.size(), static_cast<int>(std::ceil(std::clamp(next, 0.0, MOST_WAIT) * 1000)));
    receive(listener_, [&](int caller, std::string bytes) {
      return Packet{socketOf(caller), farPort, std::move(bytes)};
    });
    // Answers are read after the listener, so a socket opened just now is looked at too. Nothing
    // here adds to `callers` while the loop walks it.
    for (const auto& [socket, port] : callers)
      receive(socket, [&](int, std::string bytes) { return Packet{listener_, port, std::move(bytes)}; });
    while (!underWay.empty() && underWay.begin()->first <= monotonicSeconds()) {
      const Packet packet = std::move(underWay.extract(underWay.begin()).mapped());
      const sockaddr_in to = localAddress(packet.to);
      // The packet is already out of the queue, so skipping it loses it for good. Those that leave
      // by the listener are the far end's answers.
      if (isDead_ || (isFarEndMute_ && packet.from == listener_)) continue;
      ::sendto(packet.from, packet.bytes.data(), packet.bytes.size(), 0, reinterpret_cast<const sockaddr*>(&to),
               sizeof to);
      // The packet with the last word has still been sent; only those after it are lost.
      if (!quality.lastWord.empty() && packet.bytes.find(quality.lastWord) != packet.bytes.npos) isDead_ = true;
    }
  }
  for (const auto& [socket, port] : callers) ::close(socket);
}

}  // namespace kirvane
