/*
 * Gives the standard clocks and sleep in plain seconds.
 */
#include "host/Clock.h"

#include <chrono>
#include <thread>

namespace kirvane {

using namespace std::chrono;

double monotonicSeconds() {
  // Set by the first call, which therefore gives nearly 0.
  static const auto start = steady_clock::now();
  return duration<double>(steady_clock::now() - start).count();
}

int64_t wallClockSeconds() {
  // Rounds down, so half a second before 1970 is -1, not 0.
  return floor<seconds>(system_clock::now().time_since_epoch()).count();
}

void sleepSeconds(double seconds) {
  if (seconds > 0) std::this_thread::sleep_for(duration<double>(seconds));
}

}  // namespace kirvane
