/*
 * Pins the libraries that are loaded at the time of the call.
 */
#include "host/gl/Driver.h"

#ifdef __SANITIZE_ADDRESS__
#include <dlfcn.h>
#include <link.h>

#include <string>
#include <vector>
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
  // RTLD_NOLOAD loads nothing new, and RTLD_NODELETE keeps the library in memory even after its
  // last dlclose.
  for (const std::string& library : libraries) dlopen(library.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
#endif
}

}  // namespace kirvane
