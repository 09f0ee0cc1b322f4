#pragma once
#include <variant>

#include "base/Value.h"

namespace kirvane {

// A value outside any heap, so that it can pass from one thread to another: nil, a boolean, a number, a text, or a
// table of these under texts and numbers.
class PlainData {
 public:
  static constexpr size_t MAX_DEPTH = 16;
  struct Refused {
    std::string message;
    bool shapeOnly = false;  // it is data all right, but too deep or under a key of another kind
  };
  enum class Code { refused, leftOut };  // in tables, where keys that are no data share its lot
  static std::variant<PlainData, Refused> of(const Value& value, Code code = Code::refused);
  Value value() const;  // new tables each time

 private:
  struct Copy;
  using Fields = std::vector<std::pair<PlainData, PlainData>>;
  std::variant<std::monostate, bool, double, std::string, Fields> content_;
};

}  // namespace kirvane
