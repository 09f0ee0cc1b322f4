#pragma once
#include <string>
#include <string_view>
#include <vector>

// Palettes and their collections are named by whoever made them. This makes such names fit the font and the screen.
namespace kirvane::paletteNames {

std::string sanitize(std::string_view text);
// A full stop marks where text was left out.
std::vector<std::string> wrap(std::string_view text, size_t width, size_t lineCount);
std::string packLabel(std::string_view name, size_t width);

}  // namespace kirvane::paletteNames
