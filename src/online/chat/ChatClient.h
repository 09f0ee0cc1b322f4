#pragma once
#include "online/chat/ChatHistory.h"
#include "online/chat/ChatWorkers.h"

namespace kirvane::online {

// What the launch gave for the chat.
struct ChatCredentials {
  std::string url, ticket;
};

// The player's connection to the chat service. It connects with a ticket, comes back after a loss without showing a
// message twice, and hides whom the player has blocked. A game pumps it once a frame.
class ChatClient {
 public:
  enum class State { idle, connecting, online, failed };

  ChatClient(ChatCredentials credentials, std::shared_ptr<const SocialLayer> social);
  ~ChatClient() { stop(); }
  ChatClient(const ChatClient&) = delete;

  bool start();  // false, with a detail that tells why, when there is no chat to be had
  void update();
  void stop();  // leaves the service; it can't start again

  bool started() const { return started_; }
  State state() const { return state_; }
  const std::string& statusDetail() const { return detail_; }
  const std::string& name() const { return name_; }  // the player's own, once the service has told it
  ChatHistory& history() { return history_; }

  // Sends a line to one player or to all. False when it can't go out, or while another one is on its way.
  bool sendMessage(const std::string& text, const std::optional<std::string>& to);
  // Once for each line that `sendMessage` took: whether the service took it too.
  std::optional<bool> consumeSendResult() { return std::exchange(sent_, std::nullopt); }

 private:
  struct Line {
    std::string text;
    std::optional<std::string> to;
    double queuedAt = 0;
  };

  void become(State state, const std::string& detail = "");
  void connect();
  void scheduleReconnect(const std::string& code);
  void failFatal(const std::string& code);
  void end();

  void takeConnected(const Result<ChatSession>& answer);
  void enter(const ChatSession& session);
  bool startsHistoryAnew(const ChatSession& session) const;
  void takeReceipt(const ChatReceipt& receipt);
  void tellRefusal(const ChatReceipt& receipt, bool toAll);
  void handlePollResult(const Result<ChatNews>& latest);

  ChatCredentials credentials_;
  std::shared_ptr<const SocialLayer> social_;
  ChatHistory history_;
  std::unique_ptr<ChatWorkers> workers_;
  ChatWorkers::Answers<Result<ChatSession>> connecting_;
  ChatWorkers::Answers<ChatReceipt> sending_;
  ChatWorkers::Answers<Result<ChatNews>> news_;
  Line line_;
  std::optional<bool> sent_;

  bool started_ = false;
  State state_ = State::idle;
  std::string detail_, name_;
  int64_t cursor_ = 0;
  std::optional<std::string> epoch_;
  bool forceFreshConnect_ = false;  // the next connect must not resume
  size_t reconnectAttempt_ = 0;     // in a row
  std::optional<double> reconnectAt_;
};

}  // namespace kirvane::online
