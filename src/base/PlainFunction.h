#pragma once
#include "base/Method.h"

namespace kirvane {

// Shows mods a function that needs no object: they call it with a dot. It takes its arguments as a `method` does.
template <class Answer, class... Given>
Function plainFunction(Answer (*function)(Given...)) {
  return Function([function](const Values& arguments) { return callWith<Given...>(arguments, function); });
}

}  // namespace kirvane
