#pragma once
#include <vector>

#include "online/wire/Schema.h"

// Finds the handler of each message. A handler reads the message with a schema into a struct, checks that against what
// the client holds, and only then changes anything. Whatever it raises ends the session.
namespace kirvane::online {

class AuthoritativeClient;

struct Message {
  Table body;                 // with its "type", and without the mark below, which every message may carry
  bool isIdempotent = false;  // the server repeats the answer to a request that it had settled before
};

struct MessageHandler {
  const char* type;
  void (*handle)(AuthoritativeClient& client, const Message& message);
  const char* early = nullptr;  // the failure before the player is let in; without it, the handler judges for itself
};
using MessageHandlers = std::vector<MessageHandler>;

// Each family has a file of its own, and a line in Dispatch.cpp.
MessageHandlers sessionMessages();
MessageHandlers noticeMessages();
MessageHandlers handoffMessages();
MessageHandlers offerMessages();
MessageHandlers gameCornerMessages();
MessageHandlers presenceMessages();
MessageHandlers itemMessages();
MessageHandlers monsterItemMessages();
MessageHandlers storyMessages();
MessageHandlers storyStepMessages();
MessageHandlers rosterMessages();
MessageHandlers daycareMessages();
MessageHandlers fieldMessages();
MessageHandlers fieldStepMessages();
MessageHandlers duelMessages();
MessageHandlers legendaryMessages();

void handleMessage(AuthoritativeClient& client, const Table& message);

// For messages that may have no other members than the schema names.
template <class S>
Schema<S> exactMessage(const std::string& label) {
  return Schema<S>::exact(label).expect("type"_n, anything);
}

}  // namespace kirvane::online
