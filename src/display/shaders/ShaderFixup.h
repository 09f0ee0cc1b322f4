#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace kirvane {

// Where a member of a pass's blocks has gone. Scalars share a vec4 in fours, since GLSL ES 1.00 promises only 16.
struct UniformPlace {
  std::string name, uniform;
  int component = -1;  // of a packed one, from 0 for x
  bool operator==(const UniformPlace&) const = default;
};
using UniformManifest = std::vector<UniformPlace>;
using UniformValues = std::map<std::string, std::vector<float>>;

// Rewrites what a cross-compiler has made of a pass into the two entries of `Shader`, and out of what GLSL ES 1.00
// lacks. It knows only the patterns that such a compiler writes; anything else is left for the driver to judge.
class ShaderFixup {
 public:
  // One of these goes before a fragment text: drivers differ in the precision of the entry's parameters.
  static constexpr std::array<std::string_view, 2> PREC_HEADS{"#define EFFECT_PREC mediump\n", "#define EFFECT_PREC\n"};
  struct Rewritten {
    std::string source;
    UniformManifest manifest;
  };
  // They raise Error for a block without a uniform, and for a text without its last brace.
  static Rewritten fragment(std::string_view source);
  static Rewritten vertex(std::string_view source);
  static UniformValues packValues(const UniformManifest& manifest, const UniformValues& values);

  static std::string rewriteArrayLiterals(std::string_view source);
  static std::string rewriteIntegerModulo(std::string source);
  static Rewritten flattenStruct(std::string_view source, const std::string& structName,
                                 const std::string& packedPrefix = "LIBRA_PACKED_",
                                 const std::map<std::string, std::string>& specialMembers = {});
  static int countUniformSlots(std::string_view source);
};

}  // namespace kirvane
