#pragma once
#include <span>
#include <string>
#include <string_view>

namespace kirvane {

// Quick compression of one block, without a frame: both ends know its size.
std::string lz4Compressed(std::span<const std::byte> bytes);
bool lz4Expand(std::string_view block, std::span<std::byte> into);  // false unless it fills all of that exactly

}  // namespace kirvane
