/*
 * Carries JSON messages between two machines over one ENet peer, either listening or calling.
 * update() drains events within a budget: a connection pairs the two and releases what send() had
 * stored, and received texts go to the inbox. Once closed, update() and send() do nothing.
 */
#include "link/net/DirectTransport.h"

#include "base/text/Json.h"
#include "core/Strings.h"

namespace kirvane {

namespace {
constexpr size_t COST_OF_AN_EVENT = 256;  // in bytes of an update's budget, so that empty packets use it up too
}  // namespace

DirectTransport::DirectTransport(EnetHost listening, const std::string& address) : enetHost_(std::move(listening)) {
  state_.address = address;
}

DirectTransport::DirectTransport(EnetHost calling, EnetHost::Peer called, const std::string& target,
                                 std::function<double()> now)
    : enetHost_(std::move(calling)), peer_(called), now_(std::move(now)), joinDeadline_(now_() + JOIN_TIMEOUT) {
  state_.target = target;
}

void DirectTransport::update() {
  if (state_.closed) return;
  readEvents();
  // Delivery is judged anew in each update, after the events have been read.
  state_.delivered = state_.paired && enetHost_->hasAll(*peer_);
}

void DirectTransport::readEvents() {
  for (size_t spent = 0; !state_.closed && spent < MAX_RX_PER_FRAME;) {
    const auto event = enetHost_->service();
    if (!event) return isCalling() ? giveUp() : fail(event.message());
    if (!*event) break;
    // The budget is checked before an event is read, so the last one may exceed it.
    spent += std::max((*event)->bytes.size(), COST_OF_AN_EVENT);
    handle(**event);
  }
  // Comes after the events, so that an answer read in this update still counts.
  if (!state_.closed && isCalling() && now_() > joinDeadline_) giveUp();
}

void DirectTransport::handle(const EnetHost::Event& event) {
  using enum EnetHost::Event::Kind;
  // Only one peer is served: a later caller is turned away, and its other events are ignored.
  if (peer_ && event.peer != *peer_) {
    if (event.kind == connect) enetHost_->disconnectNow(event.peer);
  } else if (event.kind == connect) {
    peer_ = event.peer;
    state_.paired = true;
    for (const std::string& text : std::exchange(outbox_, {})) transmit(text);
  } else if (event.kind == receive) {
    if (Value value = decoded(event.bytes, "link: bad message %q"); !value.absent()) inbox_.push_back(std::move(value));
  } else if (isCalling()) {
    giveUp();
  } else if (peer_) {
    state_.closed = true;
  }
}

void DirectTransport::giveUp() {
  enetHost_->disconnectNow(*peer_);
  fail(Strings::get("no answer from\n%s", *state_.target));
}

void DirectTransport::send(const Table& message) {
  if (state_.closed) return;
  // Before pairing, messages wait in order, already encoded.
  state_.paired ? transmit(Json::encode(message)) : outbox_.push_back(Json::encode(message));
}

void DirectTransport::transmit(const std::string& text) {
  state_.delivered = false;
  if (const auto sent = enetHost_->send(*peer_, text); !sent) fail("send failed: " + sent.message());
}

void DirectTransport::close() {
  // A paired link gets time to deliver what was sent; otherwise the peer is dropped at once.
  if (enetHost_ && peer_)
    state_.paired && !state_.closed ? enetHost_->disconnectAfterDelivery(*peer_, PARTING_SECONDS)
                                    : enetHost_->disconnectNow(*peer_);
  enetHost_.reset();
  state_.closed = true;
}

void DirectTransport::cut() {
  // Set first, so that close() takes the immediate way.
  state_.closed = true;
  close();
}

}  // namespace kirvane
