#pragma once
#include <memory>
#include <string>

#include "online/chat/ChatClient.h"

namespace kirvane {

class Gen1Game;
namespace online {
class AuthoritativeClient;
}

// The online side of a game that was started with a ticket: the server then owns it, and this class tells when its
// screens may run. No mod has a way to it.
class OnlinePlay {
 public:
  explicit OnlinePlay(Gen1Game& game);
  ~OnlinePlay();

  // Takes the ticket and goes to the gateway, before any mod's code can run. Raises when a secret is left behind.
  void begin();
  bool isRequested() const { return isRequested_; }  // whatever has become of it
  // In place of the opening: how it went, or that it goes on. False when the opening may play.
  bool showFirstScreen();
  void openChat();  // if a ticket for that has come along

  bool update();      // before the screens of a step; false when none of them may run
  void flushInput();  // after them
  bool isRegistered() const { return client_ != nullptr; }
  bool isActive() const;  // from the hello on
  void close();

 private:
  void showFailure();

  Gen1Game& game_;
  bool isRequested_ = false, isDirect_ = false, failureShown_ = false;
  std::string whyNot_ = "missing credentials";
  std::optional<std::string> reportId_;  // when the gateway couldn't be reached
  online::ChatCredentials chat_;
  std::unique_ptr<online::AuthoritativeClient> client_;
  std::unique_ptr<online::AuthoritativeClient> closed_;  // for the rest of the step that it may be in
};

}  // namespace kirvane
