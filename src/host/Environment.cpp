/*
 * Answers questions about the process and its machine from the environment, SDL, the compiler's
 * macros and Linux's /proc.
 */
#include "host/Environment.h"

#include <SDL_platform.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <thread>

#include "host/system/NativeHost.h"

namespace kirvane {

std::optional<std::string> environment(const char* name) {
  const char* value = std::getenv(name);
  return value ? std::optional<std::string>(value) : std::nullopt;
}

bool environmentSwitch(const char* name) {
  // A variable that is not set compares unequal, so it counts as off.
  return environment(name) == "1";
}

const char* operatingSystem() {
  // What the native host has been told goes before SDL's own answer.
  if (const auto& told = nativeHost().system) return told->c_str();
  const char* name = SDL_GetPlatform();
  return std::string_view(name) == "Mac OS X" ? "OS X" : name;
}

std::string executablePath() {
  char path[PATH_MAX];
  const ssize_t length = ::readlink("/proc/self/exe", path, sizeof path);
  // readlink does not end the text with a zero, so its length is needed.
  return length > 0 ? std::string(path, length) : "";
}

// Settled when the program is built: it tells of the build, not of the processor underneath.
bool armProcessor() {
#if defined(__arm__) || defined(__aarch64__)
  return true;
#else
  return false;
#endif
}

bool isPhoneSystem(std::string_view system) {
  return system == "Android" || system == "iOS";
}

int processorCount() {
  // The library gives 0 when it cannot tell.
  return std::max(1u, std::thread::hardware_concurrency());
}

}  // namespace kirvane
