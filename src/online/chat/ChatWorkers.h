#pragma once
#include "host/Channel.h"
#include "host/net/HttpWorkers.h"
#include "online/chat/ChatService.h"

namespace kirvane::online {

// The threads of one start of the chat: one carries its requests in turn, the other keeps a poll open. Each answer
// waits in a channel of its own, so whoever lets go of that never hears of what is outdated.
class ChatWorkers {
 public:
  template <class T>
  using Answers = std::shared_ptr<Channel<T>>;

  explicit ChatWorkers(const std::string& url) : url_(url), service_(std::make_shared<ChatService>(url)) {}
  bool any() const { return requests_.any() && polls_.any(); }

  Answers<Result<ChatSession>> connect(const std::string& ticket, const std::optional<ChatPlace>& resume);
  Answers<ChatReceipt> send(const std::string& text, const std::optional<std::string>& to);
  // Goes on until its session is lost or another poll takes its place.
  Answers<Result<ChatNews>> poll(const std::string& session, int64_t cursor);
  void stopPolling() { polling_.request_stop(); }

  // Ends the poll at once and tells the service. Only the end of the process waits for that, and not for long.
  static void leave(std::unique_ptr<ChatWorkers> workers);
  static void awaitLeaves();

 private:
  template <class Request>
  auto request(Request request);
  static std::vector<std::unique_ptr<ChatWorkers>>& leaving();

  std::string url_;
  std::shared_ptr<ChatService> service_;  // belongs to the first thread
  std::stop_source polling_;
  Answers<bool> left_;
  HttpWorkers requests_{"chat", 1}, polls_{"chat poll", 1};
};

// Whether polling in this session has come to its end.
bool losesChatSession(const std::string& code);

}  // namespace kirvane::online
