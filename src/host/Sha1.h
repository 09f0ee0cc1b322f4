#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// The hash by which cartridge dumps are known: 40 lowercase hexadecimal digits. Any thread may ask.
std::string sha1(std::string_view bytes);

}  // namespace kirvane
