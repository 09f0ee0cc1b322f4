#pragma once
#include <string>

namespace kirvane {

enum class ShaderStage { place, effect };

// The whole program that the driver gets for the text of one entry, in GLSL 1.20 or in GLSL ES 1.00.
std::string framedStage(ShaderStage stage, std::string text, bool embedded);

}  // namespace kirvane
