#include "online/chat/ChatHistory.h"

namespace kirvane::online {

void ChatHistory::record(ChatMessage message) {
  // The player's own lines are never hidden, whatever the block list holds.
  const bool isOwn = message.fromId && message.fromId == social_->playerId();
  if (message.fromId && !isOwn && social_->isBlockedPlayerId(*message.fromId)) return;
  if (message.sequence && !seenSequences_.insert(*message.sequence).second) return;
  if (message.channel == ChatChannel::whisper) {
    message.self |= isOwn;  // the service's copy may come before the answer to the line
    if (!message.self && !message.from.empty()) lastWhisperFrom_ = message.from;
  }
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
