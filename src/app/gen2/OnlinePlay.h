#pragma once
#include <memory>
#include <string>

#include "host/graphics/Image.h"
#include "online/chat/ChatClient.h"

namespace kirvane::gen2 {

class Game2;
class OnlineMenu;

// The online side of a game that was started with a ticket. It plays no local game at all: the server owns it, and this
// class keeps the session going and shows how it ends. No mod has a way to it.
class OnlinePlay {
 public:
  explicit OnlinePlay(Game2& game);
  ~OnlinePlay();

  // Takes the ticket and goes to the gateway, before any mod's code can run. Raises when a secret is left behind.
  void begin();
  bool isRequested() const { return isRequested_; }  // whatever has become of it
  void start();                                      // once the game is ready

  // False once the session has failed: then nothing goes on but the screen that tells of it.
  bool update(double realSeconds);
  void step();
  bool takesPress(Point inWindow, int button);  // that screen has them all
  void close();
  void showFarewell();  // after which nothing goes on either

  bool isMapInUse() const;  // by the player, or there is no session
  void drawOverMap() const;
  OnlineMenu* menu() const;  // null without a session

 private:
  class Shown;
  struct Session;
  void showFailure();

  Game2& game_;
  bool isRequested_ = false, isOver_ = false;
  online::ChatCredentials chat_;
  std::unique_ptr<Session> session_;
  std::unique_ptr<Session> closed_;  // for the rest of the step that it may be in
};

}  // namespace kirvane::gen2
