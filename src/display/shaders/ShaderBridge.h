#pragma once
#include "base/Value.h"
#include "display/shaders/PresetLibrary.h"
#include "host/system/NativeLibrary.h"

namespace kirvane {

bool defaultEs();  // shaders are GLSL ES 1.00 on phones, and GLSL 1.20 elsewhere

struct Conversion {
  Result<void> done;
  bool refused = false;  // the bridge ran, and the preset is at fault; only then is its artifact gone
};

// The library beside the game that translates presets (tools/shaderfx-bridge). Without it, presets that were converted
// before still run. A translation holds up the frame.
class ShaderBridge {
 public:
  static ShaderBridge& shared();  // searched for once, when it is first needed
  // A packaged run looks only beside the executable and the package.
  static std::vector<std::string> candidates(bool packaged);
  explicit ShaderBridge(const std::vector<std::string>& candidates);

  Conversion convert(ShaderPresetEntry& entry, bool es = defaultEs()) const;  // writes its artifact

 private:
  Result<Value> translate(const std::string& fullPath, bool es) const;
  Result<NativeLibrary> library_;
};

}  // namespace kirvane
