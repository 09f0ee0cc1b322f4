#pragma once
#include <functional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

// A script is a list of rows, each a list of a verb's name and its arguments: {"show_text", "Hello!"}.
class ScriptRows {
 public:
  using Lookup = std::function<bool(const std::string& verb)>;

  // The number of the first "label" row of each name. Made once for each list, which must not change afterwards.
  static Table scanLabels(const Table& rows);
  // What is wrong with a script, in words for its author. Without a lookup only the built-in verbs are known.
  static std::vector<std::string> validate(const Value& script, const Lookup& lookup = {});
  // What follows the verb, up to the last one that is there: those before it may be absent.
  static Values arguments(const Table& list, int first = 2);
};

}  // namespace kirvane
