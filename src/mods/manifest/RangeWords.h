#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// What a range of versions asks for, as one would say it: "2.0.0 or newer, older than 3.0.0".
std::string rangeInWords(std::string_view range);

}  // namespace kirvane
