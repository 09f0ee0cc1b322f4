#pragma once
#include <string>
#include <string_view>

// The labels and file names that follow from an id.
namespace kirvane::cartridge {

std::string labelOf(std::string_view id);     // OXAS_HOUSE gives OxasHouse
std::string fileNameOf(std::string_view id);  // and oxas_house_1f

}  // namespace kirvane::cartridge
