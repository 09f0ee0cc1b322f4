#pragma once
#include "online/wire/Forms.h"

namespace kirvane::gen2::wire {

// Tells whether a server that has let the player in is still there. One that doesn't answer within half a minute is
// gone.
class Heartbeat {
 public:
  std::optional<Table> beat(double seconds);  // once an update; gives the ping that is due. Raises Error at the end
  void answered(const Value& message);        // raises Error for what answers nothing

 private:
  double sincePing_ = 0, waited_ = 0;
  int64_t nonce_ = 0;
  bool isAwaited_ = false;
};

}  // namespace kirvane::gen2::wire
