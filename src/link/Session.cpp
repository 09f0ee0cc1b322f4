/*
 * Keeps one link alive over a transport and holds what has arrived until a screen takes it.
 * update() drives the transport, passes its messages through Wire into the inbox and ends the
 * session on a fault or a close. The inbox outlives that end, so messages can still be taken
 * afterwards. The state is mirrored on the face by show(), which has to run after whatever changes
 * it.
 */
#include "link/Session.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Tables.h"
#include "base/text/Json.h"
#include "link/Wire.h"

namespace kirvane {

namespace {

const ObjectClass& sessionClass() {
  static thread_local const ObjectClass shown({});
  return shown;
}

// What it raised, if anything.
std::optional<std::string> faultOfTransport(const std::function<void()>& operation) {
  // Catches only what derives from std::exception; anything else passes through.
  try {
    operation();
    return std::nullopt;
  } catch (const std::exception& fault) {
    return fault.what();
  }
}

std::string kindOfMalformed(const Value& value) {
  if (value.kind() != Kind::table) return kindName(value.kind());
  // The type is the peer's own text, so it goes through Wire::name with a limit before it is
  // logged.
  return *Wire::name(Table(value).get("type"_n).shown(), Wire::MAX_STRING);
}

}  // namespace

Session::Session(std::unique_ptr<LinkTransport> transport, LinkRole role, std::string_view kind)
    : Object(sessionClass()), transport_(std::move(transport)), role_(role) {
  if (!transport_) throw Error("Session.new requires a transport");
  with(face(), {{"role"_n, roleName(role)}, {"kind"_n, kind}});
  show();
}

// An ended session is draining while messages wait. Only when the last is taken does it show as
// failed or closed.
Session::Status Session::getStatus() const {
  if (!ended_) return paired() ? Status::paired : Status::connecting;
  if (hasPending()) return Status::draining;
  return failure_ ? Status::failed : Status::closed;
}

void Session::show() {
  // Indexed by the enum's value, so the names must keep the order of Status.
  constexpr const char* STATUSES[] = {"connecting", "paired", "draining", "closed", "failed"};
  with(face(), {{"status"_n, STATUSES[static_cast<int>(getStatus())]},
                {"paired"_n, paired()},
                {"closed"_n, closed()},
                {"error"_n, orAbsent(error())},
                {"code"_n, orAbsent(code())},
                {"address"_n, orAbsent(address())},
                {"target"_n, orAbsent(target())}});
}

void Session::update() {
  if (ended_) return;
  auto failure = faultOfTransport([&] { transport_->update(); });
  if (!failure) failure = transport_->state().error;
  std::vector<Value> received;
  // Read even after a failure, so that messages which arrived before it are not lost. The earliest
  // failure is the one reported.
  const auto unread = faultOfTransport([&] { received = transport_->poll(); });
  if (!failure) failure = unread;
  // Too much waiting is the exception: the whole inbox goes, and this failure replaces any other.
  if (!admit(received)) {
    inbox_.clear();
    failure = badLinkDataText();
  }
  if (failure || transport_->state().closed) end(failure);
  show();
}

// False once the inbox exceeds a limit; exactly at the limit is still allowed. Sizes are those of
// the cleaned message as JSON. Malformed messages are dropped without ending the link, and only
// the first few are logged.
bool Session::admit(const std::vector<Value>& received) {
  size_t bytes = 0;
  for (const Waiting& waiting : inbox_) bytes += waiting.bytes;
  for (const Value& value : received) {
    if (const LinkMessage message = Wire::sanitize(value); !message.absent())
      bytes += inbox_.emplace_back(Waiting{message, Json::encode(message).size()}).bytes;
    else if (dropped_++ < MOST_LINK_WARNINGS)
      Logger::warn("link: dropped malformed message (%s)", kindOfMalformed(value));
    if (inbox_.size() > MOST_WAITING || bytes > MOST_WAITING_BYTES) return false;
  }
  return true;
}

void Session::end(std::optional<std::string> failure) {
  ended_ = true;
  const auto unclosed = faultOfTransport([&] { transport_->close(); });
  // A fault in closing counts only if nothing failed before it.
  failure_ = failure ? failure : unclosed;
}

// After the end a message is silently dropped. A fault of the transport reaches the caller here,
// unlike in update().
void Session::send(const Table& message) {
  if (!ended_) transport_->send(message);
}

// Can be called again without harm, and leaves the inbox as it is.
void Session::close() {
  if (!ended_) end({});
  show();
}

void Session::cut() {
  if (!ended_) transport_->cut();
  close();
}

// Stops are tested first, and a message that stops the search stays. With A, B, C waiting, asking
// for C with a stop at B takes nothing and returns an absent message.
LinkMessage Session::takeFirst(const Test& wanted, const Test& stops) {
  for (auto each = inbox_.begin(); each != inbox_.end() && !(stops && stops(each->message)); ++each) {
    if (!wanted(each->message)) continue;
    // Copied before the erase, which destroys the entry. Taking the last one can end the draining,
    // hence show().
    const LinkMessage message = each->message;
    inbox_.erase(each);
    show();
    return message;
  }
  return {};
}

bool Session::holds(const Test& sought) const {
  return std::ranges::any_of(inbox_, sought, &Waiting::message);
}

// Messages of other types that came earlier stay waiting, in their order.
LinkMessage Session::take(std::string_view type) {
  return takeFirst([&](const LinkMessage& message) { return message.type() == type; });
}

LinkMessage Session::pollOne() {
  return takeFirst([](const LinkMessage&) { return true; });
}

std::vector<LinkMessage> Session::poll() {
  std::vector<LinkMessage> messages;
  while (hasPending()) messages.push_back(pollOne());
  return messages;
}

}  // namespace kirvane
