/*
 * Passes a list's three scroll numbers to the active headset, within a graphics scope of their
 * own.
 */
#include "ui/widgets/VRPointerHooks.h"

#include "display/headset/OpenXR.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

void VRScrollbar::draw(const ScrollMetrics& metrics) {
  if (!headset().isActive()) return;
  const Graphics::Scope scope;
  headset().drawScrollbar(metrics.scroll, metrics.total, metrics.visible);
}

}  // namespace kirvane
