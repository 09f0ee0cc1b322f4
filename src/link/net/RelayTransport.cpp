/*
 * Runs a link over a TCP stream of JSON texts, each ended by a newline. send() only appends to
 * txBuf_; update() writes what the socket takes, then reads a bounded amount into rxBuf_ and cuts
 * it into lines. The relay's own messages change state_, while other values go to the inbox for
 * poll(). close() gives the queue a short last chance and drops the socket; state_.closed keeps
 * later updates away from it.
 */
#include "link/net/RelayTransport.h"

#include "base/text/Json.h"
#include "core/Strings.h"
#include "host/Clock.h"
#include "link/Wire.h"

namespace kirvane {

namespace {

constexpr double LAST_WRITE_SECONDS = 0.5;

std::string joinErrorText(const Value& reason) {
  const std::string word = Wire::name(reason.shown(), Wire::MAX_STRING).value_or("");
  if (word == "not_found") return Strings::get("That code wasn't\nfound.");
  if (word == "full") return Strings::get("That game already\nhas two players.");
  if (word == "expired") return Strings::get("That code has\nexpired.");
  return Strings::get("Couldn't join:\n%s", reason.absent() ? "?" : word);
}

}  // namespace

RelayTransport::RelayTransport(TcpSocket socket, const Table& request) : tcpSocket_(std::move(socket)) {
  if (request.absent()) return;
  state_.target = Wire::name(request.get("code"_n));
  RelayTransport::send(request);
}

void RelayTransport::send(const Table& message) {
  if (!state_.closed) txBuf_ += Json::encode(message) + '\n';
}

bool RelayTransport::write() {
  if (txBuf_.empty()) return true;
  const auto taken = tcpSocket_->send(txBuf_);
  if (taken)
    txBuf_.erase(0, *taken);
  else
    fail("send failed: " + taken.message());
  return static_cast<bool>(taken);
}

void RelayTransport::update() {
  if (state_.closed || !write()) return;
  const auto received = tcpSocket_->receiveInto(rxBuf_, MAX_RX_PER_FRAME);
  if (!received)
    fail(received.message());
  else if (received->ended)
    state_.closed = true;
  // Runs even when the stream has just ended or failed, so whole lines that came with the end are
  // still handled.
  drainLines();
}

void RelayTransport::drainLines() {
  size_t from = 0;
  for (size_t end; (end = rxBuf_.find('\n', from)) != rxBuf_.npos; from = end + 1)
    if (end > from) handleTCPLine(std::string_view(rxBuf_).substr(from, end - from));
  rxBuf_.erase(0, from);
  // What remains is one line without its end. Past 256 KiB the link fails, or a peer that sends no
  // newline could fill the memory.
  if (rxBuf_.size() <= MAX_LINE) return;
  rxBuf_.clear();
  fail(badLinkDataText());
}

void RelayTransport::handleTCPLine(std::string_view line) {
  Value value = decoded(line, "link: bad relay message %q");
  const Table message(value);
  const std::string type = message.get("type"_n).text();
  if (type == "hosted")
    state_.code = Wire::name(message.get("code"_n));
  else if (type == "paired")
    state_.paired = true;
  else if (type == "join_error")
    fail(joinErrorText(message.get("reason"_n)));
  else if (type == "peer_gone")
    state_.closed = true;
  else if (!value.absent())
    inbox_.push_back(std::move(value));
}

void RelayTransport::close() {
  const double deadline = monotonicSeconds() + LAST_WRITE_SECONDS;
  // A failed write also ends the loop, since fail() sets `closed`.
  while (!state_.closed && !txBuf_.empty() && monotonicSeconds() < deadline &&
         tcpSocket_->awaitRoom(deadline - monotonicSeconds()))
    write();
  tcpSocket_.reset();
  state_.closed = true;
}

}  // namespace kirvane
