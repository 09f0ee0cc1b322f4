#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// The hash by which a cart pins a mod: 64 lowercase hexadecimal digits. Any thread may ask.
std::string sha256(std::string_view bytes);

}  // namespace kirvane
