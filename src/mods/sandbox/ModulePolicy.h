#pragma once
#include "base/Value.h"

namespace kirvane {

// A module's name as names are compared: in lower case, with one "/" for each run of dots, slashes and backslashes.
std::string policyName(std::string_view name);

// Nothing of the second generation runs these, and a mod that patches them changes nothing there.
constexpr const char* FIRST_GENERATIONS_VERBS = "src.script.Commands";

// Why a mod may not require this; nothing when it may.
std::optional<std::string> moduleDenial(const Value& name, bool mayUseNetwork);

}  // namespace kirvane
