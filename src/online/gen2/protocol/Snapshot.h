#pragma once
#include "core/gen2/Daytime.h"
#include "online/gen2/protocol/FieldState.h"

namespace kirvane::gen2::wire {

// A player on the way from one cell to the next, perhaps on another map.
struct PlayerMovement {
  enum class Transition { step, connection, warp, ledge };
  std::string fromZoneId, toZoneId;
  Cell from, to;
  Direction facing = Direction::down;  // at its end
  Transition transition = Transition::step;
  Tick startTick = 0, endTick = 0;
  bool operator==(const PlayerMovement&) const = default;
};

struct Player {
  enum class Mode { world, dialogue, battle };
  PlayerId playerId = 0;
  std::string zoneId;
  Cell cell;  // where a movement began
  Direction facing = Direction::down;
  Mode mode = Mode::world;
  TravelMode travelMode = TravelMode::walk;
  int64_t ackSeq = 0;
  std::optional<std::string> playerName;
  std::optional<PlayerMovement> movement;
  std::optional<std::string> encounterId;  // the local player always has one in battle
};

// Map people, by their place among the map's object events, from 1.
struct StaticObject {
  std::string objectId;
  Cell cell;
  Direction facing = Direction::down;
  int objectEvent = 0;
};

// One that walks to and fro, up to `radius` cells from its home.
struct MovingObject {
  struct Step {
    Cell from, to;
    Direction facing = Direction::down;
    Tick startTick = 0, endTick = 0;
  };
  std::string objectId;
  Cell home, cell;
  bool isVertical = false;  // its lane
  int radius = 0;
  int objectEvent = 0;
  Direction facing = Direction::down;
  std::optional<Step> movement;

  bool isInLane(Cell at) const;
  bool mayFace(Direction direction) const;
};

struct OnlineFollower {
  PlayerId playerId = 0;
  int speciesId = 0;
  bool shiny = false;
};

struct ServerClock {
  int weekday = 0, hour = 0, minute = 0;  // from Sunday
  Daytime timeOfDay() const { return clockDaytime(hour); }
};

struct LegendaryEvent {
  std::string eventId, legendaryKey;
  int speciesId = 0, level = 0;
  Cell cell;
  Tick spawnedTick = 0, expiresTick = 0;
};

// All that the admitted player can see at one tick of the server.
struct Snapshot {
  std::string zone, shard;
  Tick serverTick = 0;
  std::vector<Player> players;
  std::vector<StaticObject> staticObjects;
  std::vector<MovingObject> movingObjects;
  FieldState field;
  std::vector<OnlineFollower> followers;
  std::optional<ServerClock> clock;
  std::vector<LegendaryEvent> legendaryEvents;

  const Player* player(PlayerId id) const;  // null when not in sight
};

struct RenderPosition {
  double x, y;  // in cells
};
// Nothing for a player who isn't drawn on that map. Without a map, it is the one where the player is.
std::optional<RenderPosition> renderPosition(const Player& player, double renderTick,
                                             std::optional<std::string_view> mapId = {});

}  // namespace kirvane::gen2::wire
