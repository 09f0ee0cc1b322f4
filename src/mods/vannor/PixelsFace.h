#pragma once
#include "base/HostHandle.h"
#include "host/graphics/PixelData.h"

namespace kirvane {

// A picture in memory, as mods hold it. For them a pixel is four numbers from 0 to 1.
using PixelsHandle = HostHandle<PixelData>;
template <>
const ObjectClass& PixelsHandle::type();

PixelData& pixelsIn(const Value& face);                          // raises for anything else
PixelData pixelsNamedBy(const Value& source);                    // a copy of such a picture, or that of a file
Pixel pixelAt(const Values& given, size_t first, double alpha);  // the alpha for when none is given

Table imageService();

}  // namespace kirvane
