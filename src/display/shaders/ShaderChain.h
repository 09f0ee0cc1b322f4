#pragma once
#include <deque>

#include "display/Surface.h"
#include "display/shaders/PresetLibrary.h"
#include "display/shaders/ShaderFixup.h"
#include "display/shaders/ShaderPreset.h"
#include "host/graphics/Mesh.h"
#include "host/graphics/Shader.h"
#include "host/system/Sensors.h"

namespace kirvane {

// The passes of a preset, running. Each is compiled when it first runs, and draws into a plain canvas of its own. There
// is no frame counter, and no earlier frame is kept.
class ShaderChain {
 public:
  static Result<ShaderPreset> load(const ShaderPresetEntry& entry);  // from its artifact alone
  // Loads the lookup textures, and takes the way that the device is held now for its rest. Raises Error for a wrap mode
  // that is none.
  ShaderChain(ShaderPreset preset, const std::string& entryName, const ShaderPreset::Parameters& overrides);

  void updateYawTwist(double seconds);            // once a frame
  Image run(const Image& source, Size viewport);  // gives the last pass's canvas; raises Error
  bool endsLinear() const { return preset_.passes.back().linear; }

 private:
  struct RunningPass {
    Shader shader;
    UniformManifest manifest;
    Surface output{Surface::inPixels, Filter::nearest};
  };
  struct Run {
    int pass;
    Image original, input;
    Size output;
  };
  void compile(int pass);
  Image imageFor(const Run& run, const ShaderPass::Sampler& sampler) const;
  std::vector<float> valueOf(const Run& run, const ShaderPass::SizeUniform& uniform) const;
  std::vector<float> calibratedAcceleration() const;
  Image runPass(const Run& run);

  ShaderPreset preset_;
  std::deque<RunningPass> passes_;
  std::map<std::string, Image> luts_;
  Mesh square_;
  Sensors::Reading accelRest_;
  bool twists_;
  double yawTwist_ = 0;
};

}  // namespace kirvane
