#include "host/net/EnetHost.h"

#include <enet/enet.h>
#include <fcntl.h>

#include <cerrno>
#include <cstring>
#include <span>

#include "host/Clock.h"

namespace kirvane {
namespace {

constexpr int PARTING_SLICE = 10;  // milliseconds

Result<ENetAddress> enetAddress(const std::string& name, int port) {
  if (port < 0 || port > UINT16_MAX) return Failure{"there is no such port"};
  ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(port)};
  if (name.empty() || name.find('\0') != name.npos || enet_address_set_host(&address, name.c_str()) != 0)
    return Failure{"the host is not known"};
  return address;
}

// A peer's own pointer is ours to use: it counts the reliable packets that the peer has not confirmed.
intptr_t unconfirmedBy(const ENetPeer& peer) {
  return reinterpret_cast<intptr_t>(peer.data);
}
void countUnconfirmed(ENetPeer& peer, int by) {
  peer.data = reinterpret_cast<void*>(unconfirmedBy(peer) + by);
}

void whenFreed(ENetPacket* packet) {
  if (packet->flags & ENET_PACKET_FLAG_SENT) countUnconfirmed(*static_cast<ENetPeer*>(packet->userData), -1);
}

}  // namespace

EnetHost::EnetHost(ENetHost* host, const EnetLimits& limits) : host_(host, enet_host_destroy) {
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

Result<EnetHost> EnetHost::listen(const std::string& address, int port, const EnetLimits& limits) {
  return open(address, port, limits);
}

Result<EnetHost> EnetHost::client(const EnetLimits& limits) {
  return open(std::nullopt, 0, limits);
}

int EnetHost::port() const {
  return host_->address.port;
}

ENetPeer* EnetHost::slot(Peer peer) const {
  return &std::span(host_->peers, host_->peerCount)[peer];
}

Result<EnetHost::Peer> EnetHost::connect(const std::string& name, int port) {
  const auto address = enetAddress(name, port);
  if (!address) return address.failure();
  const ENetPeer* peer = enet_host_connect(host_.get(), &*address, host_->channelLimit, 0);
  if (!peer) return Failure{"there is no room for another peer"};
  return static_cast<Peer>(peer - host_->peers);
}

Result<std::optional<EnetHost::Event>> EnetHost::service(int waitMilliseconds) {
  ENetEvent next;
  const int found = enet_host_service(host_.get(), &next, waitMilliseconds);
  if (found < 0) return Failure{std::strerror(errno)};
  if (found == 0) return std::optional<Event>();
  Event event{next.type == ENET_EVENT_TYPE_CONNECT ? Event::Kind::connect : Event::Kind::disconnect,
              static_cast<Peer>(next.peer - host_->peers)};
  if (next.type == ENET_EVENT_TYPE_CONNECT) next.peer->data = nullptr;
  if (next.type == ENET_EVENT_TYPE_RECEIVE) {
    event.kind = Event::Kind::receive;
    event.bytes.assign(next.packet->data, next.packet->data + next.packet->dataLength);
    enet_packet_destroy(next.packet);
  }
  return std::optional(std::move(event));
}

Result<void> EnetHost::send(Peer peer, std::string_view bytes, int channel, Delivery delivery) {
  ENetPacket* packet =
      enet_packet_create(bytes.data(), bytes.size(), delivery == Delivery::reliable ? ENET_PACKET_FLAG_RELIABLE : 0);
  if (!packet) return Failure{"there is no memory for the packet"};
  if (delivery == Delivery::reliable) {
    packet->userData = slot(peer);
    packet->freeCallback = whenFreed;
  }
  if (enet_peer_send(slot(peer), channel, packet) == 0) {
    if (delivery == Delivery::reliable) countUnconfirmed(*slot(peer), 1);
    return {};
  }
  enet_packet_destroy(packet);
  return Failure{bytes.size() > host_->maximumPacketSize ? "the packet is too large" : "the peer is not connected"};
}

bool EnetHost::hasAll(Peer peer) const {
  return unconfirmedBy(*slot(peer)) == 0;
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
