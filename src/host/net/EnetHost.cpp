#include "host/net/EnetHost.h"

#include <enet/enet.h>
#include <fcntl.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <span>

#include "host/Clock.h"

namespace kirvane {
namespace {

constexpr int PARTING_SLICE = 10;           // milliseconds
constexpr enet_uint32 LONGEST_WAIT = 1000;  // until something is sent again, in milliseconds
constexpr double LONGEST_TURN = 1;          // of all time in which a peer was silent, in seconds

Result<ENetAddress> enetAddress(const std::string& name, int port) {
  if (port < 0 || port > UINT16_MAX) return Failure{"there is no such port"};
  ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(port)};
  if (name.empty() || name.find('\0') != name.npos || enet_address_set_host(&address, name.c_str()) != 0)
    return Failure{"the host is not known"};
  return address;
}

std::span<ENetPeer> slotsOf(const ENetHost& host) {
  return {host.peers, host.peerCount};
}

bool isConnected(const ENetPeer& peer) {
  return peer.state == ENET_PEER_STATE_CONNECTED;
}

void whenFreed(ENetPacket* packet) {
  if (packet->flags & ENET_PACKET_FLAG_SENT) --*static_cast<int*>(packet->userData);
}

// The library waits twice as long after each loss. On a poor line that leaves a handful of tries in half a minute.
void sendAgainSoon(ENetPeer& peer) {
  for (auto* each = enet_list_begin(&peer.sentReliableCommands); each != enet_list_end(&peer.sentReliableCommands);
       each = enet_list_next(each)) {
    auto& sent = *reinterpret_cast<ENetOutgoingCommand*>(each);
    sent.roundTripTimeout = std::min(sent.roundTripTimeout, LONGEST_WAIT);
  }
  peer.nextTimeout = peer.host->serviceTime;  // it looks at each of them in its next turn
}

}  // namespace

EnetHost::EnetHost(ENetHost* host, const EnetLimits& limits)
    : patience_(limits.patience),
      servedAt_(monotonicSeconds()),
      contacts_(limits.peers),
      host_(host, enet_host_destroy) {
  host->maximumPacketSize = limits.largestPacket;
  host->maximumWaitingData = std::max(host->maximumWaitingData, 2 * limits.largestPacket);
  ::fcntl(host->socket, F_SETFD, FD_CLOEXEC);  // a program that we start must not keep the port
}

Result<EnetHost> EnetHost::open(const std::optional<std::string>& name, int port, const EnetLimits& limits) {
  static const bool started = enet_initialize() == 0;
  if (!started) return Failure{"the network cannot be started"};
  const auto address = enetAddress(name.value_or(EVERY_INTERFACE), port);
  if (!address) return address.failure();
  ENetHost* host =
      enet_host_create(name ? &*address : nullptr, limits.peers, limits.channels, limits.bandwidth, limits.bandwidth);
  if (!host) return Failure{std::strerror(errno)};
  return EnetHost(host, limits);
}

int EnetHost::port() const {
  return host_->address.port;
}

ENetPeer* EnetHost::slot(Peer peer) const {
  return &slotsOf(*host_)[peer];
}

Result<EnetHost::Peer> EnetHost::connect(const std::string& name, int port) {
  const auto address = enetAddress(name, port);
  if (!address) return address.failure();
  const ENetPeer* peer = enet_host_connect(host_.get(), &*address, host_->channelLimit, 0);
  if (!peer) return Failure{"there is no room for another peer"};
  return static_cast<Peer>(peer - host_->peers);
}

Result<std::optional<EnetHost::Event>> EnetHost::service(int waitMilliseconds) {
  for (ENetPeer& peer : slotsOf(*host_)) sendAgainSoon(peer);
  ENetEvent next;
  const int found = enet_host_service(host_.get(), &next, waitMilliseconds);
  // Between two that are connected, a network that is gone for a while is merely silent, at this end as at any other.
  if (found < 0 && std::ranges::none_of(slotsOf(*host_), isConnected)) return Failure{std::strerror(errno)};
  if (found <= 0) return findSilent();
  Event event{next.type == ENET_EVENT_TYPE_CONNECT ? Event::Kind::connect : Event::Kind::disconnect,
              static_cast<Peer>(next.peer - host_->peers)};
  if (next.type == ENET_EVENT_TYPE_CONNECT) {
    contacts_[event.peer] = {.heardAt = next.peer->lastReceiveTime};
    enet_peer_timeout(next.peer, 0, UINT32_MAX, UINT32_MAX);
  }
  if (next.type == ENET_EVENT_TYPE_RECEIVE) {
    event.kind = Event::Kind::receive;
    event.bytes.assign(next.packet->data, next.packet->data + next.packet->dataLength);
    enet_packet_destroy(next.packet);
  }
  return std::optional(std::move(event));
}

// The library looks at its clock before it reads. A game that stood still for a while would find its peer gone, and
// never see the answers that lie there. So it is never told to give up, and time in which nobody read doesn't count.
std::optional<EnetHost::Event> EnetHost::findSilent() {
  const double now = monotonicSeconds(), passed = std::min(now - std::exchange(servedAt_, now), LONGEST_TURN);
  for (Peer peer = 0; peer < std::ssize(contacts_); peer++) {
    const ENetPeer& there = *slot(peer);
    if (!isConnected(there)) continue;
    auto& [unconfirmed, heardAt, silence] = contacts_[peer];
    silence = std::exchange(heardAt, there.lastReceiveTime) == there.lastReceiveTime ? silence + passed : 0;
    if (silence < patience_) continue;
    disconnectNow(peer);  // if it merely stood still, it finds the end when it wakes
    return Event{Event::Kind::disconnect, peer};
  }
  return std::nullopt;
}

Result<void> EnetHost::send(Peer peer, std::string_view bytes, int channel, Delivery delivery) {
  ENetPacket* packet =
      enet_packet_create(bytes.data(), bytes.size(), delivery == Delivery::reliable ? ENET_PACKET_FLAG_RELIABLE : 0);
  if (!packet) return Failure{"there is no memory for the packet"};
  if (delivery == Delivery::reliable) {
    packet->userData = &contacts_[peer].unconfirmed;
    packet->freeCallback = whenFreed;
  }
  if (enet_peer_send(slot(peer), channel, packet) == 0) {
    if (delivery == Delivery::reliable) contacts_[peer].unconfirmed++;
    return {};
  }
  enet_packet_destroy(packet);
  return Failure{bytes.size() > host_->maximumPacketSize ? "the packet is too large" : "the peer is not connected"};
}

bool EnetHost::hasAll(Peer peer) const {
  return contacts_[peer].unconfirmed == 0;
}

void EnetHost::flush() {
  enet_host_flush(host_.get());
}

void EnetHost::disconnectNow(Peer peer) {
  enet_peer_disconnect_now(slot(peer), 0);
}

void EnetHost::disconnectAfterDelivery(Peer peer, double seconds) {
  enet_peer_disconnect_later(slot(peer), 0);
  const double deadline = monotonicSeconds() + seconds;
  while (slot(peer)->state != ENET_PEER_STATE_DISCONNECTED && monotonicSeconds() < deadline)
    if (!service(PARTING_SLICE)) break;
  enet_peer_reset(slot(peer));
}

}  // namespace kirvane
