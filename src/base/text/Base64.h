#pragma once
#include <string>
#include <string_view>

#include "base/Result.h"

namespace kirvane {

// Bytes as text in the standard alphabet, padded, on one line. Only what `encode` could have written is read: text from
// outside is refused, not repaired.
class Base64 {
 public:
  static std::string encode(std::string_view bytes);
  static Result<std::string> decode(std::string_view text);
};

}  // namespace kirvane
