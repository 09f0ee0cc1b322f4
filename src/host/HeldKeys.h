#pragma once
#include <bitset>

struct SDL_SysWMmsg;

namespace kirvane {

// The keys that were down as the window got the focus. SDL doesn't know of them, and takes the first repeat of one for
// a press.
class HeldKeys {
 public:
  void note(const SDL_SysWMmsg& message);    // what the system told, before SDL makes an event of it
  bool repeats() const { return repeats_; }  // whether that was a repeat of one of them

 private:
  std::bitset<256> held_;
  bool repeats_ = false;
};

}  // namespace kirvane
