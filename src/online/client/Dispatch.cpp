/*
 * Takes each message from the server to its handler and keeps an answer from counting twice. The
 * type and the mark are checked first, then admission, then whether the fence has this answer
 * already. A request dropped earlier is recalled before its handler runs, since handlers look for
 * it in the fence. Only after the handler returns is the answer recorded, so one that raises
 * leaves no record.
 */
#include "online/client/Dispatch.h"

#include <unordered_map>

#include "online/client/AuthoritativeClient.h"

namespace kirvane::online {

namespace {

constexpr MessageHandlers (*FAMILIES[])() = {
    sessionMessages, noticeMessages,    handoffMessages,     presenceMessages,  offerMessages,     gameCornerMessages,
    daycareMessages, itemMessages,      monsterItemMessages, storyMessages,     storyStepMessages, rosterMessages,
    fieldMessages,   fieldStepMessages, duelMessages,        legendaryMessages,
};

// The table is built at the first message. emplace keeps the first handler of a type, so a second
// one of the same name would never run.
const MessageHandler& handlerOf(const std::string& type) {
  static const auto handlers = [] {
    std::unordered_map<std::string_view, MessageHandler> all;
    for (const auto family : FAMILIES)
      for (const MessageHandler& handler : family()) all.emplace(handler.type, handler);
    return all;
  }();
  const auto found = handlers.find(type);
  require(found != handlers.end(), "unknown authority message type");
  return found->second;
}

}  // namespace

void handleMessage(AuthoritativeClient& client, const Table& message) {
  const Value type = message.get("type"_n), mark = message.get("idempotent"_n);
  require(type.kind() == Kind::text, "authority message is invalid");
  require(mark.absent() || mark.kind() == Kind::boolean, "authority idempotency marker is invalid");
  Message read{message, mark.isTrue()};
  read.body.set("idempotent"_n, {});

  const MessageHandler& handler = handlerOf(type.text());
  require(!handler.early || client.isAdmitted(), handler.early ? handler.early : "");
  Fence& fence = client.fence();
  const std::string operation = read.body.get("operation_id"_n).text();
  // A request has one answer. What nobody has asked for may be refused first and granted later, under the same id.
  const bool isGranted = read.body.get("applied"_n).isTrue();
  // A field_move_state refused as "busy" is recorded as "field_move_state busy", a granted one as
  // "field_move_state" alone. A grant may thus follow a refusal, but nothing of that type follows
  // the grant.
  const std::string outcome = type.text() + (isGranted ? "" : " " + read.body.get("reason"_n).text());
  if (fence.answered.has(operation, type.text()) || fence.answered.has(operation, outcome)) return;
  // What the server changes for another reason belongs to what a request is held against.
  const auto projected = [&] { return client.holdings().projected(fence.mutation->request.get("item_key"_n).text()); };
  if (fence.recall(operation)) fence.mutation->projected = projected();
  // Compared before the handler runs: only a request that matched the holdings until now is moved
  // along with them below.
  const bool isAsLeft = fence.mutation && fence.mutation->projected == projected();
  // Taken now, because the handler may settle the mutation and so remove it.
  const bool isAsked = fence.mutation && fence.mutation->operationId() == operation;
  handler.handle(client, read);
  if (isAsLeft && fence.mutation) fence.mutation->projected = projected();
  fence.hasAnswered(isAsked ? type.text() : outcome, operation);
}

}  // namespace kirvane::online
