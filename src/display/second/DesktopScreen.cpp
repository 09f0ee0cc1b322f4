/*
 * Keeps the game's end of the link to a companion process: it listens on a loopback port, starts
 * the companion with that port and a fresh token, and then sends it frames and queues its touches.
 * The work is done in pump, which available, push, pollTouch and switching on all go through. A
 * link counts as available only after the companion's hello. A link that breaks is opened anew
 * after RETRY_SECONDS, but one that the companion closed itself sets blocked_, and pump then does
 * nothing.
 */
#include "display/second/DesktopScreen.h"

#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/system/HostShell.h"
#include "host/system/SecureRandom.h"

namespace kirvane {
namespace {

constexpr int FIRST_PORT = 49152, PORTS = 12000, PORT_STRIDE = 37, PORT_ATTEMPTS = 32;
constexpr size_t TOKEN_BYTES = 12, MOST_TOUCHES = 256;
constexpr double RETRY_SECONDS = 1, HEARTBEAT_SECONDS = 1;

std::optional<std::string> freshToken() {
  const auto bytes = secureRandomBytes(TOKEN_BYTES);
  if (!bytes) return std::nullopt;
  std::string token;
  for (const unsigned char byte : *bytes) token += formatText("%02x", byte);
  return token;
}

}  // namespace

DesktopScreen::DesktopScreen()
    : DesktopScreen([](const CompanionConfig& config) { return HostShell::spawnSelfDetached({config.argument()}); },
                    monotonicSeconds) {}

void DesktopScreen::open() {
  const auto token = freshToken();
  const auto base = static_cast<int64_t>(now_() * 1000);
  for (int attempt = 0; token && attempt < PORT_ATTEMPTS; attempt++) {
    // At 5 seconds base is 5000, so the first try is port 54152 and the next 54189. The 32 tries
    // span 1147 ports, so none comes twice in a round.
    const int port = FIRST_PORT + static_cast<int>((base + attempt * PORT_STRIDE) % PORTS);
    auto host = EnetHost::listen(EnetHost::LOOPBACK, port, CompanionWire::LIMITS);
    if (!host) continue;
    // The host listens already, so the companion can call as soon as it runs. If it cannot be
    // started, another port would not help, and the round ends.
    if (!start_({port, *token})) break;
    link_ = Link{std::move(*host), CompanionWire(*token)};
    return;
  }
  retryAt_ = now_() + RETRY_SECONDS;
}

void DesktopScreen::tearDown() {
  if (link_ && link_->companion) link_->host.disconnectNow(*link_->companion);
  link_.reset();
}

bool DesktopScreen::take(const EnetHost::Event& event) {
  const CompanionWire& wire = link_->wire;
  if (event.bytes == wire.bare(CompanionWire::hello)) link_->companion = event.peer;
  // Until a hello with the right token has named the companion, the events of a peer are passed
  // over without ending the link.
  if (event.peer != link_->companion) return true;
  if (const auto touch = wire.restOf(CompanionWire::input, event.bytes)) {
    link_->touches.emplace_back(*touch);
    if (link_->touches.size() > MOST_TOUCHES) link_->touches.pop_front();  // a mod need not ask for them
  }
  // Closing and a bare disconnect both end the link, but only closing keeps pump from starting
  // another companion a second later.
  blocked_ = event.bytes == wire.bare(CompanionWire::closing);
  return !blocked_ && event.kind != EnetHost::Event::Kind::disconnect;
}

void DesktopScreen::pump() {
  if (!enabled_ || blocked_) return;
  if (!link_ && now_() >= retryAt_) open();
  while (link_) {
    const auto event = link_->host.service();
    if (event && !*event) break;
    if (event && take(**event)) continue;
    // Reached when the host fails or take answers false. It empties link_, which also ends the
    // loop.
    tearDown();
    if (!blocked_) retryAt_ = now_() + RETRY_SECONDS;
  }
  if (!link_ || !link_->companion || now_() < heartbeatAt_) return;
  heartbeatAt_ = now_() + HEARTBEAT_SECONDS;
  // One that is lost does no harm.
  (void)link_->host.send(*link_->companion, link_->wire.bare(CompanionWire::heartbeat), CompanionWire::CONTROL,
                         EnetHost::Delivery::unreliable);
}

void DesktopScreen::setEnabled(bool on) {
  // Only a real change lifts the block; a mod that repeats "on" does not reopen a closed window.
  if (std::exchange(enabled_, on) != on) blocked_ = false;
  if (on) return pump();
  // The quit has to go out before tearDown, which cuts the connection at once and destroys the
  // host.
  if (link_ && link_->companion &&
      link_->host.send(*link_->companion, link_->wire.bare(CompanionWire::quit), CompanionWire::CONTROL))
    link_->host.disconnectAfterDelivery(*link_->companion, CompanionWire::PARTING_SECONDS);
  tearDown();
}

bool DesktopScreen::available() {
  pump();
  return link_ && link_->companion;
}

bool DesktopScreen::push(const PixelData& pixels, uint32_t background, const std::string& mode) {
  if (!available() || pixels.pixels().empty()) return false;
  if (std::max(pixels.width(), pixels.height()) > CompanionFrame::LARGEST_SIDE) return false;
  if (!link_->host.send(*link_->companion, link_->wire.encodeFrame(pixels, background, mode), CompanionWire::FRAMES))
    return false;
  link_->host.flush();  // or it would wait for the next frame's call
  return true;
}

std::optional<std::string> DesktopScreen::pollTouch() {
  if (!available() || link_->touches.empty()) return std::nullopt;
  std::string oldest = std::move(link_->touches.front());
  link_->touches.pop_front();
  return oldest;
}

}  // namespace kirvane
