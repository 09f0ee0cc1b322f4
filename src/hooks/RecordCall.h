#pragma once
#include "base/Value.h"

namespace kirvane {

// Calls a function that a record holds and that a mod may have written. Nothing when there is no such function, or
// when it has raised: that is logged as "<kind> <id> failed in <field>". What it answers is still unchecked.
std::optional<Values> callField(const Table& record, const Name& field, const Values& arguments, const char* kind,
                                std::string_view id);

}  // namespace kirvane
