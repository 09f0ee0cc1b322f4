/*
 * Rewrites shader texts by matching tokens, without parsing the language. Both stages first lose
 * their version line, array literals, integer remainders and uniform structs; then fragment and
 * vertex put their own names in place of the built-in ones, and withEntry turns main into the
 * function that Shader calls. That step has to be last, since the array rewriting looks for main.
 * Flattening the structs also yields a manifest of where each member went, by which packValues
 * later arranges the numbers for drawing.
 */
#include "display/shaders/ShaderFixup.h"

#include "base/Numbers.h"
#include "base/text/Format.h"
#include "display/shaders/GlslScan.h"

namespace kirvane {
namespace {

using Replacement = GlslScan::Replacement;

constexpr int PACKED_COMPONENTS = 4, LONGEST_ARRAY_COPY = 4096;
constexpr const char* NEXT_STATEMENT = "\n    ";
// The shader reads MVP from the entry's parameter of this name, so it gets neither a uniform nor a
// place in the manifest.
const std::map<std::string, std::string> UBO_SPECIAL_MEMBERS{{"MVP", "transform_projection"}};
constexpr const char* PRECISION_GUARD =
    "#if defined(GL_ES) && defined(GL_FRAGMENT_PRECISION_HIGH)\nprecision highp float;\nprecision highp int;\n#endif\n";

// What becomes of `main`: its header, the local that takes the place of its output, and how a text without an end is
// refused.
struct ShaderEntry {
  const char *header, *result, *complaint;
};
constexpr ShaderEntry FRAGMENT_ENTRY{
    "vec4 effect(EFFECT_PREC vec4 gbColor, sampler2D gbImage, EFFECT_PREC vec2 gbCoords, EFFECT_PREC vec2 gbScreen)",
    "gbFragColor", "fragment fixup: could not find effect()'s closing brace"};
constexpr ShaderEntry VERTEX_ENTRY{"vec4 place(mat4 transform_projection, vec4 vertex_position)", "gbClipPos",
                                   "vertex fixup: could not find main()'s closing brace"};

// "type name[size] =", up to the sign.
struct ArrayDeclaration {
  std::string type, name, size;
  bool read(GlslScan& scan) {
    return scan.word(type) && scan.word(name) && scan.take("[") && scan.word(size) && scan.take("]", "=");
  }
  std::string plain() const { return formatText("%s %s[%s];", type, name, size); }
};

// Of "type[](a, b);": an assignment for each element, each on a line of its own.
Replacement elementAssignments(GlslScan& scan, const std::string& array) {
  // The list still has its outer parentheses, hence the start at 1, and the last ')' closes the
  // last element at depth 0. For the array x, "float[](1.0, max(a, b));" becomes x[0] = 1.0; and
  // x[1] = max(a, b); because the comma inside max lies at depth 1.
  std::string type, list, assignments;
  if (!scan.word(type) || !scan.take("[", "]") || !scan.group(list) || !scan.take(";")) return std::nullopt;
  for (size_t at = 1, from = 1, index = 0, depth = 0; at < list.size(); at++) {
    if (depth == 0 && (list[at] == ',' || list[at] == ')')) {
      const std::string_view element = trimmed(std::string_view(list).substr(from, at - from));
      assignments += formatText("%s%s[%d] = %s;", NEXT_STATEMENT, array, index++, element);
      from = at + 1;
    }
    depth += (list[at] == '(') - (list[at] == ')');
  }
  return assignments;
}

Replacement initialisedArray(GlslScan& scan) {
  ArrayDeclaration array;
  const Replacement elements = array.read(scan) ? elementAssignments(scan, array.name) : std::nullopt;
  return elements ? Replacement(array.plain() + *elements) : std::nullopt;
}

// The name may be a path such as s.weights. The first assignment takes the place of the old
// statement, so its leading line break is trimmed off.
Replacement reassignedArray(GlslScan& scan) {
  std::string name, member;
  if (!scan.word(name)) return std::nullopt;
  while (scan.take(".") && scan.word(member)) name += "." + member;
  const Replacement elements = scan.take("=") ? elementAssignments(scan, name) : std::nullopt;
  return elements ? Replacement(trimmed(*elements)) : std::nullopt;
}

// "float a[2] = b;" becomes the plain declaration, then a[0] = b[0]; and a[1] = b[1];. The size
// has to be a number from 1 to the limit; with a named constant the text stays as it is.
Replacement copiedArray(GlslScan& scan) {
  ArrayDeclaration array;
  std::string other;
  if (!array.read(scan) || !scan.word(other) || !scan.take(";")) return std::nullopt;
  const auto size = wholeNumber(array.size, 1, LONGEST_ARRAY_COPY);
  if (!size) return std::nullopt;
  std::string copy = array.plain();
  for (int index = 0; index < *size; index++)
    copy += formatText("%s%s[%d] = %s[%d];", NEXT_STATEMENT, array.name, index, other, index);
  return copy;
}

// Where `main` begins, and the place behind its opening brace.
std::optional<std::pair<size_t, size_t>> findMain(std::string_view source) {
  for (size_t at = 0; (at = source.find("void", at)) != source.npos; at++)
    if (GlslScan scan(source, at); scan.take("void", "main", "(", ")", "{")) return std::pair(at, scan.at());
  return std::nullopt;
}

// A `return;` of a function before it must stay as it is.
std::string withEntry(const std::string& source, const ShaderEntry& entry) {
  // The last brace of the text is taken for the end of main, so main has to be the last function.
  // Since the new entry returns a vec4, a bare "return;" in the body becomes a return of the
  // result local, and one more is added at the end. A text without main comes back unchanged.
  const std::string_view whole = trimmed(source);
  if (!whole.ends_with('}')) throw Error(entry.complaint);
  const auto main = findMain(whole);
  if (!main) return source;
  const std::string leave = formatText("return %s;", entry.result);
  const std::string body =
      GlslScan::replace(whole.substr(main->second, whole.size() - 1 - main->second), leave, "return", ";");
  return formatText("%s%s\n{%svec4 %s;%s    %s\n}\n", whole.substr(0, main->first), entry.header, NEXT_STATEMENT,
                    entry.result, body, leave);
}

ShaderFixup::Rewritten rewrittenForBothStages(std::string_view source, const std::string& stage) {
  // GLSL wants the version line before any code, and flattening puts declarations in front of the
  // text, so the line can't stay.
  std::string unversioned = GlslScan::rewrite(source, [](GlslScan& scan) {
    std::string number;
    return scan.take("#version") && scan.word(number) && scan.lineEnd() ? Replacement("") : std::nullopt;
  });
  // What is the same at every corner is so in between as well.
  unversioned = GlslScan::replace(unversioned, "varying", "flat", "varying");
  // The two blocks use different prefixes because each counts its vec4s from 0. The push members
  // come first in the manifest in both stages.
  auto push = ShaderFixup::flattenStruct(
      ShaderFixup::rewriteIntegerModulo(ShaderFixup::rewriteArrayLiterals(unversioned)), "LIBRA_PUSH_" + stage);
  auto both = ShaderFixup::flattenStruct(push.source, "LIBRA_UBO_" + stage, "LIBRA_UBO_PACKED_", UBO_SPECIAL_MEMBERS);
  both.manifest.insert(both.manifest.begin(), push.manifest.begin(), push.manifest.end());
  return both;
}

// The line goes only if the tokens are followed by its end; with more code behind them it stays.
template <class... Tokens>
std::string withoutLine(std::string_view source, Tokens... tokens) {
  return GlslScan::rewrite(
      source, [&](GlslScan& scan) { return scan.take(tokens...) && scan.lineEnd() ? Replacement("") : std::nullopt; });
}

// The members of one struct as plain uniforms.
class FlatStruct {
 public:
  explicit FlatStruct(std::string prefix) : prefix_(std::move(prefix)) {}

  void add(const std::string& type, const std::string& name) {
    // Anything but a scalar gets a uniform of its own and closes the open vec4. The members float
    // a, float b, vec4 c, int d with prefix P become P0.x, P0.y, c and int(P1.x). The cast is
    // needed because a packed component is a float.
    if (type != "float" && type != "int" && type != "bool") {
      filled_ = PACKED_COMPONENTS;
      declarations += formatText("uniform %s %s;\n", type, name);
      manifest.push_back({name, name});
      reads[name] = name;
      return;
    }
    if (filled_ == PACKED_COMPONENTS) {
      filled_ = 0;
      slot_ = prefix_ + std::to_string(slots_++);
      declarations += formatText("uniform vec4 %s;\n", slot_);
    }
    const std::string component = slot_ + "." + "xyzw"[filled_];
    reads[name] = type == "float" ? component : type + "(" + component + ")";
    manifest.push_back({name, slot_, filled_++});
  }

  std::string declarations;
  UniformManifest manifest;
  std::map<std::string, std::string> reads;

 private:
  std::string prefix_, slot_;
  // Starting as full makes the first scalar open a vec4.
  int slots_ = 0, filled_ = PACKED_COMPONENTS;
};

// "type name;", after whatever qualifiers. Arrays are not recognised.
std::vector<std::pair<std::string, std::string>> membersOf(std::string_view body) {
  std::vector<std::pair<std::string, std::string>> members;
  GlslScan::rewrite(body, [&](GlslScan& scan) {
    if (std::string type, name; scan.word(type) && scan.word(name) && scan.take(";")) members.emplace_back(type, name);
    return Replacement();
  });
  return members;
}

}  // namespace

// A constant array becomes a plain declaration, and its assignments move to the start of main, as
// GLSL allows no statements outside a function. This goes before the other rules, since
// initialisedArray would match the same text behind the const and leave the assignments where they
// stand.
std::string ShaderFixup::rewriteArrayLiterals(std::string_view source) {
  std::string constants;
  std::string text = GlslScan::rewrite(source, [&](GlslScan& scan) -> Replacement {
    ArrayDeclaration array;
    const Replacement elements =
        scan.take("const") && array.read(scan) ? elementAssignments(scan, array.name) : std::nullopt;
    if (!elements) return std::nullopt;
    constants += *elements;
    return array.plain();
  });
  if (const auto main = findMain(text)) text.insert(main->second, constants);
  for (const auto rule : {initialisedArray, reassignedArray, copiedArray}) text = GlslScan::rewrite(text, rule);
  return text;
}

// A remainder inside an operand is found in the next round.
std::string ShaderFixup::rewriteIntegerModulo(std::string source) {
  // The rounds go on until one finds nothing, and each replacement takes away one '%', so they
  // end. In "(a % b) % c" the first round wraps the outer remainder with the group as its operand,
  // and the second finds a % b inside it.
  for (bool found = source.find('%') != source.npos; std::exchange(found, false);)
    source = GlslScan::rewrite(source, [&](GlslScan& scan) -> Replacement {
      const auto operand = [&](std::string& text) { return scan.group(text) || scan.word(text); };
      std::string left, right;
      if (!operand(left) || !scan.take("%") || !operand(right)) return std::nullopt;
      found = true;
      return formatText("int(mod(float(%s), float(%s)))", left, right);
    });
  return source;
}

ShaderFixup::Rewritten ShaderFixup::flattenStruct(std::string_view source, const std::string& structName,
                                                  const std::string& packedPrefix,
                                                  const std::map<std::string, std::string>& specialMembers) {
  std::string body, instance;
  const std::string rest = GlslScan::rewrite(source, [&](GlslScan& scan) -> Replacement {
    // The second attempt needs a scanner of its own, still at the starting place. The struct has
    // to come before its uniform, for the uniform is looked for once the body is known.
    GlslScan uniform = scan;
    if (body.empty() && scan.take("struct", structName, "{") && scan.until('}', body))
      scan.take(";");
    else if (!body.empty() && uniform.take("uniform", structName) && uniform.word(instance) && uniform.take(";"))
      scan = uniform;
    else
      return std::nullopt;
    scan.lineEnd();
    return "";
  });
  // A shader without this block is normal and gives an empty manifest. A block whose uniform isn't
  // found is an error, since its members could not be told apart from other names.
  if (body.empty()) return {rest};
  if (instance.empty()) throw Error("flattenStruct: found struct " + structName + " but no instance uniform");

  FlatStruct flat(packedPrefix);
  flat.reads = specialMembers;
  for (const auto& [type, name] : membersOf(body))
    if (!specialMembers.contains(name)) flat.add(type, name);
  // With the instance u, "u.gain" becomes, say, "LIBRA_PACKED_0.x". A member that membersOf didn't
  // recognise stays as written.
  const auto read = [&](GlslScan& scan) {
    std::string member;
    const bool known = scan.take(instance, ".") && scan.word(member) && flat.reads.contains(member);
    return known ? Replacement(flat.reads[member]) : std::nullopt;
  };
  return {flat.declarations + GlslScan::rewrite(rest, read), flat.manifest};
}

ShaderFixup::Rewritten ShaderFixup::fragment(std::string_view source) {
  auto [text, manifest] = rewrittenForBothStages(source, "FRAGMENT");
  // The text's own precision lines would now come after the flattened uniforms, which need a
  // precision for their floats on GLSL ES. They give way to the guard that goes in front of
  // everything.
  text = withoutLine(text, "precision", "highp", "float", ";", "precision", "highp", "int", ";");
  text = GlslScan::replace(text, FRAGMENT_ENTRY.result, "gl_FragData", "[", "0", "]");
  return {PRECISION_GUARD + withEntry(text, FRAGMENT_ENTRY), manifest};
}

ShaderFixup::Rewritten ShaderFixup::vertex(std::string_view source) {
  auto [text, manifest] = rewrittenForBothStages(source, "VERTEX");
  // The declarations have to go before the names are replaced, or they would be renamed and no
  // longer match. Position becomes the entry's parameter, and TexCoord the attribute of the mesh
  // that ShaderChain draws.
  text = withoutLine(text, "attribute", "vec4", "Position", ";");
  text = withoutLine(text, "attribute", "vec2", "TexCoord", ";");
  text = GlslScan::replace(text, VERTEX_ENTRY.result, "gl_Position");
  text = GlslScan::replace(text, "vertex_position", "Position");
  text = GlslScan::replace(text, "VertexCoordinate.xy", "TexCoord");
  return {withEntry(text, VERTEX_ENTRY), manifest};
}

// A shared vec4 is sent whole, with 0 for each scalar that has no value: a = 2 in x and an unknown
// b in y give {2, 0, 0, 0}. A uniform of its own without a value is left out, and values that the
// manifest doesn't name are dropped.
UniformValues ShaderFixup::packValues(const UniformManifest& manifest, const UniformValues& values) {
  UniformValues packed;
  for (const UniformPlace& place : manifest) {
    const auto value = values.find(place.name);
    const bool given = value != values.end() && !value->second.empty();
    if (place.component >= 0) {
      packed[place.uniform].resize(PACKED_COMPONENTS);
      packed[place.uniform][place.component] = given ? value->second.front() : 0;
    } else if (given) {
      packed[place.uniform] = value->second;
    }
  }
  return packed;
}

// Slots are counted in vec4s, without packing: a mat4, a vec4, a float and a sampler2D make 4 + 1
// + 1 + 0 = 6. It counts declarations of the plain form "uniform type name;".
int ShaderFixup::countUniformSlots(std::string_view source) {
  int slots = 0;
  GlslScan::rewrite(source, [&](GlslScan& scan) {
    if (std::string type, name; scan.take("uniform") && scan.word(type) && scan.word(name) && scan.take(";"))
      slots += type == "sampler2D" ? 0 : type == "mat4" ? 4 : type == "mat3" ? 3 : 1;
    return Replacement();
  });
  return slots;
}

}  // namespace kirvane
