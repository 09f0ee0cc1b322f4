#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Result.h"

struct _ENetHost;
struct _ENetPeer;

namespace kirvane {

struct EnetLimits {
  int peers = 1, channels = 1;
  uint32_t bandwidth = 0;                   // bytes a second, each way; 0 is no limit
  size_t largestPacket = 32 * 1024 * 1024;  // a peer's larger one is never put together
  double patience = 30;                     // seconds without a sign of life, after which a peer is gone
};

// One end of reliable UDP. Nothing is sent or received but inside `service`, `flush` and the two partings.
// Main thread only.
class EnetHost {
 public:
  static constexpr const char *LOOPBACK = "127.0.0.1", *EVERY_INTERFACE = "0.0.0.0";
  using Peer = int;  // its slot, which a later peer may take once this one is gone
  enum class Delivery { reliable, unreliable };
  struct Event {
    enum class Kind { connect, receive, disconnect };
    Kind kind;
    Peer peer;
    std::string bytes;
  };

  static Result<EnetHost> listen(const std::string& address, int port, const EnetLimits& limits = {}) {
    return open(address, port, limits);
  }
  static Result<EnetHost> client(const EnetLimits& limits = {}) { return open(std::nullopt, 0, limits); }
  int port() const;  // the one that the system chose, when `listen` was given 0

  Result<Peer> connect(const std::string& address, int port);      // looks a name up, which may wait; an event follows
  Result<std::optional<Event>> service(int waitMilliseconds = 0);  // nothing when no event is left
  Result<void> send(Peer peer, std::string_view bytes, int channel = 0, Delivery delivery = Delivery::reliable);
  // Whether it has confirmed all that was sent reliably. What is still open when the peer goes stays so.
  bool hasAll(Peer peer) const;
  void flush();

  // What is queued is lost, here and also what the peer has received but not yet taken.
  void disconnectNow(Peer peer);
  // Waits so long at most until the peer has all that was sent; events of that time are dropped. A peer that doesn't
  // answer is not told of the end, so that it still finds the last packets when it wakes.
  void disconnectAfterDelivery(Peer peer, double seconds);

 private:
  EnetHost(_ENetHost* host, const EnetLimits& limits);
  static Result<EnetHost> open(const std::optional<std::string>& address, int port, const EnetLimits& limits);
  _ENetPeer* slot(Peer peer) const;
  std::optional<Event> findSilent();

  struct Contact {
    int unconfirmed = 0;   // of the reliable packets
    uint32_t heardAt = 0;  // by the library's clock
    double silence = 0;    // in seconds
  };
  double patience_, servedAt_;
  std::vector<Contact> contacts_;  // one for each slot. What is sent leads here, so the host must go first
  std::unique_ptr<_ENetHost, void (*)(_ENetHost*)> host_;
};

}  // namespace kirvane
