#pragma once
#include <stop_token>

#include "base/Result.h"
#include "online/chat/ChatMessage.h"

namespace kirvane::online {

// How far the player has read, in one life of the service. It sends what has come since then.
struct ChatPlace {
  std::string epoch;
  int64_t cursor = 0;
};

struct ChatSession {
  std::string credential;
  std::optional<int64_t> cursor;
  std::optional<PlayerId> userId;
  std::string name;  // the player's own
  std::vector<ChatMessage> history;
  std::optional<std::string> epoch;  // none from a service that resumes nothing
};

struct ChatNews {
  std::vector<ChatMessage> messages;
  std::optional<int64_t> cursor;
};

struct ChatReceipt {
  std::string refusal;              // a code; empty when the service has taken the line
  std::optional<int64_t> sequence;  // of the line
  std::optional<int> retryAfterMs;
  double startedAt = 0, endedAt = 0;
};

// The chat service's requests. Each waits for its answer. A failure's message is a code: the service's own, "http_404"
// and the like, or "transport" when nothing has answered. One thread at a time.
class ChatService {
 public:
  static constexpr const char* PROTOCOL_FAULT = "chat_protocol";  // of an answer that makes no session

  explicit ChatService(std::string url) : url_(std::move(url)) {}

  // The ticket gives a session, which all later requests are made in.
  Result<ChatSession> connect(const std::string& ticket, const std::optional<ChatPlace>& resume, std::stop_token stop);
  ChatReceipt send(const std::string& text, const std::optional<std::string>& to, std::stop_token stop) const;
  Result<void> leave(std::stop_token stop) const;  // nothing without a session
  // Returns when there is news, or after a while without any.
  Result<ChatNews> poll(const std::string& session, int64_t cursor, std::stop_token stop) const;

 private:
  struct Answer;
  Answer post(const char* path, const Table& body, double maxSeconds, std::stop_token stop) const;

  std::string url_, session_;
};

}  // namespace kirvane::online
