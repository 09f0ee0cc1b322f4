#include "host/system/NativeLibrary.h"

#include <dlfcn.h>

namespace kirvane {

std::optional<NativeLibrary> NativeLibrary::open(const std::string& absolutePath) {
  // Any other name would be looked for along the machine's search path.
  void* handle = absolutePath.starts_with('/') ? ::dlopen(absolutePath.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
  return handle ? std::optional(NativeLibrary(handle)) : std::nullopt;
}

NativeLibrary NativeLibrary::executable() {
  return NativeLibrary(RTLD_DEFAULT);
}

void* NativeLibrary::symbol(const char* name) const {
  return ::dlsym(handle_, name);
}

}  // namespace kirvane
