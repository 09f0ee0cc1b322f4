#pragma once
#include <cstdint>

namespace kirvane {

// Real time. The rules of the game never look at it: they count steps, or ask core/gen2/HostTime.h.

double monotonicSeconds();          // from some moment of this process on; never goes back
int64_t wallClockSeconds();         // since 1970
void sleepSeconds(double seconds);  // good to about a millisecond

}  // namespace kirvane
