#pragma once
#include <string>
#include <string_view>

#include "base/Value.h"

namespace kirvane {

// The line that the cartridge itself prints, by its label in the dataset's `text`, with the values in its slots: those
// in braces, in their order, or by name when the one value is a record. {PLAYER} and {RIVAL} may be left for the text
// box. Where there is no such line, or it has no place for the values, the engine's own wording stands in.
//
//   romText(data, "_WokeUpText", "%s woke up!", {name})
std::string romText(const Table& data, const std::string& label, std::string_view fallback, const Values& values = {});

}  // namespace kirvane
