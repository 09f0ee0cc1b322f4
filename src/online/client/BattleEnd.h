#pragma once
#include "online/client/PlayerLocation.h"
#include "online/client/Roster.h"
#include "online/protocol/BattleBoundary.h"
#include "online/protocol/QuenvikVoskdexProjection.h"
#include "online/protocol/StoryState.h"

namespace kirvane::online {

class AuthoritativeClient;

// What a battle has done to the party for good.
struct PartyOutcome {
  bool lost = false;
  std::vector<EvolutionRecord> evolutions;
  std::optional<BattleMon> caught;  // who may have joined
};
// Raises Error unless one party can have become the other. Everyone has changed exactly once, whether they fought or
// not.
void requirePartyAfterBattle(const Table& data, const std::vector<ServerMon>& before,
                             const std::vector<ServerMon>& after, const PartyOutcome& outcome);

// What a state of a battle changes outside the battle. Most states change nothing; the last one settles all.
struct BattleEnd {
  std::optional<std::vector<ServerMon>> party;
  std::optional<StoryState> story;
  std::optional<QuenvikVoskdexProjection> voskdex;
  std::optional<LeagueState> league;
  std::optional<PlayerLocation> location;  // of a new champion

  // Raises Error for what doesn't follow from the game that the client holds.
  static BattleEnd read(AuthoritativeClient& client, const BattleBoundary& state, const Table& message);
  void apply(AuthoritativeClient& client, const BattleBoundary& state) const;
};

}  // namespace kirvane::online
