#pragma once
#include "online/wire/Social.h"

namespace kirvane::online {

// The answer to either social request.
struct SocialState {
  std::optional<Social> social;
  std::string code;  // why there is none
};

SocialState validateSocialState(const Value& message, PlayerId expectedPlayerId);

}  // namespace kirvane::online
