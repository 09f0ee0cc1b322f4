/*
 * Holds the line being typed and carries out what ChatCommands makes of it. A message goes to the
 * client and locks the line until update() picks up the service's verdict, so without update() the
 * line would stay locked. Other commands are done at once, and what there is to tell goes into the
 * history as local notices.
 */
#include "online/chat/ChatInput.h"

#include "base/text/Utf8Edit.h"
#include "core/Strings.h"

namespace kirvane::online {

void ChatInput::type(std::string typed) {
  // Done before the length check, so pasted line breaks don't count towards the limit, which is in
  // bytes and not in characters.
  std::erase_if(typed, [](char c) { return c == '\r' || c == '\n'; });
  if (!isOnItsWay_ && text_.size() + typed.size() <= MAX_INPUT_BYTES) text_ += typed;
}

void ChatInput::erase() {
  if (!isOnItsWay_) utf8Back(text_);
}

bool ChatInput::submit() {
  if (text_.empty() || isOnItsWay_ || !handleIntent(ChatCommands::parse(text_, client_.history().lastWhisperFrom())))
    return false;
  // A message is still on its way here and keeps its text for update() to clear; any other
  // accepted line is finished now.
  if (!isOnItsWay_) text_.clear();
  return true;
}

void ChatInput::update() {
  const auto sent = client_.consumeSendResult();
  if (!sent) return;
  isOnItsWay_ = false;
  if (*sent) text_.clear();
}

bool ChatInput::handleIntent(const ChatIntent& intent) {
  switch (intent.kind) {
    case ChatIntent::nothing:
      return true;
    case ChatIntent::message:
      // The assignment is meant: the line is locked just when the client took the message.
      return isOnItsWay_ = client_.sendMessage(intent.text, intent.name);
    case ChatIntent::mistake:
      tell(intent.text);
      return false;
    case ChatIntent::addFriend:
    case ChatIntent::listFriends:
      return ask(intent);
    case ChatIntent::who:
      tell(Strings::get("Online players are shown in your friends list."));
      return true;
    case ChatIntent::help:
      for (const std::string& line : ChatCommands::help()) tell(line);
      return true;
  }
  return true;
}

// Friends are the game server's, and the chat service never hears of them.
bool ChatInput::ask(const ChatIntent& intent) {
  using Asked = SocialLayer::Asked;
  const bool adds = intent.kind == ChatIntent::addFriend;
  const Asked asked = adds ? social_->requestFriend(intent.name.value_or("")) : social_->requestFriendList();
  if (asked == Asked::sent) return true;
  tell(asked == Asked::offline ? Strings::get("Friend commands are not available while offline.")
       : adds                  ? Strings::get("Friend request could not be sent. Please try again.")
                               : Strings::get("Friend list could not be refreshed. Please try again."));
  return false;
}

}  // namespace kirvane::online
