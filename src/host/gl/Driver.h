#pragma once

namespace kirvane {

// A graphics driver that is unloaded leaves behind what its global variables held, which the leak sanitizer would
// report. So in builds with the sanitizer it stays loaded, and nothing of it has to be suppressed. Does nothing in
// others.
void keepDriverLoaded();

}  // namespace kirvane
