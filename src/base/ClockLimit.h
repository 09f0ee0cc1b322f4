#pragma once
#include "base/Value.h"

namespace kirvane {

// Calls mod code that has no business holding up the program: after so many seconds it fails, whatever it catches.
// Raises Error. Only its own steps can be stopped, so one long call of a library's function is waited for.
Values callWithin(double seconds, const Function& code, const Values& arguments = {});
double secondsLeft();  // of the innermost such call; infinite outside of any

}  // namespace kirvane
