#pragma once
#include "online/chat/ChatOverlay.h"

namespace kirvane {
class Game;
}

namespace kirvane::online {

// The chat of one running game, from its client's admission until the game ends: a return to the title leaves it as it
// is. Before `open` and after `close` nothing here does anything.
//
//   if (chat.takes(&ChatOverlay::keypressed, key)) return;
class Chat {
 public:
  explicit Chat(Game& game) : game_(game) {}

  // It starts when the block list has arrived, and never without one.
  void open(ChatCredentials credentials, std::shared_ptr<SocialLayer> social);
  void close();   // tells the service, and waits for nothing
  void update();  // once a frame, whatever the game's speed

  bool isOpen() const { return window_.has_value(); }
  bool isFocused() const { return window_ && window_->isFocused(); }
  ChatOverlay* window() { return window_ ? &*window_ : nullptr; }

  template <class... Wanted, class... Given>
  bool takes(bool (ChatOverlay::*event)(Wanted...), const Given&... given) {
    return window_ && (*window_.*event)(given...);
  }

  void draw();                  // over the finished frame
  void drawOnPanel(Size size);  // of a headset

 private:
  Game& game_;
  std::shared_ptr<SocialLayer> social_;
  std::optional<ChatClient> client_;
  std::optional<ChatOverlay> window_;
};

}  // namespace kirvane::online
