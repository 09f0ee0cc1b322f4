#pragma once
#include "base/Fiber.h"
#include "base/Value.h"

namespace kirvane {

// Keeps a field of the overworld, or of someone in it, set for a part of a sequence, also one that fails.
class Mark {
 public:
  Mark(const Table& overworld, const Name& field, const Value& value = true) : overworld_(overworld), field_(field) {
    overworld_.set(field_, value);
  }
  // A sequence that was given up ends whenever it is collected, and by then the field may be another's.
  ~Mark() {
    if (!Fiber::ends()) overworld_.set(field_, {});
  }
  Mark(const Mark&) = delete;

 protected:
  Table overworld_;
  Name field_;
};

}  // namespace kirvane
