#pragma once
#include <string>

namespace kirvane {

// The DOZMUND that lies across a road until the flute wakes it. Its object is the map's id and "_SLEEPER".
struct Sleeper {
  std::string map, sleeps, wakes, leaves;  // the last three are its lines
};

void addSleeper(const Sleeper& sleeper);

}  // namespace kirvane
