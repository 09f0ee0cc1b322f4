#pragma once
#include <deque>
#include <memory>
#include <set>

#include "online/chat/ChatMessage.h"
#include "online/social/SocialLayer.h"

namespace kirvane::online {

// What the chat window shows: the latest messages, each once, and none of a player whom ours has blocked.
class ChatHistory {
 public:
  static constexpr size_t MAX_HISTORY = 200;

  explicit ChatHistory(std::shared_ptr<const SocialLayer> social) : social_(std::move(social)) {}
  void record(ChatMessage message);
  void pushLocal(std::string text) { record(ChatMessage::notice(std::move(text))); }
  void clear();

  const std::deque<ChatMessage>& messages() const { return messages_; }  // oldest first
  bool hasSequences() const { return !seenSequences_.empty(); }
  const std::string& lastWhisperFrom() const { return lastWhisperFrom_; }
  int64_t recorded() const { return recorded_; }  // how many there have been, those that are gone included

 private:
  std::shared_ptr<const SocialLayer> social_;
  std::deque<ChatMessage> messages_;
  std::set<int64_t> seenSequences_;
  std::string lastWhisperFrom_;
  int64_t recorded_ = 0;
};

}  // namespace kirvane::online
