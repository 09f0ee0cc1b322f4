#pragma once
#include <map>
#include <string>
#include <vector>

#include "base/Result.h"
#include "base/Value.h"

namespace kirvane {

struct ShaderParameter {
  std::string id, description;  // the player never edits one whose description begins with "!"
  double initial = 0, minimum = 0, maximum = 0, step = 0;
};

// One pass of a translated preset. Passes are numbered from 0.
struct ShaderPass {
  struct Scaling {
    enum class Of { absolute, viewport, source, original } of = Of::source;
    double factor = 1;
  };
  struct Sampler {
    std::string name, semantic;
    int index = 0;         // the pass, for "PassOutput"
    std::string userName;  // the lookup texture, for "User"
  };
  struct SizeUniform {
    std::string name, kind, semantic;
    int index = 0;
  };
  std::string vertex, fragment;
  bool linear = false;
  Scaling scaleX, scaleY;
  std::vector<ShaderParameter> parameters;
  std::vector<Sampler> samplers;
  std::vector<SizeUniform> sizeUniforms;
};

// What the game uses of a preset that the bridge has translated.
struct ShaderPreset {
  struct Lookup {
    std::string name, path, wrapMode;
    bool linear = false;
  };
  using Parameters = std::map<std::string, double>;
  std::vector<ShaderPass> passes;
  std::vector<Lookup> textures;
  Parameters defaults;  // each parameter's last declaration, unless the preset sets it
};

// Checks the whole shape of the bridge's reply; the failure names the first violation.
Result<ShaderPreset> validatePreset(const Value& preset);

// The file beside a preset that keeps that reply. Anybody may have written it.
constexpr size_t LARGEST_SHADER_ARTIFACT = 32 * 1024 * 1024;
Result<ShaderPreset> readArtifact(const std::string& path);
Result<void> writeArtifact(const std::string& path, const Value& preset);  // the old one stays whole when it fails

}  // namespace kirvane
