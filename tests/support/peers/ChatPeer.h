#pragma once
#include <condition_variable>
#include <nlohmann/json.hpp>

#include "support/peers/HttpPeer.h"

namespace kirvane {

// A chat service on loopback with one player in it. Its polls wait until there is something to tell, as the real one's
// do, but without an end of their own.
class ChatPeer {
 public:
  static constexpr const char *TICKET = "chat-ticket-of-the-tests", *NAME = "OXA";
  explicit ChatPeer(int playerId);
  ~ChatPeer();
  std::string url() const { return http_.url(); }

  // Another player's line, to all or to the player alone.
  void tell(int fromId, const std::string& from, const std::string& text, const std::string& channel = "global");
  void forgetSession();                    // as after its restart: it goes on where the player left off
  void refuse(nlohmann::json answer);      // the next line that is sent, with a "code"
  std::vector<std::string> heard() const;  // "joined", "resumed", "global: hello", "whisper to MIRA: hi", "left"
  bool hasHeard(const std::string& what) const;
  bool isPolled() const;  // a poll waits

 private:
  using Json = nlohmann::json;
  HttpPeer::Reply join(const Json& request);
  HttpPeer::Reply send(const Json& request);
  HttpPeer::Reply leave(const Json& request);
  HttpPeer::Reply poll(const HttpPeer::Request& request);
  void add(Json entry);

  const int playerId_;
  mutable std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<Json> entries_;  // the first has the number 1
  std::vector<std::string> heard_;
  std::string session_;  // "" when the player isn't in it
  Json refusal_;
  int sessions_ = 0, polls_ = 0;
  bool ends_ = false;
  HttpPeer http_;  // last, since it answers until it is gone
};

}  // namespace kirvane
