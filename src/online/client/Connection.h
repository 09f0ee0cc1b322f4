#pragma once
#include "online/protocol/AuthoritativeProtocol.h"
#include "online/wire/AuthoritativeNet.h"

namespace kirvane::online {

// What lets a player in, once. The ticket goes into the hello and is kept nowhere.
struct JoinRequest {
  std::string ticket, gameVersion;
  std::optional<std::string> address;  // of the gateway; else the one on this machine
  std::optional<std::string> zone, shard;
};

// The way to the server that the player is on. Others than the first are reached by way of the same gateway, each with
// a new ticket, and each begins with a protocol that counts from the start. All but the queries raise Error.
class Connection {
 public:
  // These wait, for up to 5 s.
  void join(const JoinRequest& request);
  void redirect(const std::string& ticket, const std::string& zone, const std::string& shard);
  void handOff(const std::string& handoffId, const std::string& ticket, const outbound::HandoffTarget& target);

  void send(const Table& message);  // only queues
  void flush();
  // Each message that has arrived, in order, until one of them has led elsewhere: what the old server still had to say
  // counts no more.
  void receive(const std::function<void(const Table& message)>& handle);
  void close();
  bool closed() const { return net_.closed(); }
  bool hasHeard() const { return net_.hasHeard(); }
  std::string closedWhy() const { return net_.error().value_or("authority gateway closed"); }

  AuthoritativeProtocol& protocol() { return protocol_; }
  const AuthoritativeProtocol& protocol() const { return protocol_; }
  const std::string& zone() const { return zone_; }  // that the player is in, or on the way to

 private:
  void begin(const Table& hello);

  AuthoritativeNet net_;
  AuthoritativeProtocol protocol_;
  std::string frontdoor_, gameVersion_, zone_;
  int redirects_ = 0, stretch_ = 0;
};

}  // namespace kirvane::online
