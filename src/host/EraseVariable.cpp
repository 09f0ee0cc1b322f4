#include "host/EraseVariable.h"

#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <string>

namespace kirvane {

// Removing a variable only drops the pointer to it. Its text stays where /proc shows it to all programs of the user.
bool eraseVariable(const char* name) {
  const std::string start = std::string(name) + "=";
  for (char** entry = environ; *entry; entry++)
    if (std::string_view(*entry).starts_with(start))
      ::explicit_bzero(*entry + start.size(), std::strlen(*entry) - start.size());
  return ::unsetenv(name) == 0 && !std::getenv(name);
}

}  // namespace kirvane
