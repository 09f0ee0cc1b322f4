#pragma once
#include <string_view>

namespace kirvane::cartridge::gen2 {

// The kinds of a command's operands, in their order and with a space between. A kind is a list of ids.txt (with "2"
// behind it where it takes a word), or one that the assembler knows. The assembler holds their size against the
// opcodes.
std::string_view formOf(std::string_view command);

}  // namespace kirvane::cartridge::gen2
