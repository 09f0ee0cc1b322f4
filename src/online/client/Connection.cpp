/*
 * Opens, changes and ends the link to the server. join, redirect and handOff each build a hello
 * and give it to begin, which closes the old link and connects anew. The later two use the address
 * and game version that join has kept, so join comes first.
 */
#include "online/client/Connection.h"

namespace kirvane::online {

namespace {

constexpr int MOST_REDIRECTS = 3;

}  // namespace

void Connection::join(const JoinRequest& request) {
  // A zone counts only together with a shard.
  const outbound::MaybeText zone = request.shard ? outbound::MaybeText(request.zone) : std::nullopt;
  const Table hello = outbound::joinTicketHello(request.ticket, zone, request.shard, request.gameVersion);
  frontdoor_ = request.address.value_or(AuthoritativeNet::DEFAULT_ADDRESS);
  gameVersion_ = request.gameVersion;
  begin(hello);
  zone_ = request.zone.value_or("");
}

void Connection::redirect(const std::string& ticket, const std::string& zone, const std::string& shard) {
  // Three redirects pass and a fourth raises Error, with the link in use still open. A handoff
  // sets the count back to 0.
  require(redirects_ < MOST_REDIRECTS, "too many admission redirects");
  begin(outbound::joinTicketHello(ticket, zone, shard, gameVersion_));
  zone_ = zone;
  redirects_++;
}

void Connection::handOff(const std::string& handoffId, const std::string& ticket,
                         const outbound::HandoffTarget& target) {
  begin(outbound::handoffHello(handoffId, ticket, target, gameVersion_));
  zone_ = target.zoneId;
  redirects_ = 0;
}

void Connection::begin(const Table& hello) {
  close();
  require(net_.connect(frontdoor_) && net_.send(hello) && net_.flushAdmission(), closedWhy());
  protocol_ = {};
}

void Connection::send(const Table& message) {
  require(net_.send(message), closedWhy());
}

void Connection::flush() {
  require(net_.flushTx(), closedWhy());
}

void Connection::receive(const std::function<void(const Table&)>& handle) {
  net_.update();
  const int stretch = stretch_;
  for (const Table& message : net_.poll()) {
    handle(message);
    // A handler that closed or changed the link has raised stretch_, so the rest of the old
    // messages is dropped.
    if (stretch_ != stretch) return;
  }
}

void Connection::close() {
  net_.close();
  stretch_++;
}

}  // namespace kirvane::online
