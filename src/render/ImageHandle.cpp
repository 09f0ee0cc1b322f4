/*
 * Wraps a picture in an object that scripts can measure: each method gets the picture back through
 * imageOf and asks it for its size.
 */
#include "render/ImageHandle.h"

#include "base/Method.h"

namespace kirvane {
namespace {

const ObjectClass& shownToMods() {
  static constexpr auto size = [](Object& handle) { return ImageHandle::imageOf(handle.face()).size(); };
  static thread_local const ObjectClass shown{
      {"getWidth"_n, [](Object& handle, const Values&) { return Values{size(handle).width}; }},
      {"getHeight"_n, [](Object& handle, const Values&) { return Values{size(handle).height}; }},
      {"getDimensions"_n, [](Object& handle, const Values&) {
         return Values{size(handle).width, size(handle).height};
       }}};
  return shown;
}

}  // namespace

ImageHandle::ImageHandle(Image image) : HostObject(shownToMods()), image_(std::move(image)) {}

Value ImageHandle::make(const Image& image) {
  return image ? Held<ImageHandle>::make(image).face() : Value();
}

Image ImageHandle::imageOf(const Value& any) {
  const auto* handle = objectOf<ImageHandle>(any);
  // A foreign value gives an empty picture instead of an error, so callers may pass anything and
  // test the result.
  return handle ? handle->image_ : Image();
}

}  // namespace kirvane
