#pragma once
#include "core/Cell.h"
#include "online/protocol/SafariState.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

// A step under way.
struct PlayerMovement {
  enum class Forced { wavrelCurrent, spinner, ledge, brennockEscort };
  Tick startTick = 0, endTick = 0;
  double fromX = 0, fromY = 0, toX = 0, toY = 0;
  std::optional<Forced> forcedKind;
};

struct PlayerState {
  enum class Mode { world, encounter };
  PlayerId playerId = 0;
  std::optional<int64_t> ackSeq;  // the local player always has one
  double x = 0, y = 0;
  Direction facing = Direction::down;
  Mode mode = Mode::world;
  std::optional<std::string> playerName;  // any bytes: made plain before it is shown
  std::optional<std::string> zoneId, encounterId;
  std::optional<PlayerMovement> movement;
  bool surfing = false, onBike = false, strengthActive = false, flashLit = false;
};

// All that the admitted player can see at one tick of the server. Its cells are small enough to reckon with, but only
// whoever has the map can tell whether they lie on it.
struct Snapshot {
  static constexpr size_t MAX_FIELD_STORY_FLAGS = 256;

  struct Boulder : Cell {
    std::string objectId;
    bool visible = false;
    bool operator==(const Boulder&) const = default;
  };
  struct LegendaryEvent : Cell {
    std::string eventId, legendaryKey, spawnZoneId;
    int speciesId = 0, level = 0;
    Tick spawnedTick = 0, expiresTick = 0;
    bool exclusive = false, visibleOnMap = false;
    bool operator==(const LegendaryEvent&) const = default;
  };
  struct League {
    int64_t revision = 0, completionCount = 0;
    int stage = 0;
    bool awaitingHall = false;
  };
  struct Follower {
    PlayerId playerId = 0;
    int speciesId = 0;
    bool shiny = false;
  };

  std::string world, zone, shard;
  int64_t routeEpoch = 0;
  Tick serverTick = 0;
  std::vector<PlayerState> players;
  std::vector<Cell> cutCells;
  std::vector<Boulder> boulders;
  std::map<std::string, bool> fieldStoryFlags;
  std::vector<LegendaryEvent> legendaryEvents;
  std::optional<League> league;
  std::optional<SafariState> safari;
  std::vector<Follower> followers;

  const PlayerState* player(PlayerId id) const;  // null when not in sight
};

struct RenderPosition {
  double x, y;  // in cells
};
RenderPosition renderPosition(const PlayerState& player, double renderServerTick);

}  // namespace kirvane::online
