#pragma once
#include <string>

#include "host/graphics/Shader.h"

namespace kirvane {

// A shader that is built when it is first wanted. One that the graphics card refuses is none from then on.
class LazyShader {
 public:
  explicit LazyShader(std::string effect, std::string place = "")
      : effect_(std::move(effect)), place_(std::move(place)) {}
  Shader get();

 private:
  std::string effect_, place_;
  Shader shader_;
  bool refused_ = false;
};

}  // namespace kirvane
