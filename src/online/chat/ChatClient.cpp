#include "online/chat/ChatClient.h"

#include "base/Logger.h"
#include "core/Strings.h"
#include "host/Clock.h"
#include "host/net/HostHttp.h"

namespace kirvane::online {

namespace {

constexpr double RECONNECT_DELAYS[] = {1, 2, 5, 10, 20, 30};

// With these the ticket is of no more use.
const std::set<std::string_view> RELOGIN_CODES{
    "ticket_signature", "ticket_malformed",     "ticket_version", "ticket_unknown_key", "ticket_identity",
    "ticket_expired",   "ticket_not_yet_valid", "ticket_missing", "ticket_too_large",   "resume_invalid"};

// The one answer of a request, which is then over.
template <class T>
std::optional<T> taken(ChatWorkers::Answers<T>& answers) {
  auto answer = answers ? answers->pop() : std::nullopt;
  if (answer) answers.reset();
  return answer;
}

int safeMilliseconds(double seconds) {
  constexpr double MOST = 600;
  return static_cast<int>(std::lround(std::clamp(seconds, 0.0, MOST) * 1000));
}

}  // namespace

ChatClient::ChatClient(ChatCredentials credentials, std::shared_ptr<const SocialLayer> social)
    : credentials_(std::move(credentials)), social_(social), history_(std::move(social)) {
  while (credentials_.url.ends_with('/')) credentials_.url.pop_back();
}

void ChatClient::become(State state, const std::string& detail) {
  state_ = state;
  detail_ = detail;
}

bool ChatClient::start() {
  if (started_) return true;
  if (credentials_.url.empty() || credentials_.ticket.empty()) return become(State::idle, "no chat ticket"), false;
  workers_ = std::make_unique<ChatWorkers>(credentials_.url);
  if (!workers_->any()) {
    workers_.reset();
    end();
    return become(State::failed, "chat needs background threads"), false;
  }
  started_ = true;
  connect();
  return true;
}

void ChatClient::stop() {
  end();
  started_ = false;
  become(State::idle);
}

void ChatClient::end() {
  credentials_.ticket.clear();
  connecting_.reset();
  news_.reset();
  reconnectAt_.reset();
  if (std::exchange(sending_, nullptr)) sent_ = false;
  if (workers_) ChatWorkers::leave(std::move(workers_));
}

void ChatClient::failFatal(const std::string& code) {
  end();
  become(State::failed, code);
  if (RELOGIN_CODES.contains(code))
    history_.pushLocal(Strings::get("Chat authentication failed. Log in again to reconnect."));
}

void ChatClient::connect() {
  become(State::connecting);
  const bool resumes = epoch_ && !forceFreshConnect_;
  connecting_ =
      workers_->connect(credentials_.ticket, resumes ? std::optional(ChatPlace{*epoch_, cursor_}) : std::nullopt);
}

void ChatClient::scheduleReconnect(const std::string& code) {
  workers_->stopPolling();
  news_.reset();
  connecting_.reset();
  reconnectAt_ = monotonicSeconds() + RECONNECT_DELAYS[std::min(reconnectAttempt_++, std::size(RECONNECT_DELAYS) - 1)];
  become(State::connecting, code);
}

void ChatClient::update() {
  if (const auto answer = taken(connecting_)) takeConnected(*answer);
  if (const auto receipt = taken(sending_)) takeReceipt(*receipt);
  while (const auto latest = news_ ? news_->pop() : std::nullopt) handlePollResult(*latest);
  if (!reconnectAt_ || monotonicSeconds() < *reconnectAt_) return;
  reconnectAt_.reset();
  connect();
}

void ChatClient::takeConnected(const Result<ChatSession>& answer) {
  if (answer) return enter(*answer);
  const std::string& code = answer.message();
  if (RELOGIN_CODES.contains(code)) Logger::warn("Quenvik chat rejected the ticket: %s", code);
  RELOGIN_CODES.contains(code) || code == ChatService::PROTOCOL_FAULT ? failFatal(code) : scheduleReconnect(code);
}

void ChatClient::enter(const ChatSession& session) {
  // Somebody else's ticket would speak in their name, and hide whom they have blocked.
  if (!session.userId || session.userId != social_->playerId()) {
    failFatal("ticket_identity");
    started_ = false;
    return;
  }
  if (startsHistoryAnew(session)) history_.clear();
  cursor_ = session.cursor.value_or(0);
  name_ = session.name;
  if (session.epoch) epoch_ = session.epoch;
  forceFreshConnect_ = false;
  reconnectAttempt_ = 0;
  become(State::online);
  for (const ChatMessage& message : session.history) history_.record(message);
  news_ = workers_->poll(session.credential, cursor_);
}

// The service has begun to count anew, so what we hold could not be told from what is to come.
bool ChatClient::startsHistoryAnew(const ChatSession& session) const {
  if (!session.epoch) return session.cursor && *session.cursor < cursor_;
  return epoch_ ? epoch_ != session.epoch : cursor_ > 0 || history_.hasSequences();
}

bool ChatClient::sendMessage(const std::string& text, const std::optional<std::string>& to) {
  if (sending_) return false;
  if (state_ != State::online) {
    history_.pushLocal(Strings::get("Chat is not connected."));
    return false;
  }
  line_ = {text, to, monotonicSeconds()};
  sending_ = workers_->send(text, to);
  return true;
}

void ChatClient::takeReceipt(const ChatReceipt& receipt) {
  Logger::debug("Quenvik chat send timing transport=%s queue_ms=%d request_ms=%d drain_ms=%d",
                HostHttp::httpPostTransport(), safeMilliseconds(receipt.startedAt - line_.queuedAt),
                safeMilliseconds(receipt.endedAt - receipt.startedAt),
                safeMilliseconds(monotonicSeconds() - receipt.endedAt));
  sent_ = receipt.refusal.empty();
  if (!*sent_) return tellRefusal(receipt, !line_.to);
  // The service's copy comes with the next poll. Without a number the two could not be told apart.
  if (!receipt.sequence) return;
  history_.record({.channel = line_.to ? ChatChannel::whisper : ChatChannel::global,
                   .from = name_,
                   .to = line_.to.value_or(""),
                   .text = line_.text,
                   .sequence = receipt.sequence,
                   .self = line_.to.has_value()});
}

void ChatClient::tellRefusal(const ChatReceipt& receipt, bool toAll) {
  const std::string& code = receipt.refusal;
  if (code == "session_unknown") return scheduleReconnect(code);
  if (code == "rate_limited" && toAll && receipt.retryAfterMs)
    return history_.pushLocal(Strings::get("Try again in %d seconds.", (*receipt.retryAfterMs + 999) / 1000));
  if (code == "rate_limited")
    return history_.pushLocal(toAll ? Strings::get("Global chat is limited to one message every 30 seconds.")
                                    : Strings::get("You are sending too fast. Wait a moment."));
  if (code == "target_offline") return history_.pushLocal(Strings::get("That player is not in chat right now."));
  if (code == "text_too_long") return history_.pushLocal(Strings::get("That message is too long."));
  history_.pushLocal(Strings::get("Message could not be sent. Please try again."));
}

void ChatClient::handlePollResult(const Result<ChatNews>& latest) {
  if (latest) {
    cursor_ = latest->cursor.value_or(cursor_);
    for (const ChatMessage& message : latest->messages) history_.record(message);
    reconnectAttempt_ = 0;
    return become(State::online);
  }
  const std::string& code = latest.message();
  if (RELOGIN_CODES.contains(code)) return failFatal(code);
  if (losesChatSession(code)) {
    forceFreshConnect_ |= code != "session_unknown";  // the service can't go on from our cursor
    return scheduleReconnect(code);
  }
  if (code == "transport" || code.starts_with("http_")) become(State::connecting, code);  // the poll goes on
}

}  // namespace kirvane::online
