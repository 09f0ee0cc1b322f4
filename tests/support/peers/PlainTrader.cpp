/*
 * Plays the guest's side of a trade, either over a direct ENet connection or over a relay's TCP
 * stream. Each step collects what has come, lets the messages move the stage on, confirms when
 * allowed, and takes over the offered species once both have agreed. A direct connection is
 * reported as the relay's "paired", so `hear` need not know which way is used. One of the two
 * calls has to come before the first step.
 */
#include "support/peers/PlainTrader.h"

#include <nlohmann/json.hpp>

namespace kirvane {

using Json = nlohmann::json;

// The members are declared in this order, so `monster_` is already filled when its species is read
// from it.
PlainTrader::PlainTrader(std::string hello, std::string monster)
    : hello_(std::move(hello)), monster_(std::move(monster)), owned_(Json::parse(monster_).at("species")) {}

void PlainTrader::callDirectly(int port) {
  direct_.emplace(std::move(*EnetHost::client()));
  peer_ = *direct_->connect(EnetHost::LOOPBACK, port);
}

void PlainTrader::callThroughRelay(const std::string& address, const std::string& code) {
  const size_t colon = address.rfind(':');
  relay_.emplace(std::move(*TcpSocket::connect(address.substr(0, colon), std::stoi(address.substr(colon + 1)), 5)));
  say(Json{{"type", "join"}, {"code", code}}.dump());
}

std::vector<std::string> PlainTrader::received() {
  std::vector<std::string> texts;
  if (direct_) {
    for (std::optional<EnetHost::Event> event; !isGone_ && (event = *direct_->service());) {
      if (event->kind == EnetHost::Event::Kind::connect) texts.push_back(R"({"type":"paired"})");
      if (event->kind == EnetHost::Event::Kind::receive) texts.push_back(event->bytes);
      if (event->kind == EnetHost::Event::Kind::disconnect) isGone_ = true;
    }
    return texts;
  }
  // What the socket did not take stays at the front of `unsent_` for the next round.
  unsent_.erase(0, *relay_->send(unsent_));
  if (relay_->receiveInto(unread_, 1 << 20)->ended) isGone_ = true;
  // A line whose newline has not come yet stays in `unread_` until the rest is there.
  for (size_t end; (end = unread_.find('\n')) != unread_.npos; unread_.erase(0, end + 1))
    texts.push_back(unread_.substr(0, end));
  return texts;
}

void PlainTrader::say(const std::string& message) {
  if (direct_)
    static_cast<void>(direct_->send(peer_, message));
  else
    unsent_ += message + '\n';
}

void PlainTrader::step(bool mayConfirm) {
  if (isGone_) return;
  for (const std::string& text : received()) hear(text);
  // The other's confirm may come before his own or after it. The first case is settled here, the
  // second in `hear`.
  if (stage_ == Stage::confirming && mayConfirm && !confirmed_) {
    confirmed_ = true;
    say(R"({"type":"confirm","ok":true})");
    if (theirConfirm_) stage_ = *theirConfirm_ ? Stage::done : Stage::cancelled;
  }
  if (stage_ == Stage::done) owned_ = offered_;
  if (stage_ == Stage::done || stage_ == Stage::cancelled) leave();
}

// Whatever comes, "bye" means that the other backs out.
void PlainTrader::hear(const std::string& text) {
  const Json message = Json::parse(text);
  const std::string type = message.at("type");
  if (type == "paired") {
    say(hello_);
    say(R"({"type":"party","mons":[)" + monster_ + "]}");
  } else if (type == "peer_gone") {
    isGone_ = true;
  } else if (type == "party") {
    for (const Json& each : message.at("mons")) theirs_.push_back(each.at("species"));
    stage_ = Stage::picking;
    say(R"({"type":"pick","index":1})");
  } else if (type == "pick") {
    // The index counts from 1, so a pick of 1 takes the first of the other's party.
    offered_ = theirs_.at(message.at("index").get<int>() - 1);
    stage_ = Stage::confirming;
  } else if (type == "confirm") {
    theirConfirm_ = message.at("ok");
    if (stage_ == Stage::confirming && confirmed_) stage_ = *theirConfirm_ ? Stage::done : Stage::cancelled;
  } else if (type == "bye") {
    stage_ = Stage::cancelled;
  }
}

void PlainTrader::leave() {
  constexpr double PARTING_SECONDS = 0.5;
  // Later steps do nothing from here on. The last message, such as his confirm, still gets its
  // chance to go out before the connection is given up.
  isGone_ = true;
  if (direct_) direct_->disconnectAfterDelivery(peer_, PARTING_SECONDS);
  while (relay_ && !unsent_.empty() && relay_->awaitRoom(PARTING_SECONDS)) unsent_.erase(0, *relay_->send(unsent_));
  direct_.reset();
  relay_.reset();
}

}  // namespace kirvane
