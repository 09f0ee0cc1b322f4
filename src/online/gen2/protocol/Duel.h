#pragma once
#include "online/gen2/protocol/Vocabulary.h"

namespace kirvane::gen2::wire {

enum class BattleStyle { legacy, experimental };

struct DuelChallenge {
  std::string challengeId;
  PlayerId challengerId = 0;
  std::string challengerName;
  int expiresInMs = 0;
  BattleStyle style = BattleStyle::legacy;
};
DuelChallenge readDuelChallenge(const Value& message);

// What became of a challenge. All but `sent` end it.
struct DuelChallengeState {
  enum class Status {
    sent,
    declined,
    offline,
    busy,
    notNearby,
    partyRequired,
    challengeExpired,
    cancelled,
    invalidTarget,
    invalidBattleStyle
  };
  Status status = Status::sent;
  std::optional<std::string> challengeId;  // one that is sent always has it

  // Only of one that is sent.
  PlayerId targetId = 0;
  std::string targetName;
  int expiresInMs = 0;
  BattleStyle style = BattleStyle::legacy;
};
DuelChallengeState readDuelChallengeState(const Value& message);

struct SpectateRejection {
  enum class Reason { notFound, notNearby, full, busy };
  std::string encounterId;
  Reason reason = Reason::notFound;
};
SpectateRejection readSpectateRejection(const Value& message);

}  // namespace kirvane::gen2::wire
