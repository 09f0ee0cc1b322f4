/*
 * Sends a ping about every ten seconds, one at a time, and raises Error once a pong is thirty
 * seconds late.
 */
#include "online/gen2/client/Heartbeat.h"

#include "online/gen2/protocol/Outbound.h"
#include "online/gen2/protocol/Session.h"

namespace kirvane::gen2::wire {

namespace {

constexpr double PING_INTERVAL = 10, PING_TIMEOUT = 30;

}  // namespace

std::optional<Table> Heartbeat::beat(double seconds) {
  sincePing_ += seconds;
  if (isAwaited_) {
    waited_ += seconds;
    require(waited_ < PING_TIMEOUT, "Quenvik Gen 2 server stopped responding.");
    return std::nullopt;
  }
  waited_ = 0;
  if (sincePing_ < PING_INTERVAL) return std::nullopt;
  // Carries the excess over: a ping due at 10.3 seconds leaves 0.3, so the pace doesn't drift.
  sincePing_ -= PING_INTERVAL;
  isAwaited_ = true;
  return outbound::ping(++nonce_);
}

void Heartbeat::answered(const Value& message) {
  require(isAwaited_, "unexpected Gen 2 pong");
  readPong(message, nonce_);
  isAwaited_ = false;
}

}  // namespace kirvane::gen2::wire
