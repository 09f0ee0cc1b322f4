#pragma once

namespace kirvane {

// Takes a secret out of the environment: no child gets it, and the machine no longer shows the value that we were
// started with. False when it is still there.
bool eraseVariable(const char* name);

}  // namespace kirvane
