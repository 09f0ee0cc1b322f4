#include "host/gl/Driver.h"

#ifdef __SANITIZE_ADDRESS__
#include <dlfcn.h>
#include <link.h>

#include <string>
#include <vector>

// The sanitizer misjudges the thread-local storage of libraries loaded at run time, as drivers are, and crashes on it
// in the leak check.
extern "C" const char* __asan_default_options() {
  return "intercept_tls_get_addr=0";
}

// On a desktop SDL talks to the session's message bus, whose library keeps a table that it never frees.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libdbus-1.so";
}
#endif

namespace kirvane {

void keepDriverLoaded() {
#ifdef __SANITIZE_ADDRESS__
  std::vector<std::string> libraries;
  const auto note = [](dl_phdr_info* library, size_t, void* list) {
    static_cast<std::vector<std::string>*>(list)->push_back(library->dlpi_name);
    return 0;
  };
  dl_iterate_phdr(note, &libraries);
  for (const std::string& library : libraries) dlopen(library.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
#endif
}

}  // namespace kirvane
