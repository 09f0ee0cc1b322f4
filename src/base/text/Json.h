#pragma once
#include "base/Result.h"
#include "base/Value.h"

namespace kirvane {

// JSON text for values of the heap, which know no null: one that is read becomes an absent value, so that later
// elements of a list move up. Any thread may use it.
class Json {
 public:
  static constexpr int MAX_DEPTH = 64;  // of what is read; every value counts as a level
  static Table null();                  // written as null wherever it stands

  // Without whitespace, members sorted by name. A table with a first element is an array, and so is an empty one; what
  // is no finite number is null. Raises Error for a function or a handle, and for a table that contains itself.
  static std::string encode(const Value& value);
  // What follows the first whole value is not looked at.
  static Result<Value> decode(std::string_view text, size_t maxBytes = std::string_view::npos);
  // Tells a player what a reply holds in place of JSON; nothing when it opens an object or an array.
  static std::optional<std::string> describeUnexpected(std::string_view body);
};

}  // namespace kirvane
