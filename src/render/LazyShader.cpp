/*
 * Compiles the shader at the first get with graphics ready; a failure is logged once and
 * remembered, while unready graphics leave later calls free to try.
 */
#include "render/LazyShader.h"

#include "base/Logger.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

Shader LazyShader::get() {
  if (shader_) return shader_;
  if (refused_ || !Graphics::ready()) return {};
  const auto built = Shader::compile(effect_, place_);
  refused_ = !built;
  if (refused_) Logger::warn("a shader could not be built: %s", built.message());
  return shader_ = built.valueOr({});
}

}  // namespace kirvane
