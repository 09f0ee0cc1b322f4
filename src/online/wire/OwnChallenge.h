#pragma once
#include "online/wire/Forms.h"

namespace kirvane::online {

// The duel that the player has asked somebody for.
struct OwnChallenge {
  PlayerId target = 0;
  std::optional<std::string> id{};  // once the server has passed it on
  double secondsLeft = 0;           // from then on; it lapses by itself should the last word on it be missing
};

inline void elapse(std::optional<OwnChallenge>& own, double seconds) {
  if (own && own->id && (own->secondsLeft -= seconds) <= 0) own.reset();
}

}  // namespace kirvane::online
