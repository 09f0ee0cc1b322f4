/*
 * Fits the window to the console's mode and steers reads of generated assets to the active
 * edition's cache. An unknown mode gives no size, and then the window is left alone.
 */
#include "display/Console.h"

#include "core/GameVersion.h"
#include "host/Files.h"
#include "host/Window.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"

namespace kirvane {

std::optional<int> NxDisplay::operationMode() {
  // A host without this call and one that fails look the same to callers: no mode.
  try {
    return nativeHost().operationMode ? std::optional(nativeHost().operationMode()) : std::nullopt;
  } catch (const std::exception&) {
    return std::nullopt;
  }
}

std::optional<Size> NxDisplay::desiredSize(std::optional<int> mode) {
  return mode == 0 ? std::optional(HANDHELD) : mode == 1 ? std::optional(DOCKED) : std::nullopt;
}

bool NxDisplay::sync() {
  const auto wanted = desiredSize();
  // Never for the flags alone: each change makes the surface anew, and the picture flickers.
  if (!wanted || !Platform::isNX() || !Window::isOpen() || Window::size() == *wanted) return false;
  Window::setResizable(true);
  Window::resize(*wanted);
  return true;
}

void NxAssetOverlay::install() {
  // The edition is looked up at each read, so a change of edition needs no new install. Paths
  // outside the two folders get no preference.
  Files::game().prefer([](const std::string& path) -> std::optional<std::string> {
    if (!path.starts_with("assets/generated/") && !path.starts_with("data/generated/")) return std::nullopt;
    return GameVersion::active().cachePrefix + path;
  });
}

void NxAssetOverlay::uninstall() {
  Files::game().prefer({});
}

}  // namespace kirvane
