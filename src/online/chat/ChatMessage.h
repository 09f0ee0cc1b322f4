#pragma once
#include "online/wire/Forms.h"

namespace kirvane::online {

enum class ChatChannel { global, whisper, system };

// A line of the history, as its sender wrote it: it is made plain before it is shown.
struct ChatMessage {
  ChatChannel channel = ChatChannel::global;
  std::string from, to;
  std::string text;
  std::optional<PlayerId> fromId;   // the service vouches for it, so blocks go by this alone
  std::optional<int64_t> sequence;  // counts the service's messages; a notice of our own has none
  bool self = false;                // a whisper by the player

  static ChatMessage notice(std::string text) { return {.channel = ChatChannel::system, .text = std::move(text)}; }
};

}  // namespace kirvane::online
