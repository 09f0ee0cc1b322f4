#pragma once
#include "base/Value.h"

namespace kirvane {

// Calls mod code that has no business running long: after so many seconds it fails, whatever it catches. Raises Error.
// Its own steps can be stopped; a call of the library is waited for.
Values callWithin(double seconds, const Function& code);

}  // namespace kirvane
