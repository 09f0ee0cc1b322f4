#pragma once
#include <map>
#include <set>

#include "SlangSource.h"
#include "Spirv.h"

namespace bridge {

// One pass in GLSL 1.20 or GLSL ES 1.00, in the form that the game's ShaderFixup takes, and what it reads.
struct GlslPass {
  GlslPass(const SlangSource& source, bool es);

  std::string vertex, fragment;
  std::set<std::string> samplers;
  std::map<std::string, std::string> members;  // of the two blocks: the name in these texts, and the preset's own
};

}  // namespace bridge
