#pragma once
#include "online/gen2/protocol/Vocabulary.h"

namespace kirvane::gen2::wire {

constexpr std::array<int, 3> STARTER_SPECIES{152, 155, 158};

struct StarterChoice {
  std::string choiceId;
  int speciesId = 0;
  std::optional<MonsterId> kirvaneId;  // none while every slot is full and the monster waits
  bool pendingDelivery() const { return !kirvaneId; }
  bool operator==(const StarterChoice&) const = default;
};

// Whether a player has begun: without a choice, the first monster is still to be chosen.
struct Starter {
  std::optional<StarterChoice> choice;
  bool required() const { return !choice; }
  bool operator==(const Starter&) const = default;
};

}  // namespace kirvane::gen2::wire
