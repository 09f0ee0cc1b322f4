#pragma once
#include "base/Value.h"
#include "host/net/LocalSocket.h"

namespace kirvane {

// The line to the presence client on this machine: frames of an opcode, a length and JSON. No call waits.
class PresenceLink {
 public:
  enum class State { closed, greeting, connected };

  static std::vector<std::string> endpoints();  // where a client may listen on this system, the likeliest first

  State state() const { return state_; }
  // Greets the first client that listens. `advance` tells later what has come of it.
  void connect(const std::vector<std::string>& endpoints, const std::string& application, double now);
  // Deals with one frame at most. Gives the secret when that was a request to join.
  std::optional<std::string> advance(double now);
  void setActivity(const Table& activity);  // an absent one clears it; a write that fails closes the line
  void leave();                             // clears the activity and says goodbye

 private:
  enum Opcode : uint32_t { HANDSHAKE, FRAME, CLOSE, PING, PONG };
  struct Frame {
    uint32_t opcode;
    std::string payload;
  };
  void sendFrame(Opcode opcode, std::string_view payload);
  void sendCommand(Table command);
  std::optional<Frame> receiveFrame();
  void subscribe();
  void closeSocket() { *this = {}; }

  State state_ = State::closed;
  std::optional<LocalSocket> socket_;
  bool listens_ = true;
  std::string received_;  // as much of the next frame as has come
  double greetingEnds_ = 0;
};

}  // namespace kirvane
