#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/Value.h"

namespace kirvane {

// What carries messages between two games, one JSON value each, in order. It does not look into them: only a Session
// calls it. Main thread only.
class LinkTransport {
 public:
  static constexpr size_t MAX_LINE = 256 * 1024;          // a longer message is dropped
  static constexpr size_t MAX_RX_PER_FRAME = 512 * 1024;  // read in one update; the rest waits

  struct State {
    bool paired = false, closed = false;
    std::optional<std::string> error{};    // for the player; a link that merely ends has none
    std::optional<std::string> code{};     // of the relay's room
    std::optional<std::string> address{};  // at which a direct host is called
    std::optional<std::string> target{};   // the address or the code that a guest calls
    std::optional<bool> delivered{};       // whether the peer is known to have all that was sent; the relay never tells
  };

  virtual ~LinkTransport() = default;
  const State& state() const { return state_; }
  virtual void update() = 0;
  virtual std::vector<Value> poll() { return std::exchange(inbox_, {}); }
  virtual void send(const Table& message) = 0;  // only queues: the next update writes, or the close
  virtual void close() = 0;                     // also after a failure, and more than once
  virtual void cut() { close(); }               // after which nothing that the peer still says is confirmed to it

 protected:
  void fail(std::string error);
  // Absent when the text holds no value. `warning` is logged then, with its first bytes.
  Value decoded(std::string_view text, const char* warning);

  State state_;
  std::vector<Value> inbox_;

 private:
  int warnings_ = 0;
};

// Of each kind, in one link: a peer must not be able to fill the log.
inline constexpr int MOST_LINK_WARNINGS = 20;
std::string badLinkDataText();

}  // namespace kirvane
