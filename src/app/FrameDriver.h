#pragma once
#include <optional>
#include <string>

#include "base/Value.h"

namespace kirvane {

// A developer's script that watches and steers the game. Its file gives a function, which is resumed with the game, the
// time and luck before each update and yields until the next. It is trusted with the whole language, and `require`
// finds the files beside it. The time is the one that the second generation's rules see, in seconds since 1970: it
// stands still, `time.now()` reads it and `time.set(seconds)` moves it. `luck(seed)` deals other luck from there on.
class FrameDriver {
 public:
  // Before the game is loaded. With the same luck and date each time, a run that fails can be run again and looked at.
  static void fixLuckAndTime();
  explicit FrameDriver(const std::string& path);  // raises Error when it cannot be loaded

  // Nothing while it goes on; at its end the status for the process.
  std::optional<int> resume(const Table& game);
  // Writes what the window is about to show to a file of the machine, when that can be done.
  static void capture(const std::string& path);

 private:
  Value coroutine_;
  Table time_;
  Function luck_;
};

}  // namespace kirvane
