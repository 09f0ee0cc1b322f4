#pragma once
#include "core/Direction.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

// The last input that was sent.
struct SentInput {
  std::optional<Direction> direction;
  bool brake = false;
  int64_t seq = 0;
};

}  // namespace kirvane::online
