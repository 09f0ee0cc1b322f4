#pragma once
#include "base/HostObject.h"
#include "host/graphics/Image.h"

namespace kirvane {

// A picture as mods hold it, with the methods getWidth, getHeight and getDimensions. It may outlive its picture, and
// then every use raises.
class ImageHandle : public HostObject {
 public:
  explicit ImageHandle(Image image);
  static Value make(const Image& image);   // a new one; absent for none
  static Image imageOf(const Value& any);  // none for what is no handle; it may have been released

 private:
  Image image_;
};

}  // namespace kirvane
