#pragma once
#include "base/Value.h"

namespace kirvane {

// The table that a constructor in the mod language gives: literal("{ hp = 3, moves = { 'TACKLE' } }").
inline Table literal(const std::string& source) {
  return Table(Function::compile("return " + source, "=literal")({})[0]);
}

// A value on one line with its keys sorted, to compare and to show: spelled(save) == spelled(literal("...")).
std::string spelled(const Value& value);

}  // namespace kirvane
