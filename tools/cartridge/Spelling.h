#pragma once
#include <string>
#include <string_view>

// The label that follows from an id.
namespace kirvane::cartridge {

std::string labelOf(std::string_view id);  // OXAS_HOUSE gives OxasHouse

}  // namespace kirvane::cartridge
