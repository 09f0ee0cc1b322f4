#pragma once
#include <deque>
#include <memory>

#include "base/Object.h"
#include "link/LinkMessage.h"
#include "link/net/LinkTransport.h"

namespace kirvane {

enum class LinkRole { host, guest };
inline const char* roleName(LinkRole role) {
  return role == LinkRole::host ? "host" : "guest";
}

// One link, as screens and battles hold it: it pumps the transport, lets in only what has passed Wire, and keeps the
// first way in which the link ended. What came before the end can still be read: until then the session is `draining`,
// and not `closed`.
//
// Screens share it as a Held<Session>. Its face only tells (role, kind, status, paired, closed, error, code, address,
// target): nothing there leads to the transport.
class Session : public Object {
 public:
  enum class Status { connecting, paired, draining, closed, failed };
  // More than this waiting to be read is no honest peer's doing, and ends the link.
  static constexpr size_t MOST_WAITING = 4096, MOST_WAITING_BYTES = 4 * 1024 * 1024;

  Session(std::unique_ptr<LinkTransport> transport, LinkRole role, std::string_view kind = "link");

  LinkRole getRole() const { return role_; }
  Status getStatus() const;
  bool paired() const { return transport_->state().paired; }
  bool closed() const { return ended_ && inbox_.empty(); }  // or failed
  std::optional<std::string> error() const { return closed() ? failure_ : std::nullopt; }
  const std::optional<std::string>& code() const { return transport_->state().code; }
  const std::optional<std::string>& address() const { return transport_->state().address; }
  const std::optional<std::string>& target() const { return transport_->state().target; }
  std::optional<bool> delivered() const { return transport_->state().delivered; }
  size_t dropped() const { return dropped_; }  // what Wire has rejected

  void update();
  void send(const Table& message);  // nothing once the link has ended
  void close();
  void cut();  // as LinkTransport does

  // The first two give an absent message when there is none.
  LinkMessage take(std::string_view type);  // the oldest of that type; the others keep their order
  LinkMessage pollOne();
  std::vector<LinkMessage> poll();
  bool hasPending() const { return !inbox_.empty(); }

  // For a reader that shares the inbox with another: the oldest message that it wants, unless one that stops it comes
  // first. What it passes over stays, in its order.
  using Test = std::function<bool(const LinkMessage&)>;
  LinkMessage takeFirst(const Test& wanted, const Test& stops = {});
  bool holds(const Test& sought) const;
  bool hasEnded() const { return ended_; }  // nothing more will come

 private:
  struct Waiting {
    LinkMessage message;
    size_t bytes;
  };
  bool admit(const std::vector<Value>& received);  // false when the inbox overflows
  void end(std::optional<std::string> failure);
  void show();

  std::unique_ptr<LinkTransport> transport_;
  LinkRole role_;
  std::deque<Waiting> inbox_;
  size_t dropped_ = 0;
  bool ended_ = false;
  std::optional<std::string> failure_;
};

}  // namespace kirvane
