#pragma once
#include "online/chat/ChatClient.h"
#include "online/chat/ChatCommands.h"

namespace kirvane::online {

// The line that the player types, and what becomes of it. While the service has it, it stays in view and can't be
// changed; one that was refused is left for another try.
class ChatInput {
 public:
  static constexpr size_t MAX_INPUT_BYTES = 400;

  ChatInput(ChatClient& client, std::shared_ptr<SocialLayer> social) : client_(client), social_(std::move(social)) {}

  const std::string& text() const { return text_; }
  void type(std::string typed);  // what would make it too long is dropped whole
  void erase();                  // the last character
  bool submit();                 // false when it was refused at once
  void update();

 private:
  bool handleIntent(const ChatIntent& intent);
  bool ask(const ChatIntent& intent);
  void tell(const std::string& notice) { client_.history().pushLocal(notice); }

  ChatClient& client_;
  std::shared_ptr<SocialLayer> social_;
  std::string text_;
  bool isOnItsWay_ = false;
};

}  // namespace kirvane::online
