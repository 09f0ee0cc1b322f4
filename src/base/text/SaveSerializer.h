#pragma once
#include "base/Result.h"
#include "base/Value.h"

namespace kirvane {

struct SerializerLimits {
  static constexpr size_t NONE = static_cast<size_t>(-1);
  size_t maxBytes = NONE;
  size_t maxNodes = NONE;  // values, and keys in brackets
  size_t maxDepth = 128;   // the outermost table is the first level
  size_t maxStringBytes = NONE;
  size_t maxTableEntries = NONE;
  bool allowComments = false;  // from "--" to the end of the line
  bool allowArray = false;     // entries without a key
  std::string rootName = "save";
};

// Saved-state text, in which saves, options and all else of ours is kept: "return" and one literal table. It is read,
// never run. Equal data gives equal bytes, so the text also serves to compare and to copy.
class SaveSerializer {
 public:
  // Numbers keep 14 digits, keys all of theirs. Raises Error for what could not be read back: a function, a handle, a
  // not-a-number, a table as a key, tables that are nested too deeply or contain themselves.
  static std::string encode(const Value& value);
  static Result<Table> decode(std::string_view text, const SerializerLimits& limits = {});
  static bool equalData(const Value& one, const Value& other);  // what has no text is like nothing else
};

}  // namespace kirvane
