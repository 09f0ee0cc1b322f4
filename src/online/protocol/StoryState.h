#pragma once
#include <map>
#include <string>

#include "online/protocol/Snapshot.h"

// The server's word on the story, the league and the day care, which a welcome and many results carry.
namespace kirvane::online {

struct StoryState {
  using Marks = std::map<std::string, bool>;
  int64_t revision = 0;
  Marks flags, badges;     // a badge by its item
  Marks objectVisibility;  // by the keys of maps' objects
  Marks collectedObjects;  // the same, and hidden items
};
StoryState validateStory(const Value& record);

using LeagueState = Snapshot::League;
LeagueState validateLeague(const Value& record);

struct DaycareState {
  struct Boarder {
    MonsterId kirvaneId = 0;
    int speciesId = 0, runtimeRevision = 0, depositLevel = 0, projectedLevel = 0, fee = 0;
    std::string gen1;  // its state as it came, to compare with a result's
    bool operator==(const Boarder&) const = default;
  };
  int64_t revision = 0;
  int steps = 0, levelsGrown = 0;
  std::optional<Boarder> boarder;
  bool operator==(const DaycareState&) const = default;
};
DaycareState validateDaycare(const Value& record);

}  // namespace kirvane::online
