#include "display/CanvasHandle.h"

#include "base/Method.h"

namespace kirvane {
namespace {

const ObjectClass& shownToMods() {
  static constexpr auto size = [](Object& handle) { return CanvasHandle::canvasOf(handle.face()).size(); };
  static thread_local const ObjectClass shown{
      {"getWidth"_n, [](Object& handle, const Values&) { return Values{size(handle).width}; }},
      {"getHeight"_n, [](Object& handle, const Values&) { return Values{size(handle).height}; }},
      {"getDimensions"_n, [](Object& handle, const Values&) {
         return Values{size(handle).width, size(handle).height};
       }}};
  return shown;
}

}  // namespace

CanvasHandle::CanvasHandle(Canvas canvas) : Object(shownToMods()), canvas_(std::move(canvas)) {}

Value CanvasHandle::make(const Canvas& canvas) {
  return canvas ? Held<CanvasHandle>::make(canvas).face() : Value();
}

Canvas CanvasHandle::canvasOf(const Value& any) {
  const auto* handle = objectOf<CanvasHandle>(any);
  return handle ? handle->canvas_ : Canvas();
}

}  // namespace kirvane
