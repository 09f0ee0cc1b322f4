/*
 * Plays a chat server for one player, with a single session at a time and a growing list of
 * entries. Joining, sending and leaving run under the mutex and then wake the polls, which wait
 * for news or for the end of their session. A cursor is the number of entries already seen, so it
 * is also the `seq` of the last one. Tests add messages, refuse a send or drop the session from
 * their own thread, and read what was heard.
 */
#include "support/peers/ChatPeer.h"

#include <algorithm>

namespace kirvane {

namespace {

// A client that resumes has to quote this, or join() answers 409.
constexpr const char* EPOCH = "epoch-of-tests-1";

HttpPeer::Reply answer(int status, const nlohmann::json& body) {
  return {status, body.dump(), {{"Content-Type", "application/json"}}};
}

HttpPeer::Reply refusal(int status, const char* code) {
  return answer(status, {{"ok", false}, {"code", code}});
}

}  // namespace

ChatPeer::ChatPeer(int playerId) : playerId_(playerId) {
  const auto serve = [this](const char* path, HttpPeer::Reply (ChatPeer::*method)(const Json&)) {
    http_.answer(path, [this, method](const HttpPeer::Request& request) {
      // Parsing without exceptions gives a discarded value for bad JSON, which is no object and so
      // ends in the 400 below.
      const Json body = Json::parse(request.body, nullptr, false);
      const std::lock_guard lock(mutex_);
      if (request.method != "POST" || !body.is_object()) return refusal(400, "malformed");
      const auto reply = (this->*method)(body);
      changed_.notify_all();
      return reply;
    });
  };
  serve("/chat/session", &ChatPeer::join);
  serve("/chat/send", &ChatPeer::send);
  serve("/chat/leave", &ChatPeer::leave);
  // Not through serve(): a poll has its cursor in the query, and needs a lock it can give up while
  // it waits.
  http_.answer("/chat/poll", [this](const HttpPeer::Request& request) { return poll(request); });
}

ChatPeer::~ChatPeer() {
  const std::lock_guard lock(mutex_);
  // Lets waiting polls return, even when nothing new was said.
  ends_ = true;
  changed_.notify_all();
}

HttpPeer::Reply ChatPeer::join(const Json& request) {
  if (request.value("ticket", "") != TICKET || request.value("game", "") != "vardel")
    return refusal(403, "ticket_identity");
  const bool resumed = request.contains("resume_epoch");
  if (resumed && request["resume_epoch"] != EPOCH) return refusal(409, "resume_invalid");
  // With five entries, a resume_cursor of 3 gives the last two as history; a new join gives all
  // five. The std::min below keeps a cursor beyond the end from leaving the list.
  const size_t from = resumed ? request.at("resume_cursor").get<size_t>() : 0;
  // Replaces the earlier session, whose polls then wake and get 401.
  session_ = "chat-session-" + std::to_string(1000 + ++sessions_);
  heard_.push_back(resumed ? "resumed" : "joined");
  return answer(200,
                {{"ok", true},
                 {"session", session_},
                 {"cursor", entries_.size()},
                 {"user_id", playerId_},
                 {"name", NAME},
                 {"history", Json(std::vector(entries_.begin() + std::min(from, entries_.size()), entries_.end()))},
                 {"epoch", EPOCH},
                 {"resumed", resumed}});
}

HttpPeer::Reply ChatPeer::send(const Json& request) {
  if (session_.empty() || request.value("session", "") != session_) return refusal(401, "session_unknown");
  // Works for one send, as the exchange leaves null behind. The refused text is neither heard nor
  // added.
  if (!refusal_.is_null()) {
    refusal_["ok"] = false;
    return answer(429, std::exchange(refusal_, {}));
  }
  const std::string channel = request.value("channel", ""), text = request.value("text", "");
  Json entry{{"channel", channel}, {"from", NAME}, {"fromId", playerId_}, {"text", text}};
  if (channel == "whisper") {
    entry["to"] = request.at("to");
    entry["self"] = true;
  }
  // Gives "CHANNEL: text", or "whisper to NAME: text", which is the form hasHeard() has to be
  // asked for.
  heard_.push_back(channel + (channel == "whisper" ? " to " + request["to"].get<std::string>() : "") + ": " + text);
  add(std::move(entry));
  return answer(200, {{"ok", true}, {"seq", entries_.size()}});
}

HttpPeer::Reply ChatPeer::leave(const Json& request) {
  if (request.value("session", "") != session_) return refusal(401, "session_unknown");
  // An empty session means nobody is in, so a waiting poll ends with 401.
  session_.clear();
  heard_.push_back("left");
  return answer(200, {{"ok", true}});
}

HttpPeer::Reply ChatPeer::poll(const HttpPeer::Request& request) {
  std::unique_lock lock(mutex_);
  const auto bearer = request.headers.find("authorization");
  const auto cursor = request.query.find("cursor");
  if (cursor == request.query.end()) return refusal(409, "cursor_invalid");
  const size_t from = std::stoul(cursor->second);
  const std::string session = bearer == request.headers.end() ? "" : bearer->second;
  // Asked again after the wait, since the session may have ended or changed meanwhile. The check
  // for empty keeps a bare "Bearer " from matching when nobody is in.
  const auto isIn = [&] { return !session_.empty() && session == "Bearer " + session_; };
  polls_++;
  // With three entries, cursor 3 waits; one more message wakes it, and the reply holds that entry
  // and cursor 4. The wait frees the mutex, which lets other requests in and lets isPolled() see
  // the count.
  changed_.wait(lock, [&] { return ends_ || !isIn() || entries_.size() > from; });
  polls_--;
  if (!isIn()) return refusal(401, "session_unknown");
  const Json news(std::vector(entries_.begin() + std::min(from, entries_.size()), entries_.end()));
  return answer(200, {{"ok", true}, {"cursor", entries_.size()}, {"messages", news}});
}

// The caller holds the mutex. Both numbers are taken before the entry is pushed: the first gets
// seq 1 and ts 1700000000, and each later one is higher by one.
void ChatPeer::add(Json entry) {
  entry["seq"] = entries_.size() + 1;
  entry["ts"] = 1700000000 + entries_.size();
  entries_.push_back(std::move(entry));
}

void ChatPeer::tell(int fromId, const std::string& from, const std::string& text, const std::string& channel) {
  const std::lock_guard lock(mutex_);
  add({{"channel", channel}, {"from", from}, {"fromId", fromId}, {"text", text}});
  changed_.notify_all();
}

void ChatPeer::forgetSession() {
  const std::lock_guard lock(mutex_);
  session_.clear();
  changed_.notify_all();
}

// Kept until the next send in a valid session; a second call before that replaces it. `ok` is set
// to false there, whatever is given here.
void ChatPeer::refuse(nlohmann::json answer) {
  const std::lock_guard lock(mutex_);
  refusal_ = std::move(answer);
}

std::vector<std::string> ChatPeer::heard() const {
  const std::lock_guard lock(mutex_);
  return heard_;
}

bool ChatPeer::hasHeard(const std::string& what) const {
  // Matches whole notes, not parts of them. heard() takes the lock and gives a copy to search.
  return std::ranges::count(heard(), what) > 0;
}

bool ChatPeer::isPolled() const {
  const std::lock_guard lock(mutex_);
  return polls_ > 0;
}

}  // namespace kirvane
