/*
 * Draws an image through the passes of a preset, one after the other. run works out the size of
 * each pass and gives it the canvas of the pass before; runPass binds the samplers, gathers values
 * by name, packs them through the pass's manifest and draws a square over the whole target. The
 * rest reading taken at construction and the decaying yaw twist feed the accelerometer uniform.
 * What a pass can't resolve raises Error in the middle of a run, after earlier passes have drawn.
 */
#include "display/shaders/ShaderChain.h"

#include "base/Logger.h"
#include "base/text/Join.h"
#include "host/DiskFiles.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

constexpr std::string_view YAW_SHADER_NAME = "sunlight_shimmer.slangp";
constexpr double YAW_GAIN = 0.6, YAW_DECAY_PER_SEC = 2, YAW_TWIST_CLAMP = 2;
constexpr float GRAVITY = 9.8f;
constexpr size_t LARGEST_LOOKUP_FILE = 64 * 1024 * 1024;

// Presets expect corners from 0 to 1, which their matrix takes to those of the target.
constexpr float UNIT_SQUARE[] = {0, 0, 0, 0, 1, 0, 1, 0, 1, 1, 1, 1, 0, 1, 0, 1};

// Reading the artifact accepts any text as a wrap mode, so an unknown one is first refused here.
Wrap wrapNamed(const std::string& name) {
  if (name == "clamp_to_border") return Wrap::transparent;
  if (name == "clamp_to_edge") return Wrap::clamp;
  if (name == "repeat") return Wrap::repeat;
  if (name == "mirrored_repeat") return Wrap::mirroredRepeat;
  throw Error("unknown wrap mode " + name);
}

Result<Image> loadImageFromPath(const std::string& path) {
  const auto bytes = readMachineFile(path, LARGEST_LOOKUP_FILE);
  if (!bytes) return Failure{"io.open failed: " + bytes.message()};
  const auto pixels = PixelData::decode(*bytes);
  if (!pixels) return pixels.failure();
  return Image(*pixels);
}

// A size of 320 by 200 gives {320, 200, 0.003125, 0.005}. Outputs have sides of at least 1 from
// resolveScale, so their reciprocals are finite.
std::vector<float> sizeVector(Size size) {
  const auto width = static_cast<float>(size.width), height = static_cast<float>(size.height);
  return {width, height, 1 / width, 1 / height};
}

// The bases stand in the order of Scaling::Of, which serves as the index. Halves round up: an
// input of 321 at factor 0.5 gives floor(161.0) = 161. An absolute length has base 1, so its
// factor is the length itself. The limit is checked while the length is still a double, before the
// cast could overflow, and a factor of zero or less ends as 1 pixel.
int resolveScale(const ShaderPass::Scaling& scaling, int viewport, int input, int original) {
  const int bases[] = {1, viewport, input, original};
  const double length = std::floor(bases[static_cast<size_t>(scaling.of)] * scaling.factor + 0.5);
  if (length > Graphics::largestSide())
    throw Error(formatText("a pass of %s pixels is more than the graphics card has room for", length));
  return static_cast<int>(std::max(length, 1.0));
}

}  // namespace

Result<ShaderPreset> ShaderChain::load(const ShaderPresetEntry& entry) {
  auto preset = readArtifact(entry.artifactPath());
  if (!preset) return Failure{"no cached artifact, convert this preset first: " + preset.message()};
  return preset;
}

ShaderChain::ShaderChain(ShaderPreset preset, const std::string& entryName, const ShaderPreset::Parameters& overrides)
    : preset_(std::move(preset)),
      passes_(preset_.passes.size()),
      accelRest_(Sensors::read(Sensors::Kind::accelerometer)),
      twists_(entryName == YAW_SHADER_NAME) {
  // The defaults already hold the preset's own overrides, so the ones given here win over those
  // too.
  for (const auto& [id, value] : overrides) preset_.defaults[id] = value;
  for (const ShaderPreset::Lookup& texture : preset_.textures) {
    const Wrap wrap = wrapNamed(texture.wrapMode);
    auto image = loadImageFromPath(texture.path);
    // A texture that fails to load is left out of luts_ and the chain is still built. The Error
    // comes from imageFor, if a sampler asks for that name.
    if (!image) {
      Logger::error("ShaderFX: LUT %s (%s) failed to load: %s", texture.name, texture.path, image.message());
      continue;
    }
    image->setFilter(texture.linear ? Filter::linear : Filter::nearest);
    image->setWrap(wrap);
    luts_[texture.name] = *image;
  }
}

// The twist gathers the turning and fades exponentially, so the fading over a second doesn't
// depend on the number of frames. From 0, a gyroscope value of 1 over 0.1 seconds adds 0.06, which
// fades by exp(-0.2) to about 0.049.
void ShaderChain::updateYawTwist(double seconds) {
  if (!twists_) return;
  const double turned = yawTwist_ + Sensors::read(Sensors::Kind::gyroscope)[1] * seconds * YAW_GAIN;
  yawTwist_ = std::clamp(turned * std::exp(-YAW_DECAY_PER_SEC * seconds), -YAW_TWIST_CLAMP, YAW_TWIST_CLAMP);
}

// The order is sideways with the twist, then the third axis, then the second. The last is fixed at
// GRAVITY unless the whole reading is zero, in which case the measured difference is used.
std::vector<float> ShaderChain::calibratedAcceleration() const {
  const Sensors::Reading now = Sensors::read(Sensors::Kind::accelerometer);
  return {now[0] - accelRest_[0] + static_cast<float>(yawTwist_), now[2] - accelRest_[2],
          now == Sensors::Reading{} ? now[1] - accelRest_[1] : GRAVITY};
}

// Both stages name their packed uniforms alike, so the fragment's manifest serves for the two, and
// a differing member count is refused. If no variant compiles, the pass keeps no shader, and the
// next run tries again.
void ShaderChain::compile(int pass) {
  const auto fragment = ShaderFixup::fragment(preset_.passes[pass].fragment);
  const auto vertex = ShaderFixup::vertex(preset_.passes[pass].vertex);
  if (fragment.manifest.size() != vertex.manifest.size())
    throw Error(formatText("pass%d: PUSH struct member count differs", pass));
  std::vector<std::string> complaints;
  for (const std::string_view head : ShaderFixup::PREC_HEADS) {
    if (const auto shader = Shader::compile(std::string(head) + fragment.source, vertex.source)) {
      passes_[pass].shader = *shader;
      passes_[pass].manifest = fragment.manifest;
      return;
    } else {
      complaints.push_back(formatText("variant %d: %s", complaints.size() + 1, shader.message()));
    }
  }
  Logger::error("ShaderFX: pass%d shader failed to validate -- %s", pass, joinedBy(" | ", complaints));
  throw Error(formatText("pass%d: no PREC_HEADS variant validated (%s)", pass, joinedBy(" | ", complaints)));
}

// A pass can sample only the outputs of passes before it, which this run has already drawn; its
// own canvas is the target. OriginalHistory gets the current original, whatever its index.
Image ShaderChain::imageFor(const Run& run, const ShaderPass::Sampler& sampler) const {
  if (sampler.semantic == "Source") return run.input;
  if (sampler.semantic == "Original" || sampler.semantic == "OriginalHistory") return run.original;
  if (sampler.semantic == "PassOutput" && sampler.index >= 0 && sampler.index < run.pass)
    return passes_[sampler.index].output.canvas();
  if (sampler.semantic == "User" && luts_.contains(sampler.userName)) return luts_.at(sampler.userName);
  throw Error(
      formatText("pass%d: no binding resolved for sampler %s (semantic=%s)", run.pass, sampler.name, sampler.semantic));
}

// An empty result means that runPass sets nothing for this uniform. Unlike a sampler, a size may
// refer to the pass itself, because its output size is settled before it draws.
std::vector<float> ShaderChain::valueOf(const Run& run, const ShaderPass::SizeUniform& uniform) const {
  const std::string& meant = uniform.semantic;
  if (uniform.kind == "unique") {
    if (meant == "Output") return sizeVector(run.output);
    if (meant == "Accelerometer") return calibratedAcceleration();
    if (meant == "AccelerometerRest") return {0, 0, 0};  // it has been taken off already
    if (meant == "Rotation") return {0};
    if (meant != "Gyroscope") return {};
    const auto [x, y, z] = Sensors::read(Sensors::Kind::gyroscope);
    return {x, y, z};
  }
  if (uniform.kind != "texture") return {};
  if (meant == "Original" || meant == "OriginalHistory") return sizeVector(run.original.size());
  if (meant == "Source") return sizeVector(run.input.size());
  if (meant == "PassFeedback" || meant == "User")
    throw Error(formatText("pass%d: %s is a %s size uniform -- not yet supported", run.pass, uniform.name, meant));
  if (meant != "PassOutput") return {};
  if (uniform.index < 0 || uniform.index > run.pass)
    throw Error(
        formatText("pass%d: %s references pass%d's output, not yet computed", run.pass, uniform.name, uniform.index));
  return sizeVector(uniform.index == run.pass ? run.output : passes_[uniform.index].output.canvas().size());
}

// What the compiler has dropped as unused is refused by the shader, which does no harm.
Image ShaderChain::runPass(const Run& run) {
  const ShaderPass& pass = preset_.passes[run.pass];
  RunningPass& running = passes_[run.pass];
  if (!running.shader) compile(run.pass);
  for (const ShaderPass::Sampler& sampler : pass.samplers)
    running.shader.set("LIBRA_TEXTURE_" + sampler.name, imageFor(run, sampler));

  // Later entries replace earlier ones of the same name: first these three sizes, then the pass's
  // size uniforms, then the parameters.
  UniformValues values{{"OutputSize", sizeVector(run.output)},
                       {"SourceSize", sizeVector(run.input.size())},
                       {"OriginalSize", sizeVector(run.original.size())}};
  for (const ShaderPass::SizeUniform& uniform : pass.sizeUniforms)
    if (auto value = valueOf(run, uniform); !value.empty()) values[uniform.name] = std::move(value);
  for (const auto& [id, value] : preset_.defaults) values[id] = {static_cast<float>(value)};
  for (const auto& [uniform, numbers] : ShaderFixup::packValues(running.manifest, values))
    running.shader.set(uniform, numbers);

  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::setTarget(running.output.fit(run.output));
  Graphics::clear(TRANSPARENT);
  Graphics::setShader(running.shader);
  Graphics::setBlend(Blend::replace);  // presets keep data in the alpha
  square_.setImage(run.input);
  Graphics::draw(square_, {0, 0, 1.0 * run.output.width, 1.0 * run.output.height});
  return running.output.canvas();
}

// With a source 320 wide and a viewport of 1280, a pass of twice its source is 640 wide, and a
// following one of the viewport's size is 1280. The result is a canvas that the chain owns and may
// draw over in its next run.
Image ShaderChain::run(const Image& source, Size viewport) {
  if (!square_) {
    square_ = Mesh({{"VertexPosition", 2}, {"VertexCoordinate", 2}}, Mesh::Form::fan);
    square_.setVertices(UNIT_SQUARE);
  }
  Image image = source;
  for (int index = 0; index < std::ssize(passes_); index++) {
    const ShaderPass& pass = preset_.passes[index];
    image = runPass({index,
                     source,
                     image,
                     {resolveScale(pass.scaleX, viewport.width, image.width(), source.width()),
                      resolveScale(pass.scaleY, viewport.height, image.height(), source.height())}});
  }
  return image;
}

}  // namespace kirvane
