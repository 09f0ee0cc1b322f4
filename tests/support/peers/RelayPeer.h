#pragma once
#include <atomic>
#include <string>
#include <thread>

namespace kirvane {

// A relay for link play, on a free TCP port of this machine and a thread of its own: rooms, and tournaments with byes
// and onlookers. Its codes count up from FIRST_CODE.
//
// It pairs players in the order in which they joined, and gives the last of an odd number a bye. The first report
// decides a match, a draw for its host, and the next is announced at once: the hardest that a relay may do to a game.
class RelayPeer {
 public:
  static constexpr const char* FIRST_CODE = "K7QZ22";
  // The first in a room to say the last word, a message's type, has lost his line with it. The relay passes it on, and
  // notices nothing until it is told to look.
  explicit RelayPeer(std::string lastWord = "");
  ~RelayPeer();
  std::string address() const { return "127.0.0.1:" + std::to_string(port_); }

  std::atomic<bool> splitsLines = false;  // it writes a few bytes at a time
  std::atomic<bool> holdsBack = false;    // it writes nothing, and afterwards all at once
  void breakOff() { breaksOff_ = true; }  // every connection
  bool hasLostOne() const { return hasLostOne_; }
  void lookForLost() { looksForLost_ = true; }

 private:
  void serve();
  int listener_, port_;
  std::atomic<bool> breaksOff_ = false, stops_ = false, hasLostOne_ = false, looksForLost_ = false;
  const std::string lastWord_;
  std::thread thread_;
};

}  // namespace kirvane
