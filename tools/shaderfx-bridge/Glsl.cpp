/*
 * Turns the vertex and fragment stage of one shader into old-dialect GLSL and notes which samplers
 * and block members they read. Each stage passes through a CrossCompiler of its own, which goes by
 * way of SPIR-V, gives the variables the names that the game looks for and has SPIRV-Cross write
 * the text. Both stages add to the same GlslPass. The finished texts are then edited as strings:
 * blocks are copied across first, which needs both texts, and then each text has its remainders
 * enclosed and its modf supplied. Failures are thrown, so a constructor that returns has filled
 * both texts.
 */
#include "Glsl.h"

#include <spirv_cross/spirv_cross_c.h>

#include <memory>
#include <span>

#include "base/text/Ascii.h"

namespace bridge {
namespace {

// One stage on its way from SPIR-V to text.
class CrossCompiler {
 public:
  CrossCompiler(const std::string& source, Stage stage) : stage_(stage) {
    Spirv words = compileStage(source, stage);
    // Has to happen before the parsing below, since the compiler works on what was parsed and not
    // on these words.
    makeIntegersSigned(words);
    spvc_context made = nullptr;
    // Without a context there is no error string to ask for, so check() cannot serve here.
    if (spvc_context_create(&made) != SPVC_SUCCESS) throw std::bad_alloc();
    // From here on the context frees all that is made from it, also when a later check throws.
    context_.reset(made);
    spvc_parsed_ir parsed = nullptr;
    check(spvc_context_parse_spirv(made, words.data(), words.size(), &parsed));
    check(spvc_context_create_compiler(made, SPVC_BACKEND_GLSL, parsed, SPVC_CAPTURE_MODE_TAKE_OWNERSHIP, &compiler_));
    // Two lists are kept: used_ holds only what the stage's code reaches, declared_ also what it
    // declares and leaves alone. Names go to everything declared, while the samplers are reported
    // from used_.
    spvc_set reached = nullptr;
    check(spvc_compiler_get_active_interface_variables(compiler_, &reached));
    check(spvc_compiler_create_shader_resources_for_active_variables(compiler_, &used_, reached));
    check(spvc_compiler_create_shader_resources(compiler_, &declared_));
  }

  std::string write(GlslPass& pass, bool es) {
    // The game rewrites the text by its words, among its own. No name of the preset's choosing may get in the way.
    for (SpvId id = 1; id < spvc_compiler_get_current_id_bound(compiler_); id++) name(id, "");
    std::set<std::string> taken;
    // The order matters: the push constants come first and keep their names, so a clash renames
    // the member of the uniform buffer.
    nameBlock(SPVC_RESOURCE_TYPE_PUSH_CONSTANT, "LIBRA_PUSH_", taken, pass);
    nameBlock(SPVC_RESOURCE_TYPE_UNIFORM_BUFFER, "LIBRA_UBO_", taken, pass);
    for (const auto& sampler : listOf(declared_, SPVC_RESOURCE_TYPE_SAMPLED_IMAGE))
      name(sampler.id, "LIBRA_TEXTURE_" + std::string(sampler.name));
    for (const auto& sampler : listOf(used_, SPVC_RESOURCE_TYPE_SAMPLED_IMAGE)) pass.samplers.insert(sampler.name);
    nameByLocation();

    spvc_compiler_options options = nullptr;
    check(spvc_compiler_create_compiler_options(compiler_, &options));
    // The last setting has a block written as a struct with a uniform of that type, which is the
    // form that shareBlock searches for.
    const std::pair<spvc_compiler_option, unsigned> settings[] = {
        {SPVC_COMPILER_OPTION_GLSL_VERSION, es ? 100 : 120},
        {SPVC_COMPILER_OPTION_GLSL_ES, es},
        {SPVC_COMPILER_OPTION_GLSL_ES_DEFAULT_FLOAT_PRECISION_HIGHP, true},
        {SPVC_COMPILER_OPTION_GLSL_ENABLE_420PACK_EXTENSION, false},
        {SPVC_COMPILER_OPTION_GLSL_EMIT_UNIFORM_BUFFER_AS_PLAIN_UNIFORMS, true}};
    for (const auto& [option, value] : settings) check(spvc_compiler_options_set_uint(options, option, value));
    check(spvc_compiler_install_compiler_options(compiler_, options));
    const char* text = nullptr;
    check(spvc_compiler_compile(compiler_, &text));
    // The text belongs to the context, which dies with this object; the returned string is a copy.
    return text;
  }

 private:
  void check(spvc_result result) const {
    if (result != SPVC_SUCCESS) throw Refusal(spvc_context_get_last_error_string(context_.get()));
  }
  void name(SpvId id, const std::string& text) { spvc_compiler_set_name(compiler_, id, text.c_str()); }
  // The span points into memory of the context and is valid only as long as that.
  std::span<const spvc_reflected_resource> listOf(spvc_resources resources, spvc_resource_type type) const {
    const spvc_reflected_resource* first = nullptr;
    size_t count = 0;
    check(spvc_resources_get_resource_list_for_type(resources, type, &first, &count));
    return {first, count};
  }

  // The members of both blocks become plain uniforms, so one that stands in both needs a second name.
  void nameBlock(spvc_resource_type type, std::string prefix, std::set<std::string>& taken, GlslPass& pass) {
    const auto blocks = listOf(declared_, type);
    if (blocks.empty()) return;
    if (blocks.size() > 1) throw Refusal("a pass may have only one uniform block");
    const spvc_reflected_resource& block = blocks.front();
    prefix += stage_ == Stage::vertex ? "VERTEX" : "FRAGMENT";
    // shareBlock relies on both names: it finds the struct by the first and declares the uniform
    // with the "_INSTANCE" of the second.
    name(block.base_type_id, prefix);
    name(block.id, prefix + "_INSTANCE");

    const spvc_buffer_range* first = nullptr;
    size_t count = 0;
    check(spvc_compiler_get_active_buffer_ranges(compiler_, block.id, &first, &count));
    // Indices of the members that the code reads; the others are named below but not reported.
    std::set<unsigned> read;
    for (const spvc_buffer_range& range : std::span(first, count)) read.insert(range.index);
    const spvc_type layout = spvc_compiler_get_type_handle(compiler_, block.base_type_id);
    for (unsigned index = 0; index < spvc_type_get_num_member_types(layout); index++) {
      const std::string own = spvc_compiler_get_member_name(compiler_, block.base_type_id, index);
      const spvc_type member = spvc_compiler_get_type_handle(compiler_, spvc_type_get_member_type(layout, index));
      // The insertion stands first so that it runs for every member. Only vectors and matrices
      // other than MVP are renamed: a vec4 "SourceSize" in both blocks becomes "SourceSizeAgain"
      // in the second, and members maps that back to "SourceSize". A scalar keeps its name in
      // both.
      const bool clashes = !taken.insert(own).second && spvc_type_get_vector_size(member) > 1 && own != "MVP";
      const std::string shown = clashes ? own + "Again" : own;
      spvc_compiler_set_member_name(compiler_, block.base_type_id, index, shown.c_str());
      if (read.contains(index)) pass.members[shown] = own;
    }
  }

  // The two stages agree on locations, not on names; the old dialects match them by name.
  void nameByLocation() {
    // Output 0 of the vertex stage and input 0 of the fragment stage both become
    // "LIBRA_VARYING_0". The vertex stage's own inputs can only be locations 0 and 1, the position
    // and the texture coordinate.
    const auto location = [&](SpvId id) { return spvc_compiler_get_decoration(compiler_, id, SpvDecorationLocation); };
    const bool vertex = stage_ == Stage::vertex;
    for (const auto& passed :
         listOf(declared_, vertex ? SPVC_RESOURCE_TYPE_STAGE_OUTPUT : SPVC_RESOURCE_TYPE_STAGE_INPUT))
      name(passed.id, "LIBRA_VARYING_" + std::to_string(location(passed.id)));
    if (!vertex) return;
    for (const auto& attribute : listOf(declared_, SPVC_RESOURCE_TYPE_STAGE_INPUT)) {
      if (location(attribute.id) > 1) throw Refusal("a vertex has no attribute " + std::string(attribute.name));
      name(attribute.id, location(attribute.id) == 0 ? "Position" : "TexCoord");
    }
  }

  Stage stage_;
  std::unique_ptr<spvc_context_s, void (*)(spvc_context)> context_{nullptr, spvc_context_destroy};
  spvc_compiler compiler_ = nullptr;
  spvc_resources declared_ = nullptr, used_ = nullptr;
};

// How far a name with its members, indices and arguments reaches from a place, in either direction.
size_t operandEdge(const std::string& text, size_t at, int direction) {
  for (int depth = 0; at < text.size(); at += direction) {
    const char c = text[at];
    const int nesting = (c == '(' || c == '[') - (c == ')' || c == ']');
    // Walking left, a closing bracket is the one that goes deeper. Within brackets everything
    // passes, spaces and commas too; a depth below 0 is the bracket around the whole expression.
    depth += nesting * direction;
    if (depth < 0 || (depth == 0 && nesting == 0 && !kirvane::isNamePart(c) && c != '.')) break;
  }
  return at;
}

// The game knows a remainder only between bare words and parentheses: of "a.b % 2" it would take the "b".
void encloseRemainders(std::string& text) {
  // "a.b %= c + 1;" becomes "a.b = a.b % (c + 1);", as the whole right side is the divisor. The
  // second loop then treats it like any other remainder.
  for (size_t at = 0; (at = text.find(" %= ", at)) != text.npos;) {
    const size_t from = operandEdge(text, at - 1, -1) + 1;
    text.insert(text.find_first_of(";\n", at), ")");
    text.replace(at, 4, " = " + text.substr(from, at - from) + " % (");
  }
  // "a.b % 2" becomes "(a.b) % (2)". The edits go from back to front, so that each leaves the
  // earlier places valid. Adding 4 lands on the space behind the moved sign, so the same one isn't
  // found again.
  for (size_t at = 0; (at = text.find(" % ", at)) != text.npos; at += 4) {
    text.insert(operandEdge(text, at + 3, 1), ")");
    text.replace(at, 3, ") % (");
    text.insert(operandEdge(text, at - 1, -1) + 1, "(");
  }
}

// Where declarations can be inserted: "#version" has to stay ahead of them, and in GLSL ES the
// default precision has to be set before a float is declared.
size_t afterHeadLines(const std::string& text) {
  size_t at = 0;
  while (text[at] == '#' || text.compare(at, 10, "precision ") == 0) at = text.find('\n', at) + 1;
  return at;
}

// Under a name of our own, since some drivers have it all the same and refuse a second one.
void supplyModf(std::string& text) {
  if (text.find("modf(") == text.npos) return;
  // The calls are renamed before the definitions go in, which contain "modf(" themselves. The
  // sizeof counts the closing null and so steps over the parenthesis too.
  for (size_t at = 0; (at = text.find("modf(", at)) != text.npos; at += sizeof "LIBRA_modf") text.insert(at, "LIBRA_");
  // One overload for each float type. For -1.25, whole becomes -1 and the result is -0.25, so both
  // keep the sign of x.
  for (const std::string type : {"float", "vec2", "vec3", "vec4"})
    text.insert(afterHeadLines(text), type + " LIBRA_modf(" + type + " x, out " + type +
                                          " whole) { whole = sign(x) * floor(abs(x)); return x - whole; }\n");
}

// The game wants to find the same members in both stages, also those of a block that only one of them declares.
void shareBlock(const std::string& from, const std::string& name, std::string& to, const std::string& nameThere) {
  const size_t start = from.find("struct " + name);
  if (start == from.npos || to.find("struct " + nameThere) != to.npos) return;
  // Copies the members from the opening brace up to the first closing one, with their names as
  // already changed for a clash.
  const size_t body = from.find('{', start);
  to.insert(afterHeadLines(to), "struct " + nameThere + "\n" + from.substr(body, from.find('}', body) - body) +
                                    "};\nuniform " + nameThere + " " + nameThere + "_INSTANCE;\n");
}

}  // namespace

GlslPass::GlslPass(const SlangSource& source, bool es) {
  vertex = CrossCompiler(source.vertex, Stage::vertex).write(*this, es);
  fragment = CrossCompiler(source.fragment, Stage::fragment).write(*this, es);
  // Both directions are tried for each block. When one stage lacks it, the first or the second
  // call fills it in; when both or neither have it, nothing happens.
  for (const std::string block : {"LIBRA_PUSH_", "LIBRA_UBO_"}) {
    shareBlock(vertex, block + "VERTEX", fragment, block + "FRAGMENT");
    shareBlock(fragment, block + "FRAGMENT", vertex, block + "VERTEX");
  }
  for (std::string* text : {&vertex, &fragment}) {
    encloseRemainders(*text);
    supplyModf(*text);
  }
}

}  // namespace bridge
