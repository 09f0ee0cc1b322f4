#pragma once
#include "base/HostHandle.h"
#include "host/graphics/Graphics.h"

// What mods make with `vannor.graphics`, and draw or draw with.

namespace kirvane {

template <>
const ObjectClass& HostHandle<SpriteBatch>::type();
template <>
const ObjectClass& HostHandle<Mesh>::type();
template <>
const ObjectClass& HostHandle<Shader>::type();
template <>
const ObjectClass& HostHandle<TrueTypeFont>::type();

Table drawableMakers();  // newImage, newCanvas and so on

Image imageIn(const Value& face);  // a picture or a canvas; raises for anything else
Canvas canvasIn(const Value& face);

// From `first` on: a part of a picture as {x, y, w, h}, which may be left out; then x, y, angle, the two scales and the
// origin.
struct PlacedPart {
  std::optional<Rect> part;
  Placement at;
};
PlacedPart placedPartAt(const Values& given, size_t first);

}  // namespace kirvane
