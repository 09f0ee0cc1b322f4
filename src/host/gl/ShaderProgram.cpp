/*
 * Builds an OpenGL program from the texts of two stages and keeps what its uniforms hold.
 * `compile` frames and compiles each stage, fixes the places of the usual attributes, links, and
 * lets `findUniforms` list the uniforms and give each picture a texture unit. `send` passes
 * numbers to the driver at once, whereas pictures are bound in `use`, just before a draw. A
 * DrawContext must be open, since the constructor takes its number.
 */
#include "host/gl/ShaderProgram.h"

#include "host/gl/DrawContext.h"
#include "host/gl/ShaderFrame.h"
#include "host/gl/Texture.h"

namespace kirvane {
namespace {

// Uniforms of the frame itself start with this and are kept out of `uniforms`.
constexpr std::string_view OWN_PREFIX = "host_";

template <class Ask>
std::string logOf(GLuint object, Ask ask) {
  // A longer log is cut off. The length that comes back leaves out the closing zero.
  std::string log(4096, 0);
  GLsizei length = 0;
  ask(object, static_cast<GLsizei>(log.size()), &length, log.data());
  log.resize(length);
  return log;
}

Result<void> addStage(GLuint program, GLenum stage, const std::string& text) {
  const bool vertex = stage == GL_VERTEX_SHADER;
  const std::string whole =
      framedStage(vertex ? ShaderStage::place : ShaderStage::effect, text, !epoxy_is_desktop_gl());
  const char* pieces[] = {whole.c_str()};
  const GLuint shader = glCreateShader(stage);
  glShaderSource(shader, std::size(pieces), pieces, nullptr);
  glCompileShader(shader);
  // Attached before the result is known, so that a stage that failed is freed with the program as
  // well, and its log can still be read.
  glAttachShader(program, shader);
  glDeleteShader(shader);  // it goes with its program
  GLint compiled = GL_FALSE;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
  if (!compiled) return Failure{(vertex ? "in place: " : "in effect: ") + logOf(shader, glGetShaderInfoLog)};
  return {};
}

// How many numbers make one value; none for pictures.
int numbersOf(GLenum type) {
  switch (type) {
    case GL_FLOAT:
    case GL_INT:
    case GL_BOOL:
      return 1;
    case GL_FLOAT_VEC2:
    case GL_INT_VEC2:
    case GL_BOOL_VEC2:
      return 2;
    case GL_FLOAT_VEC3:
    case GL_INT_VEC3:
    case GL_BOOL_VEC3:
      return 3;
    case GL_FLOAT_VEC4:
    case GL_INT_VEC4:
    case GL_BOOL_VEC4:
    case GL_FLOAT_MAT2:
      return 4;
    case GL_FLOAT_MAT3:
      return 9;
    case GL_FLOAT_MAT4:
      return 16;
    default:
      return 0;
  }
}

void sendWholeNumbers(GLint location, int width, std::span<const float> numbers) {
  std::vector<GLint> whole;
  // Cuts off fractions, so 2.9 becomes 2. The limit lies below the largest GLint, beyond which the
  // cast would be undefined; NaN fails the comparison and becomes 0 too.
  for (const float number : numbers) whole.push_back(std::abs(number) < 2e9f ? static_cast<GLint>(number) : 0);
  const std::array send{glUniform1iv, glUniform2iv, glUniform3iv, glUniform4iv};
  send[width - 1](location, static_cast<GLsizei>(whole.size()) / width, whole.data());
}

}  // namespace

// Accepts whole values up to the array's length: four vec3 take 3, 6, 9 or 12 numbers. Pictures
// have width 0 and take none.
bool ShaderProgram::Uniform::takes(size_t given) const {
  const size_t width = numbersOf(type);
  return width > 0 && given > 0 && given % width == 0 && given <= width * count;
}

ShaderProgram::ShaderProgram() : context_(DrawContext::current().number()) {
  name = glCreateProgram();
}

ShaderProgram::~ShaderProgram() {
  // In another context the same name may belong to something else, so it is left alone.
  if (usable()) glDeleteProgram(name);
}

bool ShaderProgram::usable() const {
  return DrawContext::isCurrent(context_);
}

Result<std::shared_ptr<ShaderProgram>> ShaderProgram::compile(const std::string& effect, const std::string& place) {
  auto program = std::make_shared<ShaderProgram>();
  if (auto added = addStage(program->name, GL_VERTEX_SHADER, place); !added) return added.failure();
  if (auto added = addStage(program->name, GL_FRAGMENT_SHADER, effect); !added) return added.failure();
  // Places take effect at the next link, so they must be set before it. VertexBuffer relies on
  // them without asking the driver.
  glBindAttribLocation(program->name, POSITION, "VertexPosition");
  glBindAttribLocation(program->name, COORDINATE, "VertexCoordinate");
  glBindAttribLocation(program->name, COLOR, "VertexColor");
  glLinkProgram(program->name);
  GLint linked = GL_FALSE;
  glGetProgramiv(program->name, GL_LINK_STATUS, &linked);
  if (!linked) return Failure{logOf(program->name, glGetProgramInfoLog)};
  program->findUniforms();
  return program;
}

void ShaderProgram::findUniforms() {
  projection = glGetUniformLocation(name, "host_projection");
  tint = glGetUniformLocation(name, "host_tint");
  rowsFromTop = glGetUniformLocation(name, "host_rows");
  // glUniform1i below writes to the program in use.
  glUseProgram(name);
  GLint total = 0;
  glGetProgramiv(name, GL_ACTIVE_UNIFORMS, &total);
  int units = 0;
  for (GLint index = 0; index < total; index++) {
    char spelled[256] = "";
    Uniform uniform;
    glGetActiveUniform(name, index, sizeof spelled, nullptr, &uniform.count, &uniform.type, spelled);
    std::string_view key = spelled;
    if (key.starts_with(OWN_PREFIX)) continue;
    // The driver reports an array as "weights[0]"; it is listed as "weights".
    if (key.ends_with("[0]")) key.remove_suffix(3);
    uniform.location = glGetUniformLocation(name, spelled);
    // Counts from 1, so two pictures get units 1 and 2. The unit is sent just once, and `use` only
    // changes what is bound there.
    if (uniform.type == GL_SAMPLER_2D) glUniform1i(uniform.location, uniform.unit = ++units);
    uniforms.emplace(key, std::move(uniform));
  }
}

// Needs a count that `takes` accepts, since a width of 0 would divide by zero. Six numbers for a
// vec3 array make a count of 2. Corners already gathered are not flushed here.
void ShaderProgram::send(Uniform& uniform, std::span<const float> numbers) {
  uniform.numbers.assign(numbers.begin(), numbers.end());
  const int width = numbersOf(uniform.type), count = static_cast<int>(numbers.size()) / width;
  glUseProgram(name);
  switch (uniform.type) {
    case GL_FLOAT_MAT2:
      return glUniformMatrix2fv(uniform.location, count, GL_FALSE, numbers.data());
    case GL_FLOAT_MAT3:
      return glUniformMatrix3fv(uniform.location, count, GL_FALSE, numbers.data());
    case GL_FLOAT_MAT4:
      return glUniformMatrix4fv(uniform.location, count, GL_FALSE, numbers.data());
    case GL_INT:
    case GL_INT_VEC2:
    case GL_INT_VEC3:
    case GL_INT_VEC4:
      return sendWholeNumbers(uniform.location, width, numbers);
    // Floats and their vectors, and also booleans, which OpenGL lets be set from floats.
    default:
      const std::array sendReal{glUniform1fv, glUniform2fv, glUniform3fv, glUniform4fv};
      sendReal[width - 1](uniform.location, count, numbers.data());
  }
}

void ShaderProgram::use() const {
  glUseProgram(name);
  for (const auto& [key, uniform] : uniforms) {
    if (uniform.unit == 0) continue;
    glActiveTexture(GL_TEXTURE0 + uniform.unit);
    // A picture that was released in the meantime leaves its unit empty.
    glBindTexture(GL_TEXTURE_2D, uniform.picture && uniform.picture->usable() ? uniform.picture->name : 0);
    // Code that binds textures without choosing a unit counts on unit 0.
    glActiveTexture(GL_TEXTURE0);
  }
}

}  // namespace kirvane
