#pragma once
#include "online/gen2/protocol/Operation.h"
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

// How the protocol calls each operation, in its message, in the answer and in failures, which say "Gen 2 " first.
struct OperationWording {
  std::string_view request, result;       // the messages' types
  std::string_view subject;               // "Mart", as in "Gen 2 Mart operation id is invalid"
  std::string_view record, state, fence;  // of the answer: the whole, what is echoed, and its revision
  std::string_view stale;                 // the failure of an outdated one that names no newer profile
  std::vector<std::string> reasons;       // why it wasn't done
  bool hasContract = true;
};
const OperationWording& wordingOf(const Operation& operation);
const OperationWording& wordingOfResult(std::string_view messageType);  // of one that `isOperationResult`

constexpr const char* TRANSFER_ACTIONS[] = {"deposit", "withdraw", "swap", "release"};
constexpr const char* MART_ACTIONS[] = {"buy", "sell"};
constexpr const char* HELD_ITEM_ACTIONS[] = {"give", "take", "swap"};
template <class Enum, size_t COUNT>
constexpr const char* nameOf(const char* const (&names)[COUNT], Enum value) {
  return names[static_cast<size_t>(value)];
}

}  // namespace kirvane::gen2::wire
