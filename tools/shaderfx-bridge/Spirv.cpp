/*
 * Compiles one stage of Vulkan GLSL to SPIR-V with glslang and, as a separate pass over the words,
 * makes its integers signed. compileStage turns a failed parse or link into a Refusal that names
 * the stage and carries glslang's log. makeIntegersSigned then edits the program in place, type
 * declarations and operations alike, and keeps the length of every instruction.
 */
#include "Spirv.h"

#include <glslang/Include/glslang_c_interface.h>
#include <glslang/Public/resource_limits_c.h>
#include <spirv_cross/GLSL.std.450.h>
#include <spirv_cross/spirv.h>

#include <map>
#include <memory>

#include "SourceFile.h"

namespace bridge {
namespace {

using Replacements = std::map<uint32_t, uint32_t>;
// Each pair takes the same operands, so swapping the code is enough. Addition, subtraction and
// multiplication have no entry because SPIR-V uses one operation for both kinds. Results agree as
// long as the values stay below 2^31.
const Replacements SIGNED_OPERATIONS{{SpvOpUDiv, SpvOpSDiv},
                                     {SpvOpUMod, SpvOpSMod},
                                     {SpvOpULessThan, SpvOpSLessThan},
                                     {SpvOpULessThanEqual, SpvOpSLessThanEqual},
                                     {SpvOpUGreaterThan, SpvOpSGreaterThan},
                                     {SpvOpUGreaterThanEqual, SpvOpSGreaterThanEqual},
                                     {SpvOpConvertUToF, SpvOpConvertSToF},
                                     {SpvOpConvertFToU, SpvOpConvertFToS},
                                     {SpvOpShiftRightLogical, SpvOpShiftRightArithmetic}};
const Replacements SIGNED_FUNCTIONS{
    {GLSLstd450UMin, GLSLstd450SMin}, {GLSLstd450UMax, GLSLstd450SMax}, {GLSLstd450UClamp, GLSLstd450SClamp}};

// A code without an entry comes back unchanged, so this can be applied to every instruction.
uint32_t replaced(const Replacements& table, uint32_t code) {
  const auto found = table.find(code);
  return found == table.end() ? code : found->second;
}

}  // namespace

Spirv compileStage(const std::string& source, Stage stage) {
  // glslang wants to be set up once per process; a static local does it at the first call.
  [[maybe_unused]] static const int started = glslang_initialize_process();
  const glslang_input_t input{
      .language = GLSLANG_SOURCE_GLSL,
      .stage = stage == Stage::vertex ? GLSLANG_STAGE_VERTEX : GLSLANG_STAGE_FRAGMENT,
      .client = GLSLANG_CLIENT_VULKAN,
      .client_version = GLSLANG_TARGET_VULKAN_1_0,
      .target_language = GLSLANG_TARGET_SPV,
      .target_language_version = GLSLANG_TARGET_SPV_1_0,
      .code = source.c_str(),
      .default_version = 450,
      .default_profile = GLSLANG_NO_PROFILE,
      .messages = static_cast<glslang_messages_t>(GLSLANG_MSG_SPV_RULES_BIT | GLSLANG_MSG_VULKAN_RULES_BIT),
      .resource = glslang_default_resource()};
  const std::string where = stage == Stage::vertex ? "in the vertex stage: " : "in the fragment stage: ";

  // The owners free shader and program also when a Refusal is thrown, whose text is a copy of the
  // log.
  const std::unique_ptr<glslang_shader_t, void (*)(glslang_shader_t*)> shader(glslang_shader_create(&input),
                                                                              glslang_shader_delete);
  if (!glslang_shader_preprocess(shader.get(), &input) || !glslang_shader_parse(shader.get(), &input))
    throw Refusal(where + glslang_shader_get_info_log(shader.get()));
  // Declared after the shader and so destroyed before it, as glslang demands of a linked program.
  const std::unique_ptr<glslang_program_t, void (*)(glslang_program_t*)> program(glslang_program_create(),
                                                                                 glslang_program_delete);
  glslang_program_add_shader(program.get(), shader.get());
  if (!glslang_program_link(program.get(), input.messages))
    throw Refusal(where + glslang_program_get_info_log(program.get()));
  glslang_spv_options_t options{.disable_optimizer = true};
  glslang_program_SPIRV_generate_with_options(program.get(), input.stage, &options);
  // The size is counted in 32-bit words, not in bytes.
  Spirv words(glslang_program_SPIRV_get_size(program.get()));
  glslang_program_SPIRV_get(program.get(), words.data());
  return words;
}

void makeIntegersSigned(Spirv& program) {
  constexpr size_t HEADER = 5, SIGNEDNESS = 3, FUNCTION = 4;  // places among the words
  // The upper half of an instruction's first word is its length in words, the lower half its
  // operation. 0x00040015 is an OpTypeInt of four words, so the next instruction starts four
  // further on.
  for (size_t at = HEADER; at < program.size(); at += program[at] >> SpvWordCountShift) {
    const uint32_t operation = program[at] & SpvOpCodeMask;
    // The length has to survive, since the loop steps by it afterwards: 0x00050086, an OpUDiv,
    // becomes 0x00050087, an OpSDiv. The tests below use the operation as it was read.
    program[at] = (program[at] & ~SpvOpCodeMask) | replaced(SIGNED_OPERATIONS, operation);
    if (operation == SpvOpTypeInt) program[at + SIGNEDNESS] = 1;
    if (operation == SpvOpExtInst) program[at + FUNCTION] = replaced(SIGNED_FUNCTIONS, program[at + FUNCTION]);
  }
}

}  // namespace bridge
