#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace bridge {

enum class Stage { vertex, fragment };
using Spirv = std::vector<uint32_t>;

Spirv compileStage(const std::string& source, Stage stage);  // refuses with the compiler's words
// The old dialects know no unsigned numbers, and nearly every preset declares one: its frame count.
void makeIntegersSigned(Spirv& program);

}  // namespace bridge
