#pragma once
#include <set>

#include "base/Result.h"
#include "host/system/NativeHost.h"

namespace kirvane::online {

// The credentials that a process was started with, for the first edition of either generation. They are taken before
// any mod's code or worker runs, and then nothing in the process, nor a program that it starts, can find them.
class OnlineRuntime {
 public:
  static OnlineRuntime& shared();  // of the process

  bool has(const std::string& edition) const;
  // Only once for each edition. Raises Error when they could not be taken out of the process: then it must not go on.
  Result<OnlineLaunchBundle> take(const std::string& edition);
  // On every way out of a game, as often as one likes.
  static void finish();

 private:
  std::set<std::string> taken_;
};

}  // namespace kirvane::online
