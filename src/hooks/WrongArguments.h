#pragma once
#include "base/Value.h"

namespace kirvane {

// For the built-in behaviour of a hook that can't act on what a link has handed on, and has done nothing yet: the link
// has failed then.
struct WrongArguments : Error {
  using Error::Error;
};

}  // namespace kirvane
