/*
 * Speaks to the chat service over HTTP with JSON bodies and turns what comes back into plain
 * records. connect() trades a ticket for a session and keeps its credential in session_, which
 * send() and leave() then put into their bodies; poll() is handed a credential instead, so it also
 * works on an object that has never connected. Each reply passes through Answer, which boils
 * transport, status and body down to a yes or one code. Unsound details of a reply become absent
 * values, while an unusable credential makes connect() fail.
 */
#include "online/chat/ChatService.h"

#include "base/Tables.h"
#include "base/text/Json.h"
#include "host/Clock.h"
#include "host/net/HostHttp.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

constexpr const char *GAME_ID = "vardel", *JSON = "application/json";         // one service for both generations
// The client waits ten seconds longer than the service does, so an idle poll ends with the
// service's answer and not with a timeout here.
constexpr double REQUEST_SECONDS = 20, LEAVE_SECONDS = 8, POLL_SECONDS = 35;  // an idle poll ends after 25
// Shifting 4 by 20 bits gives 4,194,304 bytes, the limit for requests and polls alike.
constexpr size_t MOST_REPLY_BYTES = 4 << 20;
constexpr int OK = 200, UNAUTHORIZED = 401, LONGEST_RETRY_MS = 30000;
constexpr const char* PROTOCOL_FAULT = ChatService::PROTOCOL_FAULT;

bool isSessionCharacter(char c) {
  return isNamePart(c) || c == '-';
}

// Zero is a sound cursor, but sequences and players start at 1. What lies outside the range gives
// nullopt, not an error.
std::optional<int64_t> cursorIn(const Value& value) {
  return ifSound(whole<int64_t>(0, MAX_SAFE_INTEGER, ""))(value);
}
std::optional<int64_t> sequenceIn(const Value& value) {
  return ifSound(whole<int64_t>(1, MAX_SAFE_INTEGER, ""))(value);
}
std::optional<PlayerId> playerIn(const Value& value) {
  return ifSound(whole<PlayerId>(1, MAX_PLAYER_ID, ""))(value);
}

// What is no record, or has no text, can't be shown.
std::vector<ChatMessage> messagesIn(const Value& value) {
  const Table list(value);
  std::vector<ChatMessage> messages;
  // Tables count from 1, so the last row is at length() itself.
  for (int at = 1; at <= list.length(); at++) {
    const Table row(list.get(at));
    if (row.get("text"_n).kind() != Kind::text) continue;
    const Value channel = row.get("channel"_n);
    // A channel that is missing or unknown counts as global, so its line is still shown.
    messages.push_back({.channel = channel.is("whisper")  ? ChatChannel::whisper
                                   : channel.is("system") ? ChatChannel::system
                                                          : ChatChannel::global,
                        .from = row.get("from"_n).text(),
                        .to = row.get("to"_n).text(),
                        .text = row.get("text"_n).text(),
                        .fromId = playerIn(row.get("fromId"_n)),
                        .sequence = sequenceIn(row.get("seq"_n)),
                        .self = row.get("self"_n).isTrue()});
  }
  return messages;
}

// With either of the two members, the service promises to resume.
void readEpoch(ChatSession& session, const Table& answer) {
  const Value epoch = answer.get("epoch"_n), resumed = answer.get("resumed"_n);
  if (epoch.absent() && resumed.absent()) return;
  session.epoch = text(16, 16, PROTOCOL_FAULT, isSessionCharacter)(epoch);
  // Only the form of `resumed` matters here; its value isn't kept.
  flag(PROTOCOL_FAULT)(resumed);
}

// Only the checks of the credential and the epoch carry PROTOCOL_FAULT. An unsound cursor or
// user_id becomes nullopt, and the history merely loses the rows it can't use, so a flaw there
// doesn't cost the player the session.
Schema<ChatSession> sessionForm() {
  return Schema<ChatSession>::open(PROTOCOL_FAULT)
      .field("session"_n, &ChatSession::credential, text(16, 64, PROTOCOL_FAULT, isSessionCharacter))
      .field("cursor"_n, &ChatSession::cursor, cursorIn)
      .field("user_id"_n, &ChatSession::userId, playerIn)
      .field("name"_n, &ChatSession::name, [](const Value& value) { return value.text(); })
      .field("history"_n, &ChatSession::history, messagesIn)
      .across(readEpoch);
}

}  // namespace

struct ChatService::Answer {
  // Without a reply the status is 0 and the body empty. A body that can't be decoded is empty too,
  // but keeps its status.
  explicit Answer(const Result<HttpReply>& reply)
      : status(reply ? reply->status : 0), body(reply ? Json::decode(reply->body).valueOr({}) : Value()) {}

  // Both are needed: a 200 whose body has no true `ok` is a refusal.
  bool ok() const { return status == OK && body.get("ok"_n).isTrue(); }
  // The service's own code goes first. A 502 with an HTML page, for example, has an empty body
  // here and gives "http_502".
  std::string code() const {
    if (!status) return "transport";
    const std::string given = body.get("code"_n).text();
    return given.empty() ? "http_" + std::to_string(status) : given;
  }

  int status;  // 0 when nothing has answered
  Table body;
};

ChatService::Answer ChatService::post(const char* path, const Table& body, double maxSeconds,
                                      std::stop_token stop) const {
  const HttpOptions options{
      .contentType = JSON, .maxSeconds = maxSeconds, .maxBytes = MOST_REPLY_BYTES, .stop = std::move(stop)};
  return Answer(HostHttp::httpPostStatus(url_ + path, Json::encode(body), options));
}

Result<ChatSession> ChatService::connect(const std::string& ticket, const std::optional<ChatPlace>& resume,
                                         std::stop_token stop) {
  Table body = Table::make({{"ticket"_n, ticket}, {"game"_n, GAME_ID}});
  if (resume) {
    body.set("resume_epoch"_n, resume->epoch);
    body.set("resume_cursor"_n, resume->cursor);
  }
  const Answer answer = post("/chat/session", body, REQUEST_SECONDS, std::move(stop));
  if (!answer.ok()) return Failure{answer.code()};
  try {
    ChatSession session = sessionForm()(answer.body);
    // Kept only once the whole form has passed, so a failed connect() leaves an earlier credential
    // in place.
    session_ = session.credential;
    return session;
  } catch (const Error& fault) {
    return Failure{fault.what()};
  }
}

ChatReceipt ChatService::send(const std::string& line, const std::optional<std::string>& to,
                              std::stop_token stop) const {
  const double startedAt = monotonicSeconds();
  const char* channel = to ? "whisper" : "global";
  const Table body =
      Table::make({{"session"_n, session_}, {"channel"_n, channel}, {"text"_n, line}, {"to"_n, orAbsent(to)}});
  const Answer answer = post("/chat/send", body, REQUEST_SECONDS, std::move(stop));
  // A code is never empty, so an empty refusal can only mean acceptance. Waits outside 1 to 30000
  // ms are dropped, not clamped: 45000 gives nullopt.
  return {.refusal = answer.ok() ? "" : answer.code(),
          .sequence = sequenceIn(answer.body.get("seq"_n)),
          .retryAfterMs = ifSound(whole(1, LONGEST_RETRY_MS, ""))(answer.body.get("retry_after_ms"_n)),
          .startedAt = startedAt,
          .endedAt = monotonicSeconds()};
}

Result<void> ChatService::leave(std::stop_token stop) const {
  // Without a credential there is nothing to end, which counts as success.
  if (session_.empty()) return {};
  const Answer answer = post("/chat/leave", Table::make({{"session"_n, session_}}), LEAVE_SECONDS, std::move(stop));
  return answer.ok() ? Result<void>() : Failure{answer.code()};
}

Result<ChatNews> ChatService::poll(const std::string& session, int64_t cursor, std::stop_token stop) const {
  const HttpOptions options{
      .accept = JSON, .maxSeconds = POLL_SECONDS, .maxBytes = MOST_REPLY_BYTES, .stop = std::move(stop)};
  const Answer answer(HostHttp::httpGetStatus(url_ + "/chat/poll?cursor=" + std::to_string(cursor), options, session));
  // Asked before the body's own code, so that every 401 becomes a code on which losesChatSession()
  // ends the polling.
  if (answer.status == UNAUTHORIZED) return Failure{"session_unknown"};
  if (!answer.ok()) return Failure{answer.code()};
  // Messages count even without a sound cursor; the poll worker then asks again from its old one.
  return ChatNews{messagesIn(answer.body.get("messages"_n)), cursorIn(answer.body.get("cursor"_n))};
}

}  // namespace kirvane::online
