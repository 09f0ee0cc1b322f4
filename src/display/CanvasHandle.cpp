/*
 * Wraps a canvas as a Value and takes it out again; an empty canvas becomes an empty Value, and
 * any other object gives an empty canvas.
 */
#include "display/CanvasHandle.h"

#include "base/Method.h"

namespace kirvane {

// The base is built first, so it copies the canvas before the member takes it by move.
CanvasHandle::CanvasHandle(Canvas canvas) : ImageHandle(canvas), canvas_(std::move(canvas)) {}

Value CanvasHandle::make(const Canvas& canvas) {
  return canvas ? Held<CanvasHandle>::make(canvas).face() : Value();
}

Canvas CanvasHandle::canvasOf(const Value& any) {
  const auto* handle = objectOf<CanvasHandle>(any);
  return handle ? handle->canvas_ : Canvas();
}

}  // namespace kirvane
