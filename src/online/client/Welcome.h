#pragma once
#include "online/client/Roster.h"
#include "online/protocol/QuenvikVoskdexProjection.h"
#include "online/protocol/StoryState.h"

namespace kirvane::online {

// What lets a player in: the whole of their game as the server has it.
struct Welcome {
  PlayerId playerId = 0;
  std::string playerName, zone;
  std::optional<int> starterSpeciesId;  // none before the choice
  int money = 0, coins = 0, repelSteps = 0;
  int64_t gameCornerRevision = 0;
  int poisonSteps = 0, happiness = 0, mood = 0, walkSteps = 0;  // the last three are the third edition's follower's
  DaycareState daycare;
  SafariState safari;
  Table snapshot;  // the first, for the protocol to read

  // A server that takes over from another may leave this out: it is what the client has.
  struct Bootstrap {
    Roster roster;
    std::vector<ServerItem> items;
    std::vector<std::string> defeatedTrainers;
    QuenvikVoskdexProjection voskdex;
    StoryState story;
    LeagueState league;
  };
  std::optional<Bootstrap> bootstrap;
};

Welcome readWelcome(const Table& data, const Table& message);  // raises Error

}  // namespace kirvane::online
