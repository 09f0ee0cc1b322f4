/*
 * Runs the chat's requests away from the caller's thread and lets the answers wait in channels.
 * request() queues a call on the single request thread, so connect() has stored the credential
 * before a send() or leave() queued after it needs it. poll() runs a loop on the other thread with
 * a ChatService of its own, as service_ has no lock. leave() parks the whole object in a static
 * list until its goodbye is answered or the process ends.
 */
#include "online/chat/ChatWorkers.h"

namespace kirvane::online {

namespace {

constexpr std::chrono::seconds PAUSE_AFTER_FAILURE(2);
constexpr std::chrono::seconds LONGEST_GOODBYE(3);  // the player has closed the window and waits

// The predicate is false throughout, so only the timeout or a stop request ends the wait. The
// mutex is local because nobody else takes part.
void rest(const std::stop_token& stop) {
  std::mutex mutex;
  std::condition_variable_any woken;
  std::unique_lock lock(mutex);
  woken.wait_for(lock, stop, PAUSE_AFTER_FAILURE, [] { return false; });
}

void runPollWorker(const ChatService& service, const std::string& session, int64_t cursor,
                   Channel<Result<ChatNews>>& news, const std::stop_token& stop) {
  for (bool lost = false; !lost && !stop.stop_requested();) {
    Result<ChatNews> latest = service.poll(session, cursor, stop);
    // What arrives after a stop is dropped, as another poll may have taken over.
    if (stop.stop_requested()) return;
    if (latest) cursor = latest->cursor.value_or(cursor);
    lost = losesChatSession(latest.message());
    // Read before the push, which moves `latest` away.
    const bool failed = !latest;
    news.push(std::move(latest));
    if (failed && !lost) rest(stop);
  }
}

}  // namespace

bool losesChatSession(const std::string& code) {
  return code == "session_unknown" || code == "cursor_stale" || code == "cursor_invalid";
}

template <class Request>
auto ChatWorkers::request(Request request) {
  using Answer = std::invoke_result_t<Request, ChatService&, std::stop_token>;
  const auto answers = std::make_shared<Channel<Answer>>();
  const std::stop_source stop;
  // The closure shares ownership of service and channel, so both last until the call is done, even
  // if the caller has let go.
  requests_.run(stop, [=, service = service_, stop = stop.get_token()] { answers->push(request(*service, stop)); });
  return answers;
}

ChatWorkers::Answers<Result<ChatSession>> ChatWorkers::connect(const std::string& ticket,
                                                               const std::optional<ChatPlace>& resume) {
  return request([=](ChatService& service, std::stop_token stop) { return service.connect(ticket, resume, stop); });
}

ChatWorkers::Answers<ChatReceipt> ChatWorkers::send(const std::string& text, const std::optional<std::string>& to) {
  return request([=](ChatService& service, std::stop_token stop) { return service.send(text, to, stop); });
}

ChatWorkers::Answers<Result<ChatNews>> ChatWorkers::poll(const std::string& session, int64_t cursor) {
  stopPolling();
  polling_ = std::stop_source();
  const auto news = std::make_shared<Channel<Result<ChatNews>>>();
  polls_.run(polling_, [=, service = ChatService(url_), stop = polling_.get_token()] {
    runPollWorker(service, session, cursor, *news, stop);
  });
  return news;
}

std::vector<std::unique_ptr<ChatWorkers>>& ChatWorkers::leaving() {
  static auto& all = *new std::vector<std::unique_ptr<ChatWorkers>>;  // threads may outlive static objects
  return all;
}

void ChatWorkers::leave(std::unique_ptr<ChatWorkers> workers) {
  // Those whose goodbye has been answered by now are destroyed here.
  std::erase_if(leaving(), [](const auto& one) { return one->left_->count() > 0; });
  workers->stopPolling();
  // Queued behind the requests that already wait on this thread.
  workers->left_ =
      workers->request([](ChatService& service, std::stop_token stop) { return bool(service.leave(stop)); });
  leaving().push_back(std::move(workers));
}

void ChatWorkers::awaitLeaves() {
  // The limit holds for each of them in turn.
  for (const auto& workers : leaving()) workers->left_->pop(LONGEST_GOODBYE);
  leaving().clear();
}

}  // namespace kirvane::online
