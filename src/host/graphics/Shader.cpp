/*
 * Compiles shader texts into a shared ShaderProgram and sets its uniforms by name. Both forms of
 * `set` give false for an empty or unusable program, an unknown name or a value that does not fit,
 * and true at once when the value is already there. Otherwise they first call `flushIfUsing`, so
 * that what was gathered under the old value is drawn with it.
 */
#include "host/graphics/Shader.h"

#include "host/gl/DrawContext.h"
#include "host/gl/ShaderProgram.h"

namespace kirvane {
namespace {

ShaderProgram::Uniform* find(ShaderProgram& program, const std::string& uniform) {
  const auto found = program.uniforms.find(uniform);
  return found == program.uniforms.end() ? nullptr : &found->second;
}

}  // namespace

Result<Shader> Shader::compile(const std::string& effect, const std::string& place) {
  if (!DrawContext::isOpen()) return Failure{"there is no window to compile a shader for"};
  auto program = ShaderProgram::compile(effect, place);
  if (!program) return program.failure();
  Shader shader;
  shader.program_ = *program;
  return shader;
}

Shader::operator bool() const {
  return program_ && program_->usable();
}

bool Shader::set(const std::string& uniform, std::span<const float> numbers) {
  ShaderProgram::Uniform* found = *this ? find(*program_, uniform) : nullptr;
  if (!found || !found->takes(numbers.size())) return false;
  if (std::ranges::equal(found->numbers, numbers)) return true;
  DrawContext::current().flushIfUsing(*program_);
  program_->send(*found, numbers);
  return true;
}

bool Shader::set(const std::string& uniform, const Image& image) {
  ShaderProgram::Uniform* found = *this ? find(*program_, uniform) : nullptr;
  if (!found || found->type != GL_SAMPLER_2D) return false;
  // Compares the texture itself, not its pixels: another texture with equal content still counts
  // as a change.
  if (found->picture.get() == &image.texture()) return true;
  DrawContext::current().flushIfUsing(*program_);
  found->picture = image.texture_;
  return true;
}

}  // namespace kirvane
