#pragma once
#include <string>

// Where things lie in an edition's folder of the cache, and, while it is played, among the game's files.
namespace kirvane {

inline constexpr auto GENERATED_DATA = "data/generated";
inline constexpr auto GENERATED_ASSETS = "assets/generated";
inline constexpr const char* GENERATED_TREES[] = {GENERATED_DATA, GENERATED_ASSETS};
inline constexpr auto MARKER_PATH = "rom-cache.complete", WITHDRAWN_MARKER = "rom-cache.withdrawn",
                      OFFERED_MARKER = "rom-cache.offered", MANIFEST_HASH = "rom-cache.manifest";

inline std::string modulePath(const std::string& module) {
  return GENERATED_DATA + ("/" + module) + ".lua";
}
inline std::string assetPath(const std::string& name) {
  return GENERATED_ASSETS + ("/" + name);
}

}  // namespace kirvane
