/*
 * Holds the one installed headset layer; without one, callers get a default object and need no
 * null check.
 */
#include "display/headset/OpenXR.h"

namespace kirvane {

static std::shared_ptr<OpenXR> headsetLayer;

void OpenXR::install(std::shared_ptr<OpenXR> layer) {
  headsetLayer = std::move(layer);
}

bool OpenXR::installed() {
  return headsetLayer != nullptr;
}

OpenXR& headset() {
  static OpenXR none;
  return headsetLayer ? *headsetLayer : none;
}

}  // namespace kirvane
