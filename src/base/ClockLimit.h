#pragma once
#include "base/Value.h"

namespace kirvane {

// Calls mod code that has no business holding up the program: after so many seconds it fails, whatever it catches.
// Raises Error. Its own steps can be stopped and its searches for a pattern; any other call of a function is waited
// for.
Values callWithin(double seconds, const Function& code, const Values& arguments = {});
double secondsLeft();  // of the innermost such call; infinite outside of any

}  // namespace kirvane
