#pragma once
#include "app/Configuration.h"

namespace kirvane {

// The process from its command line to its exit status: opens files, window and sound, lets the shell run, and shows
// what went wrong when an error escapes. After a restart it does not come back.
int runProgram(const Arguments& arguments);

}  // namespace kirvane
