#pragma once
#include "online/wire/Social.h"

namespace kirvane::online {

// The answer to either social request.
struct SocialState {
  std::optional<Social> social;
  std::string code;  // why there is none
};

SocialState validateSocialState(const Value& message, PlayerId expectedPlayerId);

// The second generation's form is the same, in its own words.
struct SocialWording {
  std::string prefix;  // of every failure
  Whole<PlayerId> (*playerId)(const std::string& label);
};
SocialState readSocialState(const Value& message, PlayerId expectedPlayerId, const SocialWording& wording);

}  // namespace kirvane::online
