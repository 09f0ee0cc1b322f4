#pragma once
#include <string>

#include "host/Environment.h"

namespace kirvane {

// Gives a desktop the six TLS functions of the NativeHost, which phones bring along. They come from our own library
// (libs/drevtls), and that only ever from beside the executable. Main thread only.
class DrevTls {
 public:
  static bool install(const std::string& executable = executablePath());  // true when they are there afterwards
};

}  // namespace kirvane
