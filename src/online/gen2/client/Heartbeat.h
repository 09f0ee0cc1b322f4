#pragma once
#include "online/wire/Forms.h"

namespace kirvane::gen2::wire {

// Tells whether the server is still there. Whatever doesn't answer within half a minute is gone.
class Heartbeat {
 public:
  // Once an update. Gives the ping that is due; raises Error when the server has been silent for too long, also while
  // its welcome is awaited.
  std::optional<Table> beat(double seconds, bool isAdmitted);
  void answered(const Value& message);  // raises Error for what answers nothing

 private:
  double sincePing_ = 0, waited_ = 0;
  int64_t nonce_ = 0;
  bool isAwaited_ = false;
};

}  // namespace kirvane::gen2::wire
