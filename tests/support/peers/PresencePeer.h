#pragma once
#include "support/TempFolder.h"

namespace kirvane {

// A presence client: a Unix socket in a folder of its own, which a game finds when that is its XDG_RUNTIME_DIR. It
// takes one game after another, and answers only as the test tells it to.
class PresencePeer {
 public:
  enum Opcode { HANDSHAKE, FRAME, CLOSE, PING, PONG };
  struct Frame {
    int opcode;
    std::string payload;
  };
  static std::string packed(const Frame& frame);

  PresencePeer();
  ~PresencePeer();
  std::string folder() const { return folder_.folder(); }
  std::string path() const { return folder_.pathOf("discord-ipc-0"); }

  void listenAs(uid_t user);  // for root alone: games then take it for that user's

  void sendBytes(std::string_view bytes);  // to the latest game
  void send(const Frame& frame) { sendBytes(packed(frame)); }
  void welcome() { send({FRAME, R"({"evt":"READY"})"}); }
  void askToJoin(const std::string& secret);
  void hangUp();

  const std::vector<Frame>& frames();     // all that has arrived
  std::vector<std::string> activities();  // "details|state" of each, or "cleared"

 private:
  void takeArrived();
  TempFolder folder_;
  int listener_, game_ = -1;
  std::string received_;
  std::vector<Frame> frames_;
};

}  // namespace kirvane
