#pragma once
#include <optional>
#include <string>

#include "launcher/Action.h"

namespace kirvane::launcher {

class Launcher;

// A developer's look at the launcher: OSTREVAN_LAUNCHER_SHOT names a picture to take of it, OSTREVAN_LAUNCHER_PROF a
// number of frames to time. Either ends the program when it is done. The room's README lists what sets the scene.
class CaptureRun {
 public:
  explicit CaptureRun(Launcher& launcher);
  void update(double seconds);
  void around(const Action& draw);

 private:
  void setScene();
  void report();

  Launcher& launcher_;
  std::string path_, toType_;
  int ticks_ = 0, profiled_;
  double timer_ = 0;
  std::vector<double> samples_;
};

}  // namespace kirvane::launcher
