/*
 * Keeps one canvas and replaces it only when the wanted size or the display's density changes.
 */
#include "display/Surface.h"

#include "display/CanvasHandle.h"
#include "display/DisplayMetrics.h"
#include "host/Window.h"

namespace kirvane {

Canvas Surface::inPixels(Size size, Filter filter) {
  return {size.width, size.height, filter};
}

Canvas Surface::inWindowUnits(Size size, Filter filter) {
  return Canvas::inWindowUnits(size.width, size.height, filter);
}

const Canvas& Surface::fit(Size size) {
  // A window that moves to another display keeps its units, but not its pixels.
  const Point density = pixelsPerUnit(Window::size(), Window::pixelSize());
  if (canvas_ && canvas_.size() == size && density == density_) return canvas_;
  release();
  density_ = density;
  return canvas_ = make_(size, filter_);
}

void Surface::release() {
  // The member is emptied here, so a maker that raises afterwards leaves no released canvas
  // behind. The handle goes too, as it stands for the old canvas.
  std::exchange(canvas_, {}).release();
  handle_ = {};
}

const Value& Surface::handle() {
  // Made when first asked for.
  if (handle_.absent()) handle_ = CanvasHandle::make(canvas_);
  return handle_;
}

}  // namespace kirvane
