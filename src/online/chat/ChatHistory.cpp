#include "online/chat/ChatHistory.h"

namespace kirvane::online {

// The player's own lines are never hidden, whatever the block list holds.
bool ChatHistory::isBlockedIncoming(const ChatMessage& message) const {
  return message.fromId && message.fromId != social_->playerId() && social_->isBlockedPlayerId(*message.fromId);
}

void ChatHistory::record(ChatMessage message) {
  if (isBlockedIncoming(message)) return;
  if (message.sequence && !seenSequences_.insert(*message.sequence).second) return;
  if (message.channel == ChatChannel::whisper && !message.self && !message.from.empty())
    lastWhisperFrom_ = message.from;
  messages_.push_back(std::move(message));
  if (messages_.size() > MAX_HISTORY) {
    if (const auto gone = messages_.front().sequence) seenSequences_.erase(*gone);
    messages_.pop_front();
  }
  recorded_++;
}

void ChatHistory::clear() {
  messages_.clear();
  seenSequences_.clear();
  lastWhisperFrom_.clear();
}

}  // namespace kirvane::online
