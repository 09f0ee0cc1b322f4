#pragma once
#include <atomic>
#include <string_view>
#include <thread>

namespace kirvane {

// A bad line to a UDP port of this machine, on a free port and a thread of its own: each packet arrives late, and so
// out of order, twice, or never. Several may call through it.
class PoorLine {
 public:
  struct Quality {
    int mostDelay = 0;               // milliseconds, drawn anew for each packet
    double lost = 0, doubled = 0;    // of all packets, each way
    std::string_view lastWord = {};  // it dies, and tells nobody, once it has handed over a packet with this
  };
  PoorLine(int farPort, Quality quality);
  ~PoorLine();
  PoorLine(const PoorLine&) = delete;
  int port() const { return port_; }
  void cut() { isDead_ = true; }
  void muteFarEnd() { isFarEndMute_ = true; }  // it still hears its callers
  bool isDead() const { return isDead_; }

 private:
  void serve(int farPort, Quality quality);
  int listener_, port_;
  std::atomic<bool> isDead_ = false, isFarEndMute_ = false, stops_ = false;
  std::thread thread_;
};

}  // namespace kirvane
